#pragma once
#include "core/date_time.h"
#include "ui/ui_popup_base.h"

class ItemIcon;
struct UserPostInfo;

// One mail of the box.
class MailSlot : public Component {
 public:
  Ref<Picture> MainItemImage;
  Ref<Label> Title, From, Time;
  Ref<SceneObject> RedDot;  // not read yet
  int MailTouchSoundID = 0;
  Shared<UserPostInfo> CurPostInfo;
  DateTime ExpiredTime;

  void SetSlot(Shared<UserPostInfo> mail);
  void RefreshUI(Shared<UserPostInfo> mail);
  void OnClick();
};

class MailUI : public UIPopupBase {
 public:
  List<Ref<MailSlot>> slotList;  // made so far
  Ref<Label> MailCount, EmptyPostText;
  Ref<SceneObject> content;
  int AskedID = 0;  // of the touched mail that opens when the server has answered

  static Ref<MailUI> ShowMailUI();
  void Refresh();
  void RefreshMailSlotUI(Shared<UserPostInfo> mail);
  void OnRead(Shared<UserPostInfo> mail);
};

// A mail in full, with what is attached.
class MailPopup : public UIPopupBase {
 public:
  Ref<Label> Title, MSG, Time;
  List<Ref<ItemIcon>> itemList;
  int PostID = 0;  // the list may change while it is read
  DateTime ExpiredTime;

  static Ref<MailPopup> ShowMailPopup(Shared<UserPostInfo> mail);
  void SetPopup(const UserPostInfo& mail);
  void OnClickGetMailItem();
  void OnClickClose() { OnClick_Close(); }
};
