// The fight that is decided here.
#include "account/user_info_manager.h"
#include "battle/battle_character.h"
#include "battle/battle_manager.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/round_banners.h"
#include "core/coroutine_ex.h"
#include "net/network_manager.h"
#include "tutorial/tutorial_agent.h"

using NetworkVeltrane::NetworkManager;

using Unit = Ref<BattleCharacter>;

// Traps go first: when a round has any, nothing else moves for a second.
BattleResultType BattleManager::ProcessFight(float step) {
  constexpr float TrapPause = 1;
  ProcessBattleTrap(step);
  if (m_bPrevProcessBattleTrap) {
    m_fPrevProcessBattleTrapDelayTime += step;
    if (m_fPrevProcessBattleTrapDelayTime < TrapPause) return BattleResultType::None;
    m_bPrevProcessBattleTrap = false, m_fPrevProcessBattleTrapDelayTime = 0;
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
  // Only now: else those who act last could turn on them at once, and win more often.
  for (const Unit& one : m_listCharacterInfo) one->m_bProcessTeleportBuff = one->m_bProcessJumpBuff = false;
  return result;
}

void BattleManager::ProcessPVEBattleAI() {
  if (m_listCharacterInfo.empty() || m_bEnablePVEAIProcessRoundEnd) return;
  const BattleResultType result = ProcessFight(engine::Clock::delta);
  if (result == BattleResultType::None) return;
  m_bEnablePVEAIProcessRoundEnd = RoundBattleEnd = true;
  GridManager::Instance().ClearFindPathObstacleInfo();
  if (battleUI) {
    battleUI->RefreshPlayTimeScale(true);
    battleUI->CloseRoundLimitTimeCountDown();
  }
  const bool perfect = PlayBattelRoundResultEffect(result) == RoundResultType::Perfect;
  if (IsTutorial()) {
    if (UserInfoManager::Instance().CheckTutorial(TutorialID::MazeEnd))
      TutorialAgent::Instance().RoundEnd(result, perfect);
    return;
  }
  const auto [red, blue] = GetLiveCharacterCount();
  const bool draw = result == BattleResultType::Draw, won = result == BattleResultType::RedWin;
  NetworkManager::Instance().SendPVEBattleRoundEndResult(draw  ? BattleTeamType::None
                                                         : won ? BattleTeamType::Red
                                                               : BattleTeamType::Blue,
      draw, perfect, static_cast<std::uint8_t>(won ? red : blue));
}

// ---- the verdict --------------------------------------------------------------------------

BattleResultType BattleManager::CheckBattleRoundResult() const {
  const auto [red, blue] = GetLiveCharacterCount();
  const bool over = BattleRoundLimitTime > 0 && fBattlePlayTime >= BattleRoundLimitTime;
  if (red && blue && !over) return BattleResultType::None;
  return red == blue ? BattleResultType::Draw : red < blue ? BattleResultType::BlueWin : BattleResultType::RedWin;
}

RoundResultType BattleManager::PlayBattelRoundResultEffect(BattleResultType eResult) {
  constexpr int AllStand = 5;
  const auto me = GetMyBattleUserInfo();
  if (!battleUI || !me) return RoundResultType::None;
  const bool won = (eResult == BattleResultType::BlueWin && me->BattleTeamType == BattleTeamType::Blue) ||
                   (eResult == BattleResultType::RedWin && me->BattleTeamType == BattleTeamType::Red);
  const RoundResultType shown = !won                                    ? RoundResultType::Defeat
                                : GetMyLiveCharacterCount() >= AllStand ? RoundResultType::Perfect
                                                                        : RoundResultType::Victory;
  battleUI->PlayBattleRoundResultEffect(shown);
  if (shown == RoundResultType::Perfect)
    CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this] { PlayPerfectWinEffect(); }});
  return shown;
}

void BattleManager::PlayPerfectWinEffect() {
  for (const Unit& one : m_listCharacterInfo)
    if (one->Live && !one->Enemy)
      if (const auto effect = ObjectPoolManager::Instance().GetEffectObj("Common_Victory_Force_01"))
        SetWorldPosition(effect->object(), WorldPosition(one->object()));
}

// ---- who stands where ---------------------------------------------------------------------

std::pair<int, int> BattleManager::GetLiveCharacterCount() const {
  std::pair<int, int> count;
  for (const Unit& one : m_listCharacterInfo)
    if (one->Live) ++(one->Enemy ? count.second : count.first);
  return count;
}

int BattleManager::GetMyLiveCharacterCount() const {
  return static_cast<int>(std::ranges::count_if(
      m_listCharacterInfo, [](const Unit& one) { return one->Live && one->BattleAllianceType == AllianceType::Mine; }));
}

int BattleManager::GetLiveEnemyCharacterCount(Ref<BattleCharacter> character) const {
  return static_cast<int>(std::ranges::count_if(
      m_listCharacterInfo, [&](const Unit& one) { return character && one->Live && one->Enemy != character->Enemy; }));
}

Ref<BattleCharacter> BattleManager::GetBattleCharacterByCellIndex(int iCellIndex) const {
  const int id = GridManager::Instance().GetLocatedCharacterID(iCellIndex);
  const Unit there = id > 0 ? GetCharacter(id) : nullptr;
  return there && there->Live ? there : nullptr;
}

AttackCheckType BattleManager::CheckAttackEnable(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target) const {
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

// The nearest, or for some the farthest.
Ref<BattleCharacter> BattleManager::FindEnemyCharacter(Ref<BattleCharacter> Character) const {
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
    if (!found || (far ? distance > best : distance < best)) found = one, best = distance;
  }
  return found;
}

// ---- buffs that move units as the fight begins --------------------------------------------

void BattleManager::ProcessBattleCharacterTeleport() {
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

void BattleManager::ProcessBattleCharacterJump() {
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

// As deep in the other side as there is room: straight ahead, else beside that.
int BattleManager::GetBattleCharacterTeleportCellIndex(Ref<BattleCharacter> TeleportCharacter) const {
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
