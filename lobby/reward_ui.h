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
  int CurIndex = 0;  // index of the next item
  Ref<Button> CloseBtn, NextBtn;

  // `effectStartPos`: where rewards that have a counter start to fly when the page closes, for all or for each item.
  void SetRewardItem(const engine::List<UserItemInfo>& list, Vector3 effectStartPos, Action<> callback);
  void SetRewardItem(
      const engine::List<UserItemInfo>& list, const engine::List<Vector3>& effectStartPos, Action<> callback);
  void NextItem();
  void OnClickClose(Action<> CallBack = nullptr) override;

 private:
  void DisplayUI();

  bool open_ = false;
};
