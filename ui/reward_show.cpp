#include "ui/reward_show.h"

#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

static void Show(const List<UserItemInfo>& items, const RewardShow& how) {
  const Action<> closed{&UI(), [how] {
    for (const RewardActionData& action : how.more) UI().rewardActionList.push_back(action);
    UI().RewardAction();
    how.then();
  }};
  if (items.empty()) {  // no page opens that could close, or empty the list of the last one
    UI().rewardActionList.clear();
    return closed();
  }
  how.icons.empty() ? UI().SetRewardUI(items, how.from, closed) : UI().SetRewardUI(items, how.icons, closed);
}

void ShowReward(const Reward& reward, const RewardShow& how) {
  if (reward.packs.empty() && reward.shown.empty()) return;
  const Action<> show{&UI(), [how, items = reward.shown] { Show(items, how); }};
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack(reward.packs, show));
}

void OpenPack(int pack, List<UserItemInfo> contents, Action<> then) {
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack({{pack, std::move(contents)}}, std::move(then)));
}

void RefreshDeckPage(const Reward& reward) {
  for (const UserItemInfo& gain : reward.gains) {
    if (UI().lobbyDeckInfo && gain.ItemType == UserItemType::Avatar) UI().lobbyDeckInfo->UpdateLobbyAvatar();
    if (UI().lobbyDeckInfo && gain.ItemType == UserItemType::Emoticon) UI().lobbyDeckInfo->UpdateLobbyEmoticon();
  }
  RefreshDot(RedDotContentsType::DeckPage);
}

}  // namespace NetworkVeltrane
