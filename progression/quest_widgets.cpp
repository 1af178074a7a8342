#include "progression/quest_widgets.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "progression/quest_packets.h"
#include "tables/quest_tables.h"
#include "ui/countdown.h"
#include "ui/tooltip_manager.h"
#include "ui/window_opener.h"

COMPONENT(QuestRewardIcon, Icon) {
  FIELDS(ItemImage, ItemImageSuccessBG, itemCountText, rewardQuestPointText, RewardText, questPoint, Cover)
}
COMPONENT(QuestPopup, UIPopupBase) {
  FIELDS(OkBtn, OKBtnGoods, CancelBtn, GoodsImage, GoodsBtnText, Title, Dec, Notice)
}
COMPONENT(QuestCardPackIcon, Icon) {}
COMPONENT(QuestInfoIcon, Icon) {}
COMPONENT(QuestInfoTooltip, Tooltip) { FIELDS(msg, msg2) }

static void ShowPackTooltip(const Icon& icon) {
  if (const Ref<Tooltip> tooltip = TooltipManager::Instance().GetCardPackTooltip())
    tooltip->SetToolTip(icon.ID, icon.GetTooltipWorldPos(), icon.tooltipPivot);
}

// ---- rewards ----

void QuestRewardIcon::SetIcon(const TBL::ITEMDATA& item, int count, int points, const std::string& text, bool is_taken,
    bool can_be_taken, int quest_id) {
  QuestID = quest_id;
  IsOpen = can_be_taken;
  IsTooltip = !is_taken && item.ItemType == UserItemType::CardPack;
  ID = IsTooltip ? item.ItemID : 0;
  itemCountText->text = engine::Format("{0}", count);
  rewardQuestPointText->text = engine::Format("{0}", points);
  if (!item.ImagePath.empty()) ItemImage->sprite = item.ImagePath;
  ItemImageSuccessBG->SetObjectActive(can_be_taken && !is_taken);
  questPoint->SetActive(!is_taken);
  Cover->SetActive(is_taken);
  RewardText->text = is_taken ? "" : text;
  SetObjectActive(true);
}

void QuestRewardIcon::SetDailyRewardIcon(int slot_id, int daily_id, DateTime wait_time, bool is_taken) {
  Countdown::Stop(object());
  WaitTime = wait_time;
  DailyRewardSlotID = slot_id;
  isDailyReward = true;
  const auto reward = TBL::DAILYREWARDDATA_TABLE::FindById(daily_id);
  const auto item = reward ? TBL::ITEMDATA_TABLE::FindById(reward->RewardID) : nullptr;
  if (!item) return;
  // If the player must take another reward first, the server sends 0 as the time, and `wait_time` is a date in 1970.
  const bool is_next = !is_taken && wait_time.Year() != 1970;
  const bool can_be_taken = is_next && wait_time <= Network().ServerClock();
  SetIcon(*item, reward->RewardAmount, reward->QuestRewardPoint, can_be_taken ? TBL::Text("Button_Reward") : "",
      is_taken, can_be_taken, daily_id);
  if (is_next && !can_be_taken) Timer();
}

void QuestRewardIcon::Timer() {
  const Action<TimeSpan> show_time_left{this, [this](TimeSpan left) {
    RewardText->text = engine::Format("<color=#74C210>{0}</color>", Countdown::TimeSTR(left));
  }};
  Countdown::Start(object(), WaitTime, show_time_left, {this, [this] {
    IsOpen = true;
    ItemImageSuccessBG->SetObjectActive(true);
    RewardText->text = TBL::Text("Button_Reward");
  }});
}

void QuestRewardIcon::OnClick() {
  if (!IsOpen) {
    if (IsTooltip) ShowPackTooltip(*this);
    return;
  }
  if (isDailyReward) {
    NetworkVeltrane::SendGetDailyReward(DailyRewardSlotID);
    return;
  }
  const int slot = User().GetQuestSlotID(QuestID);
  if (slot >= 0) NetworkVeltrane::SendGetQuestReward(slot);
}

// ---- the confirmation popup ----

Ref<QuestPopup> QuestPopup::ShowQuestPopup(int cost_item_id, int cost_item_count, Action<> on_ok, bool is_addition) {
  return OpenWindow<QuestPopup>("QuestPopup", cost_item_id, cost_item_count, on_ok, is_addition);
}

void QuestPopup::SetPopup(int cost_item_id, int cost_item_count, Action<> on_ok, bool is_addition) {
  clickAction = on_ok;
  const bool has_price = cost_item_count > 0;
  OkBtn->SetObjectActive(!has_price);
  OKBtnGoods->SetObjectActive(has_price);
  if (const auto item = TBL::ITEMDATA_TABLE::FindById(cost_item_id)) GoodsImage->sprite = item->ImagePath;
  GoodsBtnText->text = engine::Format("{0} {1}", cost_item_count, TBL::Text("Button_Use"));
  const std::string key_prefix = is_addition ? "Popup_QuestAdd_" : "Popup_QuestRefresh_";
  const std::string refresh_info_key = has_price ? "info1" : "info0";
  Title->text = TBL::Text(key_prefix + "Title");
  Dec->text = TBL::Text(key_prefix + (is_addition ? "info" : refresh_info_key));
  Notice->text = TBL::Text(key_prefix + "Alret");
}

void QuestPopup::OnClick_OK() {
  std::exchange(clickAction, nullptr)();
  OnClick_Close();
}

// ---- tooltips ----

void QuestCardPackIcon::OnClick() { ShowPackTooltip(*this); }

void QuestInfoIcon::OnClick() {
  if (const Ref<Tooltip> tooltip = TooltipManager::Instance().GetQuestInfoTooltip())
    tooltip->SetToolTip("", GetTooltipWorldPos(), SpriteAlignment::BottomLeft);
}

void QuestInfoTooltip::SetToolTip(const std::string&, Vector3 position, SpriteAlignment pivot) {
  tooltipPivot = pivot;
  SetObjectActive(true);
  SetPos(position);
}
