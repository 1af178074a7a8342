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

// The owner of a unit, as seen from the player at this device. Alience: the player's partner.
enum class AllianceType { None, Enemy, Alience, Mine };

// The state of a unit in one fight. Units come from a pool and are reused, so Fight::CreateCharacter resets all these
// members.
struct BattleCharacterValues {
  // ---- identity ----
  int CharacterID = 0, CardID = 0, CardGrade = 0, CardLevel = 0;
  int StarCount = 0;  // stars on the health bar, which show CardGrade
  int Gender = 0;     // 0: none, 1: man, 2: woman
  bool Enemy = false, BossMonster = false;
  BattleTeamType TeamType{};
  AllianceType BattleAllianceType{};
  List<CardInfo> SupportCards;

  // ---- state and stats ----
  bool Live = true;
  bool LastCharacter = true;           // when the unit died, no enemy was left; only set for enemies
  bool LastAllianceCharacter = false;  // when the unit died, no ally was left; only set in mazes and in co-op
  CharacterState State = CharacterState::NONE;
  Ref<BattleCharacter> Target;  // the target of the current attack or skill
  // SP: skill points. A unit uses its skill when it has MaxSP of them.
  int MaxHP = 100, HP = 100, ShieldHP = 0, MaxSP = 50, SP = 0;
  float AttackRange = 3;       // cells
  int m_iDeadSoulPoint = 0;    // soul points, with which players buy cards, for the death of this unit
  int m_SoulPointGetUAID = 0;  // account id of the player who gets m_iDeadSoulPoint
  std::array<float, static_cast<size_t>(CharacterStat::Max)> m_arrOriginStat{}, m_arrExtendStat{};  // see AddOriginStat
  BattleAIProcess m_pkBattleAIProcess;  // decides what the unit does

  // ---- buffs ----
  List<Shared<ApplyBuffInfo>> m_ApplyBuffList;  // in the order in which the unit got them
  // Types of the buffs with E_REITERATIONTYPE::OneApply that the unit has had in this round. It can't get them again.
  List<E_BUFFTYPE> m_OneApplyBuffList;
  float m_fApplyHPDecreaseValue = 0;  // the factor by which HPDecrease buffs reduce MaxHP; 0: no such buff
  bool onStun = false;
  // A Teleport or Jump buff took effect in this step of the fight. Until the step ends, the unit does not act, and no
  // enemy chooses it as its target.
  bool m_bProcessTeleportBuff = false, m_bProcessJumpBuff = false;

  // ---- position and movement ----
  int CurrentGridIndex = -1;
  Vector3 MovingPosition, RotationPosition;  // the points to which the unit walks and turns
  bool FindMovePosition = false;             // the unit is walking
  float MovingDistance = 0;                  // distance from the start of this walk to MovingPosition
  List<int> MovingPathList;                  // cells
  int MovingPathIndex = 0;
  Vector3 m_vecDashPosition;  // the point at which a dash ends; zero: no dash
  float m_fDashDurationTime = 0, m_fCurDashTime = 0;
  int m_iDashPositionIndex = -1;       // the cell of m_vecDashPosition, on which the dash's target stands
  int m_iDashAfterPositionIndex = -1;  // the free cell to which the unit moves after the dash
  PushEndInfo CharacterPushEndInfo;

  // ---- display ----
  bool InitBattleData = false;       // the unit has entered the battle
  bool correctionAnimation = false;  // the next attack's animation skips correctionAnimationTime; never set at present
  float correctionAnimationTime = 0;
};

// A unit on the board. If this program decides the fight, the unit's BattleAIProcess calls the functions that change
// the unit. Otherwise, the handlers of the server's messages call them. Functions for which there is such a message
// also pass this message to Fight::OnReport. Nothing is displayed here: BattleFigure overrides the display functions.
class BattleCharacter : public ManagedPrefab, public BattleCharacterValues {
 public:
  int CharacterGradeID = 0;  // id of the card for which ObjectPoolManager handed out the unit

  void OnStart() override { ChangeCharacterState(CharacterState::IDLE); }
  void OnFrame() override;

  // ---- entering a battle ----
  virtual void InitializeBattleData() { InitBattleData = true; }
  List<int> SetApplySupportCard();  // returns the ids of the buffs that the cards gave
  void SetActivePVEAIProcess(bool bActive, int iCardID, int iGrade, int iLevel, float fAttackDamageFactor);

