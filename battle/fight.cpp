#include "battle/fight.h"

#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/progress_tables.h"

using Unit = Ref<BattleCharacter>;

COMPONENT(Fight, Component) {}

Ref<Fight> Fight::Current() {
  if (!current_) current_ = SceneObject::Root().GetInChildren<Fight>();
  return current_;
}

// ---- one step of the fight ----

// Advances the fight by `step` seconds. If there are traps, only they act in the first second of the fight.
BattleResultType Fight::ProcessFight(float step) {
  constexpr float TrapsOnlyTime = 1;  // seconds
  ProcessBattleTrap(step);
  if (m_bPrevProcessBattleTrap) {
    m_fPrevProcessBattleTrapDelayTime += step;
    if (m_fPrevProcessBattleTrapDelayTime < TrapsOnlyTime) return BattleResultType::None;
    m_bPrevProcessBattleTrap = false;
    m_fPrevProcessBattleTrapDelayTime = 0;
  }
  if (!std::exchange(m_bCompletePostBattleProcess, true)) {
    ProcessBattleCharacterTeleport();
    ProcessBattleCharacterJump();
  }
  const BattleResultType result = CheckBattleRoundResult();
  const auto is_moved_by_buff = [](const Unit& unit) {
    return unit->m_bProcessTeleportBuff || unit->m_bProcessJumpBuff;
  };
  // Each unit acts within Guarded, so that an error of one unit does not stop the others.
  for (const Unit& unit : List<Unit>(m_listCharacterInfo))
    if (!is_moved_by_buff(unit))
      engine::Guarded([&] { unit->m_pkBattleAIProcess.UpdateBattleAIProcess(step, result); });
  // These flags are cleared only now, so that no unit chooses a moved unit as its target in this step.
  for (const Unit& unit : m_listCharacterInfo) unit->m_bProcessTeleportBuff = unit->m_bProcessJumpBuff = false;
  return result;
}

// ---- the result ----

BattleResultType Fight::CheckBattleRoundResult() const {
  const auto [allies, enemies] = GetLiveCharacterCount();
  const bool time_is_over = BattleRoundLimitTime > 0 && fBattlePlayTime >= BattleRoundLimitTime;
  if (allies && enemies && !time_is_over) return BattleResultType::None;
  if (allies == enemies) return BattleResultType::Draw;
  return allies > enemies ? BattleResultType::RedWin : BattleResultType::BlueWin;
}

// ---- participants and units ----

Shared<BattleUserInfo> Fight::GetBattleUserInfo(int uaid) const {
  for (const auto& user : m_BattleUserInfo)
    if (user->UAID == uaid) return user;
  return nullptr;
}
Shared<BattleUserInfo> Fight::GetMyBattleUserInfo() const { return GetBattleUserInfo(context().uaid); }
Shared<BattleUserInfo> Fight::GetAnotherBattleUserInfo() const {
  if (UsesPveRules() && !context().simulated) return nullptr;
  for (const auto& user : m_BattleUserInfo)
    if (!user->IsMyBattleUserInfo()) return user;
  return nullptr;
}

Ref<BattleCharacter> Fight::GetCharacter(int character_id) const {
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->CharacterID == character_id) return unit;
  return nullptr;
}

int Fight::GetCharacterIDInPosition(const Vector3& position) const {
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->Live && engine::AlmostEqual(WorldPosition(unit->object()), position)) return unit->CharacterID;
  return -1;
}

void Fight::SetBattleZoneCharacterGenderInfo(const NetworkVeltrane::S2C_Battle_Zone_Character_GenderInfo& data) {
  SetBattleZoneCharacterGenderInfo(
      data.RedTeamManCount(), data.RedTeamWomanCount(), data.BlueTeamManCount(), data.BlueTeamWomanCount());
}
void Fight::SetBattleZoneCharacterGenderInfo(int red_man, int red_woman, int blue_man, int blue_woman) {
  RedTeamManCharacterCount = red_man;
  RedTeamWomanCharacterCount = red_woman;
  BlueTeamManCharacterCount = blue_man;
  BlueTeamWomanCharacterCount = blue_woman;
}

// ---- soul points and masteries ----

int Fight::GetSoulPointPerPawnCharacter(const Shared<BattleUserInfo>& owner) const {
  const auto& row = CurrentBattleRoundResultDataTB;
  if (!row) return 0;
  const int points = UsesPveRules() ? row->PVE_SoulPointPerPawn : row->PVP_SoulPointPerPawn;
  if (!owner) return points;
  return points + static_cast<int>(owner->GetApplyValueMasterySkillByType(E_MASTERYTYPE::SoulPointPerPawn_Plus));
}

Shared<BattleUserInfo> Fight::GetMasteryOwner(const BattleCharacter& unit) const {
  return unit.Enemy ? nullptr : GetMyBattleUserInfo();
}

float Fight::GetMasterySkillAppliedValue(Ref<BattleCharacter> character, E_MASTERYTYPE type, float value) const {
  if (!character || !UsesPveRules() || type == E_MASTERYTYPE::None) return value;
  const auto user = GetMasteryOwner(*character);
  return user ? value + value * user->GetApplyValueMasterySkillByType(type) : value;
}

// ---- counting and finding units ----

std::pair<int, int> Fight::GetLiveCharacterCount() const {
  int ally_count = 0, enemy_count = 0;
  for (const Unit& unit : m_listCharacterInfo)
    if (unit->Live) ++(unit->Enemy ? enemy_count : ally_count);
  return {ally_count, enemy_count};
}

