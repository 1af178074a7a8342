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

void NaverGameManager::OpenNaverGameBanner(NaverGameBanner open_banner_type, Action<> close_action) {
  if (!EnableNaverGame) return;
  // Opening the new page may close the previous page. In this case, the previous page's callback must not be called.
  BannerCloseAction = nullptr;
  if (open_banner_type == NaverGameBanner::Inspect) Services::Lounge().OpenMaintenance();
  if (open_banner_type == NaverGameBanner::Home) Services::Lounge().OpenHome();
  BannerCloseAction = close_action;
}

void NaverGameManager::OpenNaverGameBoard(int board_id) {
  if (EnableNaverGame) Services::Lounge().OpenBoard(board_id);
}

void NaverGameManager::OpenNaverGameFeed(std::int64_t feed_id, bool is_temp_feed) {
  if (EnableNaverGame) Services::Lounge().OpenFeed(feed_id, is_temp_feed);
}
