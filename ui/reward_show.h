#pragma once
// Shows the player the rewards that an answer of the server contained.
#include "account/reward_packets.h"
#include "ui/reward_action_data.h"

class ItemIcon;

namespace NetworkVeltrane {

struct ShowRewardOptions {
  Vector3 from = {};  // world position from which the rewards fly; ignored if `icons` is not empty
  // If not empty, gold and free jewels fly from their icon in this list, and other rewards from (0, 0, 0).
  List<Ref<ItemIcon>> icons = {};
  List<RewardActionData> more = {};  // other items, which fly at the same time
  Action<> then = nullptr;           // runs when the player has closed the rewards
};
// Opens the card packs one after the other, and then shows the other rewards. Before that, waits until the player is
// back from battle and has closed earlier rewards.
void ShowReward(const Reward& reward, const ShowRewardOptions& options);
inline void ShowReward(const Reward& reward, Vector3 from) { ShowReward(reward, ShowRewardOptions{from}); }
// Waits like ShowReward, and then opens a card pack. The page that shows the pack adds the contents to the account.
void OpenPack(int pack, List<UserItemInfo> contents, Action<> then = nullptr);

}  // namespace NetworkVeltrane
