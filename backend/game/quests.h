#pragma once
#include "backend/game/account.h"

namespace backend {

// Gives new quests and daily rewards if a new day has begun since the last ones.
void RenewQuests(Account& account, std::int64_t now);
// A random quest for the player's class that is in no slot yet. If there is none, the slot's state becomes Waiting.
Quest DrawQuest(const Account& account);

struct PointPack {
  int item, points;  // the card pack, and its price in quest points
};
PointPack QuestPack(const Quests& quests);  // the card pack that can be bought next
void StartNextPack(Quests& quests);         // after the last pack, the first one comes again

// The price for exchanging a quest, or adding one, for the next time today; and how often a day allows each.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
int MaxQuestChanges();
int MaxQuestAdditions();

}  // namespace backend
