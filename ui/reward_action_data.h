#pragma once
#include "account/user_item_info.h"
#include "engine/values.h"

// An item of a reward, which flies to its place on the screen. For example, 50 gold fly to the number that shows the
// player's gold.
struct RewardActionData {
  UserItemInfo itemInfo = {};
  engine::Vector3 EffectPos = {};  // world position at which the item starts
  float DelayTime = 0;             // seconds before the item starts
  std::string AddEffect = {};      // template of a visual effect that plays when the item starts; empty: none
};
