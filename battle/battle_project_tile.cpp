#include "battle/battle_project_tile.h"

#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle/target_ranges.h"

using Unit = Ref<BattleCharacter>;

void BattleProjectTile::Shot(Ref<BattleCharacter> Attacker, ProjectTileInfo TempProjectTileInfo) {
  if (!Attacker) return;
  m_iAttacker = Attacker;
  const Unit& start = TempProjectTileInfo.PT_StartCharacter;
  if (!start || !TempProjectTileInfo.PT_EndCharacter || !TempProjectTileInfo.PT_EndCharacter->Live) return;
  TempProjectTileInfo.Position = WorldPosition(start->object());
  if (TempProjectTileInfo.Position != Vector3()) m_ShotProjectTileList.push_back(std::move(TempProjectTileInfo));
}

void BattleProjectTile::ShotChain(Ref<BattleCharacter> Attacker, const ProjectTileInfo& chain) {
  Shot(Attacker, chain);
  Attacker->ShotChainLightingProjectTile(
      chain.PT_StartCharacter->CharacterID, chain.PT_EndCharacter->CharacterID, chain.Speed, 0);
}

// Moves the newest shot first. A shot that can't drag its target stops this step for all older ones.
void BattleProjectTile::ProcessBattleProjectTile(float fDeltaTime) {
  if (!m_iAttacker) return Reset();
  List<ProjectTileInfo> shots = std::exchange(m_ShotProjectTileList, {}), chains;
  for (size_t i = shots.size(); i-- > 0;) {
    const Flight flight = Fly(shots[i], fDeltaTime, chains);
    if (flight == Flight::Held) {
      chains.clear();
      break;
    }
    if (flight == Flight::Ended) shots.erase(shots.begin() + static_cast<std::ptrdiff_t>(i));
  }
  // Shots that were fired meanwhile stay behind the older ones.
  m_ShotProjectTileList.insert(m_ShotProjectTileList.begin(), shots.begin(), shots.end());
  for (const ProjectTileInfo& chain : chains) ShotChain(m_iAttacker, chain);
}

BattleProjectTile::Flight BattleProjectTile::Fly(ProjectTileInfo& shot, float elapsed, List<ProjectTileInfo>& chains) {
  constexpr float Near = 0.5f, UsualSpeed = 30;
  if (!shot.PT_StartCharacter || !shot.PT_EndCharacter) return Flight::Ended;
  const Vector3 start = WorldPosition(shot.PT_StartCharacter->object());
  const Vector3 end = WorldPosition(shot.PT_EndCharacter->object());
  if (engine::Distance(start, end) - engine::Distance(start, shot.Position) > Near) {
    const float speed = shot.Speed > 0 ? shot.Speed : UsualSpeed;
    shot.Position = shot.Position + engine::Normalized(end - shot.Position) * (speed * elapsed);
    return Flight::Goes;
  }
  BattleCharacter& attacker = *m_iAttacker;
  for (const Unit& one : Hits(shot))
    if (!Hit(shot, *one)) return Flight::Held;
  attacker.SetSP(attacker.GetIncreaseAfterSP(shot.IncreaseSP));
  const bool chain = shot.ProjectTileType == E_PROJECTTILETYPE::Chain && --shot.ChainCount > 0;
  if (chain || shot.ProjectTileType == E_PROJECTTILETYPE::Damage)
    if (auto next = attacker.m_pkBattleAIProcess.ProcessChainLightingAttack(
            shot.PT_EndCharacter, shot.AttackDamage, shot.ChainCharacterList, shot.ChainCount))
      chains.push_back(std::move(*next));
  return Flight::Ended;
}

List<Ref<BattleCharacter>> BattleProjectTile::Hits(const ProjectTileInfo& shot) const {
  List<Unit> hits{shot.PT_EndCharacter};
  if (shot.AfterHitApplyRangeType != E_TARGETRANGETYPE::TargetAndBackX2) return hits;
  for (const Unit& one : TargetRange::Of(shot.AfterHitApplyRangeType)
           .Covers(m_iAttacker, shot.PT_EndCharacter, shot.AfterHitApplyType, {}))
    if (one != shot.PT_EndCharacter) hits.push_back(one);
  return hits;
}

bool BattleProjectTile::Hit(const ProjectTileInfo& shot, BattleCharacter& unit) {
  const auto skill_damage = [&](CharacterDamageType type) {
    unit.SetTakeSkillDamage(shot.AttackDamage, m_iAttacker, shot.SkillID, shot.Time, type, false, -1);
  };
  switch (shot.ProjectTileType) {
    case E_PROJECTTILETYPE::None: return true;
    case E_PROJECTTILETYPE::Buff: break;
    case E_PROJECTTILETYPE::DragTarget: {
      const int landing =
          GridManager::Instance().FindDragAfterCellIndex(unit.CurrentGridIndex, m_iAttacker->CurrentGridIndex);
      if (landing < 0) return false;
      unit.StartDragMove(landing, unit.m_pkBattleAIProcess.m_fDragMoveDurationTime);
      break;
    }
    case E_PROJECTTILETYPE::Chain: skill_damage(CharacterDamageType::Chain); break;
    case E_PROJECTTILETYPE::Damage:
    case E_PROJECTTILETYPE::SkillAttackDamageEx:
      if (shot.SkillProjectTile) {
        skill_damage(CharacterDamageType::ProjectTile);
        if (shot.DoSkillBurnSPBuffID > 0) BurnSkillPoints(*m_iAttacker, unit);
      } else {
        unit.SetTakeDamage(shot.AttackDamage, m_iAttacker, shot.Critical, CharacterDamageType::ProjectTile, -1, false);
      }
      break;
  }
  for (const int buff : shot.ProjectTileBuffList)
    if (const auto row = TBL::BUFFDATA_TABLE::FindById(buff)) unit.TakeBuff(buff, row->ApplyValue, true);
  for (const int action : shot.ProjectTileActionList) unit.ProcessBattleAction(action);
  return true;
}
