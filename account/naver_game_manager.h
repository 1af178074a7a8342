#pragma once
#include "core/singleton_mono.h"

// The community lounge.
class NaverGameManager : public CSingletonMono<NaverGameManager> {
 public:
  void Initialize() {}
};
