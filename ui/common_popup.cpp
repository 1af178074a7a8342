#include "ui/common_popup.h"

#include <algorithm>
#include <climits>

#include "app/scene_change_manager.h"
#include "engine/device.h"
#include "tables/text_tables.h"

COMPONENT(CommonPopup, UIPopupBase) { FIELDS(Title, Msg, btn_1_ok, btn_2_ok, btn_2_cancel, CloseBtn) }

static constexpr const char* TemplatePath = "UI/CommonPopup";

// Adds a CommonPopup to the queue. When all earlier ones are closed, it opens, and SetPopup(arguments...) fills it.
template <class... Arguments>
static void QueuePopup(Action<> cancel, POPUP_TYPE type, Arguments... arguments) {
  const auto show = [=] {
    if (auto popup = UIPopupBase::ShowPopup<CommonPopup>(TemplatePath, type)) popup->SetPopup(arguments...);
  };
  Popups().CommonPopupQueue.push_back({show, cancel});
  CommonPopup::UpdateQueue();
}

static bool IsOpen() {
  const Ref<CommonPopup> popup = UIPopupBase::GetPopup<CommonPopup>(TemplatePath);
  return popup && popup->object().active();
}

bool CommonPopup::IsOpenOrQueued() { return IsOpen() || !Popups().CommonPopupQueue.empty(); }

void CommonPopup::CloseOpenPopup() {
  if (IsOpen()) UIPopupBase::GetPopup<CommonPopup>(TemplatePath)->OnClick_Close();
}

void CommonPopup::UpdateQueue() {
  const auto& queue = Popups().CommonPopupQueue;
  if (queue.empty() || SceneChangeManager::Instance().loading) return;
  if (!IsOpen()) {
    queue.front().show();
    return;
  }
  auto& open_popups = Popups().PopupList;
  const Ref<UIPopupBase> common_popup = UIPopupBase::GetPopup<CommonPopup>(TemplatePath);
  // A popup that closes is still visible for a moment, but no longer in the list.
  const bool is_closing = std::ranges::find(open_popups, common_popup) == open_popups.end();
  if (is_closing || open_popups.back() == common_popup) return;
  // Another popup was opened later and covers the CommonPopup, so the CommonPopup is moved to the front.
  std::erase(open_popups, common_popup);
  common_popup->PushPopup();
  common_popup->object().SetSiblingIndex(INT_MAX);
}

void CommonPopup::ShowCommonPopup(const std::string& title, const std::string& message, const std::string& ok_text,
    const std::string& cancel_text, Action<> ok, Action<> cancel) {
  QueuePopup(cancel, POPUP_TYPE::Common, title, message, ok_text, cancel_text, ok, cancel);
}

void CommonPopup::ShowDecision(const std::string& title, const std::string& message, const std::string& ok_text,
    const std::string& cancel_text, Action<> ok, Action<> cancel) {
  QueuePopup(cancel, POPUP_TYPE::Common, title, message, ok_text, cancel_text, ok, cancel, /*closable=*/false);
}

void CommonPopup::ShowCommonPopup(
    const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, Action<> cancel) {
  QueuePopup(cancel, POPUP_TYPE::Common, title, message, ok_text, ok, cancel);
}

void CommonPopup::ShowCommonPopup(
    const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, POPUP_TYPE type) {
  QueuePopup(/*cancel=*/nullptr, type, title, message, ok_text, ok, type);
}

void CommonPopup::ShowCommonPopup(const std::string& title, const std::string& message) {
  QueuePopup(/*cancel=*/nullptr, POPUP_TYPE::Common, title, message);
}

void CommonPopup::ShowNotice(const std::string& title, const std::string& message) {
  const Ref<CommonPopup> popup = UIPopupBase::GetPopup<CommonPopup>(TemplatePath);
  const bool is_shown_already =
      IsOpen() && !popup->IsClosing() && *popup->Title->text == title && *popup->Msg->text == message;
  if (is_shown_already) return;  // such as when the player pressed the same button twice
  ShowCommonPopup(title, message, TBL::Text("Button_Ok"), nullptr, POPUP_TYPE::Common);
}

void CommonPopup::AskToQuit() {
  if (IsOpenOrQueued()) return;  // another CommonPopup is open or queued
  ShowCommonPopup(TBL::Text("Popup_Quit_Text"), TBL::Text("Popup_Quit_Info"), TBL::Text("Button_Ok", "예"),
      TBL::Text("Button_Back", "아니오"), [] { engine::Device::Quit(); }, nullptr);
}

void CommonPopup::Fill(const std::string& title, const std::string& message, int button_count) {
  btn_1_ok->SetObjectActive(button_count == 1);
  btn_2_ok->SetObjectActive(button_count == 2);
  btn_2_cancel->SetObjectActive(button_count == 2);
  CloseBtn->SetObjectActive(true);
  object().rotation = Vector3();
  object().SetSiblingIndex(INT_MAX);
  Title->text = title;
  object().Find("Title")->SetActive(!title.empty());  // also hides the ribbon behind the title
  Msg->text = message;
}

void CommonPopup::SetPopup(const std::string& title, const std::string& message, const std::string& ok_text,
    const std::string& cancel_text, Action<> ok, Action<> cancel, bool closable) {
  Fill(title, message, 2);
  CloseBtn->SetObjectActive(closable);
  Ok = ok;
  Cancel = cancel;
  SetBtnEvent(btn_2_ok, {this, [this] { OnClick_OK(); }}, ok_text);
  SetBtnEvent(btn_2_cancel, {this, [this] { OnClick_Cancel(); }}, cancel_text);
}

void CommonPopup::SetPopup(
    const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, Action<> cancel) {
  SetPopup(title, message, ok_text, ok, POPUP_TYPE::Common);
  Cancel = cancel;
}

void CommonPopup::SetPopup(
    const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, POPUP_TYPE) {
  Fill(title, message, 1);
  Ok = ok;
  SetBtnEvent(btn_1_ok, {this, [this] { OnClick_OK(); }}, ok_text);
}

void CommonPopup::SetPopup(const std::string& title, const std::string& message) { Fill(title, message, 0); }

void CommonPopup::OnClick_OK() {
  if (!EnableButtonEventProcess) return;
  Ok();
  UIPopupBase::OnClick_OK();
}
void CommonPopup::OnClick_Cancel() {
  if (!EnableButtonEventProcess) return;
  Cancel();
  UIPopupBase::OnClick_Cancel();
}
void CommonPopup::OnClick_Close() {
  // The Escape key also calls this function, but must not close a popup that has no close button.
  if (!CloseBtn->shown()) return;
  if (Cancel) {
    OnClick_Cancel();
  } else {
    UIPopupBase::OnClick_Close();
  }
}

void CommonPopup::ActiveFalse() {
  auto& queue = Popups().CommonPopupQueue;
  if (!queue.empty()) queue.pop_front();  // the first entry is the popup that closes now
  UIPopupBase::ActiveFalse();
}
