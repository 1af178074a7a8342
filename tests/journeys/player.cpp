#include "tests/journeys/player.h"

#include "app/scene_change_manager.h"
#include "engine/input.h"
#include "net/network_manager.h"
#include "shop/card_level_up_ui.h"
#include "shop/card_pack_open_popup.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

namespace tests {

bool Player::Tap(const std::string& path) {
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
  return program.Until([] {
    return UIManager::Instance().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading();
  });
}

bool Player::GetsReady() { return GetsToPrompt() && ChoosesGuest() && GetsToLobby() && Rests(); }

bool Player::Rests() {
  for (int quiet = 0, tries = 0; quiet < 3; ++tries) {
    if (tries > 60) return false;
    Frames(20, 0.05f);
    ++quiet;
    if (program.Shows("AttendanceCheckUI")) program.Tap("AttendanceCheckUI/Touch"), quiet = 0;
    if (!PopupManager::Instance().PopupList.empty()) PopupManager::Instance().CloseLastPopup(), quiet = 0;
  }
  return true;
}

// It answers in order.
bool Player::HearsAnswers() {
  auto& network = NetworkVeltrane::NetworkManager::Instance();
  const double before = network.UpdateServerTime;
  network.SendRequestNowServerTime();
  return program.Until([&] { return network.UpdateServerTime != before; }, 600);
}

bool Player::Settles() {
  if (!HearsAnswers()) return false;
  const UIManager& ui = UIManager::Instance();
  const auto shown = [](Ref<Canvas> canvas) { return canvas && canvas->object().active(); };
  for (int quiet = 0, tries = 0; quiet < 10; ++quiet, ++tries) {
    if (tries > 1000) return false;
    Frames(4, 0.05f);
    if (shown(ui.CardPackOpenCanvas)) {
      const CardPackOpenPopup& page = *ui.cardPackOpenPopup;
      engine::Input::Tap(page.CloseBtn->object().active() ? page.CloseBtn->object() : page.object());
      quiet = 0;
    } else if (shown(ui.rewardUICanvas)) {
      for (const char* button : {"RewardUI/Next", "RewardUI/Close"})
        if (program.Shows(button)) program.Tap(button);
      quiet = 0;
    } else if (shown(ui.cardLevelUpUICanvas)) {
      if (ui.cardLevelUpUI->Btn->active()) engine::Input::Tap(ui.cardLevelUpUI->CloseBtn->object());
      quiet = 0;
    } else if (ui.IsCurrentShowAttendanceCheckUI()) {
      program.Tap("AttendanceCheckUI/Touch");
      quiet = 0;
    }
  }
  return true;
}

}  // namespace tests
