#pragma once
#include "account/user_quest_info.h"
#include "ui/icon.h"
#include "ui/today.h"
#include "ui/ui_popup_base.h"

namespace TBL {
struct ITEMDATA;
}

// What a quest or a place of the daily row gives. A press takes it once it is there to be taken.
class QuestRewardIcon : public Icon {
 public:
  Ref<Picture> ItemImage, ItemImageSuccessBG;
  Ref<Label> itemCountText, rewardQuestPointText, RewardText;
  Ref<SceneObject> questPoint, Cover;
  int QuestID = 0;  // of a daily reward the DAILYREWARDDATA id
  bool isDailyReward = false;
  int DailyRewardSlotID = 0;
  DateTime WaitTime;
  bool IsOpen = false, IsTooltip = false;

  void SetIcon(const TBL::ITEMDATA& item, int count, int points, const std::string& text, bool completed, bool open,
      int questID);
  void SetDailyRewardIcon(int slotID, int dailyID, DateTime waitTime, bool completed);
  void OnClick() override;

 private:
  void Timer();
};

// Asks before a quest is added or changed, which may cost something.
class QuestPopup : public UIPopupBase, public ShowsToday {
 public:
  Ref<Button> OkBtn, OKBtnGoods, CancelBtn;
  Ref<Picture> GoodsImage;
  Ref<Label> GoodsBtnText, Title, Dec, Notice;
  Action<> clickAction;

  static Ref<QuestPopup> ShowQuestPopup(int costItemID, int costItemCount, Action<> ok, bool add);
  void SetPopup(int costItemID, int costItemCount, Action<> ok, bool add);
  void RefreshToday() override { OnClick_Close(); }  // the quest and its price were yesterday's
  void OnClick_OK() override;
};

class QuestCardPackIcon : public Icon {
 public:
  void OnClick() override;
};

class QuestInfoIcon : public Icon {
 public:
  void SetQuestInfoIcon() { SetShown(true); }
  void OnClick() override;
};

// Explains the page. Its text stands in the template.
class QuestInfoTooltip : public Tooltip {
 public:
  Ref<Label> msg, msg2;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& text, Vector3 position, SpriteAlignment pivot) override;
};
