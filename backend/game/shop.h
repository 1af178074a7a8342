#pragma once
#include "backend/game/records.h"

namespace backend {

constexpr int MostRotations = 3;  // of the bonus shop, in a day

// A new line-up of the bonus shop when the last one's day is over.
void RenewShop(Account& account, std::int64_t now);
void FillBonusShop(Shop& shop);

Record<NetworkVeltrane::UserShopPack> ShopOffers(const Account& account, std::int64_t now);

}  // namespace backend
