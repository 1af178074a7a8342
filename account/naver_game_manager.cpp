#include "account/naver_game_manager.h"

#include "core/service_config.h"
#include "engine/services.h"

COMPONENT(NaverGameManager, Component) {}
COMPONENT(NaverGameButton, Component) {}

using engine::Lounge, engine::Services;

// The game's id and login data for the lounge, an external community service.
struct LoungeConfig {
  std::string NaverLoungeID = "Quillmarch", NaverLoginClientID, NaverLoginClientSecret;
};
RECORD(LoungeConfig, NaverLoungeID, NaverLoginClientID, NaverLoginClientSecret)

void NaverGameManager::Initialize() {
  OnDestroyed();  // ends the connection if Initialize was called before
  const auto [lounge, client, secret] = ServiceConfig<LoungeConfig>("lounge_config");
  Lounge& service = Services::Lounge();
  if (lounge.empty() || client.empty() || secret.empty() || service.CountryCode() != "KR") return;
  service.Initialize(lounge, client, secret);
  service.MenuLinkTapped.Add(on_menu_code_);
  service.Opened.Add(on_opened_);
  service.Closed.Add(on_closed_);
  EnableNaverGame = true;
}

void NaverGameManager::OnDestroyed() {
  if (!std::exchange(EnableNaverGame, false)) return;
  Lounge& service = Services::Lounge();
  service.MenuLinkTapped.Remove(on_menu_code_);
  service.Opened.Remove(on_opened_);
  service.Closed.Remove(on_closed_);
  service.Terminate();
}

void NaverGameManager::OnMenuCode() { Services::Lounge().Terminate(); }

void NaverGameManager::OpenNaverGameBanner(NaverGameBanner OpenBannerType, Action<> CloseAction) {
  if (!EnableNaverGame) return;
  // Opening the new page may close the previous page. In this case, the previous page's callback must not be called.
  BannerCloseAction = nullptr;
  if (OpenBannerType == NaverGameBanner::Inspect) Services::Lounge().OpenMaintenance();
  if (OpenBannerType == NaverGameBanner::Home) Services::Lounge().OpenHome();
  BannerCloseAction = CloseAction;
}

void NaverGameManager::OpenNaverGameBoard(int BoardID) {
  if (EnableNaverGame) Services::Lounge().OpenBoard(BoardID);
}

void NaverGameManager::OpenNaverGameFeed(std::int64_t FeedID, bool IsTempFeed) {
  if (EnableNaverGame) Services::Lounge().OpenFeed(FeedID, IsTempFeed);
}
