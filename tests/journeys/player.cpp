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
  Frames(2, engine::Input::DoublePress);  // so that two taps are no double press
  return program.Until([&] { return program.Shows(path); }) && (program.Tap(path), true);
}

bool Player::GetsToPrompt() {
  program.Until([&] { return program.Shows("CommonPopup") || program.Shows("TouchStartText"); });
  if (program.Shows("CommonPopup")) program.Tap("CommonPopup/btn_1_ok");
  return program.Until([&] { return program.Shows("TouchStartText"); }, 120);
}

bool Player::ChoosesGuest() {
  return Tap("TouchStartEventButton") && Tap("GuestLoginBtn") && Tap("GuestLoginNotice/Panel/Ok") &&
         Tap("ServiceTermsPopup/Paper/AllAgree");
}

bool Player::GetsToLobby() {
  return program.Until(
      [] { return UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading(); });
}

bool Player::GetsReady() { return GetsToPrompt() && ChoosesGuest() && GetsToLobby() && ClosesFirstDayPopups(); }

bool Player::ClosesFirstDayPopups() {
  for (int quiet = 0, tries = 0; quiet < 3; ++tries) {
    if (tries > 60) return false;
    Frames(20, 0.05f);
    ++quiet;
    if (program.Shows("AttendanceCheckUI")) {
      program.Tap("AttendanceCheckUI/Touch");
      quiet = 0;
    }
    if (!Popups().PopupList.empty()) {
      Popups().CloseLastPopup();
      quiet = 0;
    }
  }
  return true;
}

bool Player::GoesHome() {
  const auto home = [this] {
    const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
    return lobby && UI().NowUICanvas == UI().LobbyUICanvas && !UI().isUIChange && !Popups().IsAnyOpen() &&
           !lobby->menu->IsOpen() && !lobby->ModeUI->active() && !lobby->RandomDeckModeUI->active() &&
           !program.Shows("Matching_NEW");
  };
  for (int tries = 0; tries < 30 && !home(); ++tries) {
    if (program.Shows("Matching_NEW/Cancel")) {
      program.Tap("Matching_NEW/Cancel");
      Frames(30);
    }
    engine::Input::KeyDown(engine::Key::Escape);
    Frames(1);
    engine::Input::KeyUp(engine::Key::Escape);
    const Vector2 middle = engine::Device::screen * 0.5f;
    if (tries % 2) {
      engine::Input::Press(middle);
      Frames(1);
      engine::Input::Release(middle);
    }
    Frames(10);
  }
  return home();
}

// The server answers in order. Asks twice, because the first answer may belong to a request that the game sent before.
bool Player::ReceivesAnswers() {
  const auto hears = [this] {
    const double before = Network().UpdateServerTime;
    Network().SendRequestNowServerTime();
    return program.Until([&] { return Network().UpdateServerTime != before; }, 600);
  };
  return hears() && hears();
}

bool Player::ClosesRewards() {
  if (!ReceivesAnswers()) return false;
  const auto shown = [](Ref<Canvas> canvas) { return canvas && canvas->object().active(); };
  for (int quiet = 0, tries = 0; quiet < 10; ++quiet, ++tries) {
    if (tries > 1000) return false;
    Frames(4, 0.05f);
    if (shown(UI().CardPackOpenCanvas)) {
      const CardPackOpenPopup& page = *UI().cardPackOpenPopup;
      engine::Input::Tap(page.CloseBtn->object().active() ? page.CloseBtn->object() : page.object());
      quiet = 0;
    } else if (shown(UI().rewardUICanvas)) {
      for (const char* button : {"RewardUI/Next", "RewardUI/Close"})
        if (program.Shows(button)) program.Tap(button);
      quiet = 0;
    } else if (shown(UI().cardLevelUpUICanvas)) {
      if (UI().cardLevelUpUI->Btn->active()) engine::Input::Tap(UI().cardLevelUpUI->CloseBtn->object());
      quiet = 0;
    } else if (UI().IsCurrentShowAttendanceCheckUI()) {
      program.Tap("AttendanceCheckUI/Touch");
      quiet = 0;
    } else if (program.Shows("GoldPurse") || program.Shows("JewelPurse")) {
      quiet = 0;
    }
  }
  return true;
}

Holdings ClientHoldings() {
  Holdings held = {{"name", User().UserName}};
  const auto add = [&](const std::string& what, int count) { held[what] = std::to_string(count); };
  add("gold", User().m_iGold);
  add("jewels", User().m_iJewel);
  add("bought jewels", User().m_iChargedJewel);
  add("quest points", User().m_iQuestPoint);
  add("trophies", User().m_iTrophy);
  add("pass points", User().m_iRoyalPass);
  add("class", User().m_iClass);
  add("pass", User().m_bSeasonPass);
  add("tier", User().m_curSeasonPassTier);
  add("points of the gold box", User().m_curSeasonPassGoldPoint);
  add("its gold", User().m_curSeasonPassReceiveGold);
  add("level", User().m_level);
  add("experience", User().m_iEXP);
  add("avatar", User().CurAvatarID);
  add("face", User().PreferCardID);
  add("deck", User().CurDeckCardIndex);
  for (const auto& [id, card] : User().CardDataDic) {
    add("copies of " + std::to_string(id), card->CardCount);
    add("level of " + std::to_string(id), card->Level);
  }
  for (size_t deck = 0; deck < User().UserDeckCard.size(); ++deck) {
    std::string& cards = held["cards of deck " + std::to_string(deck)];
    for (const auto& card : User().UserDeckCard[deck]) cards += std::to_string(card->CardID) + " ";
    held["name of deck " + std::to_string(deck)] = User().UserDeckNameList[deck];
  }
  for (const auto& [id, emoticon] : User().EmoticonDataDic) add("emoticon " + std::to_string(id), emoticon->IsHaved);
  for (const auto& emoticon : User().UsedEmoticonList)
    held["emoticons for battles"] += std::to_string(emoticon->EmoticonID) + " ";
  for (const auto& [id, avatar] : User().AvatarInfoDic) add("avatar " + std::to_string(id), avatar->IsHaved);
  for (const auto& [type, ticket] : User().DicUserTicketItemList)
    add("tickets " + std::to_string(static_cast<int>(type)), User().GetUserTicketItemCount(type));
  for (const auto& [theme, maze] : User().DicMazeClearList)
    add("stage of maze " + std::to_string(theme), maze.LastClearedMazeID);
  return held;
}

}  // namespace tests
