#pragma once
#include "backend/game/records.h"

namespace NetworkVeltrane {
struct UserShopPack;
}

namespace backend {

struct Session;

constexpr int MostRotations = 3;  // of the bonus shop, and of class packages, in a day

// A new line-up of the bonus shop when the last one's day is over.
void RenewShop(Account& account, std::int64_t now);
void FillBonusShop(Shop& shop);

// Offers the packages whose class, level or card the player has reached, and takes back those whose time is over. Tells
// him when anything changed since the last time.
void UpdateOffers(Session& session, Account& account, std::int64_t now);
bool ShowNextClassPackage(Account& account, std::int64_t now);  // false when there is no other

Record<NetworkVeltrane::UserShopPack> ShopOffers(const Account& account, std::int64_t now);

// The device's store sold it. Its goods come by mail; the season pass counts at once.
void Sell(Session& session, Account& account, int product, std::int64_t now);

// What a season's pass adds to the tickets of a day, or takes from them with -1.
void AddPassTickets(Account& account, int season, int times);

}  // namespace backend
