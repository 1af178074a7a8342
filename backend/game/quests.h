#pragma once
#include "backend/game/account.h"

namespace backend {

// Fills the empty quest slots, and replaces the daily rewards. Does nothing if that has been done today.
void RenewQuests(Account& account, std::int64_t now);
// A random quest for the player's class that is in no slot yet. If there is none, returns an empty slot in the state
// Waiting.
Quest DrawQuest(const Account& account);

struct QuestPack {
  int id, price;  // the card pack, and its price in quest points
};
QuestPack CurrentPack(const Quests& quests);  // the only one that quest points can buy now
void OfferNextPack(Quests& quests);           // after the last pack, the first one comes again

// The prices of exchanging one more quest today, and of adding one more. Check the limits below before the player pays:
// beyond them, the price is 0.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
// How often a day the player can exchange a quest, and how often add one.
int MaxQuestChanges();
int MaxQuestAdditions();

}  // namespace backend
