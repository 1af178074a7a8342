#pragma once
#include "battle/battle_moves.h"
#include "battle/battle_project_tile.h"
#include "battle/skill_info.h"
#include "protocol/enums.h"

class BattleCharacter;
enum class CharacterStat;

// Decides which enemy a unit fights, where the unit goes and when it hits. Inactive if the server decides the fight.
class BattleAIProcess {
 public:
  bool m_bActiveAIProcess = false;
  Ref<BattleCharacter> m_pkBattleCharacter, m_TargetCharacter;
  float m_fDefaultAttackTotalTime = 0;                    // length of an attack, in seconds
  float m_fDefaultAttackActiveTime = 0;                   // seconds from the start of an attack until it hits
  float m_fAttackTotalTime = 0, m_fAttackActiveTime = 0;  // the same at the unit's current attack speed
  float m_fCurrentAttackTime = 0;                         // seconds since the current attack began
  bool m_bDoAttack = false;                               // the current attack has already hit
  bool m_bApplySpecialAttack = false;                     // the current attack is a special one, with more damage
  float m_fAddSpecialAttackDamage = 0;
  int m_iAttackCount = 0;                     // attacks since an AttackCountAction buff last ran its actions
  bool m_bApplyAddSkillAttackDamage = false;  // the current skill's shots also deal m_fAddSkillAttackDamage
  float m_fAddSkillAttackDamage = 0;
  float m_fChangeTargetTime = 0;  // seconds for which the unit has walked after its target without attacking
  E_PROJECTTILETYPE m_eProjectTileType = E_PROJECTTILETYPE::None;
  float m_fProjectTileSpeed = 30;
  BattleProjectTile m_BattleProjectTile;
  SkillInfo m_BattleSkill;
  BattleJumpMove m_BattleJumpMoveInfo;
  BattleDragMove m_BattleDragMoveInfo;
  CharacterRevivalInfo m_BattleRevivalInfo;
  float m_fDashDurationTime = 0.5f, m_fDragMoveDurationTime = 0.2f;
  float m_fAttackDamagePer = 1;  // factor of the attack damage

  void ResetData() { *this = {}; }
  void SetActiveProcess(bool bActive, Ref<BattleCharacter> unit = nullptr, int iCardID = 0, int iGrade = 0,
      int iLevel = 0, float fAttackDamageFactor = 1);
  void InitializeTableData(Ref<BattleCharacter> unit, int iCardID, int iGrade, int iLevel);
  void UpdateBattleAIProcess(float fDeltaTime, BattleResultType eResultType);
  // has_arrived: the unit has just reached the next cell of its path.
  void ProcessNextAction(float /*fDeltaTime*/, bool has_arrived);
  void ProcessMovingArriveAction() {}
  void ProcessAttackAction(float fDeltaTime);
  int CalculateAttackDamage(bool& bResultCritical) const;
  float ShotSpeed() const;  // world units per second
  // Returns the shot in which chain lightning jumps from a unit that was hit to another one, or nothing if the chain
  // ends. NewChainCount: the remaining jumps; 0 starts a new chain.
  std::optional<ProjectTileInfo> ProcessChainLightingAttack(Ref<BattleCharacter> TargetCharacter, int AttackDamage,
      const List<int>& ChainCharacterList, int NewChainCount) const;
  void SetEnemeyCharacterTargetMe(int Range);  // makes all enemies within this number of cells attack this unit

  // ---- finding units (battle_ai_process_targets.cpp) ----
  // If several units have the same greatest or least value, the first of them in Fight::m_listCharacterInfo is
  // returned.
  Ref<BattleCharacter> FindSkillTargetCharacter() const;
  List<Ref<BattleCharacter>> GetActionRangeApplyBattleCharacterList(Ref<BattleCharacter> activeCharacter,
      Ref<BattleCharacter> targetCharacter, E_TARGETRANGETYPE eTargetRangeType, SKillApplyType eApplyType) const;
  Ref<BattleCharacter> FindRandomEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindNearFriendlyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindFarFriendlyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindMaxCurrentStatEnemyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const;
  Ref<BattleCharacter> FindMinCurrentStatEnemyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const;
  Ref<BattleCharacter> FindMaxCurrentHPEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindMinCurrentHPEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindFarEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindMaxCurrentHPFriendlyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindMinCurrentHPFriendlyCharacter(Ref<BattleCharacter> character) const;
  int FindMaxCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const;  // id, or -1
  int FindMinCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const;
  Ref<BattleCharacter> FindHadImmuneEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindEnableAttackNearEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindRandomFriendlyCharacter(Ref<BattleCharacter> victim, const List<int>& excluded) const;

 private:
  void CancelActionsAndBuffs();
  void EnterResultState(BattleResultType result);
  void ChooseTarget();
  void PlaySkill();
  void Wait();
  void Approach(bool has_arrived);
  void HandleBlockedPath();
  void Pursue();
  void TryWalkTo(int cell);
  void WalkTo(int cell);
  void Attack();
  void CountAttack();
  void ResetAttack();
  void Hit();
};
