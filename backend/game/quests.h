#pragma once
#include "backend/game/account.h"

namespace backend {

// New quests and daily rewards when a day has passed since the last ones.
void RenewQuests(Account& account, std::int64_t now);
// One that no other slot has, for the player's class.
Quest DrawQuest(const Account& account);

struct PointPack {
  int item, points;
};
PointPack QuestPack(const Quests& quests);  // what quest points buy next
void StartNextPack(Quests& quests);         // behind it, and behind the last one the first

// The price of the next one, and how many there are in a day.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
int MostChanges();
int MostAdditions();

}  // namespace backend
