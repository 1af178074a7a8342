#include "lobby/lobby_menu.h"

#include "account/naver_game_manager.h"
#include "account/user_info_manager.h"
#include "engine/input.h"
#include "lobby/game_option.h"
#include "lobby/profile_packets.h"
#include "progression/ranking_packets.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyMenu, Component) {
  FIELDS(MenuBtn, MenuPopup, MenuBtnList)
  CALLS(OnClickMenu, OnClickMailBox, OnClickSetting, OnClickBattleRecord, OnClickRanking, OnClickGameNews,
      OnClickAttendanceCheck, OnClickNaverLounge, OnClickInviteFriend)
}

void LobbyMenu::Show(bool open) {
  MenuBtn->SetObjectActive(!open);
  MenuPopup->SetActive(open);
  changed_ = engine::Clock::frame;
}

// A touch anywhere else closes the list, unless it is the one that has just opened it.
void LobbyMenu::OnFrame() {
  if (!IsOpen() || changed_ == engine::Clock::frame || !engine::Input::PressedThisFrame()) return;
  const SceneObject* selected = engine::Input::Selected();
  const auto is_selected = [&](const Ref<Button>& button) { return &button->object() == selected; };
  if (std::ranges::none_of(MenuBtnList, is_selected)) Close();
}

// These leave the list open, since their pages come with the server's answer.
void LobbyMenu::OnClickBattleRecord() { NetworkVeltrane::SendBattleRecordLoad(); }
void LobbyMenu::OnClickRanking() { NetworkVeltrane::SendLoadRanking(); }
void LobbyMenu::OnClickNaverLounge() {
  NaverGameManager::Instance().OpenNaverGameBanner(NaverGameBanner::Home, nullptr);
}

void LobbyMenu::OnClickMailBox() {
  Close();
  UI().SetMailUI();
}

void LobbyMenu::OnClickSetting() {
  Close();
  UI().ShowGameOptionUI(GameOptionTab::Game);
}

void LobbyMenu::OnClickGameNews() {
  Close();
  ShowNews();
}

void LobbyMenu::ShowNews() {
  if (User().GetGameNewsInfoCount(GMNewsType::Image) > 0)
    UI().ShowGameImageNewsUI();
  else if (User().GetGameNewsInfoCount(GMNewsType::Normal) > 0)
    UI().ShowGameNormalNewsUI();
}

void LobbyMenu::OnClickAttendanceCheck() {
  Close();
  if (User().IsEnableShowAttendanceCheckUI()) UI().ShowAttendanceCheckUI(AttendanceOpenType::CheckInfo);
}

void LobbyMenu::OnClickInviteFriend() {
  Close();
  UI().SetInviteFriendUI();
}
