// The functions of UserInfoManager for quests, guide missions and mail.
#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "account/user_post_info.h"
#include "core/system_def.h"
#include "net/network_manager.h"
#include "protocol/mail_generated.h"
#include "protocol/or_empty.h"
#include "protocol/quest_generated.h"
#include "tables/mission_tables.h"
#include "tables/text_tables.h"

// ---- quests ----

static void SetQuests(UserQuestInfo info) {
  UserQuestInfo& quests = *User().UserQuestInfoData;
  quests = std::move(info);
  quests.RefreshDailyQuestStateInfo();
  quests.InitializeInfo = true;
}

void UserInfoManager::SetUserQuestInfo(int id, int need_point, List<Shared<DailyRewardInfoData>> daily_list,
    List<Shared<QuestInfoData>> quest_list, int add_cost_item_id, int add_cost_item_count, int change_cost_item_id,
    int change_cost_item_count, std::int64_t reset_time, int change_count, int change_max_count, int add_count,
    int add_max_count) {
  SetQuests(UserQuestInfo{.QuestCardPackID = id,
      .QuestCardPackNeedPoint = need_point,
      .DailyQuestInfoList = std::move(daily_list),
      .QuestInfoList = std::move(quest_list),
      .QuestAddCostItemID = add_cost_item_id,
      .QuestAddCostItemCount = add_cost_item_count,
      .QuestChangeCostItemID = change_cost_item_id,
      .QuestChangeCostItemCount = change_cost_item_count,
      .QuestInfoResetTime = SystemDef::ConvertFromUnixTimestamp(reset_time),
      .QuestChangeCount = change_count,
      .QuestChangeMaxCount = change_max_count,
      .QuestAddCount = add_count,
      .QuestAddMaxCount = add_max_count});
}

void UserInfoManager::SetUserQuestInfo(const NetworkVeltrane::UserQuestPack& pack) {
  const auto date = [](std::int64_t seconds) { return SystemDef::ConvertFromUnixTimestamp(seconds); };
  List<Shared<DailyRewardInfoData>> rewards;
  for (const auto* record : pack.StDailyRewardInfoList())
    rewards.push_back(std::make_shared<DailyRewardInfoData>(record->TOpenTime() > 0, record->NSlot(), record->NItemID(),
        date(record->TOpenTime()), date(record->TWaitTime())));
  List<Shared<QuestInfoData>> quests;
  for (const auto* record : pack.StQuestInfoList())
    quests.push_back(
        std::make_shared<QuestInfoData>(record->NSlot(), record->NID(), record->EState(), record->NCompleteCount()));
  const auto& add_cost = OrEmpty(pack.StAddQuestCostInfo());
  const auto& change_cost = OrEmpty(pack.StChangeQuestCostInfo());
  SetQuests(UserQuestInfo{.QuestCardPackID = pack.NCardPackID(),
      .QuestCardPackNeedPoint = pack.NNeedQuestPoint(),
      .DailyQuestInfoList = std::move(rewards),
      .QuestInfoList = std::move(quests),
      .QuestAddCostItemID = add_cost.ItemID(),
      .QuestAddCostItemCount = add_cost.ItemCount(),
      .QuestChangeCostItemID = change_cost.ItemID(),
      .QuestChangeCostItemCount = change_cost.ItemCount(),
      .QuestInfoResetTime = date(pack.TResetTime()),
      .QuestChangeCount = pack.NChangeQuestCount(),
      .QuestChangeMaxCount = pack.NChangeQuestCountMax(),
      .QuestAddCount = pack.NAddQuestCount(),
      .QuestAddMaxCount = pack.NAddQuestCountMax()});
}

Shared<UserQuestInfo> UserInfoManager::GetUserQuestInfo() const {
  return UserQuestInfoData->InitializeInfo ? UserQuestInfoData : nullptr;
}

bool UserInfoManager::IsEnableQuestCardPackReward() const {
  return UserQuestInfoData->InitializeInfo && m_iQuestPoint >= UserQuestInfoData->QuestCardPackNeedPoint;
}

int UserInfoManager::GetQuestCardPackID() const {
  return UserQuestInfoData->InitializeInfo ? UserQuestInfoData->QuestCardPackID : 0;
}

void UserInfoManager::UpdateQuestCardPackInfo(int id, int need_point) {
  const auto info = GetUserQuestInfo();
  if (info) {
    info->QuestCardPackID = id;
    info->QuestCardPackNeedPoint = need_point;
  }
}

void UserInfoManager::UpdateQuestChangeInfo(int cost_item_id, int cost_item_count, int change_count) {
  const auto info = GetUserQuestInfo();
  if (!info) return;
  info->QuestChangeCostItemID = cost_item_id;
  info->QuestChangeCostItemCount = cost_item_count;
  info->QuestChangeCount = change_count;
}

void UserInfoManager::UpdateQuestAddInfo(int cost_item_id, int cost_item_count, int add_count) {
  const auto info = GetUserQuestInfo();
  if (!info) return;
  info->QuestAddCostItemID = cost_item_id;
  info->QuestAddCostItemCount = cost_item_count;
  info->QuestAddCount = add_count;
}

