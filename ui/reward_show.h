#pragma once
// Shows the player the rewards that a server's answer contained.
#include "account/reward_packets.h"
#include "ui/reward_action_data.h"

class ItemIcon;

namespace NetworkVeltrane {

// How the rewards are shown.
struct RewardShow {
  Vector3 from = {};                 // world position from which all rewards fly, if `icons` is empty
  List<Ref<ItemIcon>> icons = {};    // gold and jewels fly from the icon of their kind
  List<RewardActionData> more = {};  // further items that fly along
  Action<> then = nullptr;           // runs when the player has closed the rewards
};
// Opens the card packs, then shows the other rewards, which fly to the lobby's counters. Waits until the player is back
// from battle and has closed earlier rewards.
void ShowReward(const Reward& reward, const RewardShow& options);
inline void ShowReward(const Reward& reward, Vector3 from) { ShowReward(reward, RewardShow{from}); }
// Opens a card pack after the same wait. The page that opens adds the contents to the account.
void OpenPack(int pack, List<UserItemInfo> contents, Action<> then = nullptr);

}  // namespace NetworkVeltrane
