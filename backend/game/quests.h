#pragma once
#include "backend/game/account.h"

namespace backend {

// Once a day, puts new quests into the empty slots that the player has unlocked, and replaces the daily rewards. Does
// nothing if that has been done today.
void RenewQuests(Account& account, std::int64_t now);
// A random quest for the player's class that is in no slot yet. If there is none, returns an empty slot in the state
// Waiting.
Quest DrawQuest(const Account& account);

struct QuestPack {
  int id, price;  // the card pack, and its price in quest points
};
QuestPack CurrentPack(const Quests& quests);  // the only one that quest points can buy now
void OfferNextPack(Quests& quests);           // after the last pack, the first one comes again

// The prices of exchanging a quest for another one, and of adding a quest. They depend on how often the player has done
// that today.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
// How often a day the player can exchange a quest, and how often add one.
int MaxQuestChanges();
int MaxQuestAdditions();

}  // namespace backend
