// The functions of UserInfoManager for the rewards of the season pass, classes, attendance and invitations.
#include "account/attendance_check_info.h"
#include "account/invite_friend_info.h"
#include "account/season_pass_reward_info.h"
#include "account/user_info_manager.h"
#include "engine/clamped_int.h"
#include "protocol/quest_generated.h"
#include "tables/progress_tables.h"

// ---- the season pass ----

void UserInfoManager::UpdateSeasonPassRewardInfo(const NetworkVeltrane::SeasonPassInfo& info) {
  auto record = GetSeasonPassRewardInfo(info.NTier());
  if (!record) SeasonPassRewardInfoList.push_back(record = std::make_shared<SeasonPassRewardInfo>());
  *record = {info.NTier(), info.NGetFree() != 0, info.NGetCharge() != 0};
}

Shared<SeasonPassRewardInfo> UserInfoManager::GetSeasonPassRewardInfo(int tier) const {
  return First(SeasonPassRewardInfoList, &SeasonPassRewardInfo::m_iTier, tier);
}

int UserInfoManager::GetSeasonPassRewardRedDotCount() const {
  if (m_curSeasonPassTier < 0) return 0;
  const int rewards_per_tier = m_bSeasonPass ? 2 : 1;
  std::int64_t count = rewards_per_tier * (std::int64_t{m_curSeasonPassTier} + 1);
  for (const auto& record : SeasonPassRewardInfoList) {
    if (record->m_iTier < 0 || record->m_iTier > m_curSeasonPassTier) continue;
    const int taken = rewards_per_tier - record->GetEnableReceiveRewardCount(m_bSeasonPass);
    count -= taken;
  }
  return ClampToInt(count);
}

// ---- classes: ranks that players reach by trophies ----

bool UserInfoManager::IsClassProgressReceivedReward(int reward_id) const {
  return std::ranges::find(ClassProgressReceivedRewardInfoList, reward_id) != ClassProgressReceivedRewardInfoList.end();
}

int UserInfoManager::GetClassProgressRedDotCount(int& reward_item_id) const {
  int count = 0;
  reward_item_id = 0;
  for (const auto& reward : TBL::ReachedClassRewards(m_iClass, m_iTrophy)) {
    if (IsClassProgressReceivedReward(reward->ID)) continue;
    if (count == 0) reward_item_id = reward->RewardID;
    ++count;
  }
  return count;
}

// ---- attendance ----

void UserInfoManager::AddUserAttendanceCheckInfo(const NetworkVeltrane::AttenInfo& info) {
  const auto row = TBL::ATTENDANCEDATA_TABLE::FindById(info.NID());
  if (!row || row->AttenType == AttendanceCheckType::None) return;
  auto& entry = DicUserAttendanceCheckInfo[row->AttenType];
  if (!entry) entry = std::make_shared<AttendanceCheckInfo>();
  entry->SetInfo(row->AttenType, info.NID(), info.NRewardCursor(), info.NGetReward() == 1);
  entry->RecvRewardItems.clear();
  if (entry->EnableRecvReward) {
    for (const auto* item : info.StChangedItemInfoList()) entry->AddRecvRewardItem(item->ItemID(), item->ItemCount());
    for (const auto* card : info.StChangedCardInfoList()) entry->AddRecvRewardItem(card->Index(), card->Count());
    for (const auto* item : info.StCountOverInfoList())
      entry->AddRecvRewardItem(item->NID(), item->NCount(), item->NCountOverID(), item->NCountOverCount());
  }
  AttendanceCheckLastOrder = std::max(AttendanceCheckLastOrder, entry->ShowOrder);
}

// Adds today's reward of an attendance board to the account. Usually, the attendance page does this when it shows the
// reward. This function is for boards that are removed before the page has shown them.
static void AddUnshownReward(const AttendanceCheckInfo& board) {
  const auto row = TBL::ATTENDANCEDATA_TABLE::FindById(board.AttendanceID);
  if (!row || board.RewardIndex >= std::ssize(row->AttenRewardID)) return;
  const auto reward = TBL::ATTENDANCEREWARDDATA_TABLE::FindById(row->AttenRewardID[board.RewardIndex]);
  if (!reward) return;
  const UserItemInfo item(reward->ItemID, reward->ItemAmount);
  if (item.ItemType == UserItemType::CardPack)
    User().AddPackContents(board.RecvRewardItems);  // the server has opened the pack, so its contents are added
  else
    User().AddUserItemInfo({item});
}

void UserInfoManager::CollectAndClearAttendanceBoards(const Shared<AttendanceCheckInfo>& open_board) {
  AttendanceCheckLastOrder = 0;
  for (const auto& [_, board] : std::exchange(DicUserAttendanceCheckInfo, {}))
    if (board != open_board && board->IsEnableRecvReward()) AddUnshownReward(*board);
}

bool UserInfoManager::IsEnableRecvAttendanceCheckReward() const {
  return std::ranges::any_of(
      DicUserAttendanceCheckInfo, [](const auto& entry) { return entry.second->IsEnableRecvReward(); });
}

void UserInfoManager::SetAttendanceCheckRewardComplete(AttendanceCheckType type) {
  const auto entry = DicUserAttendanceCheckInfo.find(type);
  if (entry != DicUserAttendanceCheckInfo.end()) entry->second->CompleteReward();
}

// Returns the first board with a reward that can be taken or, for CheckInfo, the first board after previous_show_order.
Shared<AttendanceCheckInfo> UserInfoManager::GetNextAttendanceCheckRewardInfo(
    AttendanceOpenType ui_open_type, int previous_show_order) const {
  using enum AttendanceCheckType;
  if (ui_open_type == AttendanceOpenType::None) return nullptr;
  for (const AttendanceCheckType type : {FirstDaily, Daily, Comeback, Event}) {
    const auto entry = DicUserAttendanceCheckInfo.find(type);
    if (entry == DicUserAttendanceCheckInfo.end()) continue;
    const bool is_next = ui_open_type == AttendanceOpenType::RecvReward
                             ? entry->second->IsEnableRecvReward()
                             : entry->second->ShowOrder > previous_show_order;
    if (is_next) return entry->second;
  }
  return nullptr;
}

// ---- invitations ----

int UserInfoManager::GetInviteFriendRedDotCount() const {
  const auto ready = [](const auto& reward) { return reward && reward->state == InviteRewardGetState::Enable; };
  const auto has_reward = [](const auto& friend_slot) {
    return !friend_slot->userID.empty() && !friend_slot->isGetReward;
  };
  return ready(InviteFirstReward) + ready(InviteDailyReward) + ready(AddInviteReward) +
         static_cast<int>(std::ranges::count_if(InviteFriendInfoList, has_reward)) +
         static_cast<int>(std::ranges::count_if(InviteFriendRewardInfoList, ready));
}
