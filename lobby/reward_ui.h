#pragma once
#include "account/user_item_info.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

class DisplayCarPackCard;

// Shows received rewards, one at a time.
class RewardUI : public PageUI {
 public:
  Ref<DisplayCarPackCard> DisplayCard;
  Ref<SceneObject> rewardUI_obj;  // hidden and shown again for each item
  Action<> CloseAction;
  List<UserItemInfo> List;
  Ref<Picture> BackBG;
  int CurIndex = 0;  // in List: the item that is shown next
  Ref<Button> CloseBtn, NextBtn;

  // When the page closes, rewards such as gold fly to the lobby's amounts. `effectStartPos` is where they start, for
  // all items or for each one.
  void SetRewardItem(const engine::List<UserItemInfo>& list, Vector3 effectStartPos, Action<> callback);
  void SetRewardItem(
      const engine::List<UserItemInfo>& list, const engine::List<Vector3>& effectStartPos, Action<> callback);
  void NextItem();
  void OnClickClose(Action<> CallBack = nullptr) override;

 private:
  void DisplayUI();

  bool open_ = false;  // false as soon as the page is closing
};
