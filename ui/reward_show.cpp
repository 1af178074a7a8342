#include "ui/reward_show.h"

#include "ui/ui_manager.h"

namespace NetworkVeltrane {

void ShowReward(const Reward& reward, const ShowRewardOptions& options) {
  if (reward.packs.empty() && reward.shown.empty()) return;
  const Action<> show{&UI(), [options, items = reward.shown] {
    // ReservedSetRewardUI shows all items of LobbyRewardItemList. If this list still contains rewards of a battle, they
    // are removed for the moment, since the lobby shows them later by itself.
    List<UserItemInfo> battle_rewards = std::exchange(UI().LobbyRewardItemList, {});
    UI().AddLobbyRewardItem(items);
    UI().rewardEffectStartPos = options.from;
    UI().rewardEffectItemIconStartPosList = options.icons;
    UI().ReservedSetRewardUI(options.more, UI().rewardEffectItemIconStartPosList, options.then);
    UI().LobbyRewardItemList = std::move(battle_rewards);
  }};
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack(reward.packs, show));
}

void OpenPack(int pack, List<UserItemInfo> contents, Action<> then) {
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack({{pack, std::move(contents)}}, std::move(then)));
}

}  // namespace NetworkVeltrane
