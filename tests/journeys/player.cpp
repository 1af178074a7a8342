#include "tests/journeys/player.h"

#include "app/scene_change_manager.h"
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

}  // namespace tests
