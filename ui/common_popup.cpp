#include "ui/common_popup.h"

#include <algorithm>
#include <climits>

#include "engine/device.h"
#include "tables/text_tables.h"

COMPONENT(CommonPopup, UIPopupBase) { FIELDS(Title, Msg, btn_1_ok, btn_2_ok, btn_2_cancel, CloseBtn) }

template <class... Args>
static void Show(POPUP_TYPE type, Args... args) {
  if (auto popup = UIPopupBase::ShowPopup<CommonPopup>("UI/CommonPopup", type)) popup->SetPopup(std::move(args)...);
}

void CommonPopup::ShowCommonPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
    const std::string& btnText2, Action<> ok, Action<> cancel) {
  Show(POPUP_TYPE::Common, title, msg, btnText1, btnText2, ok, cancel);
}

void CommonPopup::ShowCommonPopup(
    const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, Action<> cancel) {
  Show(POPUP_TYPE::Common, title, msg, btnText1, ok, cancel);
}

void CommonPopup::ShowCommonPopup(
    const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, POPUP_TYPE type) {
  Show(type, title, msg, btnText1, ok, type);
}

void CommonPopup::ShowCommonPopup(const std::string& title, const std::string& msg) {
  Show(POPUP_TYPE::Common, title, msg);
}

void CommonPopup::AskToQuit() {
  ShowCommonPopup(TBL::Text("Popup_Quit_Text", "종료"), TBL::Text("Popup_Quit_Info", "게임을 종료합니다."),
      TBL::Text("Button_Ok", "예"), TBL::Text("Button_Back", "아니오"), [] { engine::Device::Quit(); }, nullptr);
}

void CommonPopup::Fill(const std::string& title, const std::string& msg, int buttons) {
  ++questions_;
  btn_1_ok->object().SetActive(buttons == 1);
  btn_2_ok->object().SetActive(buttons == 2);
  btn_2_cancel->object().SetActive(buttons == 2);
  object().rotation = Vector3();
  object().SetSiblingIndex(INT_MAX);
  Title->text = title;
  Msg->text = msg;
}

void CommonPopup::SetPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
    const std::string& btnText2, Action<> ok, Action<> cancel) {
  Fill(title, msg, 2);
  Ok = ok, Cancel = cancel;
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

void CommonPopup::Answer(Action<> answer, POPUP_BUTTON_CLICK_TYPE click_type) {
  if (!EnableButtonEventProcess) return;
  const int question = questions_;
  answer();
  if (question == questions_) return OnClick_Button(click_type);
  // The answer asked something new in this very popup: only the old question leaves.
  auto& open = PopupManager::Instance().PopupList;
  if (auto old = std::ranges::find(open, Ref<UIPopupBase>(this)); old != open.end()) open.erase(old);
}

void CommonPopup::OnClick_OK() { Answer(Ok, POPUP_BUTTON_CLICK_TYPE::Ok); }
void CommonPopup::OnClick_Cancel() { Answer(Cancel, POPUP_BUTTON_CLICK_TYPE::Cancel); }
void CommonPopup::OnClick_Close() { Cancel ? OnClick_Cancel() : UIPopupBase::OnClick_Close(); }
