#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

struct C2S_User_Coupon_Update;  // for callers that check whether an answer is pending (NetworkManager::PassGate)
struct C2S_User_Shop_Buy;
struct C2S_User_Shop_Rotate;

void SendUserShopBuyItem(int shopID, int itemID, ShopType shopType, PackageType packageType);
void SendUserShopRotate(ShopType shopType, PackageType packageType, std::uint8_t IsCash);
void SendRequestCouponUse(const std::string& CouponString);

}  // namespace NetworkVeltrane
