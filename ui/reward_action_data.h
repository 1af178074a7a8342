#pragma once
#include "account/user_item_info.h"
#include "engine/values.h"

// An item that flies to its place on the screen.
struct RewardActionData {
  UserItemInfo itemInfo = {};
  engine::Vector3 EffectPos = {};  // on the screen, where it starts
  float DelayTime = 0;             // seconds
  std::string AddEffect = {};      // another effect beside it; may be empty
};
