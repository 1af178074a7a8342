#pragma once
// Shows the player the rewards that an answer of the server contained.
#include "account/reward_packets.h"
#include "ui/reward_action_data.h"

class ItemIcon;

namespace NetworkVeltrane {

struct ShowRewardOptions {
  Vector3 from = {};  // world position from which the rewards fly; ignored if `icons` is not empty
  // If not empty: gold flies from the first gold icon in this list, free jewels fly from the first jewel icon, and all
  // other rewards fly from the middle of the screen.
  List<Ref<ItemIcon>> icons = {};
  List<RewardActionData> extra_items = {};  // items that don't belong to the reward, but fly together with it
  Action<> then = nullptr;                  // runs when the player has closed the rewards
};
// Returns at once. As soon as the player is back from battle and has closed earlier rewards, the card packs of this
// reward open one after the other, and then its other items are shown.
void ShowReward(const Reward& reward, const ShowRewardOptions& options);
inline void ShowReward(const Reward& reward, Vector3 from) { ShowReward(reward, ShowRewardOptions{from}); }
// Opens a card pack as soon as the player is back from battle and has closed earlier rewards. The caller must not add
// the contents to the account, since the page that shows the pack does this.
void OpenPack(int pack, List<UserItemInfo> contents, Action<> then = nullptr);

}  // namespace NetworkVeltrane
