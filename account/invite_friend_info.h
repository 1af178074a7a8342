#pragma once
#include <string>

enum class InviteFriendRewardType { None, First, Daily, PerInvite, Additive, PerClass };
enum class InviteRewardGetState { None, Enable, Complete };

// A place for an invited friend.
struct InviteFriendInfoData {
  int id = 0;               // INVITEFRIENDREWARDDATA
  std::string userID = {};  // empty while there is no friend
  bool isGetReward = false;
  std::string NicName = {};
  int PreferCardID = 0, Class = 0, UAID = 0, ShardID = 0;
};

struct InviteFriendRewardInfo {
  InviteFriendRewardType type{};
  InviteRewardGetState state{};
  int id = 0;  // INVITEFRIENDREWARDDATA
};
