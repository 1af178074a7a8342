#pragma once
#include "battle/battle_moves.h"
#include "battle/battle_project_tile.h"
#include "battle/skill_info.h"
#include "protocol/enums.h"

class BattleCharacter;
enum class CharacterStat;

// Decides which enemy a unit fights, where the unit goes and when it hits. If the server calculates the fight, this
// class is active on the server, and inactive on the clients.
class BattleAIProcess {
 public:
  bool m_bActiveAIProcess = false;
  Ref<BattleCharacter> m_pkBattleCharacter, m_TargetCharacter;
  float m_fDefaultAttackTotalTime = 0;                    // length of an attack at normal attack speed, in seconds
  float m_fDefaultAttackActiveTime = 0;                   // seconds from the start of an attack until it hits
  float m_fAttackTotalTime = 0, m_fAttackActiveTime = 0;  // the same times at the unit's present attack speed
  float m_fCurrentAttackTime = 0;                         // seconds since the current attack began
  bool m_bDoAttack = false;                               // the current attack has already hit
  bool m_bApplySpecialAttack = false;  // the current attack is a special one, which deals more damage
  float m_fAddSpecialAttackDamage = 0;
  // The number of attacks since an AttackCountAction buff last ran its actions. It runs them at every n-th attack.
  int m_iAttackCount = 0;
  bool m_bApplyAddSkillAttackDamage = false;  // whether m_fAddSkillAttackDamage applies to the current skill
  float m_fAddSkillAttackDamage = 0;          // the damage that is added to each shot of the skill
  // Seconds for which the unit has been walking since its last attack. If it walks for too long, it looks for a new
  // target.
  float m_fChangeTargetTime = 0;
  E_PROJECTTILETYPE m_eProjectTileType = E_PROJECTTILETYPE::None;
  float m_fProjectTileSpeed = 30;
  BattleProjectTile m_BattleProjectTile;
  SkillInfo m_BattleSkill;
  BattleJumpMove m_BattleJumpMoveInfo;
  BattleDragMove m_BattleDragMoveInfo;
  CharacterRevivalInfo m_BattleRevivalInfo;
  float m_fDashDurationTime = 0.5f, m_fDragMoveDurationTime = 0.2f;
  float m_fAttackDamagePer = 1;  // the damage of attacks is multiplied by this

  void ResetData() { *this = {}; }
  void SetActiveProcess(bool is_active, Ref<BattleCharacter> unit = nullptr, int card_id = 0, int grade = 0,
      int level = 0, float attack_damage_factor = 1);
  void InitializeTableData(Ref<BattleCharacter> unit, int card_id, int grade, int level);
  void UpdateBattleAIProcess(float delta_time, BattleResultType result_type);
  // has_arrived: the unit has just reached the next cell of its path.
  void ProcessNextAction(float /*delta_time*/, bool has_arrived);
  void ProcessMovingArriveAction() {}  // not used
  void ProcessAttackAction(float delta_time);
  int CalculateAttackDamage(bool& is_critical) const;
  float ShotSpeed() const;  // world units per second
  // Returns the next jump of chain lightning, from `hit_unit` to a neighbour, or nothing if no jump is possible. To
  // start new lightning at `hit_unit`, pass 0 as `jumps_left`. To continue lightning, pass the number of its remaining
  // jumps, which must not be 0.
  std::optional<ProjectTileInfo> ProcessChainLightingAttack(
      Ref<BattleCharacter> hit_unit, int damage, const List<int>& already_hit = {}, int jumps_left = 0) const;
  void SetEnemeyCharacterTargetMe(int range);  // makes all enemies within this number of cells attack this unit

  // ---- finding units (battle_ai_process_targets.cpp) ----
  Ref<BattleCharacter> FindSkillTargetCharacter() const;
  // Returns the units that are affected when `active_character` directs an action (an effect from the table ACTIONDATA)
  // at `target_character`. target_range_type is the range of the action, and apply_type says which team it affects.
  List<Ref<BattleCharacter>> GetActionRangeApplyBattleCharacterList(Ref<BattleCharacter> active_character,
      Ref<BattleCharacter> target_character, E_TARGETRANGETYPE target_range_type, SKillApplyType apply_type) const;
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
  // These two return the unit's id, or -1 if there is none.
  int FindMaxCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const;
  int FindMinCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const;
  // Returns an enemy with an Immune buff or, if there is none, the present target.
  Ref<BattleCharacter> FindHadImmuneEnemyCharacter(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> FindEnableAttackNearEnemyCharacter(Ref<BattleCharacter> character) const;
  // For chain lightning: returns a random neighbour of `hit_unit` that is in the same team as `hit_unit`, and not in
  // `already_hit`.
  Ref<BattleCharacter> FindRandomFriendlyCharacter(Ref<BattleCharacter> hit_unit, const List<int>& already_hit) const;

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
