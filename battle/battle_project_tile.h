#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A shot: it flies from one unit to another and takes effect when it arrives.
struct ProjectTileInfo {
  E_PROJECTTILETYPE ProjectTileType = E_PROJECTTILETYPE::None;
  Ref<BattleCharacter> PT_StartCharacter{}, PT_EndCharacter{};  // a chain starts at the unit that it hit last
  Vector3 Position{};
  int AttackDamage = 0;
  int IncreaseSP = 0;                 // skill points that the shooter gains
  List<int> ProjectTileBuffList{};    // BUFFDATA ids, for each unit hit
  List<int> ProjectTileActionList{};  // ACTIONDATA ids, run by each unit hit
  float Speed = 30;                   // world units per second
  bool Critical = false;
  int SkillID = 0;
  float Time = 0;
  bool SkillProjectTile = false;  // deals skill damage
  int DoSkillBurnSPBuffID = 0;    // above 0: burns skill points of the unit hit
  E_TARGETRANGETYPE AfterHitApplyRangeType = E_TARGETRANGETYPE::TargetOne;  // TargetAndBackX2: also hits units behind
  SKillApplyType AfterHitApplyType = SKillApplyType::None;
  int ChainCount = 0;              // jumps left
  List<int> ChainCharacterList{};  // ids of the units that the chain has hit

  void ResetData() { *this = {}; }
};

// The shots of one unit that are still flying.
class BattleProjectTile {
 public:
  Ref<BattleCharacter> m_iAttacker;
  List<ProjectTileInfo> m_ShotProjectTileList;  // the oldest first

  void Reset() { *this = {}; }
  bool IsShot() const { return !m_ShotProjectTileList.empty(); }
  void Shot(Ref<BattleCharacter> Attacker, ProjectTileInfo TempProjectTileInfo);
  void ShotChain(Ref<BattleCharacter> Attacker, const ProjectTileInfo& chain);  // Shot(), and shows the lightning
  void ProcessBattleProjectTile(float fDeltaTime);

 private:
  enum class Flight { Continues, Ended, Blocked };  // Blocked: the shot has arrived, but can't drag its target
  Flight Fly(ProjectTileInfo& shot, float elapsed, List<ProjectTileInfo>& chains);
  List<Ref<BattleCharacter>> UnitsHitBy(const ProjectTileInfo& shot) const;
  bool Hit(const ProjectTileInfo& shot,
      BattleCharacter& unit);  // false: there is no free cell to which the unit can be dragged
};
