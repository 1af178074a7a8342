#pragma once
#include <array>

#include "battle/battle_ai_process.h"
#include "battle/managed_prefab.h"
#include "engine/animator.h"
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

// All that a unit is in one fight. Its figure comes from a pool and serves again, so this is reset as a whole.
struct BattleCharacterValues {
  int CharacterID = 0, CardID = 0, CardGrade = 0, CardLevel = 0;
  bool Enemy = false, Live = true;
  BattleTeamType TeamType{};
  CharacterState State = CharacterState::NONE;
  Ref<BattleCharacter> Target;
  int MaxHP = 100, HP = 100, ShieldHP = 0, MaxSP = 50, SP = 0;
  float AttackRange = 3;  // cells
  int CurrentGridIndex = -1;
  int m_iDeadSoulPoint = 0, m_SoulPointGetUAID = 0;  // what its death gives, and to whom
  bool InitBattleData = false;                       // it has entered the battle
  std::array<float, static_cast<size_t>(CharacterStat::Max)> m_arrOriginStat{}, m_arrExtendStat{};
  BattleAIProcess m_pkBattleAIProcess;  // its own will, where the fight is decided here

  // ---- walking ----
  bool FindMovePosition = false;
  Vector3 MovingPosition;
  float MovingDistance = 0;
  List<int> MovingPathList;  // cells
  int MovingPathIndex = 0;
};

// A unit on the board. Whoever decides the fight calls its operations: its own behaviour, or the server's events. Those
// that the server can send are told to whoever writes the fight down.
class BattleCharacter : public ManagedPrefab, public BattleCharacterValues {
 public:
  int CharacterGradeID = 0;         // its card, with rating and level
  Ref<Animator> CharacterAnimator;  // none: nobody sees it

  void OnStart() override { ChangeCharacterState(CharacterState::IDLE); }
  void OnFrame() override;

  // ---- stats ----
  void AddOriginStat(CharacterStat eStat, float fValue) { m_arrOriginStat[static_cast<size_t>(eStat)] += fValue; }
  void AddExtendStat(CharacterStat eStat, float fValue) { m_arrExtendStat[static_cast<size_t>(eStat)] += fValue; }
  float GetCharacterStatValue(CharacterStat eStat) const {
    return m_arrOriginStat[static_cast<size_t>(eStat)] + m_arrExtendStat[static_cast<size_t>(eStat)];
  }

  // ---- actions (battle_character_actions.cpp) ----
  void ChangeCharacterState(CharacterState CharState);
  void SetWait(int iCellIndex);
  void SetCharacterMove(int iPositionIndex);  // to a cell at once
  void SetPosition(int positionIndex);
  void SetMove(int MoveCellIndex);
  void SetAttack(Ref<BattleCharacter> TargetCharacter);
  void SetWinPose(int iPositionIndex);
  void SetDie(int iSoulPoint, int UAID);
  void CharacterBattleResultPose(BattleResultPoseType ePoseType);
  bool IsEnableApplyBattleAction() const { return Live && State != CharacterState::COMA; }

  // ---- damage (battle_character_damage.cpp) ----
  void RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP);
  void SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
      CharacterDamageType damageType, int sp);              // -1 leaves its skill points
  int ProcessDamage(int iDamage, bool bSkillDamage) const;  // what its armour lets through
  void SetSP(int iSP);
  int GetIncreaseAfterSP(int iIncreaseSP) const;

 private:
  void Halt();
  void Walk(float elapsed);
  void Arrive();
};
