// The shop, and coupons.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/shop_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendUserShopBuyItem(int shopID, int itemID, ShopType shopType, PackageType packageType) {
  Send<C2S_User_Shop_Buy>(shopType, packageType, shopID, itemID);
}
void NetworkManager::SendUserShopRotate(ShopType shopType, PackageType packageType, std::uint8_t IsCash) {
  Send<C2S_User_Shop_Rotate>(shopType, packageType, IsCash);
}
void NetworkManager::SendRequestCouponUse(const std::string& CouponString) {
  Send<C2S_User_Coupon_Update>(CouponString);
}

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddShopHandlers() {}

}  // namespace NetworkVeltrane
