#include "progression/event_mode_ranking_item.h"

#include "engine/format.h"
#include "lobby/profile_packets.h"
#include "progression/event_mode_manager.h"
#include "protocol/profile_generated.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/portrait.h"

COMPONENT(EventModeRankingItem, Component) {
  FIELDS(RankingDecoImage_1, RankingDecoImage_2, RankingDecoImage_3, WinCountInfoText, NickNameText, CharacterBG,
      CharacterIcon, CharacterRankingFrame, OnLineImage)
  OPTIONAL(RankText, OffLineImage)
  CALLS(OnClickRankingUser)
}

void EventModeRankingItem::SetRankingUserInfo(int rank, int shard_id, int uaid, int preferred_card_id,
    const std::string& nickname, int win_count, bool is_online) {
  UserRank = rank;
  UserShardID = shard_id;
  UserUAID = uaid;
  UserPreferCardID = preferred_card_id;
  UserNickName = nickname;
  UserWinCount = win_count;
  UserIsOnline = is_online;
}

void EventModeRankingItem::SetRankingUserInfo(const RankingUserInfo& user) {
  SetRankingUserInfo(
      user.Rank, user.ShardID, user.UAID, user.PreferCardID, user.NickName, user.WinCount, user.IsOnline);
}

void EventModeRankingItem::Refresh() {
  RankingDecoImage_1->SetObjectActive(UserRank == 1);
  RankingDecoImage_2->SetObjectActive(UserRank == 2);
  RankingDecoImage_3->SetObjectActive(UserRank == 3);
  if (RankText) RankText->text = engine::ToText(UserRank);
  const auto row = TBL::RANKINGFRAMEDATA_TABLE::FindById(UserRank);
  const std::string frame = row ? row->RankingFrame : "";
  CharacterRankingFrame->SetObjectActive(!frame.empty());
  if (!frame.empty()) CharacterRankingFrame->sprite = frame;
  WinCountInfoText->text = engine::Format(TBL::Text("Deathmatch_Ranking_Text01"), UserWinCount);
  ShowPortrait(UserPreferCardID, *CharacterBG, *CharacterIcon);
  NickNameText->text = UserNickName;
  OnLineImage->SetObjectActive(UserIsOnline);
  if (OffLineImage) OffLineImage->SetObjectActive(!UserIsOnline);
}

void EventModeRankingItem::OnClickRankingUser() { NetworkVeltrane::SendUserProfileLoad(UserUAID, UserShardID); }
