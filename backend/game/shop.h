#pragma once
#include "backend/game/records.h"

namespace NetworkVeltrane {
struct UserShopPack;
}

namespace backend {

struct Session;

constexpr int MaxRotations = 3;  // per day, for the bonus shop and for class packages each

// Fills the bonus shop with new offers if a new day has begun since the last ones.
void RenewShop(Account& account, std::int64_t now);
void FillBonusShop(Shop& shop);

// Offers the packages whose class, level or card the player has reached, and withdraws those whose time is over. Sends
// the offers to the player if anything has changed.
void UpdateOffers(Session& session, Account& account, std::int64_t now);
bool ShowNextClassPackage(Account& account, std::int64_t now);  // returns false if no other is offered

Record<NetworkVeltrane::UserShopPack> ShopOffers(const Account& account, std::int64_t now);

// Delivers a product that the device's store has sold: by mail, except for the season pass, which is valid at once.
void DeliverPurchase(Session& session, Account& account, int product, std::int64_t now);

// Adds the tickets that a season's pass gives each day; with `times` -1, takes them away.
void AddPassTickets(Account& account, int season, int times);

}  // namespace backend
