#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A shot. It flies from one unit to another, and takes effect when it arrives.
struct ProjectTileInfo {
  E_PROJECTTILETYPE ProjectTileType = E_PROJECTTILETYPE::None;
  Ref<BattleCharacter> PT_StartCharacter{}, PT_EndCharacter{};  // chain lightning starts at the unit that it hit last
  Vector3 Position{};
  int AttackDamage = 0;
  int IncreaseSP = 0;                 // skill points that the shooter gains
  List<int> ProjectTileBuffList{};    // BUFFDATA ids; each unit that is hit gets these buffs
  List<int> ProjectTileActionList{};  // ACTIONDATA ids; each unit that is hit runs these actions
  float Speed = 30;                   // world units per second
  bool Critical = false;
  int SkillID = 0;
  float Time = 0;                 // see BattleCharacter::SetTakeSkillDamage; always 0 at present
  bool SkillProjectTile = false;  // deals skill damage
  int DoSkillBurnSPBuffID = 0;    // above 0: the unit that is hit loses skill points, see BurnSkillPoints
  // If AfterHitApplyRangeType is TargetAndBackX2, the shot also hits the units behind its target that are in the team
  // AfterHitApplyType.
  E_TARGETRANGETYPE AfterHitApplyRangeType = E_TARGETRANGETYPE::TargetOne;
  SKillApplyType AfterHitApplyType = SKillApplyType::None;
  int ChainCount = 0;              // remaining jumps of chain lightning, including this shot
  List<int> ChainCharacterList{};  // ids of the units that the chain lightning has hit, including PT_EndCharacter

  void ResetData() { *this = {}; }
};

// The shots of one unit that are still flying.
class BattleProjectTile {
 public:
  Ref<BattleCharacter> m_iAttacker;
  List<ProjectTileInfo> m_ShotProjectTileList;  // the oldest first

  void Reset() { *this = {}; }
  bool IsShot() const { return !m_ShotProjectTileList.empty(); }
  void Shot(Ref<BattleCharacter> Attacker, ProjectTileInfo shot);
  void ShotChain(Ref<BattleCharacter> Attacker, const ProjectTileInfo& chain);  // calls Shot, and shows the lightning
  void ProcessBattleProjectTile(float fDeltaTime);

 private:
  enum class ShotState { Flying, Ended, Blocked };  // Blocked: the shot has arrived, but can't drag its target
  // If the shot leads to another jump of chain lightning, adds this jump to `next_jumps`.
  ShotState MoveOrHit(ProjectTileInfo& shot, float elapsed, List<ProjectTileInfo>& next_jumps);
  List<Ref<BattleCharacter>> UnitsHitBy(const ProjectTileInfo& shot) const;
  bool Hit(const ProjectTileInfo& shot, BattleCharacter& unit);  // false: no free cell to which to drag the unit
};
