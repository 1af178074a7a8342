#pragma once
#include "engine/widgets.h"
#include "tables/item_tables.h"
#include "ui/text_fields.h"
#include "ui/ui_popup_base.h"

// Lets the player change the name of the account, for a price.
class NickNameChangePopup : public UIPopupBase {
 public:
  Ref<SceneObject> NickNameChangeObject;  // shown until the name has changed
  Ref<SceneObject> ChangeCompleteObject;  // shown when the name has changed
  Ref<TextInput> NewNickNameInputField;
  Ref<Label> MessageText;
  Ref<Picture> CostItemIcon;
  Ref<Label> CostItemCountText;
  int CostItemID = 0;
  UserItemType CostItemType{};
  int CostItemCount = 0;

  static Ref<NickNameChangePopup> ShowNickNameChangePopup();
  void SetPopup();
  void OnClickNickNameChange();
  void ShowMessage(const std::string& message) { TemporaryMessage::Show(*MessageText, message); }
  void RecvNickNameChangeResult(int result);
  void OnClick_Close() override;
};
