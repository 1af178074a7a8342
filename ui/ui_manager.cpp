#include "ui/ui_manager.h"

#include <algorithm>

#include "app/scene_change_manager.h"
#include "core/system_def.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/preferences.h"
#include "net/session_manager.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/common_popup.h"
#include "ui/download_ui.h"
#include "ui/page_ui.h"
#include "ui/popup_manager.h"
#include "ui/server_notice_msg.h"
#include "ui/system_popup.h"
#include "ui/tooltip_manager.h"

COMPONENT(UIManager, Component) {}

static constexpr float ScreenFadeTime = 0.2f;  // seconds that PreviousScreen takes to fade out

void UIManager::InitManager() {
  CheckCanvas();
  Popups().Init_PopupManager();
}

// Creates UnderCanvas and SystemCanvas if they do not exist yet. They live as long as the manager.
void UIManager::CheckCanvas() {
  if (!UnderCanvas) {
    UnderCanvas = SystemDef::MakeBuiltIn("UI/UnderCanvas", &object())->GetInChildren<Canvas>();
    const SceneObject& under = UnderCanvas->object();
    Ticker_TF = under.Find("Panel/SafeArea/TickerTransform");
    Popup_TF = under.Find("Panel/SafeArea/PopupTransform");
    PopupBG = SystemDef::Find<Picture>(under, "Panel/SafeArea/PopupTransform/BG");
  }
  if (SystemCanvas) return;
  SystemCanvas = SystemDef::MakeBuiltIn("UI/SystemCanvas", &object())->GetInChildren<Canvas>();
  const SceneObject& system = SystemCanvas->object();
  TopBlack = SystemDef::Find<Picture>(system, "TopBlackCover");
  Waiting = system.Find("Waiting");
  NoAnswerNotice = system.Find("Panel/SafeArea/Silence");
  ServerMSG = SystemDef::Find<Label>(system, "ServerMSG");
  dissolveCover = SystemDef::Find<Dissolve>(system, "DissolveCover");
  dissolveCover->SetObjectActive(false);
  PreviousScreen = SystemDef::Find<Picture>(system, "LastLook");
  ClosePopup();
  serverNoticeMSG = SystemDef::Find<::ServerNoticeMSG>(system, "Panel/SafeArea/SystemPopupTransform/ServerNoticeMSG");
  serverNoticeMSG->SetObjectActive(false);
  SystemPopup_TF = system.Find("Panel/SafeArea/SystemPopupTransform");
  LoadingUI_TF = system.Find("Panel/SafeArea/LoadingUITransform");
  TopBlack->SetObjectActive(false);
  Waiting->SetActive(false);
  ServerMSG->SetObjectActive(false);
}

void UIManager::Clear() {
  ForgetLobbyRewards();
  IsPlayMatchingUI = false;
  SeasonOpenRecvData = nullptr;
  currentUI = CurrentUIType::Login;
}

void UIManager::SetPopup() { PopupBG->SetObjectActive(true); }
void UIManager::ClosePopup() { PopupBG->SetObjectActive(false); }

Routine UIManager::proc_TopBlackFade(float fade_time, float from_alpha, float to_alpha) {
  TopBlack->color = Color{0, 0, 0, from_alpha};
  TopBlack->SetObjectActive(true);
  for (float elapsed = 0; elapsed < fade_time; elapsed += engine::Clock::delta) {
    TopBlack->color = Color{0, 0, 0, std::lerp(from_alpha, to_alpha, elapsed / fade_time)};
    co_await NextFrame{};
  }
  TopBlack->color = Color{0, 0, 0, to_alpha};
}

Routine UIManager::Capture() {
  co_await engine::EndOfFrame{};
  tex2d = engine::CaptureScreen();  // the name of the new sprite
  ShowCapture(*dissolveCover->object().Get<Picture>(), tex2d);
  dissolveCover->factor = 0;
}

// Shows a captured picture over the whole screen, including the area beside the notch, where the canvas does not reach.
void UIManager::ShowCapture(Picture& picture, const std::string& captured) const {
  picture.sprite = captured;
  picture.keepAspect = true;
  SceneObject& cover = picture.object();
  const Vector2 screen = engine::Device::screen;
  cover.rectangle()->SetSize(SystemCanvas->ToLocal(cover, screen) - SystemCanvas->ToLocal(cover, {}));
  SetWorldPosition(cover, SystemCanvas->ToWorld(screen * 0.5f));
  cover.SetActive(true);
}

