#pragma once
#include <array>

#include "battle/apply_buff_info.h"
#include "battle/battle_ai_process.h"
#include "battle/battle_moves.h"
#include "battle/card_info.h"
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

enum class CharacterState { IDLE, FOLLOW, ATTACK, SPECIAL_ATTACK, SKILL, JUMP, DIE, WIN, COMA, DRAGMOVE, NONE };

enum class CharacterStat {
  MaxHP,
  MaxSP,
  StartSP,
  IncreaseSP,
  MoveSpeed,
  AttackSpeed,
  AttackDamage,
  Amor,
  SkillAmor,
  CriticalStrikeChance,
  CriticalDamage,
  Max
};

// The owner of a unit, as seen from the player at this device. Alience: the player's partner in co-op.
enum class AllianceType { None, Enemy, Alience, Mine };

// The state of a unit in one fight. Units come from a pool and are reused, so Fight::CreateCharacter resets all these
// members.
struct BattleCharacterValues {
  // ---- identity ----
  int CharacterID = 0, CardID = 0, CardGrade = 0, CardLevel = 0;
  int StarCount = 0;  // number of stars on the health bar; equal to CardGrade
  int Gender = 0;     // 0: none, 1: man, 2: woman
  bool Enemy = false, BossMonster = false;
  BattleTeamType TeamType{};
  AllianceType BattleAllianceType{};
  List<CardInfo> SupportCards;

  // ---- state and stats ----
  bool Live = true;
  bool LastCharacter = true;           // this unit was the last living enemy when it died
  bool LastAllianceCharacter = false;  // this unit was the last living ally when it died; only set in mazes and co-op
  CharacterState State = CharacterState::NONE;
  Ref<BattleCharacter> Target;  // the target of the unit's latest attack or skill
  // SP: skill points. A unit uses its skill when it has MaxSP of them.
  int MaxHP = 100, HP = 100, ShieldHP = 0, MaxSP = 50, SP = 0;
  float AttackRange = 3;       // cells
  int m_iDeadSoulPoint = 0;    // soul points that a player gets when this unit dies
  int m_SoulPointGetUAID = 0;  // account id of the player who gets m_iDeadSoulPoint
  // A stat is the sum of its values in these two lists, see AddOriginStat.
  std::array<float, static_cast<size_t>(CharacterStat::Max)> m_arrOriginStat{}, m_arrExtendStat{};
  BattleAIProcess m_pkBattleAIProcess;  // decides what the unit does

  // ---- buffs ----
  List<Shared<ApplyBuffInfo>> m_ApplyBuffList;  // in the order in which the unit got them
  // Types of the buffs with E_REITERATIONTYPE::OneApply that the unit has had in this round. Such a buff works only
  // once in each round.
  List<E_BUFFTYPE> m_OneApplyBuffList;
  float m_fApplyHPDecreaseValue = 0;  // HPDecrease buffs reduce the MaxHP stat to this fraction; 0: no such buff
  bool onStun = false;
  // True in the step of the fight in which a Teleport or Jump buff takes effect. In this step, the unit does not act,
  // and enemies don't choose it as a target.
  bool m_bProcessTeleportBuff = false, m_bProcessJumpBuff = false;

  // ---- position and movement ----
  int CurrentGridIndex = -1;
  Vector3 MovingPosition;         // the centre of the next cell, to which the unit is walking
  Vector3 RotationPosition;       // the point to which the unit turns
  bool FindMovePosition = false;  // the unit is walking
  float MovingDistance = 0;       // distance from the previous cell to MovingPosition
  List<int> MovingPathList;       // the cells on the way to the target
  int MovingPathIndex = 0;        // index in MovingPathList of the next cell
  // In a dash, a skill moves the unit quickly to the skill's target.
  Vector3 m_vecDashPosition;  // the centre of the target's cell, where the dash ends; zero: no dash
  float m_fDashDurationTime = 0, m_fCurDashTime = 0;
  int m_iDashPositionIndex = -1;       // the target's cell
  int m_iDashAfterPositionIndex = -1;  // the free cell to which the unit moves after the dash
  PushEndInfo CharacterPushEndInfo;

  // ---- display ----
  bool InitBattleData = false;  // the unit has entered the battle
  // Not used: correctionAnimation is always false. If it were true, the next attack's animation would skip its first
  // correctionAnimationTime seconds.
  bool correctionAnimation = false;
  float correctionAnimationTime = 0;
};

