#pragma once
#include "core/singleton_mono.h"

enum class NaverGameBanner { None, Home, Inspect };

// The community lounge.
class NaverGameManager : public CSingletonMono<NaverGameManager> {
 public:
  bool EnableNaverGame = false;

  void Initialize() {}
  void OpenNaverGameBanner(NaverGameBanner, Action<> /*CloseAction*/) {}
};
