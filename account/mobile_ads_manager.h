#pragma once
#include "core/singleton_mono.h"

// Videos that players watch for a reward.
class MobileAdsManager : public CSingletonMono<MobileAdsManager> {
 public:
  void Initialize() {}
};
