#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

struct RankingUserInfo;

// A player in the ranking of the death match, which is one of the event modes.
class EventModeRankingItem : public Component {
 public:
  Ref<Picture> RankingDecoImage_1, RankingDecoImage_2, RankingDecoImage_3;
  Ref<Label> RankText;
  Ref<Label> WinCountInfoText, NickNameText;
  Ref<Picture> CharacterBG, CharacterIcon, CharacterRankingFrame, OnLineImage, OffLineImage;
  int UserUAID = 0, UserRank = 0, UserShardID = 0, UserPreferCardID = 0;
  std::string UserNickName;
  int UserWinCount = 0;
  bool UserIsOnline = false;

  void SetRankingUserInfo(int rank, int shard_id, int uaid, int preferred_card_id, const std::string& nickname,
      int win_count, bool is_online);
  void SetRankingUserInfo(const RankingUserInfo& user);
  void Refresh();
  void OnClickRankingUser();
};
