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

// The state of a unit in one fight. Units come from a pool and are reused: Fight::CreateCharacter resets all of this.
struct BattleCharacterValues {
  // ---- identity ----
  int CharacterID = 0, CardID = 0, CardGrade = 0, CardLevel = 0;
  int StarCount = 0;  // the grade that its health bar shows
  int Gender = 0;     // 1: a man, 2: a woman
  bool Enemy = false, BossMonster = false;
  BattleTeamType TeamType{};
  AllianceType BattleAllianceType{};
  List<CardInfo> SupportCards;

  // ---- state and stats ----
  bool Live = true;
  bool LastCharacter = true;           // the unit was the last living enemy
  bool LastAllianceCharacter = false;  // when the unit died, no ally was alive any more
  CharacterState State = CharacterState::NONE;
  Ref<BattleCharacter> Target;
  int MaxHP = 100, HP = 100, ShieldHP = 0, MaxSP = 50, SP = 0;
  float AttackRange = 3;                             // cells
  int m_iDeadSoulPoint = 0, m_SoulPointGetUAID = 0;  // soul points for its death; UAID of the player who gets them
  std::array<float, static_cast<size_t>(CharacterStat::Max)> m_arrOriginStat{}, m_arrExtendStat{};
  BattleAIProcess m_pkBattleAIProcess;  // decides what the unit does

  // ---- buffs ----
  List<Shared<ApplyBuffInfo>> m_ApplyBuffList;  // in the order in which the unit got them
  List<E_BUFFTYPE> m_OneApplyBuffList;          // types of OneApply buffs that the unit can't get again in this round
  float m_fApplyHPDecreaseValue = 0;            // fraction of MaxHP that HPDecrease buffs leave; 0: no such buff
  bool onStun = false;
  bool m_bProcessTeleportBuff = false, m_bProcessJumpBuff = false;  // a buff moved the unit in this step

  // ---- position and movement ----
  int CurrentGridIndex = -1;
  Vector3 MovingPosition, RotationPosition;  // the points to which the unit walks and turns
  bool FindMovePosition = false;             // the unit is walking
  float MovingDistance = 0;
  List<int> MovingPathList;  // cells
  int MovingPathIndex = 0;
  Vector3 m_vecDashPosition;  // zero while there is no dash
  float m_fDashDurationTime = 0, m_fCurDashTime = 0;
  int m_iDashPositionIndex = -1, m_iDashAfterPositionIndex = -1;
  PushEndInfo CharacterPushEndInfo;

  // ---- display ----
  bool InitBattleData = false;       // the unit has entered the battle
  bool correctionAnimation = false;  // the next attack's animation skips its first correctionAnimationTime seconds
  float correctionAnimationTime = 0;
};

// A unit on the board. Its operations are called by its own BattleAIProcess or, when the server decides the fight, by
// the server's messages. Operations that have such a message pass it to Fight::OnReport. This class displays nothing:
// BattleFigure overrides the virtual functions for that.
class BattleCharacter : public ManagedPrefab, public BattleCharacterValues {
 public:
  int CharacterGradeID = 0;  // the card id for which the pool handed out the unit

  void OnStart() override { ChangeCharacterState(CharacterState::IDLE); }
  void OnFrame() override;

  // ---- entering a battle ----
  virtual void InitializeBattleData() { InitBattleData = true; }
  List<int> SetApplySupportCard();  // returns the ids of the buffs that the cards gave
  void SetActivePVEAIProcess(bool bActive, int iTableID, int iGrade, int iLevel, float AttackDamagePer);

