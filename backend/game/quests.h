#pragma once
#include "backend/game/account.h"

namespace backend {

// Gives new quests and daily rewards, once a day. Does nothing if the account already has those of today.
void RenewQuests(Account& account, std::int64_t now);
// A random quest for the player's class that is in no slot yet. If there is none, returns an empty slot in the state
// Waiting.
Quest DrawQuest(const Account& account);

struct QuestPack {
  int id, price;  // the card pack, and its price in quest points
};
QuestPack CurrentPack(const Quests& quests);  // the only one that quest points can buy now
void StartNextPack(Quests& quests);           // after the last pack, the first one comes again

// The prices of changing a quest and of adding one. They depend on how often the player has done that today.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
int MaxQuestChanges();  // per day, as MaxQuestAdditions
int MaxQuestAdditions();

}  // namespace backend
