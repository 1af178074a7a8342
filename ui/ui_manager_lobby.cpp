// The functions of UIManager with which packet handlers and screens update the lobby and other pages, and the function
// that runs commands of the developers' console.
#include <charconv>
#include <optional>

#include "account/user_info_manager.h"
#include "core/string_util.h"
#include "lobby/cooperation_ui.h"
#include "lobby/panel_holder.h"
#include "progression/event_mode_panel.h"
#include "ui/daily_content.h"
#include "ui/page_ui.h"
#include "ui/ui_manager.h"

Ref<PanelHolder> UIManager::LobbyIfInFront() const {
  return currentUI == CurrentUIType::Lobby ? LobbyUIPanelHolder : nullptr;
}

// Returns the lobby if it is in front, and if this kind of battle uses the lobby's matchmaking screen. In all other
// cases, returns an empty reference.
Ref<PanelHolder> UIManager::LobbyForMatchmaking(BattleZoneType zone) const {
  const bool shows_matchmaking = (IsDuel(zone) || IsCoop(zone)) && !IsFriendly(zone);
  return shows_matchmaking ? LobbyIfInFront() : nullptr;
}

void UIManager::UpdateUserData() {
  if (const Ref<PanelHolder> lobby = LobbyIfInFront()) lobby->UpdateUserInfo();
}

void UIManager::RefreshRedDots() {
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->AddRedDotContentsUpdateInfo(RedDotContentsType::All);
}

bool UIManager::IsCurrentShowShopPage() const {
  const Ref<PanelHolder> lobby = LobbyIfInFront();
  return lobby && lobby->curIndex == PanelHolder::Shop;
}

// Closes the matchmaking screen. The callback may open another page, so it runs only if the lobby is in front.
void UIManager::CloseMatchingWaitUI(Action<> close_complete_action) {
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->StopMatchingEffect(LobbyIfInFront() ? close_complete_action : nullptr);
}

void UIManager::DestroyMatchingWaitObject(BattleZoneType battle_zone_type) {
  if (const Ref<PanelHolder> lobby = LobbyForMatchmaking(battle_zone_type)) lobby->DestroyMatchingWaitObject();
}

// Blocks touches only if the lobby is in front, and its matchmaking screen is used for this kind of battle. Unblocks
// touches in any case, even if another page is in front.
void UIManager::ShowTouchBlock(BattleZoneType battle_zone_type, bool show) {
  const Ref<PanelHolder> lobby = show ? LobbyForMatchmaking(battle_zone_type) : LobbyUIPanelHolder;
  if (lobby && lobby->TouchBlock) lobby->TouchBlock->SetObjectActive(show);
}

static bool IsShown(const Ref<PageUI>& page) { return page && page->object().Shown(); }

void UIManager::SetCooperationFriendlyMatchingCreateRoomID(int room_id) {
  if (IsShown(CooperationModeUI)) CooperationModeUI->SetCreateFriendlyMatchingRoomID(room_id);
}

void UIManager::SetCooperationFriendlyMatchingExit() {
  if (IsShown(CooperationModeUI)) CooperationModeUI->SetFriendlyMatchingExit();
}

bool UIManager::SetCooperationFriendlyMatchingComplete() {
  if (!IsShown(CooperationModeUI)) return false;
  CooperationModeUI->SetFriendlyMatchingComplete();
  return true;
}

void UIManager::RefreshEventModeTicketInfo() { RefreshDailyContent(); }

static void AddTestNews(GMNewsTypeImg type) {
  const int number = User().GetGameNewsInfoCount(GMNewsType::Normal) + 1;
  User().AddGameNewsInfo(number, GMNewsType::Normal, type, DateTime::Now(), "", "",
      StringUtil::Append("TITLE_", number), StringUtil::Append("DESC_", number), false);
}

namespace {

struct ClientCommand {
  std::string name;
  std::optional<int> number;  // the first argument, if it is a number
};

ClientCommand ParseClientCommand(const std::string& command) {
  const size_t space = command.find(' ');
  const std::string name = command.substr(0, space);
  const std::string arguments = space == std::string::npos ? "" : command.substr(space + 1);
  const char* const arguments_end = arguments.data() + arguments.size();
  int number = 0;
  const auto [number_end, error] = std::from_chars(arguments.data(), arguments_end, number);
  const bool is_number = error == std::errc() && (number_end == arguments_end || *number_end == ' ');
  return {name, is_number ? std::optional(number) : std::nullopt};
}

}  // namespace

void UIManager::ProcessClientCommand(const std::string& command) {
  const auto [name, number] = ParseClientCommand(command);
  constexpr int LastType = static_cast<int>(GMNewsTypeImg::Maintainance_Urgent);
  if (name == "AddNormalNotice" && number && *number >= 0 && *number <= LastType) {
    if (*number != 0) {
      AddTestNews(static_cast<GMNewsTypeImg>(*number));
    } else {  // 0 stands for all types
      for (int type = 1; type <= LastType; ++type) AddTestNews(static_cast<GMNewsTypeImg>(type));
    }
  } else if (name == "AddImageNotice" && User().GetGameNewsInfoCount(GMNewsType::Image) == 0) {
    User().AddGameNewsInfo(
        999, GMNewsType::Image, GMNewsTypeImg::None, DateTime::Now(), "", "", "IMAGENOTICE_TITLE", "", false);
  } else if (name == "SetPrevSeasonClass" && number && *number != User().PrevSeasonClass) {
    const Ref<PanelHolder> lobby = LobbyIfInFront();
    if (!lobby) return;
    User().PrevSeasonClass = *number;
    lobby->SetPreferCard();  // the frame of the player's portrait shows the class of the previous season
  }
}