  // ---- stats (battle_character_stats.cpp) ----
  void InitializeInfo();
  // A stat is the sum of its origin value, from the card and masteries, and its extended value, from buffs. Attack
  // speed is an exception: the card's value also counts as extended.
  void AddOriginStat(CharacterStat eStat, float fValue) { m_arrOriginStat[static_cast<size_t>(eStat)] += fValue; }
  void AddExtendStat(CharacterStat eStat, float fValue) { m_arrExtendStat[static_cast<size_t>(eStat)] += fValue; }
  float GetCharacterStatValue(CharacterStat eStat) const;
  // Replaces the part of a stat that comes from a buff. iApplyType: the buff's ValueType
  void RefreshCharacterStatBuff(CharacterStat eStat, float fPrevValue, float fNewValue, int iApplyType);
  void UpdateAttackSpeed();
  int GetAddSkillEffectValue(int iOriginSkillEffectValue, int DotCount) const;  // skill damage that buffs add
  // ForceChangeRule: redraws the tick marks of the health bar even if iMaxHP has not changed
  void RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP, bool ForceChangeRule);
  void RefreshCharacterSP(int iSP, int iMaxSP);

  // ---- states and orders (battle_character_actions.cpp) ----
  virtual void ChangeCharacterState(CharacterState CharState);
  void ProcessCharacterStateUpdate(float DeltaTime);
  void SetWait(int iCellIndex);
  void SetCharacterMove(int iPositionIndex);  // puts the unit on a cell, without walking
  void SetPosition(int positionIndex);
  void SetMove(int MoveCellIndex);
  void SetAttack(Ref<BattleCharacter> TargetCharacter, float time);
  void SetSpecialAttack(Ref<BattleCharacter> TargetCharacter, float time);
  void SetSkillPlay(Ref<BattleCharacter> target, float time);
  void SetSkillCancel(int iPositionIndex);
  void SetWinPose(int iPositionIndex);
  void SetDie(bool bIsSuicideBombing, int iSoulPoint, int UAID);
  void CharacterBattleResultPose(int iPositionIndex, BattleResultPoseType ePoseType);
  void SetTarget(Ref<BattleCharacter> target, bool bImmediatelyRotation);
  void LookTarget();
  void ResetMovingPathInfo() {
    MovingPathList.clear();
    MovingPathIndex = 0;
  }

  // ---- actions from the tables, and their conditions (battle_character_table_actions.cpp) ----
  void ProcessBattleAction(int iActionID);  // an ACTIONDATA id
  void ProcessCountAction();
  bool IsEnableApplyBattleAction(bool CheckHide) const;  // can be a target; CheckHide: hidden units can't
  bool IsStateAbnormality() const;
  bool IsEnablePlaySkill(Ref<BattleCharacter> TargetCharacter) const;
  bool IsSkillEffectOnState() const;
  const List<int>& GetSkillApplyCellIndexList() const;

  // ---- damage and healing (battle_character_damage.cpp) ----
  // sp: the unit's new skill points; -1: unchanged
  // time: seconds by which this client's fight is behind the server's; late events are not shown
  void SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
      CharacterDamageType damageType, int sp, bool bIsBuffDamage);
  void SetTakeSkillDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, int iSkillID, float time,
      CharacterDamageType damageType, bool bIsCellSkill, int sp);
  void SetTakeHP(
      CharacterHealType eHealType, int iHP, Ref<BattleCharacter> iActionCharacter, int iActionID, float time);
  int ProcessDamage(int iDamage, bool bSkillDamage) const;  // the damage that remains after the unit's armour
  void SetSP(int iSP);
  int GetIncreaseAfterSP(int iIncreaseSP) const;  // the skill points that the unit would then have
  void SetComa(float fRevivalTime, int iRevivalHP, int iBuffID);
  void SetShield(int iShieldHP);

  // ---- buffs (battle_character_buffs.cpp) ----
  void TakeBuff(int iBuffID, float fBuffValue, bool bTake);  // bTake: false removes the buff
  void AddApplyBuff(int iBuffID);
  void UpdateApplyBuffInfo(const ApplyBuffInfo& ApplyBuffInfo, float fPrevValue, bool bAdd);
  void ProcessApplyBuff(float fDeltaTime);
  void ProcessApplyBuffDotAction(ApplyBuffInfo& ApplyBuffInfo, float fDeltaTime);
  void DeleteApplyBuff(int iBuffID);
  void DeleteApplyBuff(E_BUFFTYPE eBuffType);
  void DeleteAllApplyBuff() { m_ApplyBuffList.clear(); }  // keeps the buffs' changes to the stats
  void DeleteAllOneApplyBuff() { m_OneApplyBuffList.clear(); }
  bool CheckApplyBuff(E_BUFFTYPE eBuffType) const;  // ignores expired buffs
  bool CheckOneApplyBuff(E_BUFFTYPE eBuffType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // the first one, or empty
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType, E_REITERATIONTYPE eReiterationType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(int iBuffID) const;
  Shared<ApplyBuffInfo> GetSameApplyBuffInfo(
      E_BUFFTYPE eBuffType, BuffActionType eBuffActionType, int iValueType) const;
  List<int> GetAllApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // BUFFDATA ids, each once
  int GetApplyBuffID(E_BUFFTYPE eBuffType) const;             // 0: none
  int GetSameTypeApplyBuffCount(E_BUFFTYPE eBuffType) const;
  float GetApplyBuffValue(E_BUFFTYPE eBuffType, float fOriginValue) const;
  static bool IsStateAbnormalityBuff(int iBuffID);

  // ---- jumps, drags, dashes and pushes (battle_character_moves.cpp) ----
  void SetJump(int jumpIndex, float fJumpDurationTime);
  void SetJump(Vector3 JumpPos, float fJumpDurationTime);
  static Vector3 GetPointOnBezierCurve(const Vector3& startPos, const Vector3& startUpPos, const Vector3& targetUpPos,
      const Vector3& targetPos, float t);
  void SetDragMove(int DragIndex, float fDragMoveDurationTime);
  void SetDragMove(Vector3 DragMovePos, float fDragMoveDurationTime);
  void StartJumpMove(int iJumpMoveIndex, float fDurationTime);
  void StartDragMove(int DragMoveIndex, float fDurationTime);
  void Land(int cell);  // ends a movement on this cell
  void Dash(int iDashPositionIndex, float fDashDurationTime, int iDashAfterPositionIndex);
  bool IsCurrentDash() const { return m_vecDashPosition != Vector3(); }
  void ResetDashInfo();
  void PushEnd(int StartPositionIndex, int PushEndPositionIndex, float PushEndDurationTime, int PushEndAttackerID,
      int Damage, const List<int>& BuffList);
  void ResetPushEndInfo() { CharacterPushEndInfo.ResetData(); }
  virtual void PlayCellSkillEffect(int iCellIndex, int iSkillID);

  // ---- shots (battle_character_actions.cpp) ----
  void ShotProjecttile(float fSpeed, float time);
  void ShotSpecialProjecttile(float fSpeed, float time);
  void ShotSkillProjecttile(float fSpeed, float fTime);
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
  virtual void ShowShot(CharacterState /*attack*/, float /*speed*/, float /*time*/) {}
  virtual void ShowChain(Ref<BattleCharacter> /*to*/, float /*speed*/, float /*time*/) {}

 private:
  int CountOppositeGender() const;  // units of the opposite gender in the unit's own team

  // ---- walking, and the cells that the unit occupies or reserves ----
  void ClearMovement();
  void Walk(float elapsed);  // elapsed: seconds since the last frame, as in all functions here
  void StopWalking();
  void Arrive();
  void OccupyCell(int cell);  // and releases the cell that the unit occupied before
  void ReleaseDestination();
  void ReleaseCells();
  void StartAttack(Ref<BattleCharacter> target, CharacterState attack);
  bool CanShoot() const;
  void ApplyAction(const TBL::ACTIONDATA& action, BattleCharacter& actor);

  // ---- effects of a hit ----
  void ApplyDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill);
  void RecordDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill) const;
  void StealLife(E_BUFFTYPE buff_type, int damage);
  void GoBerserkIfWeak();
  void Die(bool is_suicide);
  void FallIntoComa();

  void Merge(ApplyBuffInfo& buff, const TBL::BUFFDATA& added);
  void DoDotAction(E_BUFFTYPE type, float value);

  void MoveTo(const Vector3& end, float duration, float height);  // height: of the arc; 0 for a straight line
  Routine Fly(Vector3 end, float duration, float height);
  void ProcessCharacterDashAction(float elapsed);
  void ProcessPushEnd(float elapsed);
  void FinishPush();

  Ref<Running> moving_;
};
