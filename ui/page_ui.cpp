#include "ui/page_ui.h"

#include "core/sound_manager.h"
#include "ui/ui_manager.h"

COMPONENT(PageUI, Component) { CALLS(OnClickClose) }

static constexpr int ClosingSound = 100015;

Ref<PageUI> PageUI::Top() {
  // Removes the pages that were destroyed together with their scene.
  while (!pageStack.empty() && !pageStack.back()) pageStack.pop_back();
  return pageStack.empty() ? nullptr : pageStack.back();
}

void PageUI::OnClickClose(Action<>) {
  if (Top() != Ref<PageUI>(this)) return;
  pageStack.pop_back();
  Release();
}

void PageUI::LeaveForLobby(Transition transition, Action<> before_hiding, Action<> callback) {
  if (std::exchange(leaving_, true)) return;
  PageUI::OnClickClose();
  const Action<> show_lobby{this, [this, before_hiding] {
    leaving_ = false;
    engine::Guarded(before_hiding);
    Sounds().PlaySound(ClosingSound);
    if (UI().LobbyUIPanelHolder) UI().SetLobbyUI();  // LobbyUIPanelHolder is null if a battle has begun meanwhile
    Hide();
  }};
  switch (transition) {
    case Transition::AtOnce:
      show_lobby();
      callback();
      break;
    case Transition::BehindPicture: UI().UIChangeEffect(show_lobby, callback, /*play_transition_effect=*/true); break;
    case Transition::BehindBlack: UI().UIChange(nullptr, show_lobby, callback); break;
  }
}

void PageUI::CloseOverlay() {
  if (object().Shown()) UI().FadeOutPreviousScreen();
  Hide();
  UI().RemoveOverlay(object().Get<Canvas>());
}

void PageUI::Hide() {
  object().Get<Canvas>()->SetEnabled(false);
  SetObjectActive(false);
}
