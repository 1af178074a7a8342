#pragma once
#include "account/user_item_info.h"
#include "engine/values.h"

// A received item that flies across the screen to its counter. For example, 50 gold fly to the number that shows the
// player's gold.
struct RewardActionData {
  UserItemInfo itemInfo = {};
  engine::Vector3 EffectPos = {};  // world position at which the item starts
  float DelayTime = 0;             // seconds before the item starts
  std::string AddEffect = {};      // name of a visual effect that plays when the item starts; can be empty
};
