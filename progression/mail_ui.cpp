#include "progression/mail_ui.h"

#include "account/user_info_manager.h"
#include "account/user_post_info.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "engine/layout.h"
#include "progression/mail_packets.h"
#include "protocol/mail_generated.h"
#include "ui/countdown.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(MailSlot, Component) {
  FIELDS(MainItemImage, Title, From, Time, RedDot, MailTouchSoundID)
  CALLS(OnClick)
}
COMPONENT(MailUI, UIPopupBase) { FIELDS(MailCount, EmptyPostText, content) }
COMPONENT(MailPopup, UIPopupBase) {
  FIELDS(Title, MSG, Time, itemScroll)
  CALLS(OnClickGetMailItem, OnClickClose)
}

static DateTime ExpiryOf(const UserPostInfo& mail) { return SystemDef::ConvertFromUnixTimestamp(mail.ExpiredTime); }

static void ShowTimeUntil(DateTime end, const Ref<Label>& label) {
  label->text = "";
  Countdown::Start(label->object(), end, {label, [label](TimeSpan left) { label->text = Countdown::Text(left); }},
      {label, [label] { label->text = ""; }});
}

// ---- the mailbox ----

Ref<MailUI> MailUI::ShowMailUI() {
  const auto mailbox = ShowWindow<MailUI>("MailBox");
  if (mailbox) {
    mailbox->RequestedID = 0;
    mailbox->Refresh();
  }
  return mailbox;
}

void MailUI::Refresh() {
  const auto mails = User().UserPostInfoList;
  MailCount->text = engine::Format("{0}/100", mails.size());
  for (const auto& slot : slotList) slot->SetObjectActive(false);
  while (slotList.size() < mails.size()) {
    const Ref<SceneObject> slot = PrefabConstData::GetInstancePrefab("MailSlot");
    slot->SetActive(false);
    slot->SetParent(*content);
    slotList.push_back(slot->Get<MailSlot>());
  }
  for (size_t i = 0; i < mails.size(); ++i) slotList[i]->SetSlot(mails[i]);
  EmptyPostText->SetObjectActive(mails.empty());
}

void MailUI::RefreshMailSlotUI(Shared<UserPostInfo> mail) {
  for (const auto& slot : slotList)
    if (slot->object().active() && slot->CurPostInfo->PostID == mail->PostID) slot->RefreshUI(mail);
}

void MailUI::OnRead(Shared<UserPostInfo> mail) {
  RefreshMailSlotUI(mail);
  // While the client waited for the server, the player may have closed the mailbox or pressed another mail. This mail
  // then doesn't open.
  if (RequestedID != mail->PostID || !shown() || IsClosing()) return;
  RequestedID = 0;
  UI().mailPopup = MailPopup::ShowMailPopup(mail);
}

void MailSlot::SetSlot(Shared<UserPostInfo> mail) {
  RefreshUI(mail);
  ShowTimeUntil(ExpiredTime, Time);
  SetObjectActive(true);
}

void MailSlot::RefreshUI(Shared<UserPostInfo> mail) {
  CurPostInfo = mail;
  Title->text = mail->Title;
  From->text = engine::Format("FROM: {0}", mail->SenderName);
  ExpiredTime = ExpiryOf(*mail);
  const auto item = mail->ItemInfoList.empty() ? nullptr : TBL::ITEMDATA_TABLE::FindById(mail->ItemInfoList[0].ItemID);
  MainItemImage->sprite = item ? item->ImagePath : "Picture/Icon/Mail";
  RedDot->SetActive(!mail->Read);
}

void MailSlot::OnClick() {
  if (MailTouchSoundID > 0) Sounds().PlaySound(MailTouchSoundID);
  const auto mail = User().GetPostInfo(CurPostInfo->PostID);
  if (!mail) return;
  UI().mailUI->RequestedID = mail->PostID;
  if (mail->Read) {
    UI().mailUI->OnRead(mail);
  } else {
    NetworkVeltrane::SendMailRead(mail->PostID);
  }
}

// ---- one mail ----

Ref<MailPopup> MailPopup::ShowMailPopup(Shared<UserPostInfo> mail) {
  return OpenWindow<MailPopup>("MailBoxPopup", *mail);
}

void MailPopup::SetPopup(const UserPostInfo& mail) {
  PostID = mail.PostID;
  ExpiredTime = ExpiryOf(mail);
  Title->text = mail.Title;
  MSG->text = mail.Contents;
  ShowItems(mail.ItemInfoList);
  ShowTimeUntil(ExpiredTime, Time);
}

void MailPopup::ShowItems(const List<UserItemInfo>& items) {
  SceneObject& row = itemScroll->content->object();
  while (itemList.size() < items.size()) itemList.push_back(PrefabConstData::Make("ItemIcon", row)->Get<ItemIcon>());
  for (size_t i = 0; i < itemList.size(); ++i) {
    const bool has_item = i < items.size();
    itemList[i]->TooltipOn = false;
    if (has_item)
      itemList[i]->SetIcon(items[i].ItemID, items[i].ItemCount, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft,
          /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
    itemList[i]->SetObjectActive(has_item);
  }
  row.position = Vector3();  // the player may have scrolled the items of the previous mail
  engine::Arrange(row);
  itemScroll->SetHorizontalPosition(0);
}

void MailPopup::OnClickGetMailItem() {
  if (User().GetPostInfo(PostID)) NetworkVeltrane::GetMailItem(PostID);
}
