#pragma once
#include "backend/game/records.h"

namespace NetworkVeltrane {
struct UserShopPack;
}

namespace backend {

struct Session;

// How many times a day the player can replace the offers of the bonus shop. The package for the player's class can be
// replaced just as often.
constexpr int MaxRotations = 3;

// Fills the bonus shop with new offers, unless the account already has today's offers.
void RenewShop(Account& account, std::int64_t now);
void FillBonusShop(Shop& shop);

// Begins to offer the packages for the player's class, level and cards, and ends offers whose time is over. Sends all
// offers to the player if anything has changed.
void UpdateOffers(Session& session, Account& account, std::int64_t now);
// Returns the CLASSPACKAGEDATA id of the package that the player will see after replacing the shown class package.
// Returns 0 if no other class package is offered.
int NextClassPackage(const Account& account, std::int64_t now);

Record<NetworkVeltrane::UserShopPack> ShopOffers(const Account& account, std::int64_t now);

// Delivers a product that the app store has sold: the season pass directly, everything else by mail.
void DeliverPurchase(Session& session, Account& account, int product, std::int64_t now);

// Gives the player the additional tickets for mazes and co-op that belong to the pass of `season` (`added_passes` is
// 1), or takes them away (-1). Also changes how many tickets the player has after each daily refill.
void ChangePassTickets(Account& account, int season, int added_passes);

}  // namespace backend
