#pragma once
#include "core/singleton_mono.h"

enum class NaverGameBanner { None, Home, Inspect };

// The community lounge, a page of an external service that opens over the game.
class NaverGameManager : public CSingletonMono<NaverGameManager> {
 public:
  bool EnableNaverGame = false;  // whether the lounge is available, which it is only in Korea
  Action<> BannerCloseAction;

  void Initialize();
  void OpenNaverGameBanner(NaverGameBanner OpenBannerType, Action<> CloseAction);
  void OpenNaverGameBoard(int BoardID);
  void OpenNaverGameFeed(std::int64_t FeedID, bool IsTempFeed);
  void SdkOpenedEvent() {}
  void SdkClosedEvent() { BannerCloseAction(); }

  void OnDestroyed() override;

 private:
  static void OnMenuCode();

  const Action<> opened_{this, [this] { SdkOpenedEvent(); }}, closed_{this, [this] { SdkClosedEvent(); }};
  const Action<std::string> menu_{this, [](std::string) { OnMenuCode(); }};
};

// Part of every button that opens the lounge: hides the button if there is no lounge.
class NaverGameButton : public Component {
 public:
  void OnStart() override { SetObjectActive(NaverGameManager::Instance().EnableNaverGame); }
};
