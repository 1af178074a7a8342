#include "ui/service_terms_popup.h"

#include <algorithm>

#include "account/account_requests.h"
#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/device.h"
#include "ui/ui_manager.h"

COMPONENT(ServiceTermsPopup, UIPopupBase) {
  FIELDS(StartButton)
  OPTIONAL(Compulsory_TermsCheckBox, Select_TermsCheckBox, StartButtonDisableImage)
  CALLS(OnClickCompulsoryCheckBox, OnClickSelectCheckBox, OnClickLinkButton, OnClickStart, OnClickAllAgreeStart)
}

Ref<ServiceTermsPopup> ServiceTermsPopup::ShowServiceTermsPopup(Action<> after_finish_callback) {
  if (!PrefabConstData::IsExistPrefabInfo("ServiceTermsPopup")) return nullptr;
  UI().FadeOutPreviousScreen();
  const auto popup = ShowPopup<ServiceTermsPopup>(PrefabConstData::Find("ServiceTermsPopup"), POPUP_TYPE::Normal);
  if (!popup) return nullptr;
  popup->SetPopup(after_finish_callback);
  popup->EnableButtonEventProcess = false;
  return popup;
}

void ServiceTermsPopup::SetPopup(Action<> after_finish_callback) {
  object().rotation = Vector3();
  FinishCallback = after_finish_callback;
  RefreshStartButtonState();
}

void ServiceTermsPopup::OnClickCompulsoryCheckBox(int) { RefreshStartButtonState(); }

void ServiceTermsPopup::OnClickLinkButton(std::string url) {
  if (!url.empty()) engine::Device::OpenInBrowser(url);
}

void ServiceTermsPopup::RefreshStartButtonState() {
  const auto is_ticked = [](const Ref<Toggle>& box) { return box && box->on(); };
  const bool agreed = !Compulsory_TermsCheckBox.empty() && std::ranges::all_of(Compulsory_TermsCheckBox, is_ticked);
  StartButton->interactable = agreed;
  if (StartButtonDisableImage) StartButtonDisableImage->SetObjectActive(!agreed);
}

void ServiceTermsPopup::OnClickStart() {
  if (Select_TermsCheckBox.size() >= 2) GameStartProcess(Select_TermsCheckBox[0]->on(), Select_TermsCheckBox[1]->on());
  Finish();
}

void ServiceTermsPopup::OnClickAllAgreeStart() {
  GameStartProcess(true, true);
  Finish();
}

void ServiceTermsPopup::GameStartProcess(bool check_event_push, bool check_night_event) {
  NetworkVeltrane::SendServiceTermsAgree();
  GameOptionInfo options = User().GetUserGameOptionInfo();
  options.Push_Event = options.Push_Season = check_event_push;
  options.Push_Night = check_night_event;
  options.UpdateGroupSwitches();
  User().SaveUserGameOptionInfo(options, /*send_to_server=*/false);
  User().SavePushOption();
  NetworkVeltrane::SendUserPushOptionInfo({{PushType::Event, options.Push_Event},
      {PushType::Season, options.Push_Season}, {PushType::Night, options.Push_Night}});
}

void ServiceTermsPopup::Finish() {
  EnableButtonEventProcess = true;
  const Action<> finished = std::exchange(FinishCallback, nullptr);
  UIPopupBase::OnClick_Close();
  finished();
}
