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
  if (name.empty()) return Text("Popup_Nickname_Title", "변경할 닉네임을 입력해주세요.");
  if (ForbiddenWordManager::CheckingSpaceText(name))
    return Text("Popup_Nickname_Alert_Blank", "공백문자는 닉네임에 사용할 수 없습니다.");
  if (engine::ToLower(name) == engine::ToLower(User().UserName))
    return Text("Popup_Nickname_Alert_SameNickname", "현재 닉네임과 다른 닉네임을 입력하세요.");
  if (!User().NeedCostItemCount(popup.CostItemType, popup.CostItemCount))
    return Text("Popup_Nickname_Alert_NotEnoughCash", "닉네임 변경에 필요한 비용이 부족합니다.");
  if (!ForbiddenWordManager::Instance().IsUse_NickName(name))
    return Text(
        "Popup_Rename_Alert_FilteringWord", "타인을 불쾌하게 하거나 금지된 단어가 포함되어 있어 사용 할 수 없습니다.");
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

void NickNameChangePopup::RecvNickNameChangeResult(int Result) {
  enum { Changed = 0, WrongLength = 1, Taken = 2, TooSoon = 3 };  // result codes of the server
  const auto show_failure = [&](const char* text_key) {
    ShowMessage(TBL::MessageWithResult(text_key, Text("Popup_Rename_Failed", "닉네임 변경 실패 - [{0}]"), Result));
  };
  switch (Result) {
    case Changed:
      NickNameChangeObject->SetActive(false);
      ChangeCompleteObject->SetActive(true);
      break;
    case WrongLength: ShowMessage(Text("Popup_Rename_Info_1", "최대 한글 8자, 영문 16자까지 가능합니다.")); break;
    case TooSoon: ShowMessage(Text("Popup_Rename_Alert_Cooltime", "변경 가능한 시간이 지나지 않았습니다.")); break;
    case Taken: show_failure("Popup_Rename_Taken"); break;
    default: show_failure("Popup_Rename_Refused"); break;
  }
}

void NickNameChangePopup::OnClick_Close() {
  UI().NickNameChangePopup = nullptr;
  UIPopupBase::OnClick_Close();
}
