#pragma once
#include "backend/game/account.h"

namespace backend {

// Gives new quests and daily rewards if a new day has begun since the last ones.
void RenewQuests(Account& account, std::int64_t now);
// A random quest for the player's class that is in no slot yet.
Quest DrawQuest(const Account& account);

struct PointPack {
  int item, points;
};
PointPack QuestPack(const Quests& quests);  // the card pack that quest points buy next, and its price
void StartNextPack(Quests& quests);         // the first one comes again after the last

// The price of the next exchanged or additional quest, and how many of each a day allows.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
int MostChanges();
int MostAdditions();

}  // namespace backend
