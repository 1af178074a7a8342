// Messages about quests and daily rewards.
#include "progression/quest_packets.h"

#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "progression/quest_ui.h"
#include "protocol/or_empty.h"
#include "protocol/quest_generated.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/daily_content.h"
#include "ui/reward_show.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

static std::uint8_t AsByte(int slot_id) { return static_cast<std::uint8_t>(slot_id); }

void SendGetCardPack() { SendUnlessPending<C2S_User_Quest_GetCardPack>(0); }
void SendGetDailyReward(int slot_id) { SendUnlessPendingFor<C2S_User_Quest_GetDailyReward>(slot_id, AsByte(slot_id)); }
void SendGetQuestReward(int slot_id) { SendUnlessPendingFor<C2S_User_Quest_GetQuestReward>(slot_id, AsByte(slot_id)); }
void SendGetChangeQuest(int slot_id) { SendUnlessPending<C2S_User_Quest_ChangeQuest>(AsByte(slot_id)); }
void SendGetAddQuest(int slot_id) { SendUnlessPending<C2S_User_Quest_AddQuest>(AsByte(slot_id)); }
void SendGetRefreshQuest(int slot_id) { SendGetAddQuest(slot_id); }
void SendGetUnlockSlot(int slot_id) { SendUnlessPendingFor<C2S_User_Quest_UnlockSlot>(slot_id, AsByte(slot_id)); }

// ---- answers ----

