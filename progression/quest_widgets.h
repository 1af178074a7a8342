#pragma once
#include "account/user_quest_info.h"
#include "ui/icon.h"
#include "ui/today.h"
#include "ui/ui_popup_base.h"

namespace TBL {
struct ITEMDATA;
}

// The reward of a quest or of a daily slot. A press takes it when it is ready.
class QuestRewardIcon : public Icon {
 public:
  Ref<Picture> ItemImage, ItemImageSuccessBG;
  Ref<Label> itemCountText, rewardQuestPointText, RewardText;
  Ref<SceneObject> questPoint, Cover;
  int QuestID = 0;  // row of QUESTDATA, or of DAILYREWARDDATA for daily rewards
  bool isDailyReward = false;
  int DailyRewardSlotID = 0;
  DateTime WaitTime;
  bool IsOpen = false, IsTooltip = false;  // a press takes the reward; shows a tooltip of the card pack

  void SetIcon(const TBL::ITEMDATA& item, int count, int points, const std::string& text, bool completed, bool open,
      int questID);
  void SetDailyRewardIcon(int slotID, int dailyID, DateTime waitTime, bool completed);
  void OnClick() override;

 private:
  void Timer();  // counts down to WaitTime
};

// Asks for confirmation before a quest is added or exchanged, and shows the price.
class QuestPopup : public UIPopupBase, public ShowsToday {
 public:
  Ref<Button> OkBtn, OKBtnGoods, CancelBtn;
  Ref<Picture> GoodsImage;
  Ref<Label> GoodsBtnText, Title, Dec, Notice;
  Action<> clickAction;

  static Ref<QuestPopup> ShowQuestPopup(int costItemID, int costItemCount, Action<> ok, bool add);
  void SetPopup(int costItemID, int costItemCount, Action<> ok, bool add);
  void RefreshToday() override { OnClick_Close(); }  // yesterday's quest and price are outdated
  void OnClick_OK() override;
};

class QuestCardPackIcon : public Icon {
 public:
  void OnClick() override;
};

class QuestInfoIcon : public Icon {
 public:
  void SetQuestInfoIcon() { SetObjectActive(true); }
  void OnClick() override;
};

// Explains the quest page. Its text is in the template.
class QuestInfoTooltip : public Tooltip {
 public:
  Ref<Label> msg, msg2;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& text, Vector3 position, SpriteAlignment pivot) override;
};
