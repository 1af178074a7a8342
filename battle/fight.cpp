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

// ---- a step ----

// When a round has traps, only they act in the first second.
BattleResultType Fight::ProcessFight(float step) {
  constexpr float TrapPause = 1;
  ProcessBattleTrap(step);
  if (m_bPrevProcessBattleTrap) {
    m_fPrevProcessBattleTrapDelayTime += step;
    if (m_fPrevProcessBattleTrapDelayTime < TrapPause) return BattleResultType::None;
    m_bPrevProcessBattleTrap = false;
    m_fPrevProcessBattleTrapDelayTime = 0;
  }
  if (!std::exchange(m_bCompletePostBattleProcess, true)) {
    ProcessBattleCharacterTeleport();
    ProcessBattleCharacterJump();
  }
  const BattleResultType result = CheckBattleRoundResult();
  const auto arrives = [](const Unit& one) { return one->m_bProcessTeleportBuff || one->m_bProcessJumpBuff; };
  for (const Unit& one : List<Unit>(m_listCharacterInfo))
    if (!arrives(one))
      engine::Guarded([&] { one->m_pkBattleAIProcess.UpdateBattleAIProcess(step, result); });  // the others fight on
  // Cleared only now: otherwise the units that act last could attack the arrived ones at once, and win more often.
  for (const Unit& one : m_listCharacterInfo) one->m_bProcessTeleportBuff = one->m_bProcessJumpBuff = false;
  return result;
}

// ---- the result ----

BattleResultType Fight::CheckBattleRoundResult() const {
  const auto [red, blue] = GetLiveCharacterCount();
  const bool over = BattleRoundLimitTime > 0 && fBattlePlayTime >= BattleRoundLimitTime;
  if (red && blue && !over) return BattleResultType::None;
  return red == blue ? BattleResultType::Draw : red < blue ? BattleResultType::BlueWin : BattleResultType::RedWin;
}

// ---- participants and units ----

Shared<BattleUserInfo> Fight::GetBattleUserInfo(int uaid) const {
  for (const auto& user : m_BattleUserInfo)
    if (user->UAID == uaid) return user;
  return nullptr;
}
Shared<BattleUserInfo> Fight::GetMyBattleUserInfo() const { return GetBattleUserInfo(seat().uaid); }
Shared<BattleUserInfo> Fight::GetAnotherBattleUserInfo() const {
  if (IsMaze() && !seat().simulated) return nullptr;
  for (const auto& user : m_BattleUserInfo)
    if (!user->IsMyBattleUserInfo()) return user;
  return nullptr;
}

Ref<BattleCharacter> Fight::GetCharacter(int characterID) const {
  for (const Ref<BattleCharacter>& one : m_listCharacterInfo)
    if (one->CharacterID == characterID) return one;
  return nullptr;
}

int Fight::GetCharacterIDInPosition(const Vector3& position) const {
  for (const Ref<BattleCharacter>& one : m_listCharacterInfo)
    if (one->Live && engine::AlmostEqual(WorldPosition(one->object()), position)) return one->CharacterID;
  return -1;
}

void Fight::SetBattleZoneCharacterGenderInfo(const NetworkVeltrane::S2C_Battle_Zone_Character_GenderInfo& RecvData) {
  SetBattleZoneCharacterGenderInfo(RecvData.RedTeamManCount(), RecvData.RedTeamWomanCount(),
      RecvData.BlueTeamManCount(), RecvData.BlueTeamWomanCount());
}
void Fight::SetBattleZoneCharacterGenderInfo(int RedMan, int RedWoman, int BlueMan, int BlueWoman) {
  RedTeamManCharacterCount = RedMan;
  RedTeamWomanCharacterCount = RedWoman;
  BlueTeamManCharacterCount = BlueMan;
  BlueTeamWomanCharacterCount = BlueWoman;
}

// ---- soul points and masteries ----

int Fight::GetSoulPointPerPawnCharacter(const Shared<BattleUserInfo>& owner) const {
  const auto& row = CurrentBattleRoundResultDataTB;
  if (!row) return 0;
  const int points = IsMaze() ? row->PVE_SoulPointPerPawn : row->PVP_SoulPointPerPawn;
  return points +
         (owner ? static_cast<int>(owner->GetApplyValueMasterySkillByType(E_MASTERYTYPE::SoulPointPerPawn_Plus)) : 0);
}

Shared<BattleUserInfo> Fight::GetMasteryOwner(const BattleCharacter& unit) const {
  return unit.Enemy ? nullptr : GetMyBattleUserInfo();
}

float Fight::GetMasterySkillAppliedValue(Ref<BattleCharacter> character, E_MASTERYTYPE type, float value) const {
  if (!character || !IsMaze() || type == E_MASTERYTYPE::None) return value;
  const auto user = GetMasteryOwner(*character);
  return user ? value + value * user->GetApplyValueMasterySkillByType(type) : value;
}

