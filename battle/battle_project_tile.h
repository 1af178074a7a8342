#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A shot. It flies from one unit to another, and takes effect when it arrives.
struct ProjectTileInfo {
  E_PROJECTTILETYPE ProjectTileType = E_PROJECTTILETYPE::None;
  // The shot flies from the first of these units to the second. In chain lightning, each jump from one unit to the next
  // is a separate shot.
  Ref<BattleCharacter> PT_StartCharacter{}, PT_EndCharacter{};
  Vector3 Position{};
  int AttackDamage = 0;
  int IncreaseSP = 0;                 // skill points that the shooter gains
  List<int> ProjectTileBuffList{};    // BUFFDATA ids; each unit that is hit gets these buffs
  List<int> ProjectTileActionList{};  // ACTIONDATA ids; each unit that is hit runs these actions
  float Speed = 30;                   // world units per second
  bool Critical = false;
  int SkillID = 0;
  float Time = 0;                 // always 0; passed to SetTakeSkillDamage as `lag`
  bool SkillProjectTile = false;  // the shot belongs to a skill
  int DoSkillBurnSPBuffID = 0;    // id of the shooter's buff that takes skill points from units that are hit; 0: none
  // If AfterHitApplyRangeType is TargetAndBackX2, the shot also hits units that stand behind its target.
  // AfterHitApplyType says which team these units must belong to.
  E_TARGETRANGETYPE AfterHitApplyRangeType = E_TARGETRANGETYPE::TargetOne;
  SKillApplyType AfterHitApplyType = SKillApplyType::None;
  int ChainCount = 0;              // how often the chain lightning may still jump, including this shot
  List<int> ChainCharacterList{};  // ids of units that the lightning can't hit again, including PT_EndCharacter

  void ResetData() { *this = {}; }
};

// The shots of one unit that are still flying.
class BattleProjectTile {
 public:
  Ref<BattleCharacter> m_iAttacker;
  List<ProjectTileInfo> m_ShotProjectTileList;  // the oldest first

  void Reset() { *this = {}; }
  bool IsShot() const { return !m_ShotProjectTileList.empty(); }
  void Shot(Ref<BattleCharacter> attacker, ProjectTileInfo shot);               // fires the shot, but does not show it
  void ShotChain(Ref<BattleCharacter> attacker, const ProjectTileInfo& chain);  // fires and shows chain lightning
  void ProcessBattleProjectTile(float delta_time);

 private:
  // Blocked: the shot should drag its target to another cell, but none is free. It tries again in the next step.
  enum class ShotState { Flying, Ended, Blocked };
  // If chain lightning continues from the unit that was hit to another unit, adds this jump to `next_jumps`.
  ShotState MoveOrHit(ProjectTileInfo& shot, float elapsed, List<ProjectTileInfo>& next_jumps);
  List<Ref<BattleCharacter>> UnitsHitBy(const ProjectTileInfo& shot) const;
  // Returns false if the shot should drag the unit, but there is no free cell for it.
  bool Hit(const ProjectTileInfo& shot, BattleCharacter& unit);
};
