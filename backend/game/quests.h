#pragma once
#include "backend/game/account.h"

namespace backend {

// Fills the empty quest slots, and replaces the daily rewards. Only the first call on each day has an effect.
void RenewQuests(Account& account, std::int64_t now);
// Returns a random quest that the player's class allows and that is in no slot yet. If there is none, returns a quest
// with id 0 in the state Waiting, which leaves the slot empty.
Quest DrawQuest(const Account& account);

struct CardPackOffer {
  int id, price;  // the card pack, and its price in quest points
};
CardPackOffer CurrentPack(const Quests& quests);  // the card pack that the player can buy with quest points now
// Offers the next card pack in QUESTCARDPACKDATA. After the last pack, starts again with the first.
void OfferNextPack(Quests& quests);

// What it costs now to exchange a quest, and to add one. A cost of 0 can mean that it is free, or that the daily limit
// has been reached. So check the limit first.
Item CostOfChange(const Quests& quests);
Item CostOfAddition(const Quests& quests);
// The daily limits.
int MaxQuestChanges();
int MaxQuestAdditions();

}  // namespace backend
