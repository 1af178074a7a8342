#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A shot: it flies from one unit to another and takes effect when it arrives.
struct ProjectTileInfo {
  E_PROJECTTILETYPE ProjectTileType = E_PROJECTTILETYPE::None;
  Ref<BattleCharacter> PT_StartCharacter{}, PT_EndCharacter{};  // a chain starts at the one whom it hit last
  Vector3 Position{};
  int AttackDamage = 0;
  int IncreaseSP = 0;                 // for who shot it
  List<int> ProjectTileBuffList{};    // BUFFDATA, for each unit hit
  List<int> ProjectTileActionList{};  // ACTIONDATA, run by each unit hit
  float Speed = 30;                   // units a second
  bool Critical = false;
  int SkillID = 0;
  float Time = 0;
  bool SkillProjectTile = false;                                            // deals skill damage
  int DoSkillBurnSPBuffID = 0;                                              // above 0: burns skill points
  E_TARGETRANGETYPE AfterHitApplyRangeType = E_TARGETRANGETYPE::TargetOne;  // TargetAndBackX2: goes through
  SKillApplyType AfterHitApplyType = SKillApplyType::None;
  int ChainCount = 0;              // jumps left
  List<int> ChainCharacterList{};  // whom the chain has hit

  void ResetData() { *this = {}; }
};

// What one unit has shot and has not arrived yet.
class BattleProjectTile {
 public:
  Ref<BattleCharacter> m_iAttacker;
  List<ProjectTileInfo> m_ShotProjectTileList;  // in the order shot

  void Reset() { *this = {}; }
  bool IsShot() const { return !m_ShotProjectTileList.empty(); }
  void Shot(Ref<BattleCharacter> Attacker, ProjectTileInfo TempProjectTileInfo);
  void ShotChain(Ref<BattleCharacter> Attacker, const ProjectTileInfo& chain);  // which is seen, too
  void ProcessBattleProjectTile(float fDeltaTime);

 private:
  enum class Flight { Goes, Ended, Held };
  Flight Fly(ProjectTileInfo& shot, float elapsed, List<ProjectTileInfo>& chains);
  List<Ref<BattleCharacter>> Hits(const ProjectTileInfo& shot) const;
  bool Hit(const ProjectTileInfo& shot, BattleCharacter& unit);  // false: there is no place to drag it to
};
