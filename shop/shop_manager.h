#pragma once
#include "core/singleton_mono.h"

// What the shop offers, as the server listed it last.
class ShopManager : public CSingletonMono<ShopManager> {
 public:
  void InitShopManager() {}
};
