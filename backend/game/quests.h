#pragma once
#include "backend/game/account.h"

namespace backend {

// Fills the empty quest slots, and replaces the daily rewards. Only the first call on each day has an effect.
void RenewQuests(Account& account, std::int64_t now);
// Returns a random quest that the player's class allows and that is in no slot yet. If there is none, returns a quest
// with id 0 in the state Waiting, which leaves the slot empty.
Quest DrawQuest(const Account& account);

struct QuestPack {
  int id, price;  // the card pack, and its price in quest points
};
QuestPack CurrentPack(const Quests& quests);  // the only pack that quest points can buy now
void OfferNextPack(Quests& quests);           // after the last pack, the first one comes again

// The price for replacing one more quest today, and the price for adding one more. Both functions return a price of 0
// when the daily limit is reached, so check the limit first.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
// The daily limits.
int MaxQuestChanges();
int MaxQuestAdditions();

}  // namespace backend