// ---- counting and finding units ----

std::pair<int, int> Fight::GetLiveCharacterCount() const {
  std::pair<int, int> count;
  for (const Unit& one : m_listCharacterInfo)
    if (one->Live) ++(one->Enemy ? count.second : count.first);
  return count;
}

int Fight::GetMyLiveCharacterCount() const {
  return static_cast<int>(std::ranges::count_if(
      m_listCharacterInfo, [](const Unit& one) { return one->Live && one->BattleAllianceType == AllianceType::Mine; }));
}

int Fight::GetLiveEnemyCharacterCount(Ref<BattleCharacter> character) const {
  return static_cast<int>(std::ranges::count_if(
      m_listCharacterInfo, [&](const Unit& one) { return character && one->Live && one->Enemy != character->Enemy; }));
}

Ref<BattleCharacter> Fight::GetBattleCharacterByCellIndex(int iCellIndex) const {
  const int id = GridManager::Instance().GetLocatedCharacterID(iCellIndex);
  const Unit there = id > 0 ? GetCharacter(id) : nullptr;
  return there && there->Live ? there : nullptr;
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
  const bool comes = target->State == CharacterState::FOLLOW && reaches(grid.GetGridIndex(target->MovingPosition));
  return comes ? AttackCheckType::Wait : AttackCheckType::AttackDisable;
}

// The nearest enemy, or the farthest for a unit with a FindFarTarget buff.
Ref<BattleCharacter> Fight::FindEnemyCharacter(Ref<BattleCharacter> Character) const {
  if (!Character) return nullptr;
  const bool far = Character->CheckApplyBuff(E_BUFFTYPE::FindFarTarget);
  const Vector3 here = WorldPosition(Character->object());
  Unit found;
  float best = 0;
  for (const Unit& one : m_listCharacterInfo) {
    if (one->Enemy == Character->Enemy || one->m_bProcessTeleportBuff || one->m_bProcessJumpBuff ||
        !one->IsEnableApplyBattleAction(true))
      continue;
    const float distance = engine::Distance(here, WorldPosition(one->object()));
    if (!found || (far ? distance > best : distance < best)) {
      found = one;
      best = distance;
    }
  }
  return found;
}

// ---- buffs that move units as the fight begins ----

void Fight::ProcessBattleCharacterTeleport() {
  GridManager& grid = GridManager::Instance();
  for (const Unit& one : List<Unit>(m_listCharacterInfo)) {
    if (!one->CheckApplyBuff(E_BUFFTYPE::Teleport)) continue;
    const int buff = one->GetApplyBuffID(E_BUFFTYPE::Teleport), cell = GetBattleCharacterTeleportCellIndex(one);
    if (cell == -1) continue;
    grid.SetLocatedCharacterIDByIndex(one->CurrentGridIndex, 0);
    grid.SetLocatedCharacterIDByIndex(cell, one->CharacterID);
    one->m_pkBattleAIProcess.m_TargetCharacter = nullptr;
    one->SetWait(cell);
    one->TakeBuff(buff, 0, false);
    one->m_bProcessTeleportBuff = true;
  }
}

void Fight::ProcessBattleCharacterJump() {
  for (const Unit& one : List<Unit>(m_listCharacterInfo)) {
    if (!one->CheckApplyBuff(E_BUFFTYPE::Jump)) continue;
    const int buff = one->GetApplyBuffID(E_BUFFTYPE::Jump);
    const float seconds = one->GetApplyBuffValue(E_BUFFTYPE::Jump, 0);
    const int cell = seconds > 0 ? GetBattleCharacterTeleportCellIndex(one) : -1;
    if (cell != -1 && cell != one->CurrentGridIndex) one->StartJumpMove(cell, seconds);
    one->TakeBuff(buff, 0, false);
    one->m_bProcessJumpBuff = true;
  }
}

// The free cell that is farthest ahead of the unit; in each row, the nearest to the unit's column.
int Fight::GetBattleCharacterTeleportCellIndex(Ref<BattleCharacter> TeleportCharacter) const {
  if (!TeleportCharacter || TeleportCharacter->CurrentGridIndex == -1) return -1;
  const GridManager& grid = GridManager::Instance();
  const auto free = [&](int cell) {
    return cell != -1 && grid.IsEmptyGridCell(cell) && !GetBattleCharacterByCellIndex(cell);
  };
  const int here = grid.GetRow(TeleportCharacter->CurrentGridIndex);
  const int column = grid.GetColumn(TeleportCharacter->CurrentGridIndex), ahead = TeleportCharacter->Enemy ? -1 : 1;
  for (int row = ahead > 0 ? grid.Rows - 1 : 0; row != here; row -= ahead)
    for (int aside = 0; aside < grid.Columns; ++aside)
      for (const int there : {column - aside, column + aside})
        if (const int cell = grid.GetGridIndex(row, there); free(cell)) return cell;
  return -1;
}
