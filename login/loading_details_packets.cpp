// The server sends the account in two messages. This file reads the second one, which contains quests, the season,
// emoticons, masteries, missions, offers and more.
#include "account/avatar_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/invite_friend_info.h"
#include "account/mastery_info_data.h"
#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "lobby/attendance_check_ui.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/event_mode_panel.h"
#include "progression/gm_event_manager.h"
#include "progression/invite_packets.h"
#include "protocol/account_generated.h"
#include "protocol/or_empty.h"
#include "shop/shop_manager.h"
#include "tables/mission_tables.h"
#include "ui/daily_content.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {
namespace {

DateTime Date(std::int64_t seconds) { return SystemDef::ConvertFromUnixTimestamp(seconds); }

void ReadEmoticons(UserInfoManager& user, const S2C_User_Load_SubData& data) {
  user.InitializeEmoticonData();
  for (const EmoticonInfo* record : data.StEmotionInfoList()) {
    const auto emoticon = user.GetEmoticonDataInfo(record->NID());
    if (!emoticon) continue;
    emoticon->IsHaved = true;
    emoticon->GetTime = record->TGetTime();
    emoticon->IsUsed = record->NSlot() > 0 && record->NSlot() <= user.UsedEmoticonList.size();
    if (emoticon->IsUsed) user.UsedEmoticonList[record->NSlot() - 1u] = emoticon;
  }
}

void ReadAvatars(UserInfoManager& user, const S2C_User_Load_SubData& data) {
  user.UseAvatar(data.NAvatarID());
  for (const AvatarInfo* record : data.StAvatarInfoList())
    if (const auto avatar = user.GetAvatarDataInfo(record->NCardID())) avatar->IsHaved = true;
}

void ReadPushOptions(UserInfoManager& user, const S2C_User_Load_SubData& data) {
  if (data.StSettingInfoList().empty()) return;
  for (const SettingInfo* setting : data.StSettingInfoList())
    user.UserGameOptionInfo.SetServerPushOption(setting->EPushType(), setting->NValue() == 1);
  user.UserGameOptionInfo.UpdateGroupSwitches();
  user.SavePushOption();
}

void ReadMasteries(UserInfoManager& user, const S2C_User_Load_SubData& data) {
  user.ClearUserMasteryInfo();
  if (user.GetMasteryDeckInfo(data.NMasteryDeckID())) user.CurMasteryIndex = data.NMasteryDeckID();
  for (const MasteryDeckInfo* record : data.StMasteryDeckInfoList()) {
    const auto preset = user.GetMasteryDeckInfo(record->NDeckID());
    if (!preset) continue;
    for (const MasteryInfo* mastery : record->StMasteryInfoList())
      preset->AddUserMasteryInfo(mastery->NID(), mastery->NLevel(), /*is_level_up=*/false);
    preset->MasteryPoint = user.ShownMasteryPoints(record->NMasteryPoint());
  }
}

void ReadMissions(UserInfoManager& user, const S2C_User_Load_SubData& data) {
  user.MissionChapterID = data.NChapterID();
  user.MissionID = data.NMissionID();
  user.MissionAllClear = data.NAllClear() != 0;
  user.subMissionList.clear();
  // All missions are complete, except perhaps the last one, which is the current one.
  for (const UserSubMissionInfo* record : data.StUserSubMissionInfoList()) {
    const int count = record->NCompleteCount();
    user.subMissionList.push_back(std::make_shared<SubMissionInfo>(
        record->NSubMissionID(), count, record->NReward() != 0, /*MaxCount=*/count, /*isComplete=*/true));
  }
  user.ActiveSubMission = user.subMissionList.empty() ? nullptr : user.subMissionList.back();
  if (!user.ActiveSubMission) return;
  if (const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(user.ActiveSubMission->subMissionID))
    user.ActiveSubMission->MaxCount = TBL::MissionGoal(*row);
  user.ActiveSubMission->CheckComplete();
}

void ReadInvitations(UserInfoManager& user, const S2C_User_Load_SubData& data) {
  user.InviteFriendInfoList.clear();
  for (const auto& row : TBL::FriendRewards())
    user.InviteFriendInfoList.push_back(std::make_shared<InviteFriendInfoData>(row->InviteRewardID));
  for (const InviteFriendInfo* record : data.StInviteFriendInfoList()) {
    const int reward = OrEmpty(record->StInviteRewardInfo()).NRewardID();
    if (const auto slot = First(user.InviteFriendInfoList, &InviteFriendInfoData::id, reward))
      ReadFriend(*record, *slot);
  }

  user.InviteFriendRewardInfoList.clear();
  for (const auto& row : TBL::FriendClassRewards())
    user.InviteFriendRewardInfoList.push_back(std::make_shared<InviteFriendRewardInfo>(
        InviteFriendRewardType::PerClass, InviteRewardGetState::None, row->InviteRewardID));
  for (const InviteRewardInfo* record : data.StInviteRewardInfoList()) StoreInviteReward(*record);
  user.InviteFriendUID = data.SInviteUID();
}

void ReadShopAndEvents(const S2C_User_Load_SubData& data) {
  ShopManager::Instance().SetProduct(OrEmpty(data.StUserShopPack()));
  ShopManager::Instance().ShopNewRedDot = true;
  for (const GMEventInfo* event : data.StGMEventInfoList()) GMEventManager::Instance().AddGMEventInfo(*event);
  EventModeManager& modes = EventModeManager::Instance();
  modes.Initialize();  // removes the old modes, since the server sends this message again when a season begins
  for (const EventModePack* mode : data.StEventModePackList()) modes.AddEventModeInfo(*mode);
  modes.SortEventModeInfo();
  if (const auto events = UI().LobbyEventModePanel) events->RefreshUI();
}

}  // namespace