  // ---- stats (battle_character_stats.cpp) ----
  void InitializeInfo();
  // A stat is the sum of an origin value, which comes from the card and the player's masteries, and an extended value,
  // which comes from buffs. For AttackSpeed, the origin value is always 1, and all the rest is extended.
  void AddOriginStat(CharacterStat eStat, float fValue) { m_arrOriginStat[static_cast<size_t>(eStat)] += fValue; }
  void AddExtendStat(CharacterStat eStat, float fValue) { m_arrExtendStat[static_cast<size_t>(eStat)] += fValue; }
  float GetCharacterStatValue(CharacterStat eStat) const;
  // Replaces the part of a stat that comes from a buff. iValueType: see BUFFDATA::ValueType.
  void RefreshCharacterStatBuff(CharacterStat eStat, float fPrevValue, float fNewValue, int iValueType);
  void UpdateAttackSpeed();
  // The damage that buffs add to each hit of a skill. iHitCount: 0 if the skill hits only once.
  int GetAddSkillEffectValue(int iSkillDamage, int iHitCount) const;
  // bForceTickUpdate: redraws the tick marks of the health bar even if iMaxHP has not changed.
  void RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP, bool bForceTickUpdate);
  void RefreshCharacterSP(int iSP, int iMaxSP);

  // ---- states, walking and attacks (battle_character_actions.cpp) ----
  virtual void ChangeCharacterState(CharacterState CharState);
  void ProcessCharacterStateUpdate(float DeltaTime);
  void SetWait(int iCellIndex);
  void SetCharacterMove(int iPositionIndex);  // places the unit's object on a cell; CurrentGridIndex stays the same
  void SetPosition(int positionIndex);        // also changes CurrentGridIndex; -1 is ignored
  void SetMove(int MoveCellIndex);
  void SetAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/);
  void SetSpecialAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/);
  void SetSkillPlay(Ref<BattleCharacter> target, float /*time*/);
  void SetSkillCancel(int iPositionIndex);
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
  bool IsEnableApplyBattleAction(bool CheckHide) const;  // can be a target; CheckHide: not with a Hide buff
  bool IsStateAbnormality() const;
  bool IsEnablePlaySkill(Ref<BattleCharacter> TargetCharacter) const;
  bool IsSkillEffectOnState() const;  // the visual effects of the unit's skill may continue
  const List<int>& GetSkillApplyCellIndexList() const;

  // ---- damage and healing (battle_character_damage.cpp) ----
  // sp: the unit's new skill points; -1: unchanged.
  // time: seconds by which this client's fight is behind the server's. If it is too long, the damage or healing takes
  // effect, but is not shown.
  void SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
      CharacterDamageType damageType, int sp, bool bIsBuffDamage);
  void SetTakeSkillDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, int iSkillID, float time,
      CharacterDamageType damageType, bool bIsCellSkill, int sp);
  void SetTakeHP(
      CharacterHealType eHealType, int iHP, Ref<BattleCharacter> HealerCharacter, int iSkillOrBuffID, float time);
  int ProcessDamage(int iDamage, bool bSkillDamage) const;  // the damage that gets through the unit's armour
  void SetSP(int iSP);
  int GetIncreaseAfterSP(int iIncreaseSP) const;  // the skill points that the unit would have after gaining iIncreaseSP
  void SetComa(float fRevivalTime, int iRevivalHP, int iBuffID);
  void SetShield(int iShieldHP);

  // ---- buffs (battle_character_buffs.cpp) ----
  // Gives the unit a buff or, if bTake is false, removes it. fBuffValue is only reported and displayed: the buff's
  // effect comes from its row in the table.
  void TakeBuff(int iBuffID, float fBuffValue, bool bTake);
  void AddApplyBuff(int iBuffID);
  // Applies the change of a buff's value to the unit's stats or shield. bAdd: false if the buff was removed.
  void UpdateApplyBuffInfo(const ApplyBuffInfo& buff, float fPrevValue, bool bAdd);
  void ProcessApplyBuff(float fDeltaTime);
  void ProcessApplyBuffDotAction(ApplyBuffInfo& buff, float fDeltaTime);
  void DeleteApplyBuff(int iBuffID);
  void DeleteApplyBuff(E_BUFFTYPE eBuffType);
  void DeleteAllApplyBuff() { m_ApplyBuffList.clear(); }  // does not undo their changes of the stats
  void DeleteAllOneApplyBuff() { m_OneApplyBuffList.clear(); }
  bool CheckApplyBuff(E_BUFFTYPE eBuffType) const;  // ignores expired buffs
  bool CheckOneApplyBuff(E_BUFFTYPE eBuffType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // the first buff of the type, or empty
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType, E_REITERATIONTYPE eReiterationType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(int iBuffID) const;
  Shared<ApplyBuffInfo> GetSameApplyBuffInfo(
      E_BUFFTYPE eBuffType, BuffActionType eBuffActionType, int iValueType) const;
  List<int> GetAllApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // BUFFDATA ids, each once
  int GetApplyBuffID(E_BUFFTYPE eBuffType) const;             // 0: none
  int GetSameTypeApplyBuffCount(E_BUFFTYPE eBuffType) const;
  // The sum of all buffs of the type. Values that are fractions count as fractions of fOriginValue.
  float GetApplyBuffValue(E_BUFFTYPE eBuffType, float fOriginValue) const;
  static bool IsStateAbnormalityBuff(int iBuffID);

  // ---- jumps, drags, dashes and pushes (battle_character_moves.cpp) ----
  void SetJump(int jumpIndex, float fJumpDurationTime);
  void SetJump(Vector3 JumpPos, float fJumpDurationTime);
  static Vector3 GetPointOnBezierCurve(const Vector3& startPos, const Vector3& startUpPos, const Vector3& targetUpPos,
      const Vector3& targetPos, float t);
  void SetDragMove(int DragIndex, float fDragMoveDurationTime);
  void SetDragMove(Vector3 DragMovePos, float fDragMoveDurationTime);
  // Both also occupy the cell at the start, and call Land at the end. Used only if this program decides the fight.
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
  // These functions show a shot. time: seconds by which this client's fight is behind the server's. The shot skips this
  // part of its flight.
  void ShotProjecttile(float fSpeed, float time);
  void ShotSpecialProjecttile(float fSpeed, float time);
  void ShotSkillProjecttile(float fSpeed, float time);
  void ShotChainLightingProjectTile(int StartCharacterID, int EndCharacterID, float fSpeed, float time);

  // ---- display; BattleFigure overrides these ----
  virtual void AnimationReset() {}
  virtual void SetShadow(bool /*on*/) {}
  virtual void AddBuffIconHUD(const std::string& /*IconPath*/) {}
  virtual void ReleaseAllApplyBuff() {}  // removes the buffs' visual effects, not the buffs

 protected:
  virtual void Face(const Vector3& point);    // turns to the point at once
  virtual void TurnTo(const Vector3& point);  // turns to the point gradually

  virtual void ShowHP(bool /*update_ticks*/) {}
  virtual void ShowSP() {}
  virtual void ShowAttackSpeed(float /*factor*/) {}
  virtual void ShowAttackBuff(int /*damage*/) {}
  virtual void ShowBuffEffect(const Shared<const TBL::BUFFDATA>& /*buff*/) {}
  virtual void ReturnBuffEffect(int /*iBuffID*/) {}
  virtual void ShowDamage(int /*damage*/, Ref<BattleCharacter> /*attacker*/, bool /*critical*/, CharacterDamageType) {}
  virtual void ShowSkillDamage(
      int /*damage*/, Ref<BattleCharacter> /*attacker*/, bool /*is_cell_skill*/, CharacterDamageType) {}
  virtual void ShowHeal(int /*hp*/, Ref<BattleCharacter> /*healer*/, CharacterHealType) {}
  virtual void ShowShot(CharacterState /*attack_state*/, float /*speed*/, float /*time*/) {}
  virtual void ShowChain(Ref<BattleCharacter> /*target*/, float /*speed*/, float /*time*/) {}

 private:
  int CountOppositeGender() const;  // units of the opposite gender in the unit's own team

  // ---- walking, and the cells that the unit occupies or reserves ----
  void ClearMovement();
  void Walk(float elapsed);  // elapsed: seconds since the last frame, as in all functions here
  void StopWalking();
  void Arrive();
  void OccupyCell(int cell);  // also releases the cell that the unit occupied before
  void ReleaseDestination();
  void ReleaseCells();

  // ---- attacks, shots and actions ----
  void StartAttack(Ref<BattleCharacter> target, CharacterState attack_state);
  bool CanShoot() const;
  void ApplyAction(const TBL::ACTIONDATA& action, BattleCharacter& actor);

  // ---- effects of a hit ----
  void ApplyDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill);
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
  void MoveTo(const Vector3& end, float duration, float height);  // height: of the arc; 0 for a straight line
  Routine MoveOverTime(Vector3 end, float duration, float height);
  void ProcessCharacterDashAction(float elapsed);
  void ProcessPushEnd(float elapsed);
  void FinishPush();

  Ref<RunningRoutine> jump_or_drag_;
};
