#pragma once
#include <string>

enum class InviteFriendRewardType { None, First, Daily, PerInvite, Additive, PerClass };
enum class InviteRewardGetState { None, Enable, Complete };

// A slot for one friend who accepts the player's invitation. Each slot has a reward, which the player can take as soon
// as a friend has filled the slot.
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
