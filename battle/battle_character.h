#pragma once
#include <array>
#include <map>

#include "battle/apply_buff_info.h"
#include "battle/battle_ai_process.h"
#include "battle/battle_moves.h"
#include "battle/card_info.h"
#include "battle/managed_prefab.h"
#include "battle_view/character_effect_data.h"
#include "engine/animator.h"
#include "protocol/enums.h"

class EffectUnit;
class HUD;
enum class HUDTextStyle;
enum class PlatformCharacterAnimation;
namespace engine {
class AudioSource;
class Figure;
class Motion;
}  // namespace engine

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

// Whose a unit is, for the player at this device. An Alience belongs to his partner.
enum class AllianceType { None, Enemy, Alience, Mine };

// All that a unit is in one fight. Its figure comes from a pool and serves again, so this is reset as a whole.
struct BattleCharacterValues {
  // ---- who it is ----
  int CharacterID = 0, CardID = 0, CardGrade = 0, CardLevel = 0;
  int StarCount = 0;  // its grade, as its bar shows it
  int Gender = 0;     // 1: a man, 2: a woman
  bool Enemy = false, BossMonster = false;
  BattleTeamType TeamType{};
  AllianceType BattleAllianceType{};
  List<CardInfo> SupportCards;

  // ---- how it fares ----
  bool Live = true;
  bool LastCharacter = true, LastAllianceCharacter = false;  // it was the last of its side to fall
  CharacterState State = CharacterState::NONE;
  Ref<BattleCharacter> Target;
  int MaxHP = 100, HP = 100, ShieldHP = 0, MaxSP = 50, SP = 0;
  float AttackRange = 3;                             // cells
  int m_iDeadSoulPoint = 0, m_SoulPointGetUAID = 0;  // what its death gives, and to whom
  std::array<float, static_cast<size_t>(CharacterStat::Max)> m_arrOriginStat{}, m_arrExtendStat{};
  BattleAIProcess m_pkBattleAIProcess;  // its own will, where the fight is decided here

  // ---- buffs ----
  List<Shared<ApplyBuffInfo>> m_ApplyBuffList;        // as they came
  List<E_BUFFTYPE> m_OneApplyBuffList;                // those of this round that come only once
  std::map<int, Ref<EffectUnit>> DicApplyBuffEffect;  // by BUFFDATA
  float m_fApplyHPDecreaseValue = 0;                  // 0: none; else what is left of its MaxHP
  bool onStun = false;
  bool m_bProcessTeleportBuff = false, m_bProcessJumpBuff = false;  // moved by a buff in this step

  // ---- where it stands and goes ----
  int CurrentGridIndex = -1;
  Vector3 MovingPosition, RotationPosition;
  bool FindMovePosition = false;  // it walks
  float MovingDistance = 0;
  List<int> MovingPathList;  // cells
  int MovingPathIndex = 0;
  Vector3 m_vecDashPosition;  // nothing: no dash
  float m_fDashDurationTime = 0, m_fCurDashTime = 0;
  int m_iDashPositionIndex = -1, m_iDashAfterPositionIndex = -1;
  PushEndInfo CharacterPushEndInfo;

  // ---- what is seen of it ----
  bool InitBattleData = false;  // it has entered the battle
  Ref<HUD> CharacterHUD;        // none: nobody sees it
  bool PlaySkill = false, onSkill = false;
  Ref<ManagedPrefab> SkillEffect, CellSkillEffect;
  bool correctionAnimation = false;  // its next blow begins part-way, after so many seconds
  float correctionAnimationTime = 0;
};

// A unit on the board. Whoever decides the fight calls its operations: its own behaviour, or the server's events. Those
// that the server can send are told to whoever writes the fight down.
class BattleCharacter : public ManagedPrefab, public BattleCharacterValues {
 public:
  using CH_EFFECT_TYPE = CharacterEffect::CH_EFFECT_TYPE;
  using EFFECT_ACTIVE_TYPE = CharacterEffectData::EFFECT_ACTIVE_TYPE;
  using DAMAGE_EFFECT_POS = CharacterEffectData::DAMAGE_EFFECT_POS;
  using PARTICLE_TARGET_POS = CharacterEffectData::PARTICLE_TARGET_POS;

  // ---- its figure, as the template has it; all may be missing ----
  int CharacterGradeID = 0;  // the card for which the pool handed it out
  List<CharacterEffect> CharacterEffects;
  List<CharacterAnimationEffect> CharacterAnimationEffects;
  List<Ref<SceneObject>> EffectDummyTransform;  // anchors that animation events count
  std::string SummonEffectPath, SummonEffectName;
  std::string DeathEffect_EffectPath, DeathEffect_Name, DeathEffect_Enemy_EffectPath, DeathEffect_Enemy_Name;
  Ref<Animator> CharacterAnimator;
  Ref<engine::Figure> renderer;
  Ref<engine::AudioSource> audio;
  Ref<SceneObject> Shadow, Stand;
  Ref<SceneObject> HUD_Transform, Center, FX_Hit, FX_Bottom, FX_Head;
  Ref<SceneObject> FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04;

