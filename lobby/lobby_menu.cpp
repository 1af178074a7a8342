#include "lobby/lobby_menu.h"

#include "account/naver_game_manager.h"
#include "account/user_info_manager.h"
#include "lobby/game_option.h"
#include "lobby/profile_packets.h"
#include "progression/ranking_packets.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyMenu, Component) {
  FIELDS(MenuBtn, MenuPopup)
  CALLS(OnClickMenu, OnClickMailBox, OnClickSetting, OnClickBattleRecord, OnClickRanking, OnClickGameNews,
      OnClickAttendanceCheck, OnClickNaverLounge, OnClickInviteFriend, Close)
}

void LobbyMenu::SetOpen(bool is_open) {
  MenuBtn->SetObjectActive(!is_open);
  MenuPopup->SetActive(is_open);
}

// These three buttons leave the menu open, because no other screen appears right after the press: the first two wait
// for the server's answer, and the third opens a web page.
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
