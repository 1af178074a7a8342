#include "battle/battle_project_tile.h"

#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle/target_ranges.h"

using Unit = Ref<BattleCharacter>;

void BattleProjectTile::Shot(Ref<BattleCharacter> attacker, ProjectTileInfo shot) {
  if (!attacker) return;
  m_iAttacker = attacker;
  const Unit& start = shot.PT_StartCharacter;
  if (!start || !shot.PT_EndCharacter || !shot.PT_EndCharacter->Live) return;
  shot.Position = WorldPosition(start->object());
  if (shot.Position != Vector3()) m_ShotProjectTileList.push_back(std::move(shot));
}

void BattleProjectTile::ShotChain(Ref<BattleCharacter> attacker, const ProjectTileInfo& chain) {
  Shot(attacker, chain);
  attacker->ShotChainLightingProjectTile(
      chain.PT_StartCharacter->CharacterID, chain.PT_EndCharacter->CharacterID, chain.Speed, 0);
}

// Moves the shots, and applies the effects of those that arrive. Begins with the newest shot.
void BattleProjectTile::ProcessBattleProjectTile(float delta_time) {
  if (!m_iAttacker) {
    Reset();
    return;
  }
  List<ProjectTileInfo> shots = std::exchange(m_ShotProjectTileList, {}), next_jumps;
  for (size_t i = shots.size(); i-- > 0;) {
    const ShotState state = MoveOrHit(shots[i], delta_time, next_jumps);
    if (state == ShotState::Blocked) {
      // There is no free cell to which the shot can drag its target. This shot and all older ones wait until the next
      // step, and chain lightning that newer shots have started in this step is cancelled. This must stay so, since the
      // results of fights depend on it.
      next_jumps.clear();
      break;
    }
    if (state == ShotState::Ended) shots.erase(shots.begin() + static_cast<std::ptrdiff_t>(i));
  }
  // Hits may have added new shots to m_ShotProjectTileList. The old shots come before them, since the list begins with
  // the oldest.
  m_ShotProjectTileList.insert(m_ShotProjectTileList.begin(), shots.begin(), shots.end());
  for (const ProjectTileInfo& jump : next_jumps) ShotChain(m_iAttacker, jump);
}

BattleProjectTile::ShotState BattleProjectTile::MoveOrHit(
    ProjectTileInfo& shot, float elapsed, List<ProjectTileInfo>& next_jumps) {
  constexpr float HitDistance = 0.5f;  // world units
  constexpr float DefaultSpeed = 30;   // world units per second
  if (!shot.PT_StartCharacter || !shot.PT_EndCharacter) return ShotState::Ended;
  const Vector3 start = WorldPosition(shot.PT_StartCharacter->object());
  const Vector3 end = WorldPosition(shot.PT_EndCharacter->object());
  const float remaining_distance = engine::Distance(start, end) - engine::Distance(start, shot.Position);
  if (remaining_distance > HitDistance) {
    const float speed = shot.Speed > 0 ? shot.Speed : DefaultSpeed;
    shot.Position = shot.Position + engine::Normalized(end - shot.Position) * (speed * elapsed);
    return ShotState::Flying;
  }
  BattleCharacter& attacker = *m_iAttacker;
  for (const Unit& unit : UnitsHitBy(shot))
    if (!Hit(shot, *unit)) return ShotState::Blocked;
  attacker.SetSP(attacker.GetIncreaseAfterSP(shot.IncreaseSP));
  const bool is_chain = shot.ProjectTileType == E_PROJECTTILETYPE::Chain;
  if (is_chain) --shot.ChainCount;
  const bool continues_chain = is_chain && shot.ChainCount > 0;
  const bool may_start_chain = shot.ProjectTileType == E_PROJECTTILETYPE::Damage;
  if (continues_chain || may_start_chain)
    if (auto next = attacker.m_pkBattleAIProcess.ProcessChainLightingAttack(
            shot.PT_EndCharacter, shot.AttackDamage, shot.ChainCharacterList, shot.ChainCount))
      next_jumps.push_back(std::move(*next));
  return ShotState::Ended;
}

List<Ref<BattleCharacter>> BattleProjectTile::UnitsHitBy(const ProjectTileInfo& shot) const {
  List<Unit> hits{shot.PT_EndCharacter};
  if (shot.AfterHitApplyRangeType != E_TARGETRANGETYPE::TargetAndBackX2) return hits;
  for (const Unit& unit : TargetRange::Of(shot.AfterHitApplyRangeType)
           .UnitsInRange(m_iAttacker, shot.PT_EndCharacter, shot.AfterHitApplyType, {}))
    if (unit != shot.PT_EndCharacter) hits.push_back(unit);
  return hits;
}

bool BattleProjectTile::Hit(const ProjectTileInfo& shot, BattleCharacter& unit) {
  const auto skill_damage = [&](CharacterDamageType type) {
    unit.SetTakeSkillDamage(shot.AttackDamage, m_iAttacker, shot.SkillID, shot.Time, type, /*is_cell_skill=*/false,
        BattleCharacter::UnchangedSP);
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
        unit.SetTakeDamage(shot.AttackDamage, m_iAttacker, shot.Critical, CharacterDamageType::ProjectTile,
            BattleCharacter::UnchangedSP, /*is_buff_damage=*/false);
      }
      break;
  }
  for (const int buff : shot.ProjectTileBuffList)
    if (const auto row = TBL::BUFFDATA_TABLE::FindById(buff)) unit.TakeBuff(buff, row->ApplyValue, /*take=*/true);
  for (const int action : shot.ProjectTileActionList) unit.ProcessBattleAction(action);
  return true;
}
