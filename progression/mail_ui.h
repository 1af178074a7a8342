#pragma once
#include "core/date_time.h"
#include "engine/scroll_view.h"
#include "ui/ui_popup_base.h"

class ItemIcon;
struct UserItemInfo;
struct UserPostInfo;

// A mail in the list of the mailbox.
class MailSlot : public Component {
 public:
  Ref<Picture> MainItemImage;
  Ref<Label> Title, From, Time;
  Ref<SceneObject> RedDot;  // shown while the mail is unread
  int MailTouchSoundID = 0;
  Shared<UserPostInfo> CurPostInfo;
  DateTime ExpiredTime;

  void SetSlot(Shared<UserPostInfo> mail);
  void RefreshUI(Shared<UserPostInfo> mail);
  void OnClick();
};

// The mailbox.
class MailUI : public UIPopupBase {
 public:
  List<Ref<MailSlot>> slotList;  // never shrinks; unused slots are hidden
  Ref<Label> MailCount, EmptyPostText;
  Ref<SceneObject> content;
  int RequestedID = 0;  // PostID of the mail that will open when the server has answered; 0 if none

  static Ref<MailUI> ShowMailUI();
  void Refresh();
  void RefreshMailSlotUI(Shared<UserPostInfo> mail);
  void OnRead(Shared<UserPostInfo> mail);  // shows the mail as read, and opens it if its PostID is RequestedID
};

// A mail with its full text and attached items.
class MailPopup : public UIPopupBase {
 public:
  Ref<Label> Title, MSG, Time;
  Ref<ScrollView> itemScroll;
  List<Ref<ItemIcon>> itemList;  // never shrinks; unused icons are hidden
  int PostID = 0;                // id of the shown mail
  DateTime ExpiredTime;

  static Ref<MailPopup> ShowMailPopup(Shared<UserPostInfo> mail);
  void SetPopup(const UserPostInfo& mail);
  void OnClickGetMailItem();
  void OnClickClose() { OnClick_Close(); }

 private:
  void ShowItems(const List<UserItemInfo>& items);
};