  // ---- what it makes of that ----
  std::map<CH_EFFECT_TYPE, std::string> DicEffectName;      // names of pooled effects
  std::map<EFFECT_ACTIVE_TYPE, std::string> DicActiveName;  // the same
  Ref<SceneObject> Bullet_1_Transform, Bullet_2_Transform, SpecialBullet_Transform, SkillBullet_Transform;
  DAMAGE_EFFECT_POS AttackDamageHitPos_1{}, AttackDamageHitPos_2{}, SpecialDamageHitPos{}, SkillDamageHitPos{},
      SkillHitPos{};                   // on whom it hits
  bool AttackSelectParameter = false;  // it has two blows, which take turns

  void OnCreated() override;
  void OnStart() override { ChangeCharacterState(CharacterState::IDLE); }
  void OnFrame() override;
  void OnHidden() override;
  void PreLoad() override;

  // ---- entering a battle ----
  void InitializeBattleData();
  List<int> SetApplySupportCard();  // the buffs that they gave
  void SetShadow(bool on);
  void SetActivePVEAIProcess(bool bActive, int iTableID, int iGrade, int iLevel, float AttackDamagePer);
  Ref<SceneObject> GetParticleTargetPos(PARTICLE_TARGET_POS TargetPos) const;

  // ---- stats (battle_character_stats.cpp) ----
  void InitializeInfo();
  void AddOriginStat(CharacterStat eStat, float fValue) { m_arrOriginStat[static_cast<size_t>(eStat)] += fValue; }
  void AddExtendStat(CharacterStat eStat, float fValue) { m_arrExtendStat[static_cast<size_t>(eStat)] += fValue; }
  float GetCharacterStatValue(CharacterStat eStat) const;
  void RefreshCharacterStatBuff(CharacterStat eStat, float fPrevValue, float fNewValue, int iApplyType);
  void UpdateAttackSpeed();
  int GetAddSkillEffectValue(int iOriginSkillEffectValue, int DotCount) const;
  void RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP, bool ForceChangeRule);
  void RefreshCharacterSP(int iSP, int iMaxSP);

  // ---- states and actions (battle_character_actions.cpp) ----
  void ChangeCharacterState(CharacterState CharState);
  void ProcessCharacterStateUpdate(float DeltaTime);
  void SetWait(int iCellIndex);
  void SetCharacterMove(int iPositionIndex);  // to a cell at once
  void SetPosition(int positionIndex);
  void SetMove(int MoveCellIndex);
  void SetAttack(Ref<BattleCharacter> TargetCharacter, float time);
  void SetSpecialAttack(Ref<BattleCharacter> TargetCharacter, float time);
  void SetSkillPlay(Ref<BattleCharacter> target, float time);
  void SetPlaySkill(bool bPlaySkill);
  void SetSkillCancel(int iPositionIndex);
  void SetWinPose(int iPositionIndex);
  void SetDie(bool bIsSuicideBombing, int iSoulPoint, int UAID);
  void CharacterBattleResultPose(int iPositionIndex, BattleResultPoseType ePoseType);
  void SetTarget(Ref<BattleCharacter> target, bool bImmediatelyRotation);
  void LookTarget();
  void AnimationReset();
  void CorrectionAnimation();
  void ChangePlatformBossMonsterAnimation(PlatformCharacterAnimation ChangeAnimation);
  void SetOnSkill(bool on);
  void ResetMovingPathInfo() { MovingPathList.clear(), MovingPathIndex = 0; }

  // ---- what the tables have it do (battle_character_table_actions.cpp) ----
  void ProcessBattleAction(int iActionID);
  void ProcessCountAction();
  bool IsEnableApplyBattleAction(bool CheckHide) const;
  bool IsStateAbnormality() const;
  bool IsEnablePlaySkill(Ref<BattleCharacter> TargetCharacter) const;
  bool IsSkillEffectOnState() const;
  const List<int>& GetSkillApplyCellIndexList() const;

  // ---- damage and healing (battle_character_damage.cpp) ----
  void SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
      CharacterDamageType damageType, int sp, bool bIsBuffDamage);  // sp: -1 leaves its skill points
  void SetTakeSkillDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, int iSkillID, float time,
      CharacterDamageType damageType, bool bIsCellSkill, int sp);
  void SetTakeHP(
      CharacterHealType eHealType, int iHP, Ref<BattleCharacter> iActionCharacter, int iActionID, float time);
  int ProcessDamage(int iDamage, bool bSkillDamage) const;  // what its armour lets through
  void SetSP(int iSP);
  int GetIncreaseAfterSP(int iIncreaseSP) const;
  void SetComa(float fRevivalTime, int iRevivalHP, int iBuffID);
  void SetShield(int iShieldHP);

  // ---- buffs (battle_character_buffs.cpp) ----
  void TakeBuff(int iBuffID, float fBuffValue, bool bTake);  // false takes it away
  void AddApplyBuff(int iBuffID);
  void UpdateApplyBuffInfo(const ApplyBuffInfo& ApplyBuffInfo, float fPrevValue, bool bAdd);
  void ProcessApplyBuff(float fDeltaTime);
  void ProcessApplyBuffDotAction(ApplyBuffInfo& ApplyBuffInfo, float fDeltaTime);
  void DeleteApplyBuff(int iBuffID);
  void DeleteApplyBuff(E_BUFFTYPE eBuffType);
  void DeleteAllApplyBuff() { m_ApplyBuffList.clear(); }  // and leaves what they changed
  void DeleteAllOneApplyBuff() { m_OneApplyBuffList.clear(); }
  void ReleaseAllApplyBuff();  // their effects alone
  void AddBuffIconHUD(const std::string& IconPath);
  bool CheckApplyBuff(E_BUFFTYPE eBuffType) const;  // one that still counts
  bool CheckOneApplyBuff(E_BUFFTYPE eBuffType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // the first, or none
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE eBuffType, E_REITERATIONTYPE eReiterationType) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(int iBuffID) const;
  Shared<ApplyBuffInfo> GetSameApplyBuffInfo(
      E_BUFFTYPE eBuffType, BuffActionType eBuffActionType, int iValueType) const;
  List<int> GetAllApplyBuffInfo(E_BUFFTYPE eBuffType) const;  // BUFFDATA, each once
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
  void Land(int cell);
  void Dash(int iDashPositionIndex, float fDashDurationTime, int iDashAfterPositionIndex);
  bool IsCurrentDash() const { return m_vecDashPosition != Vector3(); }
  void ResetDashInfo();
  void PushEnd(int StartPositionIndex, int PushEndPositionIndex, float PushEndDurationTime, int PushEndAttackerID,
      int Damage, const List<int>& BuffList);
  void ResetPushEndInfo() { CharacterPushEndInfo.ResetData(); }
  void PlayCellSkillEffect(int iCellIndex, int iSkillID);
  void StopCellSkillEffect();

  // ---- shots and what is only seen (battle_character_shots.cpp) ----
  void ShotProjecttile(float fSpeed, float time);
  void ShotSpecialProjecttile(float fSpeed, float time);
  void ShotSkillProjecttile(float fSpeed, float fTime);
  void ShotChainLightingProjectTile(int StartCharacterID, int EndCharacterID, float fSpeed, float time);
  void FlashEffect();
  void ResetFlashEffect();
  void SetDamageEffectTransform(DAMAGE_EFFECT_POS type, Ref<ManagedPrefab> obj, Ref<BattleCharacter> attacker) const;
  void AppearanceEffect();
  void LoadSummonEffect();

 private:
  void Register(const CharacterEffectData& effect);
  int CountOtherGender() const;  // of its own team
  void ShowSP();

  // ---- walking, and its marks on the board ----
  void Halt();
  void Walk(float elapsed);
  void StopWalking();
  void Arrive();
  void StandOn(int cell);
  void GiveGoalBack();
  void LeaveGrid();
  void TurnTo(const Vector3& point);
  Routine Turn();
  void Strike(Ref<BattleCharacter> target, CharacterState blow);
  void EndSkillEffect(Ref<ManagedPrefab> effect);
  void TakeAction(const TBL::ACTIONDATA& action, BattleCharacter& actor);

  // ---- what a hit does ----
  void Suffer(int damage, Ref<BattleCharacter> attacker, bool skill);
  void Record(int damage, Ref<BattleCharacter> attacker, bool skill) const;
  void StealLife(E_BUFFTYPE type, int from);
  void GoBerserk();
  void Fall(bool suicide);
  void FallIntoComa();

  void Merge(ApplyBuffInfo& buff, const TBL::BUFFDATA& more);
  void DoDotAction(E_BUFFTYPE type, float value);
  void ShowBuffEffect(const Shared<const TBL::BUFFDATA>& row);
  void ReturnBuffEffect(int iBuffID);

  void MoveTo(const Vector3& place, float duration, float height);
  Routine Fly(Vector3 end, float duration, float height);
  void ProcessCharacterDashAction(float elapsed);
  void ProcessPushEnd(float elapsed);
  void LandPushed();

  void Print(const std::string& text, HUDTextStyle style, float scale = 1) const;
  void ShowHit(const BattleCharacter& from, EFFECT_ACTIVE_TYPE type, CH_EFFECT_TYPE otherwise, DAMAGE_EFFECT_POS at);
  void Fire(EFFECT_ACTIVE_TYPE type, const Ref<SceneObject>& muzzle, float speed, float time);

  Ref<Running> turning_, moving_;
  Ref<engine::Motion> flash_, appearance_;
};
