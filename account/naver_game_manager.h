#pragma once
#include "core/singleton_mono.h"

enum class NaverGameBanner { None, Home, Inspect };  // Inspect: the page about the servers' maintenance

// The community lounge, a page of an external service that opens over the game.
class NaverGameManager : public CSingletonMono<NaverGameManager> {
 public:
  bool EnableNaverGame = false;  // whether the lounge is available; only true if Lounge::CountryCode is "KR"
  Action<> BannerCloseAction;

  void Initialize();
  void OpenNaverGameBanner(NaverGameBanner open_banner_type, Action<> close_action);
  void OpenNaverGameBoard(int board_id);
  void OpenNaverGameFeed(std::int64_t feed_id, bool is_temp_feed);
  void SdkOpenedEvent() {}
  void SdkClosedEvent() { BannerCloseAction(); }

  void OnDestroyed() override;

 private:
  // Called when the player follows a link from the lounge to a menu of the game. Shuts down the lounge, but does not
  // open the menu.
  static void OnMenuCode();

  const Action<> on_opened_{this, [this] { SdkOpenedEvent(); }}, on_closed_{this, [this] { SdkClosedEvent(); }};
  const Action<std::string> on_menu_code_{this, [](std::string) { OnMenuCode(); }};
};

// Each button that opens the lounge has this component, which hides the button if the lounge is not available.
class NaverGameButton : public Component {
 public:
  void OnStart() override { SetObjectActive(NaverGameManager::Instance().EnableNaverGame); }
};