namespace {

Ref<QuestUI> VisiblePage() {
  const Ref<QuestUI> page = UI().questUI;
  return page && page->object().active() ? page : nullptr;
}

void RefreshSlots() {
  if (const auto page = VisiblePage()) page->RefreshQuestSlotUI();
}

void RefreshQuestDot() { RefreshDot(RedDotContentsType::Quest); }

void RefreshLobbyIcon() {
  if (UI().currentUI == CurrentUIType::Lobby && UI().LobbyUIPanelHolder)
    UI().LobbyUIPanelHolder->UpdateLobbyQuestIconUI();
}

enum QuestResult { WrongQuest = 1, NoMoreLeft = 3, WrongState = 4, CannotAfford = 5 };

// Stores the quest in its slot of the account. Does nothing if the account has no such slot.
void UpdateQuest(const QuestInfo& quest) {
  if (const auto slot = User().GetQuestInfoData(quest.NSlot()))
    *slot = {quest.NSlot(), quest.NID(), quest.EState(), quest.NCompleteCount()};
}

// Adds the reward to the account. Also shows it if the quest page is open.
template <class Answer>
void TakeAndShowReward(const Answer& answer, int slot, bool is_daily) {
  const Reward reward = AddRewardToAccount(answer);
  const auto page = VisiblePage();
  if (!page) return;
  page->SetRewardQuestItem(reward.gains, slot, is_daily);
  ShowReward(reward, page->RewardPosition());
}

void OnRecvQuestData(const S2C_User_Quest_Data& notice) {
  User().SetUserQuestInfo(OrEmpty(notice.StUserQuestPack()));
  RefreshDailyContent();
  RefreshLobbyIcon();
  RefreshQuestDot();
}

void OnRecvUpdateQuest(const S2C_User_Quest_UpdateQuest& notice) {
  UpdateQuest(*notice.StQuestInfo());
  RefreshSlots();
  RefreshQuestDot();
}

void OnRecvQuestGetCardPack(const S2C_User_Quest_GetCardPack& answer) {
  Network().EndRequest<C2S_User_Quest_GetCardPack>();
  if (answer.NResult() != 0) return;
  // The answer also contains the price, as a negative number of quest points. The price must not be shown as part of
  // the pack.
  const auto is_price = [](const UserItemInfo& item) { return item.ItemType == UserItemType::QuestPoint; };
  List<UserItemInfo> contents = ContentsOf(answer), price;
  std::ranges::copy_if(contents, std::back_inserter(price), is_price);
  std::erase_if(contents, is_price);
  const int pack = User().GetQuestCardPackID();
  User().UpdateQuestCardPackInfo(answer.NCardPackID(), answer.NNeedQuestPoint());
  User().AddReward(price);
  if (const auto page = VisiblePage()) page->RefreshQuestCardPackRewardUI();
  OpenPack(pack, contents);
  RefreshLobbyIcon();
  RefreshQuestDot();
}

void OnRecvQuestGetDailyReward(const S2C_User_Quest_GetDailyReward& answer) {
  Network().EndRequest<C2S_User_Quest_GetDailyReward>();
  const engine::Finally redraw{[] {
    if (const auto page = VisiblePage()) page->RefreshDailyQuestUI();
  }};
  if (answer.NResult() != 0) return;
  const DailyRewardInfo& changed_slot = *answer.StChangedDailyRewardInfo();
  if (const auto reward = User().GetDailyQuestInfo(changed_slot.NSlot())) {
    reward->ItemID = changed_slot.NItemID();
    reward->openTime = SystemDef::ConvertFromUnixTimestamp(changed_slot.TOpenTime());
    reward->NextWaitTime = SystemDef::ConvertFromUnixTimestamp(changed_slot.TWaitTime());
    User().RefreshDailyQuestStateInfo();
  }
  TakeAndShowReward(answer, changed_slot.NSlot(), true);
  RefreshQuestDot();
}

std::string QuestChangeErrorText(int result) {
  switch (result) {
    case NoMoreLeft: return TBL::Text("Quest_Change_NoneLeft");
    case CannotAfford: return TBL::Text("Quest_Change_TooDear");
    case WrongQuest:
    case 2:  // not in use
    case WrongState: return engine::Format(TBL::Text("Quest_Change_Wrong"), result);
    default: return engine::Format(TBL::Text("Quest_Change_Failed"), result);
  }
}

void OnRecvChageQuest(const S2C_User_Quest_ChangeQuest& answer) {
  Network().EndRequest<C2S_User_Quest_ChangeQuest>();
  if (answer.NResult() != 0) {
    Popups().ShowRefusal(QuestChangeErrorText(answer.NResult()));
    return;
  }
  UpdateQuest(*answer.StChangedQuestInfo());
  User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  const ItemInfo& cost = OrEmpty(answer.StChangedCostInfo());
  User().UpdateQuestChangeInfo(cost.ItemID(), cost.ItemCount(), answer.NChangeQuestCount());
  RefreshSlots();
}

std::string QuestAdditionErrorText(int result) {
  switch (result) {
    case NoMoreLeft: return TBL::Text("Popup_QuestFailAdd_Info_2");
    case WrongState: return TBL::Text("Popup_QuestFailAdd_Info_3");
    case CannotAfford: return TBL::Text("Popup_QuestFailAdd_Info_4");
    default: return engine::Format(TBL::Text("Popup_QuestFailAdd_Info_1"), result);
  }
}

void OnRecvAddQuest(const S2C_User_Quest_AddQuest& answer) {
  Network().EndRequest<C2S_User_Quest_AddQuest>();
  if (answer.NResult() != 0) {
    CommonPopup::ShowNotice(TBL::Text("Popup_QuestFailAdd_Title"), QuestAdditionErrorText(answer.NResult()));
    return;
  }
  UpdateQuest(*answer.StChangedQuestInfo());
  User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  const ItemInfo& cost = OrEmpty(answer.StChangedCostInfo());
  User().UpdateQuestAddInfo(cost.ItemID(), cost.ItemCount(), answer.NAddQuestCount());
  RefreshSlots();
}

void OnRecvGetQuestReward(const S2C_User_Quest_GetQuestReward& answer) {
  Network().EndRequest<C2S_User_Quest_GetQuestReward>();
  const engine::Finally redraw{RefreshSlots};
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Reward", "OnRecvGetQuestReward error result Num : {0}", answer.NResult()));
    return;
  }
  const QuestInfo& quest = *answer.StChangedQuestInfo();
  UpdateQuest(quest);
  TakeAndShowReward(answer, quest.NSlot(), false);
  RefreshQuestDot();
}

void OnRecvQuestUnlockSlot(const S2C_User_Quest_UnlockSlot& answer) {
  Network().EndRequest<C2S_User_Quest_UnlockSlot>();
  const engine::Finally redraw{RefreshSlots};
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Request", "OnRecvQuestUnlockSlot error result Num : {0}", answer.NResult()));
    return;
  }
  UpdateQuest(*answer.StChangedQuestInfo());
  RefreshQuestDot();
}

}  // namespace

void PacketHandler::AddQuestHandlers() {
  AddAction(OnRecvQuestData, OnRecvUpdateQuest, OnRecvQuestGetCardPack, OnRecvQuestGetDailyReward, OnRecvChageQuest,
      OnRecvAddQuest, OnRecvGetQuestReward, OnRecvQuestUnlockSlot);
}

}  // namespace NetworkVeltrane