void UIManager::FadeOutPreviousScreen() {
  // During a transition, no fade is needed, since the transition covers the screen. While a scene is loading, a fade
  // would never end, since the scene change stops all motions.
  if (isUIChange || SceneChangeManager::Instance().loading || !PreviousScreen) return;
  // If PreviousScreen is still opaque, this function was already called in this frame.
  if (PreviousScreen->shown() && PreviousScreen->color->a == 1) return;
  // Captured before HidePreviousScreen: if the previous picture is still fading out, the new picture must contain it.
  // Otherwise, the screen would change abruptly.
  const std::string screen = engine::CaptureScreen();
  HidePreviousScreen();
  ShowCapture(*PreviousScreen, screen);
  PreviousScreen->color = Color{1, 1, 1, 1};
  previous_screen_fade_ = &Motion::To(*PreviousScreen, &Graphic::color, &Color::a, 0, ScreenFadeTime);
  previous_screen_fade_->OnComplete = {this, [this] { HidePreviousScreen(); }};
}

void UIManager::HidePreviousScreen() {
  if (!PreviousScreen->shown()) return;
  if (previous_screen_fade_) previous_screen_fade_->Kill();
  PreviousScreen->SetObjectActive(false);
  engine::ForgetSprite(PreviousScreen->sprite);
  PreviousScreen->sprite = "";
}

Routine UIManager::DissolveImage(float fade_time, float from_value, float to_value) {
  dissolveCover->SetObjectActive(true);
  if (LoadingUI_BG) LoadingUI_BG->SetObjectActive(false);
  for (float elapsed = 0; elapsed < fade_time; elapsed += engine::Clock::delta) {
    dissolveCover->factor = std::lerp(from_value, to_value, elapsed / fade_time);
    co_await NextFrame{};
  }
  dissolveCover->factor = to_value;
  HideDissolveCover();
}

void UIManager::HideDissolveCover() {
  dissolveCover->SetObjectActive(false);
  if (!tex2d.empty()) engine::ForgetSprite(std::exchange(tex2d, ""));
}

void UIManager::StopTransitions() {
  StopRoutines();
  isUIChange = false;
  if (!SystemCanvas) return;
  HideDissolveCover();
  HidePreviousScreen();
  TopBlack->SetObjectActive(false);
  Waiting->SetActive(false);
  if (LoadingUI) LoadingUI->SetActive(false);
  if (downloadUI) downloadUI->SetObjectActive(false);
}

void UIManager::OnLateFrame() {
  if (engine::Input::WentDown(engine::Key::Escape)) OnEscapeKeyDown();
  CommonPopup::UpdateQueue();
  const bool is_answer_overdue = NetworkVeltrane::SessionManager::Instance().IsAnswerOverdue();
  if (NoAnswerNotice && is_answer_overdue != NoAnswerNotice->active()) NoAnswerNotice->SetActive(is_answer_overdue);
  // If the settings can't be saved, the engine tries again and again. The player is only told about the first failure.
  const bool failed_before = std::exchange(save_failed_, engine::Preferences::SaveFailed());
  if (save_failed_ && !failed_before) SystemPopup::ShowPopup(TBL::Text("Popup_Storage_Lost"));
}

// Whether an overlay, such as the reward page, covers the popup that was opened last.
bool UIManager::IsLastPopupCovered() const {
  if (!Popups().IsAnyOpen() || !Popups().SystemStack.empty()) return false;
  const Ref<Canvas> canvas = Popups().PopupList.back()->object().GetInParent<Canvas>();
  return std::ranges::count(CoveredCanvases, canvas) > 0;
}

// Closes only what lies on top: a tooltip, a popup or a page.
void UIManager::OnEscapeKeyDown() {
  if (IsWaiting() || isUIChange) return;
  // While a scene is loading, the Escape key only closes system popups, since the player sees no other window.
  if (SceneChangeManager::Instance().loading && Popups().SystemStack.empty()) return;
  TooltipManager& tooltips = TooltipManager::Instance();
  if (tooltips.IsShown()) {
    tooltips.CheckTooltip = true;  // closes the tooltip
    return;
  }
  // During a lesson of the tutorial, the Escape key must not close the windows that the lesson has opened.
  const Ref<TutorialLobbyUI> lesson = IsTutorial ? TutorialAgent::Instance().tutorialLobbyUI : nullptr;
  if (lesson && lesson->object().active() && Popups().SystemStack.empty()) {
    if (CommonPopup::IsOpenOrQueued()) {
      CommonPopup::CloseOpenPopup();
    } else {
      lesson->OnClickClose();  // presses the lesson's skip button
    }
    return;
  }
  if (!IsLastPopupCovered() && Popups().CloseLastPopup()) return;
  if (const Ref<PageUI> page = PageUI::Top()) page->OnClickClose();
}
