#pragma once
#include "account/user_item_info.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

class DisplayCarPackCard;

// Shows received rewards, one at a time.
class RewardUI : public PageUI {
 public:
  Ref<DisplayCarPackCard> DisplayCard;
  Ref<SceneObject> rewardUI_obj;  // hidden and shown again for each item, to restart the animation
  Action<> CloseAction;
  List<UserItemInfo> List;
  Ref<Picture> BackBG;
  int CurIndex = 0;  // index in List of the item that is shown next
  Ref<Button> CloseBtn, NextBtn;

  // Shows the items of `list`, and runs `callback` when the page closes. Also stores gold and similar rewards in
  // UIManager::rewardActionList, together with `effect_start_position`. If `callback` calls UIManager::RewardAction,
  // these rewards fly from `effect_start_position` to the counters that show the player's amounts.
  void SetRewardItem(const engine::List<UserItemInfo>& list, Vector3 effect_start_position, Action<> callback);
  // Does the same, with a start position for each item.
  void SetRewardItem(
      const engine::List<UserItemInfo>& list, const engine::List<Vector3>& effect_start_position, Action<> callback);
  void NextItem();
  void OnClickClose(Action<> callback = nullptr) override;

 private:
  void DisplayUI();

  bool is_open_ = false;  // set to false when the page begins to close
};
