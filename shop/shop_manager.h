#pragma once
#include "core/singleton_mono.h"

namespace NetworkVeltrane {
struct UserShopPack;
}

// What the shop offers, as the server listed it last.
class ShopManager : public CSingletonMono<ShopManager> {
 public:
  bool ShopNewRedDot = false;  // there is something new in it

  void InitShopManager() {}
  void DisplayShopUI() {}
  int GetShopFreeProductRedDotCount() const { return 0; }
  void SetProduct(const NetworkVeltrane::UserShopPack&) {}
};
