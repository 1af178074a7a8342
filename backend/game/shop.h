#pragma once
#include "backend/game/records.h"

namespace NetworkVeltrane {
struct UserShopPack;
}

namespace backend {

struct Session;

// How many times a day the player can replace the offers of the bonus shop. The package that is offered for the
// player's class can be replaced equally often.
constexpr int MaxRotations = 3;

// Fills the bonus shop with new offers, unless the account already has today's offers.
void RenewShop(Account& account, std::int64_t now);
void FillBonusShop(Shop& shop);

// Offers the packages for the class, level and cards that the player has reached, and ends offers whose time is over.
// Sends all offers to the player if anything has changed.
void UpdateOffers(Session& session, Account& account, std::int64_t now);
// Returns the class package that the shop will show if the player replaces the present one: an id in CLASSPACKAGEDATA.
// Returns 0 if no other class package is offered.
int NextClassPackage(const Account& account, std::int64_t now);

Record<NetworkVeltrane::UserShopPack> ShopOffers(const Account& account, std::int64_t now);

// Delivers a product that the app store has sold: the season pass directly, everything else by mail.
void DeliverPurchase(Session& session, Account& account, int product, std::int64_t now);

// Call this when the player gets the pass of `season` (`pass_change` is 1) or loses it (-1). The pass adds tickets at
// once, and the same number to each daily refill.
void AddPassTickets(Account& account, int season, int pass_change);

}  // namespace backend