void OnRecvUserLoadSubData(const S2C_User_Load_SubData& data) {
  User().UserPostInfoList.clear();
  for (const PostInfo* mail : data.StPostInfoList()) User().AddPostInfo(*mail);
  User().SetUserQuestInfo(OrEmpty(data.StUserQuestPack()));
  User().ClearClassProgressReceivedRewardInfo();
  for (const CollectRewardInfo* reward : OrEmpty(data.StUserCollectRewardPack()).StCollectRewardInfoList())
    User().AddClassProgressReceivedRewardInfo(reward->NID());

  User().CurSeasonID = data.NActiveSeasonID();
  User().SeasonEndTime = Date(data.TSeasonEndTime());
  User().PrevSeasonClass = data.NPrevClass();
  User().ClearSeasonPassRewardInfo();
  for (const SeasonPassInfo* tier : data.StSeasonPassInfoList()) User().UpdateSeasonPassRewardInfo(*tier);

  ReadEmoticons(User(), data);
  ReadAvatars(User(), data);
  ReadMasteries(User(), data);

  const bool device_has_newer_push_options = User().SendUnsentPushOptions();
  if (!device_has_newer_push_options) ReadPushOptions(User(), data);

  // Removes the old attendance boards, and adds their uncollected rewards to the account. If the attendance page is
  // showing one of these rewards, the page itself adds it.
  User().CollectAndClearAttendanceBoards(UI().AttendanceUI ? UI().AttendanceUI->BoardBeingRewarded() : nullptr);
  for (const AttenInfo* event : data.StAttenInfoList()) User().AddUserAttendanceCheckInfo(*event);
  User().NeedAttendanceCheckReward = true;

  ReadMissions(User(), data);
  User().CurrentTotalCooperationClearedRound = data.NCoopRewardCount();
  User().CardPackOpenByADCount = data.NADCount();
  ReadShopAndEvents(data);
  ReadInvitations(User(), data);
  User().UserCreateTime = Date(data.TAccountCreateTime());
  for (const UserDeckNameInfo* name : data.StDeckNameInfo()) User().AddUserDeckNameInfo(name->NDeckID(), name->SName());
  for (const UserMasteryNameInfo* name : data.StMasteryNameInfo())
    User().AddUserMasteryDeckNameInfo(name->NDeckID(), name->SName());
  RefreshDot(RedDotContentsType::All);
  RefreshDailyContent();
  Network().AddRecvUserDataStep(NetworkManager::RecvSubData);
}

}  // namespace NetworkVeltrane
