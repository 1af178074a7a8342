#include "lobby/nickname_change_popup.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "engine/format.h"
#include "engine/unicode.h"
#include "lobby/forbidden_word_manager.h"
#include "lobby/profile_packets.h"
#include "protocol/profile_generated.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(NickNameChangePopup, UIPopupBase) {
  FIELDS(
      NickNameChangeObject, ChangeCompleteObject, NewNickNameInputField, MessageText, CostItemIcon, CostItemCountText)
  CALLS(OnClickNickNameChange)
}

using TBL::Text;

Ref<NickNameChangePopup> NickNameChangePopup::ShowNickNameChangePopup() {
  return OpenWindow<NickNameChangePopup>("NickNameChangePopup");
}

void NickNameChangePopup::SetPopup() {
  NickNameChangeObject->SetActive(true);
  ChangeCompleteObject->SetActive(false);
  NewNickNameInputField->Set("");
  MessageText->text = "";
  const VeltraneApp& app = VeltraneApp::Instance();
  CostItemID = app.GetGameConstantDataIntValue("NickNameChangeCostID");
  CostItemCount = app.GetGameConstantDataIntValue("NickNameChangeCostCount");
  if (const auto item = TBL::ITEMDATA_TABLE::FindById(CostItemID)) {
    CostItemType = item->ItemType;
    CostItemIcon->sprite = item->ImagePath;
  }
  CostItemCountText->text = engine::ToText(CostItemCount);
}

// Returns the reason why the player can't take this name, or an empty text.
static std::string RefusalReason(const std::string& name, const NickNameChangePopup& popup) {
  if (name.empty()) return Text("Popup_Nickname_Title");
  if (ForbiddenWordManager::CheckingSpaceText(name)) return Text("Popup_Nickname_Alert_Blank");
  if (engine::ToLower(name) == engine::ToLower(User().UserName)) return Text("Popup_Nickname_Alert_SameNickname");
  if (!User().NeedCostItemCount(popup.CostItemType, popup.CostItemCount))
    return Text("Popup_Nickname_Alert_NotEnoughCash");
  if (!ForbiddenWordManager::Instance().IsUse_NickName(name)) return Text("Popup_Rename_Alert_FilteringWord");
  return "";
}

void NickNameChangePopup::OnClickNickNameChange() {
  const std::string name = NewNickNameInputField->text();
  if (const std::string reason = RefusalReason(name, *this); !reason.empty()) {
    ShowMessage(reason);
    return;
  }
  NetworkVeltrane::SendChangeNickname(name);
}

void NickNameChangePopup::RecvNickNameChangeResult(int result) {
  enum { Changed = 0, WrongLength = 1, Taken = 2, TooSoon = 3 };  // result codes of the server
  const auto show_failure = [&](const char* text_key) {
    ShowMessage(TBL::MessageWithResult(text_key, Text("Popup_Rename_Failed"), result));
  };
  switch (result) {
    case Changed:
      NickNameChangeObject->SetActive(false);
      ChangeCompleteObject->SetActive(true);
      break;
    case WrongLength: ShowMessage(Text("Popup_Rename_Info_1")); break;
    case TooSoon: ShowMessage(Text("Popup_Rename_Alert_Cooltime")); break;
    case Taken: show_failure("Popup_Rename_Taken"); break;
    default: show_failure("Popup_Rename_Refused"); break;
  }
}

void NickNameChangePopup::OnClick_Close() {
  UI().NickNameChangePopup = nullptr;
  UIPopupBase::OnClick_Close();
}