Shared<DailyRewardInfoData> UserInfoManager::GetDailyQuestInfo(int slot_id) const {
  const auto info = GetUserQuestInfo();
  return info ? First(info->DailyQuestInfoList, &DailyRewardInfoData::SlotID, slot_id) : nullptr;
}

int UserInfoManager::GetDailyQuestSlotID(int id) const {
  const auto info = GetUserQuestInfo();
  const auto reward = info ? First(info->DailyQuestInfoList, &DailyRewardInfoData::ItemID, id) : nullptr;
  return reward ? reward->SlotID : -1;
}

void UserInfoManager::RefreshDailyQuestStateInfo() {
  if (const auto info = GetUserQuestInfo()) info->RefreshDailyQuestStateInfo();
}

Shared<QuestInfoData> UserInfoManager::GetQuestInfoData(int slot_id) const {
  const auto info = GetUserQuestInfo();
  return info ? First(info->QuestInfoList, &QuestInfoData::QuestSlotID, slot_id) : nullptr;
}

int UserInfoManager::GetQuestSlotID(int id) const {
  const auto info = GetUserQuestInfo();
  const auto quest = info ? First(info->QuestInfoList, &QuestInfoData::QuestID, id) : nullptr;
  return quest ? quest->QuestSlotID : -1;
}

// WaitTime is when the reward becomes available. It is in 1970 until the player has taken the previous reward.
static bool CanBeTaken(const DailyRewardInfoData& reward, DateTime now) {
  const bool is_previous_taken = reward.WaitTime.Year() != 1970;
  return !reward.complete && is_previous_taken && reward.WaitTime <= now;
}

int UserInfoManager::GetUserQuestRedDotCount() const {
  const auto info = GetUserQuestInfo();
  if (!info) return 0;
  const DateTime now = Network().ServerClock();
  int count = info->QuestCardPackID > 0 && IsEnableQuestCardPackReward();
  for (const auto& reward : info->DailyQuestInfoList) count += CanBeTaken(*reward, now);
  for (const auto& quest : info->QuestInfoList) {
    const auto slot = TBL::QUESTSLOTDATA_TABLE::FindById(quest->QuestSlotID);
    const bool can_unlock = quest->QuestState == QuestState::Lock && slot && m_iClass >= slot->QuestSlotPerClass;
    count += quest->QuestState == QuestState::Done || can_unlock;
  }
  return count;
}

// ---- guide missions ----

int UserInfoManager::GetGuideMissionRewardCount() const {
  const auto mission = TBL::MISSIONDATA_TABLE::FindById(MissionID);
  const bool has_reached_all_steps = mission && subMissionList.size() == mission->SubMissionGroup.size();
  const auto is_reward_taken = [](const auto& step) { return step->isGetReward; };
  if (has_reached_all_steps && std::ranges::all_of(subMissionList, is_reward_taken))
    return MissionAllClear ? 0 : 1;  // the reward for the whole mission; MissionAllClear means that it was taken, too
  const auto can_take_reward = [&](const auto& step) {
    if (step->isGetReward) return false;
    if (step != ActiveSubMission) return true;  // all steps before the current one are complete
    const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(step->subMissionID);
    return !row || step->completeCount >= TBL::MissionGoal(*row);
  };
  return static_cast<int>(std::ranges::count_if(subMissionList, can_take_reward));
}

bool UserInfoManager::GetGuideMissionNewDot() const {
  if (!ActiveSubMission || ActiveSubMission->isComplete) return false;
  const auto step = TBL::SUBMISSIONDATA_TABLE::FindById(ActiveSubMission->subMissionID);
  return step && step->StartIcon;
}

// ---- mail ----

void UserInfoManager::AddPostInfo(const NetworkVeltrane::PostInfo& post_info) {
  if (post_info.PostID() <= 0) return;
  const auto mail = std::make_shared<UserPostInfo>();
  mail->PostID = post_info.PostID();
  mail->PostType = post_info.PostType();
  mail->SenderType = post_info.SenderType();
  // Mails from the server contain keys of the text table. Mails from players contain the texts themselves.
  const auto localized = [&](const std::string& text) {
    return mail->SenderType == static_cast<int>(SenderType::System) ? TBL::Text(text, text) : text;
  };
  mail->SenderName = localized(post_info.Sender());
  mail->Title = localized(post_info.Title());
  mail->Contents = localized(post_info.Body());
  mail->ReceiveTime = post_info.CreateTime();
  mail->ExpiredTime = post_info.EndTime();
  mail->Read = post_info.Read() != 0;
  for (const auto* item : post_info.ItemInfoList()) mail->AddItem(item);
  UserPostInfoList.push_back(mail);
}

Shared<UserPostInfo> UserInfoManager::GetPostInfo(int post_id) const {
  const int slot = GetPostSlotIndex(post_id);
  return slot < 0 ? nullptr : UserPostInfoList[slot];
}

int UserInfoManager::GetPostSlotIndex(int post_id) const {
  const auto mail = std::ranges::find(UserPostInfoList, post_id, [](const auto& info) { return info->PostID; });
  return post_id <= 0 || mail == UserPostInfoList.end() ? -1 : static_cast<int>(mail - UserPostInfoList.begin());
}

int UserInfoManager::GetMailRedDotCount() const {
  return static_cast<int>(
      std::ranges::count_if(UserPostInfoList, [](const auto& mail) { return !mail->ItemInfoList.empty(); }));
}
