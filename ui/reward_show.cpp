#include "ui/reward_show.h"

#include "ui/ui_manager.h"

namespace NetworkVeltrane {

void ShowReward(const Reward& reward, const ShowRewardOptions& options) {
  if (reward.packs.empty() && reward.items_to_show.empty()) return;
  const Action<> show{&UI(), [options, items = reward.items_to_show] {
    // LobbyRewardItemList can still contain the rewards of the last battle, which the lobby will show later. They are
    // taken out here, so that the reward page doesn't show them, and put back below.
    List<UserItemInfo> battle_rewards = std::exchange(UI().LobbyRewardItemList, {});
    UI().AddLobbyRewardItem(items);
    UI().rewardEffectStartPos = options.from;
    UI().rewardEffectItemIconStartPosList = options.icons;
    UI().ReservedSetRewardUI(options.extra_items, UI().rewardEffectItemIconStartPosList, options.then);
    UI().LobbyRewardItemList = std::move(battle_rewards);
  }};
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack(reward.packs, show));
}

void OpenPack(int pack, List<UserItemInfo> contents, Action<> then) {
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack({{pack, std::move(contents)}}, std::move(then)));
}

}  // namespace NetworkVeltrane
