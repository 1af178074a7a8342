#include "ui/reward_show.h"

#include "ui/ui_manager.h"

namespace NetworkVeltrane {

void ShowReward(const Reward& reward, const RewardShow& how) {
  if (reward.packs.empty() && reward.shown.empty()) return;
  const Action<> show{&UI(), [how, items = reward.shown] {
    // Rewards of a battle that are still queued are put back: the lobby shows them by itself.
    List<UserItemInfo> of_battle = std::exchange(UI().LobbyRewardItemList, {});
    UI().AddLobbyRewardItem(items);
    UI().rewardEffectStartPos = how.from;
    UI().rewardEffectItemIconStartPosList = how.icons;
    UI().ReservedSetRewardUI(how.more, UI().rewardEffectItemIconStartPosList, how.then);
    UI().LobbyRewardItemList = std::move(of_battle);
  }};
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack(reward.packs, show));
}

void OpenPack(int pack, List<UserItemInfo> contents, Action<> then) {
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack({{pack, std::move(contents)}}, std::move(then)));
}

}  // namespace NetworkVeltrane