int Fight::GetMyLiveCharacterCount() const {
  return static_cast<int>(std::ranges::count_if(m_listCharacterInfo,
      [](const Unit& unit) { return unit->Live && unit->BattleAllianceType == AllianceType::Mine; }));
}

int Fight::GetLiveEnemyCharacterCount(Ref<BattleCharacter> character) const {
  return static_cast<int>(std::ranges::count_if(m_listCharacterInfo,
      [&](const Unit& unit) { return character && unit->Live && unit->Enemy != character->Enemy; }));
}

Ref<BattleCharacter> Fight::GetBattleCharacterByCellIndex(int cell_index) const {
  const int id = GridManager::Instance().GetLocatedCharacterID(cell_index);
  const Unit unit = id > 0 ? GetCharacter(id) : nullptr;
  return unit && unit->Live ? unit : nullptr;
}

AttackCheckType Fight::CheckAttackEnable(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target) const {
  if (!target->Live || target->State == CharacterState::COMA) return AttackCheckType::AttackDisable;
  const GridManager& grid = GridManager::Instance();
  const auto reaches = [&](int cell) {
    return grid.CheckIncludeRange(attacker->CurrentGridIndex, cell, static_cast<int>(attacker->AttackRange));
  };
  const PushEndInfo& push = target->CharacterPushEndInfo;
  if (reaches(push.IsCurrentPushEnd ? push.m_iPushEndPositionIndex : target->CurrentGridIndex))
    return AttackCheckType::AttackEnable;
  const bool comes_closer =
      target->State == CharacterState::FOLLOW && reaches(grid.GetGridIndex(target->MovingPosition));
  return comes_closer ? AttackCheckType::Wait : AttackCheckType::AttackDisable;
}

// Returns the nearest enemy. For a unit with a FindFarTarget buff, returns the farthest one.
Ref<BattleCharacter> Fight::FindEnemyCharacter(Ref<BattleCharacter> character) const {
  if (!character) return nullptr;
  const bool wants_farthest = character->CheckApplyBuff(E_BUFFTYPE::FindFarTarget);
  const Vector3 position = WorldPosition(character->object());
  Unit found;
  float found_distance = 0;
  for (const Unit& unit : m_listCharacterInfo) {
    if (unit->Enemy == character->Enemy || unit->m_bProcessTeleportBuff || unit->m_bProcessJumpBuff ||
        !unit->IsEnableApplyBattleAction(true))
      continue;
    const float distance = engine::Distance(position, WorldPosition(unit->object()));
    if (!found || (wants_farthest ? distance > found_distance : distance < found_distance)) {
      found = unit;
      found_distance = distance;
    }
  }
  return found;
}

// ---- buffs that move units as the fight begins ----

void Fight::ProcessBattleCharacterTeleport() {
  GridManager& grid = GridManager::Instance();
  for (const Unit& unit : List<Unit>(m_listCharacterInfo)) {
    if (!unit->CheckApplyBuff(E_BUFFTYPE::Teleport)) continue;
    const int buff = unit->GetApplyBuffID(E_BUFFTYPE::Teleport), cell = GetBattleCharacterTeleportCellIndex(unit);
    if (cell == -1) continue;
    grid.SetLocatedCharacterIDByIndex(unit->CurrentGridIndex, 0);
    grid.SetLocatedCharacterIDByIndex(cell, unit->CharacterID);
    unit->m_pkBattleAIProcess.m_TargetCharacter = nullptr;
    unit->SetWait(cell);
    unit->RemoveBuff(buff);
    unit->m_bProcessTeleportBuff = true;
  }
}

void Fight::ProcessBattleCharacterJump() {
  for (const Unit& unit : List<Unit>(m_listCharacterInfo)) {
    if (!unit->CheckApplyBuff(E_BUFFTYPE::Jump)) continue;
    const int buff = unit->GetApplyBuffID(E_BUFFTYPE::Jump);
    const float seconds = unit->GetApplyBuffValue(E_BUFFTYPE::Jump, 0);
    const int cell = seconds > 0 ? GetBattleCharacterTeleportCellIndex(unit) : -1;
    if (cell != -1 && cell != unit->CurrentGridIndex) unit->StartJumpMove(cell, seconds);
    unit->RemoveBuff(buff);
    unit->m_bProcessJumpBuff = true;
  }
}

// Returns the cell to which a unit teleports or jumps. Chooses the farthest row ahead that has a free cell and, in this
// row, the free cell that is nearest to the unit's column. Returns -1 if no row ahead has a free cell.
int Fight::GetBattleCharacterTeleportCellIndex(Ref<BattleCharacter> teleport_character) const {
  if (!teleport_character || teleport_character->CurrentGridIndex == -1) return -1;
  const GridManager& grid = GridManager::Instance();
  const auto is_free = [&](int cell) {
    return cell != -1 && grid.IsEmptyGridCell(cell) && !GetBattleCharacterByCellIndex(cell);
  };
  const int own_row = grid.GetRow(teleport_character->CurrentGridIndex);
  const int own_column = grid.GetColumn(teleport_character->CurrentGridIndex);
  // Enemies move toward row 0. In co-op, the second player's units begin in the last rows and also move toward row 0,
  // because the monsters stand in the middle.
  const bool moves_to_row_0 = teleport_character->Enemy || own_row >= grid.Rows / 2;
  const int farthest_row = moves_to_row_0 ? 0 : grid.Rows - 1, step_back = moves_to_row_0 ? 1 : -1;
  for (int row = farthest_row; row != own_row; row += step_back)
    for (int distance = 0; distance < grid.Columns; ++distance)
      for (const int column : {own_column - distance, own_column + distance})
        if (const int cell = grid.GetGridIndex(row, column); is_free(cell)) return cell;
  return -1;
}