// A unit on the board. In the client, the derived class BattleFigure displays it. The client calculates the fights in
// mazes and in the tutorial, and the game server calculates all others. In the program that calculates the fight,
// BattleAIProcess controls the unit. In a client that only displays the fight, the server's messages control it.
class BattleCharacter : public ManagedPrefab, public BattleCharacterValues {
 public:
  static constexpr int UnchangedSP = -1;  // value for the parameter `sp` of SetTakeDamage and SetTakeSkillDamage
  int CharacterGradeID = 0;               // not used; contains the card's id, or 1 for a monster

  void OnStart() override { ChangeCharacterState(CharacterState::IDLE); }
  void OnFrame() override;

  // ---- entering a battle ----
  virtual void InitializeBattleData() { InitBattleData = true; }
  List<int> SetApplySupportCard();  // gives the unit the buffs of its SupportCards; returns the BUFFDATA ids
  void SetActivePVEAIProcess(bool bActive, int iCardID, int iGrade, int iLevel, float fAttackDamageFactor);

  // ---- stats (battle_character_stats.cpp) ----
  void InitializeInfo();  // sets all stats and m_iDeadSoulPoint to 0
  // A stat is the sum of an origin value and an extended value. The card and the player's masteries determine the
  // origin value, and buffs determine the extended value. AttackSpeed is an exception: its origin value is always 1,
  // and the card, the masteries and buffs all change its extended value.
  void AddOriginStat(CharacterStat eStat, float fValue) { m_arrOriginStat[static_cast<size_t>(eStat)] += fValue; }
  void AddExtendStat(CharacterStat eStat, float fValue) { m_arrExtendStat[static_cast<size_t>(eStat)] += fValue; }
  float GetCharacterStatValue(CharacterStat eStat) const;
  // Updates a stat when a buff's value changes from fPrevValue to fNewValue. If iValueType is 2, both values are
  // fractions of the stat's origin value. Otherwise, they are amounts.
  void RefreshCharacterStatBuff(CharacterStat eStat, float fPrevValue, float fNewValue, int iValueType);
  void UpdateAttackSpeed();
  // The damage that buffs add to each of the skill's iHitCount hits. An iHitCount of 0 counts as 1.
  int GetAddSkillEffectValue(int iSkillDamage, int iHitCount) const;
  // update_tick_marks: redraws the tick marks of the health bar even if iMaxHP has not changed.
  void RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP, bool update_tick_marks);
  void RefreshCharacterSP(int iSP, int iMaxSP);

  // ---- states, walking and attacks (battle_character_actions.cpp) ----
  virtual void ChangeCharacterState(CharacterState CharState);
  void ProcessCharacterStateUpdate(float DeltaTime);
  void SetWait(int iCellIndex);
  void SetCharacterMove(int iPositionIndex);  // places the unit's object on a cell; CurrentGridIndex stays the same
  void SetPosition(int positionIndex);        // places the unit on a cell, and sets CurrentGridIndex; ignores -1
  void SetMove(int MoveCellIndex);
  void SetAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/);
  void SetSpecialAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/);
  void SetSkillPlay(Ref<BattleCharacter> target, float /*time*/);
  void SetSkillCancel(int iPositionIndex);  // called when the unit's skill was cancelled; places the unit on the cell
  void SetWinPose(int iPositionIndex);
  void SetDie(bool /*bIsSuicideBombing*/, int iSoulPoint, int UAID);
  void CharacterBattleResultPose(int /*iPositionIndex*/, BattleResultPoseType ePoseType);
  void SetTarget(Ref<BattleCharacter> target, bool bImmediatelyRotation);
  void LookTarget();
  void ResetMovingPathInfo() {
    MovingPathList.clear();
    MovingPathIndex = 0;
  }

  // ---- actions from the tables, and their conditions (battle_character_table_actions.cpp) ----
  void ProcessBattleAction(int iActionID);  // an ACTIONDATA id
  void ProcessCountAction();
  // Whether attacks and actions can target the unit. If CheckHide is true, they can't target a unit with a Hide buff.
  bool IsEnableApplyBattleAction(bool CheckHide) const;
  bool IsStateAbnormality() const;  // the unit is stunned, burning, silenced or the like
  bool IsEnablePlaySkill(Ref<BattleCharacter> TargetCharacter) const;
  // Whether the visual effects of the unit's skill may continue. They must end if the unit is dead, stunned or has won.
  bool IsSkillEffectOnState() const;
  const List<int>& GetSkillApplyCellIndexList() const;

  // ---- damage and healing (battle_character_damage.cpp) ----
  // sp: the unit's new skill points, or UnchangedSP.
  // lag: seconds by which this client's fight is behind the server's. If the lag is long, the damage or healing
  // takes effect, but is not shown.
  void SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
      CharacterDamageType damageType, int sp, bool bIsBuffDamage);
  void SetTakeSkillDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, int iSkillID, float lag,
      CharacterDamageType damageType, bool bIsCellSkill, int sp);
  void SetTakeHP(
      CharacterHealType eHealType, int iHP, Ref<BattleCharacter> HealerCharacter, int iSkillOrBuffID, float lag);
  int ProcessDamage(int iDamage, bool bSkillDamage) const;  // returns the damage after its reduction by armour
  void SetSP(int iSP);
  int GetIncreaseAfterSP(int iIncreaseSP) const;  // the skill points that the unit would have after gaining iIncreaseSP
  // A unit with a Revival buff does not die, but falls into a coma, and gets up after fRevivalTime seconds.
  void SetComa(float fRevivalTime, int iRevivalHP, int iBuffID);
  void SetShield(int iShieldHP);

  // ---- buffs (battle_character_buffs.cpp) ----
  // Gives the unit a buff or, if bTake is false, removes it. fBuffValue is only sent to the clients and displayed: the
  // strength of the buff comes from its row in the table.
  void TakeBuff(int iBuffID, float fBuffValue, bool bTake);
  void RemoveBuff(int iBuffID) { TakeBuff(iBuffID, 0, false); }
  void AddApplyBuff(int iBuffID);  // adds the buff, but not its visual effect
  // Called after a buff was added, changed or removed: updates the stat or the shield that the buff affects.
  // fPrevValue: the buff's previous value; 0 for a new buff. bAdd: false if the buff was removed.
  void UpdateApplyBuffInfo(const ApplyBuffInfo& buff, float fPrevValue, bool bAdd);
  void ProcessApplyBuff(float fDeltaTime);
  void ProcessApplyBuffDotAction(ApplyBuffInfo& buff, float fDeltaTime);  // repeats the buff's effect when it is due
  void DeleteApplyBuff(int iBuffID);                                      // removes the buff, but not its visual effect
  // Removes the unit's buffs of this type. If several of them have the same id, removes only one of these.
  void DeleteApplyBuff(E_BUFFTYPE eBuffType);
  void DeleteAllApplyBuff() { m_ApplyBuffList.clear(); }  // does not undo their changes of the stats
  void DeleteAllOneApplyBuff() { m_OneApplyBuffList.clear(); }
  bool CheckApplyBuff(E_BUFFTYPE eBuffType) const;                     // ignores expired buffs
  bool CheckOneApplyBuff(E_BUFFTYPE eBuffType) const;                  // whether m_OneApplyBuffList contains the type
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // the first buff of the type, or empty
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType, E_REITERATIONTYPE eReiterationType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(int iBuffID) const;
  Shared<ApplyBuffInfo> GetSameApplyBuffInfo(
      E_BUFFTYPE eBuffType, BuffActionType eBuffActionType, int iValueType) const;
  List<int> GetAllApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // BUFFDATA ids, without duplicates
  int GetApplyBuffID(E_BUFFTYPE eBuffType) const;             // 0: none
  int GetSameTypeApplyBuffCount(E_BUFFTYPE eBuffType) const;
  // The sum of the values of all buffs of the type. If a value is a fraction, this fraction of fOriginValue is added.
  float GetApplyBuffValue(E_BUFFTYPE eBuffType, float fOriginValue) const;
  static bool IsStateAbnormalityBuff(int iBuffID);

  // ---- jumps, drags, dashes and pushes (battle_character_moves.cpp) ----
  void SetJump(int jumpIndex, float fJumpDurationTime);
  void SetJump(Vector3 JumpPos, float fJumpDurationTime);
  static Vector3 GetPointOnBezierCurve(const Vector3& startPos, const Vector3& startUpPos, const Vector3& targetUpPos,
      const Vector3& targetPos, float t);
  // In a drag, an enemy's shot pulls the unit to another cell.
  void SetDragMove(int DragIndex, float fDragMoveDurationTime);
  void SetDragMove(Vector3 DragMovePos, float fDragMoveDurationTime);
  // StartJumpMove and StartDragMove are for the program that calculates the fight. They call SetJump or SetDragMove,
  // but also occupy the destination cell at the start, and call Land at the end.
  void StartJumpMove(int iJumpMoveIndex, float fDurationTime);
  void StartDragMove(int DragMoveIndex, float fDurationTime);
  void Land(int cell);  // ends a jump, drag or push on this cell
  void Dash(int iDashPositionIndex, float fDashDurationTime, int iDashAfterPositionIndex);
  bool IsCurrentDash() const { return m_vecDashPosition != Vector3(); }
  void ResetDashInfo();
  // Starts a push. The unit gets the damage and the buffs when the push ends.
  void PushEnd(int StartPositionIndex, int PushEndPositionIndex, float PushEndDurationTime, int PushEndAttackerID,
      int Damage, const List<int>& BuffList);
  void ResetPushEndInfo() { CharacterPushEndInfo.ResetData(); }
  virtual void PlayCellSkillEffect(int iCellIndex, int iSkillID);

  // ---- shots (battle_character_actions.cpp) ----
  // These functions show a shot. lag: seconds by which this client's fight is behind the server's. The shot appears at
  // the place that it reaches after flying for this time.
  void ShotProjecttile(float fSpeed, float lag);
  void ShotSpecialProjecttile(float fSpeed, float lag);
  void ShotSkillProjecttile(float fSpeed, float lag);
  void ShotChainLightingProjectTile(int StartCharacterID, int EndCharacterID, float fSpeed, float lag);

  // ---- display; BattleFigure overrides these ----
  virtual void AnimationReset() {}
  virtual void SetShadow(bool /*on*/) {}
  virtual void AddBuffIconHUD(const std::string& /*IconPath*/) {}
  virtual void ReleaseAllApplyBuff() {}  // removes the buffs' visual effects, not the buffs

 protected:
  virtual void Face(const Vector3& point);    // turns to the point at once
  virtual void TurnTo(const Vector3& point);  // turns to the point gradually

  virtual void ShowHP(bool /*update_tick_marks*/) {}
  virtual void ShowSP() {}
  virtual void SetAttackAnimationSpeed(float /*factor*/) {}
  virtual void ShowAttackBuff(int /*damage*/) {}
  virtual void ShowBuffEffect(const Shared<const TBL::BUFFDATA>& /*buff*/) {}
  virtual void ReturnBuffEffect(int /*iBuffID*/) {}
  // The next three functions show damage or healing on this unit. The visual effect depends on `attacker` or `healer`.
  // If no unit caused the damage or healing, callers pass the unit that this unit is attacking (`Target`).
  virtual void ShowDamage(int /*damage*/, Ref<BattleCharacter> /*attacker*/, bool /*critical*/, CharacterDamageType) {}
  virtual void ShowSkillDamage(
      int /*damage*/, Ref<BattleCharacter> /*attacker*/, bool /*is_cell_skill*/, CharacterDamageType) {}
  virtual void ShowHeal(int /*hp*/, Ref<BattleCharacter> /*healer*/, CharacterHealType) {}
  virtual void ShowShot(CharacterState /*attack_state*/, float /*speed*/, float /*lag*/) {}
  virtual void ShowChain(Ref<BattleCharacter> /*target*/, float /*speed*/, float /*lag*/) {}

 private:
  // Returns the number of units of the opposite gender in the unit's own team. For a unit without a gender, returns the
  // number of men.
  int CountOppositeGenderInTeam() const;

  // ---- walking, and the cells that the unit occupies or reserves ----
  void ClearMovement();
  void Walk(float elapsed);  // elapsed: seconds since the last frame
  void StopWalking();
  void Arrive();
  void OccupyCell(int cell);  // also frees the cell that the unit has occupied until now
  void ReleaseDestination();
  void ReleaseCells();  // called when the unit dies

  // ---- attacks, shots and actions ----
  void StartAttack(Ref<BattleCharacter> target, CharacterState attack_state);
  bool CanShoot() const;
  void ApplyAction(const TBL::ACTIONDATA& action, BattleCharacter& actor);

  // ---- effects of a hit ----
  void ApplyDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill);
  // Called after a hit. The attacker may steal life, and this unit gains skill points, falls into a coma or dies.
  void CalculateConsequences(int damage, int previous_hp, Ref<BattleCharacter> attacker, bool is_skill);
  void RecordDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill) const;
  void StealLife(E_BUFFTYPE buff_type, int damage);
  void UseBerserkerBuffAtLowHP();
  void Die(bool is_suicide);
  void FallIntoComa();

  // ---- buffs ----
  void MergeBuff(ApplyBuffInfo& existing, const TBL::BUFFDATA& added);
  void ChangeShield(int change);
  void RepeatEffect(E_BUFFTYPE type, float value);

  // ---- jumps, drags, dashes and pushes ----
  void MoveTo(const Vector3& end, float duration, float height);  // height 0: a straight line
  Routine MoveOverTime(Vector3 end, float duration, float height);
  void ProcessCharacterDashAction(float elapsed);
  void AdvancePush(float elapsed);
  void FinishPush();

  Ref<RunningRoutine> jump_or_drag_;
};
