#include "progression/quest_slot.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "progression/quest_packets.h"
#include "progression/quest_widgets.h"
#include "tables/quest_tables.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/filled_fraction.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

COMPONENT(QuestSlot, Component) {
  FIELDS(QuestNameText, QuestDec, GaugeText, LockText, CoverText, Gauge, GaugeComplete, LockImage, Icon, CoverImage,
      CoverLockImage, contents, RefreshBtn, AddHint, NormalColor, LockColor)
  CALLS(OnClickRefresh, OnClick)
}

void QuestSlot::Show(int slot, Shared<QuestInfoData> info) {
  Countdown::Stop(object());
  Icon->SetObjectActive(false);
  questInfoData = info;
  slotID = slot;
  questID = info ? info->QuestID : 0;
  switch (info ? info->QuestState : QuestState::Lock) {
    case QuestState::Lock: SetQuestSlotData(slot); return;
    case QuestState::Doing:
    case QuestState::Done: SetQuestSlotData(info->QuestID, info->QuestCompleteCount); return;
    case QuestState::Waiting: SetQuestSlotData(User().UserQuestInfoData->QuestInfoResetTime); return;
    default: return;  // a state that this client does not know
  }
}

void QuestSlot::ShowOnly(const SceneObject& visible_part) {
  for (const auto& part : {contents, CoverImage, CoverLockImage}) part->SetActive(&*part == &visible_part);
  RefreshBtn->SetObjectActive(&*contents == &visible_part);
}

void QuestSlot::SetQuestSlotData(int quest, int progress) {
  const auto row = TBL::QUESTDATA_TABLE::FindById(quest);
  if (!row) return;
  ShowOnly(*contents);
  const bool is_done = progress == row->QuestCount;
  type = is_done ? openType::GetItem : openType::Paly;
  QuestNameText->text = TBL::Text(row->QuestNameID);
  QuestDec->text = engine::Format(TBL::Text(row->QuestInfoID), row->QuestCount);
  ShowFraction(*Gauge, *GaugeText, progress, row->QuestCount);
  GaugeComplete->SetObjectActive(is_done);
  RefreshBtn->SetObjectActive(!is_done);  // finished quests can't be exchanged
  if (const auto item = TBL::ITEMDATA_TABLE::FindById(row->RewardID))
    Icon->SetIcon(*item, row->RewardAmount, row->QuestRewardPoint, is_done ? TBL::Text("Button_Reward") : "",
        /*is_taken=*/false, is_done, quest);
}

void QuestSlot::SetQuestSlotData(int slot) {
  const auto row = TBL::QUESTSLOTDATA_TABLE::FindById(slot);
  if (!row) return;
  ShowOnly(*CoverLockImage);
  const bool can_be_unlocked = User().m_iClass >= row->QuestSlotPerClass;
  type = can_be_unlocked ? openType::OpenQuest : openType::Lock;
  LockImage->color = LockText->color = can_be_unlocked ? NormalColor : LockColor;
  LockText->text = can_be_unlocked ? TBL::Text("Quest_SlotOpen")
                                   : engine::Format(TBL::Text("Quest_SlotLocked"), row->QuestSlotPerClass);
}

void QuestSlot::SetQuestSlotData(DateTime reset_time) {
  ShowOnly(*CoverImage);
  const UserQuestInfo& quests = *User().UserQuestInfoData;
  AddHint->SetActive(quests.QuestAddCount < quests.QuestAddMaxCount);
  type = openType::ChangeQuest;
  refreshTime = reset_time;
  Timer();
}

void QuestSlot::Timer() {
  const Action<TimeSpan> show_time_left{this,
      [this](TimeSpan left) { CoverText->text = engine::Format(TBL::Text("Quest_Null"), Countdown::TimeSTR(left)); }};
  const Action<> show_no_time_left{this, [show_time_left] { show_time_left(TimeSpan()); }};
  Countdown::Start(object(), refreshTime, show_time_left, show_no_time_left);
}

void QuestSlot::OnClickRefresh() {
  const auto info = User().GetUserQuestInfo();
  // The popup below shows the price of an exchange. While an earlier exchange is unanswered, this price may be
  // outdated, so the popup doesn't open.
  if (!info || !Network().CanBeginRequest<NetworkVeltrane::C2S_User_Quest_ChangeQuest>()) return;
  if (info->QuestChangeCount >= info->QuestChangeMaxCount) {
    Popups().ShowRefusal(engine::Format(TBL::Text("Popup_Quest_LimitChangeQuest"), info->QuestChangeMaxCount));
    return;
  }
  UI().questPopup = QuestPopup::ShowQuestPopup(info->QuestChangeCostItemID, info->QuestChangeCostItemCount,
      {this, [slot = slotID] { NetworkVeltrane::SendGetChangeQuest(slot); }}, /*is_addition=*/false);
}

void QuestSlot::OnClick() {
  if (type == openType::OpenQuest) {
    NetworkVeltrane::SendGetUnlockSlot(slotID);
    return;
  }
  const auto info = User().GetUserQuestInfo();
  if (type != openType::ChangeQuest || !info) return;
  if (!Network().CanBeginRequest<NetworkVeltrane::C2S_User_Quest_AddQuest>()) return;
  if (info->QuestAddCount >= info->QuestAddMaxCount) {
    Popups().ShowRefusal(engine::Format(TBL::Text("Quest_Add_NoneLeft"), info->QuestAddMaxCount));
    return;
  }
  UI().questPopup = QuestPopup::ShowQuestPopup(info->QuestAddCostItemID, info->QuestAddCostItemCount,
      {this, [slot = slotID] { NetworkVeltrane::SendGetAddQuest(slot); }}, /*is_addition=*/true);
}
