#pragma once
// Shows the player the rewards that an answer of the server contained.
#include "account/reward_packets.h"
#include "ui/reward_action_data.h"

class ItemIcon;

namespace NetworkVeltrane {

// Options for ShowReward.
struct RewardShow {
  Vector3 from = {};                 // world position from which all rewards fly, if `icons` is empty
  List<Ref<ItemIcon>> icons = {};    // gold and free jewels fly from the icon of their kind
  List<RewardActionData> more = {};  // other items that fly at the same time
  Action<> then = nullptr;           // runs when the player has closed the rewards
};
// Waits until the player is back from battle and has closed earlier rewards. Then opens the card packs, one after the
// other, and finally shows the other rewards. These fly to the lobby's counters when the player closes them.
void ShowReward(const Reward& reward, const RewardShow& options);
inline void ShowReward(const Reward& reward, Vector3 from) { ShowReward(reward, RewardShow{from}); }
// Waits in the same way, and then opens a card pack. The page of the card pack adds the contents to the account.
void OpenPack(int pack, List<UserItemInfo> contents, Action<> then = nullptr);

}  // namespace NetworkVeltrane
