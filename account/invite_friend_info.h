#pragma once
#include <string>

enum class InviteFriendRewardType { None, First, Daily, PerInvite, Additive, PerClass };
enum class InviteRewardGetState { None, Enable, Complete };

// A slot for a friend whom the player has invited. The player can take its reward as soon as a friend fills the slot.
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
