// Runs the fights in mazes and in the tutorial, which this client calculates. Also shows the results of the fights that
// the server calculates.
#include "account/user_info_manager.h"
#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "battle_view/round_banners.h"
#include "core/coroutine_ex.h"
#include "tutorial/tutorial_agent.h"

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
  const bool is_perfect = PlayBattelRoundResultEffect(result) == RoundResultType::Perfect;
  if (IsTutorial()) {
    if (User().CheckTutorial(TutorialID::MazeEnd)) TutorialAgent::Instance().RoundEnd(result, is_perfect);
    return;
  }
  const auto [ally_count, enemy_count] = GetLiveCharacterCount();  // in mazes, the allies are the red team
  const bool is_draw = result == BattleResultType::Draw, red_won = result == BattleResultType::RedWin;
  const BattleTeamType winner = is_draw ? BattleTeamType::None : red_won ? BattleTeamType::Red : BattleTeamType::Blue;
  const int survivor_count = red_won ? ally_count : enemy_count;
  NetworkVeltrane::SendPVEBattleRoundEndResult(winner, is_draw, is_perfect, static_cast<std::uint8_t>(survivor_count));
}

RoundResultType BattleManager::PlayBattelRoundResultEffect(BattleResultType result) {
  const auto me = GetMyBattleUserInfo();
  if (!battleUI || !me) return RoundResultType::None;
  const bool won = (result == BattleResultType::BlueWin && me->BattleTeamType == BattleTeamType::Blue) ||
                   (result == BattleResultType::RedWin && me->BattleTeamType == BattleTeamType::Red);
  const RoundResultType shown_result = !won                                      ? RoundResultType::Defeat
                                       : IsPerfectWin(GetMyLiveCharacterCount()) ? RoundResultType::Perfect
                                                                                 : RoundResultType::Victory;
  // In co-op, a draw costs the players all their life, like a defeat.
  battleUI->PlayBattleRoundResultEffect(shown_result, /*is_draw=*/result == BattleResultType::Draw && !IsCoop());
  if (shown_result == RoundResultType::Perfect)
    CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this] { PlayPerfectWinEffect(); }});
  return shown_result;
}

void BattleManager::PlayPerfectWinEffect() {
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->Live && !unit->Enemy)
      if (const auto effect = ObjectPoolManager::Instance().GetEffectObj("Common_Victory_Force_01"))
        SetWorldPosition(effect->object(), WorldPosition(unit->object()));
}
