#include "ui/common_popup.h"

#include <algorithm>
#include <climits>

#include "app/scene_change_manager.h"
#include "engine/device.h"
#include "tables/text_tables.h"

COMPONENT(CommonPopup, UIPopupBase) { FIELDS(Title, Msg, btn_1_ok, btn_2_ok, btn_2_cancel, CloseBtn) }

static constexpr const char* Template = "UI/CommonPopup";

template <class... Args>
static void AskInTurn(Action<> cancel, POPUP_TYPE type, Args... args) {
  const auto show = [=] {
    if (auto popup = UIPopupBase::ShowPopup<CommonPopup>(Template, type)) popup->SetPopup(args...);
  };
  Popups().Questions.push_back({show, cancel});
  CommonPopup::UpdateQuestions();
}

static bool IsOpen() {
  const Ref<CommonPopup> popup = UIPopupBase::GetPopup<CommonPopup>(Template);
  return popup && popup->object().active();
}

bool CommonPopup::IsAsking() { return IsOpen() || !Popups().Questions.empty(); }

void CommonPopup::Withdraw() {
  if (IsOpen()) UIPopupBase::GetPopup<CommonPopup>(Template)->OnClick_Close();
}

void CommonPopup::UpdateQuestions() {
  const auto& questions = Popups().Questions;
  if (questions.empty() || SceneChangeManager::Instance().loading) return;
  if (!IsOpen()) {
    questions.front().show();
    return;
  }
  auto& open = Popups().PopupList;
  const Ref<UIPopupBase> question = UIPopupBase::GetPopup<CommonPopup>(Template);
  if (std::ranges::find(open, question) == open.end()) return;  // the question is closing
  // Asks again on the page that is in front now: on a hidden page the question can't be answered, and blocks all
  // others.
  if (const Ref page = question->object().GetInParent<Canvas>(); !page || !page->shown()) {
    std::erase(open, question);
    questions.front().show();
    return;
  }
  if (open.back() == question) return;  // already in front of all other windows
  std::erase(open, question);
  question->PushPopup();
  question->object().SetSiblingIndex(INT_MAX);
}

void CommonPopup::ShowCommonPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
    const std::string& btnText2, Action<> ok, Action<> cancel) {
  AskInTurn(cancel, POPUP_TYPE::Common, title, msg, btnText1, btnText2, ok, cancel);
}

void CommonPopup::ShowDecision(const std::string& title, const std::string& msg, const std::string& btnText1,
    const std::string& btnText2, Action<> ok, Action<> cancel) {
  AskInTurn(cancel, POPUP_TYPE::Common, title, msg, btnText1, btnText2, ok, cancel, false);
}

void CommonPopup::ShowCommonPopup(
    const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, Action<> cancel) {
  AskInTurn(cancel, POPUP_TYPE::Common, title, msg, btnText1, ok, cancel);
}

void CommonPopup::ShowCommonPopup(
    const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, POPUP_TYPE type) {
  AskInTurn(nullptr, type, title, msg, btnText1, ok, type);
}

void CommonPopup::ShowCommonPopup(const std::string& title, const std::string& msg) {
  AskInTurn(nullptr, POPUP_TYPE::Common, title, msg);
}

void CommonPopup::ShowNotice(const std::string& title, const std::string& msg) {
  const Ref<CommonPopup> open = UIPopupBase::GetPopup<CommonPopup>(Template);
  const bool is_shown_already =
      IsOpen() && !open->IsClosing() && *open->Title->text == title && *open->Msg->text == msg;
  if (is_shown_already) return;  // the player pressed twice
  ShowCommonPopup(title, msg, TBL::Text("Button_Ok", "확인"), nullptr, POPUP_TYPE::Common);
}

void CommonPopup::AskToQuit() {
  if (IsAsking()) return;  // the player pressed twice, or another question is open
  ShowCommonPopup(TBL::Text("Popup_Quit_Text", "종료"), TBL::Text("Popup_Quit_Info", "게임을 종료합니다."),
      TBL::Text("Button_Ok", "예"), TBL::Text("Button_Back", "아니오"), [] { engine::Device::Quit(); }, nullptr);
}

void CommonPopup::Fill(const std::string& title, const std::string& msg, int button_count) {
  btn_1_ok->SetObjectActive(button_count == 1);
  btn_2_ok->SetObjectActive(button_count == 2);
  btn_2_cancel->SetObjectActive(button_count == 2);
  CloseBtn->SetObjectActive(true);
  object().rotation = Vector3();
  object().SetSiblingIndex(INT_MAX);
  Title->text = title;
  object().Find("Title")->SetActive(!title.empty());  // hides its ribbon as well
  Msg->text = msg;
}

void CommonPopup::SetPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
    const std::string& btnText2, Action<> ok, Action<> cancel, bool closable) {
  Fill(title, msg, 2);
  CloseBtn->SetObjectActive(closable);
  Ok = ok;
  Cancel = cancel;
  SetBtnEvent(btn_2_ok, {this, [this] { OnClick_OK(); }}, btnText1);
  SetBtnEvent(btn_2_cancel, {this, [this] { OnClick_Cancel(); }}, btnText2);
}

void CommonPopup::SetPopup(
    const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, Action<> cancel) {
  SetPopup(title, msg, btnText1, ok, POPUP_TYPE::Common);
  Cancel = cancel;
}

void CommonPopup::SetPopup(
    const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, POPUP_TYPE) {
  Fill(title, msg, 1);
  Ok = ok;
  SetBtnEvent(btn_1_ok, {this, [this] { OnClick_OK(); }}, btnText1);
}

void CommonPopup::SetPopup(const std::string& title, const std::string& msg) { Fill(title, msg, 0); }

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
  if (CloseBtn->shown()) {
    if (Cancel) {
      OnClick_Cancel();
    } else {
      UIPopupBase::OnClick_Close();
    }
  }
}

void CommonPopup::ActiveFalse() {
  auto& questions = Popups().Questions;
  if (!questions.empty()) questions.pop_front();  // the first question has been answered
  UIPopupBase::ActiveFalse();
}
