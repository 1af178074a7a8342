#pragma once
// How the player sees what an answer gave.
#include "account/reward_packets.h"
#include "ui/reward_action_data.h"

class ItemIcon;

namespace NetworkVeltrane {

struct RewardShow {
  Vector3 from = {};                 // where all of it comes from,
  List<Ref<ItemIcon>> icons = {};    // or where each kind does
  List<RewardActionData> more = {};  // what flies beside it
  Action<> then = nullptr;           // when the player has seen it
};
// First the packs, then the rest, which flies to the lobby's counters; all of it after what the player still looks at.
void ShowReward(const Reward& reward, const RewardShow& how);
inline void ShowReward(const Reward& reward, Vector3 from) { ShowReward(reward, RewardShow{from}); }
// Waits as they do. Its opening gives the contents to the player.
void OpenPack(int pack, List<UserItemInfo> contents, Action<> then = nullptr);

}  // namespace NetworkVeltrane
