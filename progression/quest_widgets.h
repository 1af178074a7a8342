#pragma once
#include "account/user_quest_info.h"
#include "ui/daily_content.h"
#include "ui/icon.h"
#include "ui/ui_popup_base.h"

namespace TBL {
struct ITEMDATA;
}

// The icon of a daily reward or of the reward for a quest. Pressing the icon takes the reward if it is ready.
class QuestRewardIcon : public Icon {
 public:
  Ref<Picture> ItemImage, ItemImageSuccessBG;
  Ref<Label> itemCountText, rewardQuestPointText, RewardText;
  Ref<SceneObject> questPoint, Cover;
  int QuestID = 0;  // QUESTDATA id, or for a daily reward the DAILYREWARDDATA id
  bool isDailyReward = false;
  int DailyRewardSlotID = 0;
  DateTime WaitTime;    // from this time on, the player can take the daily reward
  bool IsOpen = false;  // true if the reward can be taken
  // True if the reward is a card pack that the player has not taken yet. If IsOpen is true, a press takes the pack. If
  // not, a press shows the pack's contents.
  bool IsTooltip = false;

  void SetIcon(const TBL::ITEMDATA& item, int count, int points, const std::string& text, bool is_taken,
      bool can_be_taken, int quest_id);
  void SetDailyRewardIcon(int slot_id, int daily_id, DateTime wait_time, bool is_taken);
  void OnClick() override;

 private:
  void Timer();  // counts down to WaitTime
};

// Shows the price of an additional quest or of exchanging a quest, and asks for confirmation.
class QuestPopup : public UIPopupBase, public ShowsDailyContent {
 public:
  Ref<Button> OkBtn, OKBtnGoods, CancelBtn;
  Ref<Picture> GoodsImage;
  Ref<Label> GoodsBtnText, Title, Dec, Notice;
  Action<> clickAction;

  static Ref<QuestPopup> ShowQuestPopup(int cost_item_id, int cost_item_count, Action<> on_ok, bool is_addition);
  void SetPopup(int cost_item_id, int cost_item_count, Action<> on_ok, bool is_addition);
  void RefreshDailyContent() override { OnClick_Close(); }  // the price is only valid for one day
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

// Explains the quest page. The text is already in the template (QuestInfoTooltip.json), so SetToolTip ignores `text`.
class QuestInfoTooltip : public Tooltip {
 public:
  Ref<Label> msg, msg2;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& text, Vector3 position, SpriteAlignment pivot) override;
};
