#include "ui/system_popup.h"

#include "core/sound_manager.h"

COMPONENT(SystemPopup, UIPopupBase) { FIELDS(SystemText) }

void SystemPopup::ShowPopup(const std::string& text, Action<> on_closed) {
  const Action<POPUP_BUTTON_CLICK_TYPE> on_button{&Popups(), [on_closed](POPUP_BUTTON_CLICK_TYPE) { on_closed(); }};
  if (auto popup = UIPopupBase::ShowPopup<SystemPopup>("UI/SystemPopup", POPUP_TYPE::System, on_button))
    popup->InitPopup(text);
  constexpr int RefusedSound = 100012;
  Sounds().PlaySound(RefusedSound);
}

void SystemPopup::InitPopup(const std::string& text) {
  SystemText->text = text;
  engine::ResetPlacement(object());
}

void SystemPopup::ActiveFalse() {
  std::exchange(OnDelegate_ClosePopup, nullptr)();
  object().Destroy();
}
