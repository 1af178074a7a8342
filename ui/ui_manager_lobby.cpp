// Passes calls of packet handlers and other screens on to the lobby and the page in front.
#include <charconv>

#include "account/user_info_manager.h"
#include "core/string_util.h"
#include "lobby/cooperation_ui.h"
#include "lobby/panel_holder.h"
#include "progression/event_mode_panel.h"
#include "ui/page_ui.h"
#include "ui/today.h"
#include "ui/ui_manager.h"

Ref<PanelHolder> UIManager::LobbyInFront() const {
  return currentUI == CurrentUIType::Lobby ? LobbyUIPanelHolder : nullptr;
}

// The lobby, if it is in front and is where matchmaking for this kind of battle is shown.
Ref<PanelHolder> UIManager::LobbyOf(BattleZoneType zone) const {
  const bool shows_matchmaking = (IsDuel(zone) || IsCoop(zone)) && !IsFriendly(zone);
  return shows_matchmaking ? LobbyInFront() : nullptr;
}

void UIManager::UpdateUserData() {
  if (const Ref<PanelHolder> lobby = LobbyInFront()) lobby->UpdateUserInfo();
}

void UIManager::RefreshRedDots() {
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->AddRedDotContentsUpdateInfo(RedDotContentsType::All);
}

bool UIManager::IsCurrentShowShopPage() const {
  const Ref<PanelHolder> lobby = LobbyInFront();
  return lobby && lobby->curIndex == PanelHolder::Shop;
}

// Closes the waiting screen even while another page is in front of the lobby, but then drops the callback, which would
// lead the player away from that page.
void UIManager::CloseMatchingWaitUI(Action<> CloseCompleteAction) {
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->StopMatchingEffect(LobbyInFront() ? CloseCompleteAction : nullptr);
}

void UIManager::DestroyMatchingWaitObject(BattleZoneType eBattleZoneType) {
  if (const Ref<PanelHolder> lobby = LobbyOf(eBattleZoneType)) lobby->DestroyMatchingWaitObject();
}

// The block is removed even if another page is in front by then.
void UIManager::ShowTouchBlock(BattleZoneType eBattleZoneType, bool bShow) {
  const Ref<PanelHolder> lobby = bShow ? LobbyOf(eBattleZoneType) : LobbyUIPanelHolder;
  if (lobby && lobby->TouchBlock) lobby->TouchBlock->SetObjectActive(bShow);
}

static bool IsShown(const Ref<PageUI>& page) { return page && page->object().Shown(); }

void UIManager::SetCooperationFriendlyMatchingCreateRoomID(int RoomID) {
  if (IsShown(CooperationModeUI)) CooperationModeUI->SetCreateFriendlyMatchingRoomID(RoomID);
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

static void AddTestNews(GMNewsTypeImg image) {
  const int number = User().GetGameNewsInfoCount(GMNewsType::Normal) + 1;
  User().AddGameNewsInfo(number, GMNewsType::Normal, image, DateTime::Now(), "", "",
      StringUtil::Append("TITLE_", number), StringUtil::Append("DESC_", number), false);
}

void UIManager::ProcessClientCommand(const std::string& Command) {
  const size_t blank = std::min(Command.find(' '), Command.size());
  const std::string word = Command.substr(0, blank);
  const std::string_view rest = std::string_view(Command).substr(std::min(blank + 1, Command.size()));
  int number = 0;
  const auto [end, fault] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
  const bool has_number = fault == std::errc() && (end == rest.data() + rest.size() || *end == ' ');

  constexpr int LastImage = static_cast<int>(GMNewsTypeImg::Maintainance_Urgent);
  if (word == "AddNormalNotice" && has_number && number >= 0 && number <= LastImage) {
    if (number != 0) {
      AddTestNews(static_cast<GMNewsTypeImg>(number));
    } else {
      for (int image = 1; image <= LastImage; ++image) AddTestNews(static_cast<GMNewsTypeImg>(image));
    }
  } else if (word == "AddImageNotice" && User().GetGameNewsInfoCount(GMNewsType::Image) == 0) {
    User().AddGameNewsInfo(
        999, GMNewsType::Image, GMNewsTypeImg::None, DateTime::Now(), "", "", "IMAGENOTICE_TITLE", "", false);
  } else if (word == "SetPrevSeasonClass" && has_number && number != User().PrevSeasonClass) {
    const Ref<PanelHolder> lobby = LobbyInFront();
    if (!lobby) return;
    User().PrevSeasonClass = number;
    lobby->SetPreferCard();
  }
}
