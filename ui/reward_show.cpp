#include "ui/reward_show.h"

#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

void ShowReward(const Reward& reward, const RewardShow& how) {
  if (reward.packs.empty() && reward.shown.empty()) return;
  Action<> then = how.then;
  if (reward.packs.empty()) {
    const Action<> closed{&UI(), [how] {
      for (const RewardActionData& action : how.more) UI().rewardActionList.push_back(action);
      UI().RewardAction();
      how.then();
    }};
    then = {&UI(), [how, closed, items = reward.shown] {
      how.icons.empty() ? UI().SetRewardUI(items, how.from, closed) : UI().SetRewardUI(items, how.icons, closed);
    }};
  } else if (!reward.shown.empty() || !how.more.empty()) {
    then = {&UI(), [how, items = reward.shown] {
      UI().AddLobbyRewardItem(items);
      UI().rewardEffectStartPos = how.from;
      UI().ReservedSetRewardUI(how.more, how.icons, how.then);
    }};
  }
  UI().StartRoutine(PacketHandler::ConsecutiveCardPack(reward.packs, then));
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
