#include "tests/journeys/player.h"

#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "lobby/card_level_up_ui.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "shop/card_pack_open_popup.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

namespace tests {

bool Player::Tap(const std::string& path) {
  RunFrames(2, engine::Input::DoublePress);  // otherwise, two taps in a row could count as a double press
  if (!program.WaitUntil([&] { return program.Shows(path); })) return false;
  program.Tap(path);
  return true;
}

bool Player::GetToStartPrompt() {
  program.WaitUntil([&] { return program.Shows("CommonPopup") || program.Shows("TouchStartText"); });
  if (program.Shows("CommonPopup")) program.Tap("CommonPopup/btn_1_ok");
  return program.WaitUntil([&] { return program.Shows("TouchStartText"); }, 120);
}

bool Player::SignInAsGuest() {
  return Tap("TouchStartEventButton") && Tap("GuestLoginBtn") && Tap("GuestLoginNotice/Panel/Ok") &&
         Tap("ServiceTermsPopup/Paper/AllAgree");
}

bool Player::WaitForLobby() {
  return program.WaitUntil(
      [] { return UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading(); });
}

bool Player::EnterLobbyAsNewGuest() {
  return GetToStartPrompt() && SignInAsGuest() && WaitForLobby() && CloseAutomaticPopups();
}

bool Player::CloseAutomaticPopups() {
  for (int quiet_seconds = 0, tries = 0; quiet_seconds < 3; ++tries) {
    if (tries > 60) return false;
    program.at_each_second();
    RunFrames(20, 0.05f);
    ++quiet_seconds;
    if (program.Shows("AttendanceCheckUI")) {
      program.Tap("AttendanceCheckUI/Touch");
      quiet_seconds = 0;
    }
    if (!Popups().PopupList.empty()) {
      Popups().CloseLastPopup();
      quiet_seconds = 0;
    }
  }
  return true;
}

bool Player::ReturnToLobby() {
  const auto is_in_lobby = [this] {
    const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
    return lobby && UI().NowUICanvas == UI().LobbyUICanvas && !UI().isUIChange && !Popups().IsAnyOpen() &&
           !lobby->menu->IsOpen() && !lobby->ModeUI->active() && !lobby->RandomDeckModeUI->active() &&
           !program.Shows("Matching_NEW");
  };
  for (int tries = 0; tries < 30 && !is_in_lobby(); ++tries) {
    program.at_each_second();  // each try takes about a second
    if (program.Shows("Matching_NEW/Cancel")) {
      program.Tap("Matching_NEW/Cancel");
      RunFrames(30);
    }
    engine::Input::KeyDown(engine::Key::Escape);
    RunFrames(1);
    engine::Input::KeyUp(engine::Key::Escape);
    // Some screens ignore Escape and only close when they are touched. So every second try also touches the screen.
    const Vector2 middle = engine::Device::screen * 0.5f;
    if (tries % 2) {
      engine::Input::Press(middle);
      RunFrames(1);
      engine::Input::Release(middle);
    }
    RunFrames(10);
  }
  return is_in_lobby();
}

// Waits for the answers to all earlier requests. The server answers in order, so it is enough to request the server's
// time and wait for that answer.
bool Player::WaitForAnswers() {
  const auto receives_time = [this] {
    const double previous_update = Network().UpdateServerTime;
    Network().SendRequestNowServerTime();
    return program.WaitUntil([&] { return Network().UpdateServerTime != previous_update; }, 600);
  };
  return receives_time() && receives_time();  // twice: the first answer may belong to an earlier time request
}

// Touches the shown reward, which closes it or shows the next one. Rewards that disappear by themselves are not
// touched. Returns false if no reward is shown.
static bool TouchShownReward(Program& program) {
  const auto is_shown = [](Ref<Canvas> canvas) { return canvas && canvas->object().active(); };
  if (is_shown(UI().CardPackOpenCanvas)) {
    const CardPackOpenPopup& page = *UI().cardPackOpenPopup;
    engine::Input::Tap(page.CloseBtn->object().active() ? page.CloseBtn->object() : page.object());
  } else if (is_shown(UI().rewardUICanvas)) {
    for (const char* button : {"RewardUI/Next", "RewardUI/Close"})
      if (program.Shows(button)) program.Tap(button);
  } else if (is_shown(UI().cardLevelUpUICanvas)) {
    if (UI().cardLevelUpUI->Btn->active()) engine::Input::Tap(UI().cardLevelUpUI->CloseBtn->object());
  } else if (UI().IsCurrentShowAttendanceCheckUI()) {
    program.Tap("AttendanceCheckUI/Touch");
  } else {
    return program.Shows("GoldPurse") || program.Shows("JewelPurse");  // these rewards disappear by themselves
  }
  return true;
}

bool Player::CloseRewards() {
  if (!WaitForAnswers()) return false;
  for (int quiet_checks = 0, tries = 0; quiet_checks < 10; ++quiet_checks, ++tries) {
    if (tries > 1000) return false;
    RunFrames(4, 0.05f);
    if (TouchShownReward(program)) quiet_checks = 0;
  }
  return true;
}

AccountValues ClientAccountValues() {
  AccountValues values = {{"name", User().UserName}};
  const auto add = [&](const std::string& name, int count) { values[name] = std::to_string(count); };
  add("gold", User().m_iGold);
  add("jewels", User().m_iJewel);
  add("bought jewels", User().m_iChargedJewel);
  add("quest points", User().m_iQuestPoint);
  add("trophies", User().m_iTrophy);
  add("pass points", User().m_iRoyalPass);
  add("class", User().m_iClass);
  add("season pass", User().m_bSeasonPass);
  add("season pass tier", User().m_curSeasonPassTier);
  add("points of the gold box", User().m_curSeasonPassGoldPoint);
  add("gold received from the gold box", User().m_curSeasonPassReceiveGold);
  add("level", User().m_level);
  add("experience", User().m_iEXP);
  add("avatar", User().CurAvatarID);
  add("favourite card", User().PreferCardID);
  add("deck", User().CurDeckCardIndex);
  for (const auto& [id, card] : User().CardDataDic) {
    add("copies of card " + std::to_string(id), card->CardCount);
    add("level of card " + std::to_string(id), card->Level);
  }
  for (size_t deck = 0; deck < User().UserDeckCard.size(); ++deck) {
    std::string& cards = values["cards of deck " + std::to_string(deck)];
    for (const auto& card : User().UserDeckCard[deck]) cards += std::to_string(card->CardID) + " ";
    values["name of deck " + std::to_string(deck)] = User().UserDeckNameList[deck];
  }
  for (const auto& [id, emoticon] : User().EmoticonDataDic) add("emoticon " + std::to_string(id), emoticon->IsHaved);
  for (const auto& emoticon : User().UsedEmoticonList)
    values["emoticons for battles"] += std::to_string(emoticon->EmoticonID) + " ";
  for (const auto& [id, avatar] : User().AvatarInfoDic) add("avatar " + std::to_string(id), avatar->IsHaved);
  for (const auto& [type, ticket] : User().DicUserTicketItemList)
    add("tickets " + std::to_string(static_cast<int>(type)), User().GetUserTicketItemCount(type));
  for (const auto& [theme, maze] : User().DicMazeClearList)
    add("last won stage of maze " + std::to_string(theme), maze.LastClearedMazeID);
  return values;
}

}  // namespace tests
