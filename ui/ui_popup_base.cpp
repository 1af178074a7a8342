#include "ui/ui_popup_base.h"

#include "tables/text_tables.h"
#include "ui/ui_button_sound.h"
#include "ui/ui_manager.h"

RECORD(UIPopupBase::UIPopupBase_Buttons, CloseButton, OkButton, CancelButton, ParentPopup)
COMPONENT(UIPopupBase, Component) {
  FIELDS(curve, RemoveAction, CallbackButtons)
  CALLS(OnClick_Close, OnClick_OK, OnClick_Cancel)
}
COMPONENT(UIPopup, UIPopupBase) {}

static constexpr float AnimationTime = 0.3f;  // seconds; the same for opening and for closing
static constexpr float ClosedScale = 0.8f;

void UIPopupBase::OnCreated() {
  CallbackButtons.ParentPopup = this;
  const auto bind = [this](Ref<Button> button, const std::string& key, Action<> action) {
    if (!button) return;
    const Ref<Label> label = button->object().GetInChildren<Label>();
    SetBtnEvent(button, action, label && !label->text->empty() ? TBL::Text(key, label->text) : "");
  };
  bind(CallbackButtons.CloseButton, "Button_Close", {this, [this] { OnClick_Close(); }});
  bind(CallbackButtons.OkButton, "Button_Ok", {this, [this] { OnClick_OK(); }});
  bind(CallbackButtons.CancelButton, "Button_Back", {this, [this] { OnClick_Cancel(); }});
  EnableButtonEventProcess = true;
}

void UIPopupBase::OnShown() {
  if (IsClosing()) {  // the page was hidden while the popup was closing, so the popup must not appear again
    Close();
    return;
  }
  if (!curve.keys.empty()) {
    // `tw` is the opening animation. ActiveFalse plays it backwards to close the popup.
    if (tw) tw->Kill();
    object().scale = Vector3{ClosedScale, ClosedScale, 1};
    tw = &Motion::To(object(), &SceneObject::scale, {1, 1, 1}, AnimationTime).Eased(curve).AutoKill(false);
  }
  EnableButtonEventProcess = true;
}

void UIPopupBase::ActiveFalse() {
  if (!RemoveAction || curve.keys.empty()) {  // the popup has no closing animation
    if (object().Shown()) UI().FadeOutPreviousScreen();
    Close();
    return;
  }
  if (!tw) return;  // the popup has never been shown
  EnableButtonEventProcess = false;
  BeginClosing();
  fade_out_ = &Motion::To(*object().Get<engine::Fade>(), &engine::Fade::alpha, 0.f, AnimationTime);
  tw->OnRewound = {this, [this] {
    tw->OnRewound = nullptr;
    Close();
  }};
  tw->PlayBackwards();
}

void UIPopupBase::Close() {
  std::exchange(OnDelegate_ClosePopup, nullptr)();
  SetObjectActive(false);
  EndClosing();
}

void UIPopupBase::BeginClosing() {
  const Ref fade = object().Get<engine::Fade>();
  (fade ? *fade : object().Add<engine::Fade>()).touchable = false;
}

void UIPopupBase::EndClosing() {
  const Ref fade = object().Get<engine::Fade>();
  if (!fade) return;
  if (fade_out_) fade_out_->Kill();
  fade->touchable = true;
  fade->alpha = 1;
}

// BeginClosing sets `touchable` to false, and EndClosing sets it to true.
bool UIPopupBase::IsClosing() const {
  const Ref fade = object().Get<engine::Fade>();
  return fade && !fade->touchable;
}

void UIPopupBase::OnClick_Button(POPUP_BUTTON_CLICK_TYPE click_type) {
  if (!EnableButtonEventProcess) return;
  const auto callback = OnCallback_Click;  // a copy, since closing may destroy the popup
  RemoveSelf();
  callback(click_type);
}

void UIPopupBase::SetCanvas(Canvas& canvas) {
  object().SetParent(canvas.object());
  engine::ResetPlacement(object());
}

void UIPopupBase::FitScreen() {
  object().rectangle()->FillParent();
  object().rotation = Vector3{};
}

bool UIPopupBase::PushPopup() { return Popups().PushPopup(this); }
void UIPopupBase::RemoveSelf() { Popups().RemovePopup(this); }

Ref<Button> UIPopupBase::SetBtnEvent(Ref<Button> button, Action<> action, const std::string& label) {
  if (!button) return nullptr;
  button->Clicked.Clear();
  button->Clicked.Add(std::move(action));
  if (const Ref sound = button->object().Get<UIButtonSound>()) sound->PlayOnClick(*button);
  SetUILabelText(button->object().GetInChildren<Label>(), label);
  return button;
}

Ref<Label> UIPopupBase::SetUILabelText(Ref<Label> label, const std::string& value) {
  if (label && !value.empty()) label->text = value;
  return label;
}

void UIPopupBase::RuntimeAdd_OnClickDefaultButton(Button& button, POPUP_BUTTON_CLICK_TYPE click_type) {
  switch (click_type) {
    case POPUP_BUTTON_CLICK_TYPE::Ok: button.Clicked.Add({this, [this] { OnClick_OK(); }}); break;
    case POPUP_BUTTON_CLICK_TYPE::Cancel: button.Clicked.Add({this, [this] { OnClick_Cancel(); }}); break;
    case POPUP_BUTTON_CLICK_TYPE::Close: button.Clicked.Add({this, [this] { OnClick_Close(); }}); break;
    case POPUP_BUTTON_CLICK_TYPE::Invalid: break;
  }
}
