// The requests about profiles, nicknames and past battles, and the handlers of the server's answers.
#include "lobby/profile_packets.h"

#include "account/mastery_info_data.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "battle_view/battle_record_ui.h"
#include "core/system_def.h"
#include "engine/clamped_int.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/nickname_change_popup.h"
#include "lobby/panel_holder.h"
#include "lobby/profile_popup.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/create_nickname_popup.h"
#include "protocol/profile_generated.h"
#include "ui/filled_fraction.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

// The page in front when a profile was last requested. The profile only opens if this page is still in front.
static Ref<Canvas> requesting_page;

void SendUserProfileLoad(int account_id, int shard_id) {
  requesting_page = UI().NowUICanvas;
  SendUnlessPendingFor<C2S_User_Profile_Load>(/*key=*/account_id, account_id, shard_id);
}
void SendUserPreferCardID(int card_id) { Send<C2S_User_PreferCard_Change>(card_id); }
bool SendChangeNickname(const std::string& nickname) { return SendUnlessPending<C2S_User_Nickname_Change>(nickname); }
void SendBattleRecordLoad() { SendUnlessPending<C2S_User_BattleRecord_Load>(0); }

// ---- answers ----

namespace {

void OnNicknameChange(const S2C_User_Nickname_Change& answer) {
  Network().EndRequest<C2S_User_Nickname_Change>();
  const bool accepted = answer.NResult() == 0;
  if (accepted) User().UserName = answer.SNickname();
  if (const auto creation_popup = UI().CreateNickNamePopup) {
    if (accepted)
      creation_popup->CreateCompleteNickName();
    else
      creation_popup->CreateFail();
    return;
  }
  if (accepted) {
    if (UI().UserProfilePopup) UI().UserProfilePopup->UpdateUserNickName(User().UserName);
    User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
    UI().UpdateUserData();  // shows the new name in the lobby
  }
  if (UI().NickNameChangePopup) UI().NickNameChangePopup->RecvNickNameChangeResult(answer.NResult());
}

float WinPercentage(int wins, int battles) { return FilledFraction(wins, battles) * 100; }

Shared<ProfileDataInfo> ReadProfile(const S2C_User_Profile_Load& answer) {
  const auto profile = std::make_shared<ProfileDataInfo>();
  ProfileDataInfo& info = *profile;
  info.UAID = answer.NUAID();
  info.UID = answer.SUID();
  info.NickName = answer.SNickname();
  info.AvatarID = answer.NAvatarID();
  info.Level = answer.NLevel();
  info.Class = answer.NClass();
  info.Trophy = info.TotalTrophyCount = answer.NTrophy();
  info.preferCardID = answer.NPreferCardID();
  if (answer.TAccountCreateTime() != 0)  // the profile of a deleted account is empty
    info.dateTime = Network().ServerClock() - SystemDef::ConvertFromUnixTimestamp(answer.TAccountCreateTime());
  if (const auto season = answer.StCurrent()) {
    info.CurSeasonWin = season->NBattleWinCount();
    info.CurSeasonPlay = season->NBattleCount();
    info.CurSeasonWinRate = WinPercentage(info.CurSeasonWin, info.CurSeasonPlay);
    info.CurSeasonTrophy = season->NTrophyCount();
  }
  if (const auto season = answer.StPrevious()) {
    info.PrevSeasonWin = season->NBattleWinCount();
    info.PrevSeasonPlay = season->NBattleCount();
    info.PrevSeasonWinRate = WinPercentage(info.PrevSeasonWin, info.PrevSeasonPlay);
    info.PrevSeasonTrophy = season->NTrophyCount();
  }
  if (const auto duels = answer.StUserPVPInfo()) {
    info.PvpWinCount = duels->NBattleWinCount();
    info.PvpWinRate = WinPercentage(info.PvpWinCount, duels->NBattleCount());
  }
  info.MaxCoopRound = answer.NMaxCoopRound();
  info.CurRank = answer.NCurRank();
  info.PrevRank = answer.NPrevRank();
  info.PrevTrophy = answer.NPrevTrophy();
  info.MaxAllRank = answer.NMaxAllRank();
  info.MaxAllTrophy = answer.NMaxAllTrophy();
  info.TotalCardCount = answer.NTotalCardCount();
  info.CardCollectionCount = answer.NCardCount();
  for (const UserMazeInfo* maze : answer.StUserMazeInfoList()) {
    int& plays = info.MazeInfoDic[maze->NThemeID()];
    plays = ClampedSum(plays, maze->NPlayCount());
  }
  info.DeckList = answer.NDeckList();
  info.LevelList = answer.NLevelList();
  for (const UserBadgeInfo* badge : answer.StBadgeList()) {
    info.BadgeList.push_back(badge->NID());
    info.BadgeValueList.push_back(badge->NParam());
  }
  info.MasteryDeckList = MasteryDeckInfoData::NewPresets();
  for (const MasteryDeckInfo* record : answer.StMasteryDeckInfoList())
    if (const auto preset = First(info.MasteryDeckList, &MasteryDeckInfoData::DeckID, record->NDeckID()))
      for (const MasteryInfo* mastery : record->StMasteryInfoList())
        preset->AddUserMasteryInfo(mastery->NID(), mastery->NLevel(), /*is_level_up=*/false);
  return profile;
}

void OnRecvUserProfileLoad(const S2C_User_Profile_Load& answer) {
  Network().EndRequest<C2S_User_Profile_Load>();
  // If another profile request is still unanswered, the player has asked for a different profile in the meantime. So
  // this answer is ignored.
  if (!Network().CanBeginRequest<C2S_User_Profile_Load>()) return;
  const bool has_left_page = requesting_page && UI().NowUICanvas != requesting_page;
  if (!has_left_page && !UI().IsPageCovered()) UI().ShowUserProfilePopup(ReadProfile(answer));
}

void OnRecvBattleRecordLoad(const S2C_User_BattleRecord_Load& answer) {
  Network().EndRequest<C2S_User_BattleRecord_Load>();
  if (!UI().LobbyUIPanelHolder || !UI().LobbyUIPanelHolder->IsUncovered()) return;
  List<Shared<BattleRecordInfoData>> list;
  for (const BattleRecordInfo* record : answer.StBattleRecordInfoList()) {
    list.push_back(std::make_shared<BattleRecordInfoData>());
    list.back()->SetRecordInfo(*record);
  }
  UI().UIChangeEffect({&UI(), [list] { UI().SetBattleRecordUI(list); }}, nullptr, /*play_transition_effect=*/true);
}

void OnRecvPreferCardChange(const S2C_User_PreferCard_Change& answer) {
  if (answer.NResult() != 0) return;
  User().PreferCardID = answer.NCardID();
  if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>(); popup && popup->shown())
    popup->Refresh(/*restarts_video=*/true);
  if (UI().LobbyUIPanelHolder) UI().LobbyUIPanelHolder->SetPreferCard();
}

}  // namespace

void PacketHandler::AddProfileHandlers() {
  AddAction(OnNicknameChange, OnRecvUserProfileLoad, OnRecvBattleRecordLoad, OnRecvPreferCardChange);
}

}  // namespace NetworkVeltrane
