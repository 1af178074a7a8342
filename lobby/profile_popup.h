#pragma once
#include <map>

#include "core/date_time.h"
#include "engine/widgets.h"
#include "ui/ui_popup_base.h"

class BadgeIcon;
class ItemIcon;
class MasteryIcon;
struct MasteryDeckInfoData;

// A player's public profile. All rates are in percent.
struct ProfileDataInfo {
  int CurSeasonWin = 0;
  float CurSeasonWinRate = 0;
  int CurSeasonPlay = 0, CurSeasonTrophy = 0;
  int PrevSeasonWin = 0;
  float PrevSeasonWinRate = 0;
  int PrevSeasonPlay = 0, PrevSeasonTrophy = 0;
  int PvpWinCount = 0;  // in all seasons together
  float PvpWinRate = 0;
  int preferCardID = 0;
  TimeSpan dateTime = {};               // the account's age
  int TotalTrophyCount = 0;             // always the same as Trophy
  int TotalCardCount = 0;               // number of cards, including all copies
  int CardCollectionCount = 0;          // number of different cards
  std::map<int, int> MazeInfoDic = {};  // key: id of a maze theme; value: how often the player has played it
  std::string NickName = {};
  int UAID = 0;
  std::string UID = {};
  int AvatarID = 0, Level = 0, Trophy = 0, Class = 0;
  List<int> DeckList = {};        // ids of the cards in the deck
  List<int> LevelList = {};       // levels of these cards
  List<int> BadgeList = {};       // ids of the badges
  List<int> BadgeValueList = {};  // the rank that each badge shows; 0 if the badge shows no rank
  List<Shared<MasteryDeckInfoData>> MasteryDeckList = {};
  int MaxCoopRound = 0, CurRank = 0;
  int PrevRank = 0;      // in the previous season; 0 if the player was not ranked
  int PrevTrophy = 0;    // the same value as PrevSeasonTrophy; the server sends both
  int MaxAllRank = 0;    // the best rank of all seasons; 0 if the player was never ranked
  int MaxAllTrophy = 0;  // the highest number of trophies of all seasons
};

// Shows the player's own profile, or that of another player.
class ProfilePopup : public UIPopupBase {
 public:
  Ref<Picture> CharacterImageBG, UserCharacterImage, DecoImage, ClassIcon, RankingIcon, LevelIcon;
  Ref<Label> UID, Level, NicName, Trophy, ClassText, RankingText;
  Ref<SceneObject> SeasonPossible;    // the player's rank; shown if the player has enough trophies for the ranking
  Ref<SceneObject> SeasonImpossible;  // a notice; shown if the player has too few trophies for the ranking
  Ref<SceneObject> CurSeasonOn, PrevSeasonOn, SeasonData;
  Ref<Button> CurSeasonBtn, PrevSeasonBtn;
  Ref<Picture> SeasonClassIcon;
  Ref<Label> SeasonClass, SeasonPlay, SeasonWin;
  Ref<Label> PlayDate, PVPWin, PVPWinRate, TrophyCount, CardCount, CollectionCount;
  List<Ref<Label>> MazeThemeNameList, MazeThemePlayCountList;
  List<Ref<MasteryIcon>> MasteryIconList;
  List<Ref<ItemIcon>> DeckListIcon;
  Ref<ToggleGroup> toggle;         // may be null; SetPopup switches on its first toggle
  Ref<ToggleGroup> masteryToggle;  // one toggle for each mastery deck
  Ref<SceneObject> BadgePanel, SeasonOn, DisableSeason, NonBadge;
  Ref<ScrollView> badgeScroll;
  Ref<Label> seasonTime, SeasonEnableTrophy, SEasonEnableRank, PrevSeasonTrophy, PrevSeasonRanking;
  Ref<Label> CurSeasonMaxTrophy, CurSeasonMaxRanking, COOP_MaxRound;
  Ref<Button> ChangeNicname;

  Shared<ProfileDataInfo> infoData;
  DateTime ExpiredTime;  // end of the season
  int curIndex = 0;      // index in MasteryDeckList of the mastery deck that is shown
  List<Ref<BadgeIcon>> badgeIconList;

  static Ref<ProfilePopup> ShowProfilePopup(Shared<ProfileDataInfo> info);
  void SetPopup(Shared<ProfileDataInfo> info);
  void UpdateUserNickName(const std::string& nickname) { NicName->text = nickname; }
  void UpdateMasteryDeck(int index);
  void OnClickSeason();
  void OnClickNickNameChange();
  void OnCreated() override;
  void OnClick_Close() override;
  void SetScrollViewBadgeIconSelectContens(Ref<BadgeIcon> icon);

 private:
  void ShowOwnAccount();
  void ShowOtherPlayer();
  struct Identity {
    const std::string &name, &uid;
    int trophies, player_class, level;
  };
  void ShowIdentity(const Identity& player);
  void ShowSeason(bool is_current);  // the current or the previous season
  void ShowStatistics();
  void ShowMazes();
  void ShowMasteries();
  void ShowDeck();
  void ShowBadges();
};
