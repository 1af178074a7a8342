#pragma once
#include <string>

enum class InviteFriendRewardType { None, First, Daily, PerInvite, Additive, PerClass };
enum class InviteRewardGetState { None, Enable, Complete };

// One of the player's slots for invited friends. For each friend, the player gets the reward of the slot.
struct InviteFriendInfoData {
  int id = 0;               // INVITEFRIENDREWARDDATA id of the reward for this friend
  std::string userID = {};  // the friend's UserUID; empty while the slot is free
  bool isGetReward = false;
  std::string NicName = {};
  int PreferCardID = 0, Class = 0, UAID = 0, ShardID = 0;
};

struct InviteFriendRewardInfo {
  InviteFriendRewardType type{};
  InviteRewardGetState state{};
  int id = 0;  // INVITEFRIENDREWARDDATA id
};
