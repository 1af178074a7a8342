#pragma once
#include <tsl/ordered_map.h>

#include "account/battle_match_card_info.h"
#include "account/game_option_info.h"
#include "account/user_progress_info.h"
#include "account/user_quest_info.h"
#include "core/singleton_mono.h"
#include "tables/item_tables.h"
#include "tables/quest_tables.h"

namespace NetworkVeltrane {
struct AttenInfo;
struct NewsInfo;
struct PostInfo;
struct UserQuestPack;
struct SeasonPassInfo;
struct TicketInfo;
}  // namespace NetworkVeltrane
struct AttendanceCheckInfo;
struct AvatarDataInfo;
struct CardDataInfo;
struct CardPackInfo;
struct CooperationRoundRewardInfo;
struct EmoticonDataInfo;
struct GameNewsInfo;
struct InviteFriendInfoData;
struct InviteFriendRewardInfo;
struct MasteryDeckInfoData;
struct MasteryInfoData;
struct RankingInfoData;
struct RewardCardInfo;
struct SeasonPassRewardInfo;
struct SubMissionInfo;
struct UserItemInfo;
struct UserPostInfo;

enum class TutorialID {  // bits
  None = 0,
  CreateNicName = 1,
  SkipTutorial = 2,
  MazeEnd = 4,
  LobbyEnd = 8,
  PVPStart = 16,
  PVPEnd = 32,
  EndTutorial = 64,
  QuestionnaireComplete = 128,
  MazeUIComplete = 256,
  CoopUIComplete = 512,
  EventModeUIComplete = 1024
};
enum class AttendanceOpenType { None, RecvReward, CheckInfo };
enum class GameNewsShowState { None, NeedAutoShow, AutoShowComplete };

// The client's copy of the account. The server's messages fill and change it, and every screen reads it. Its records
// are shared with the screens that show them. Lookups return null when nothing matches.
class UserInfoManager : public CSingletonMono<UserInfoManager> {
 public:
  using Deck = List<Shared<CardDataInfo>>;  // eight cards; null for cards that this client doesn't know

  // Screens listen to these events.
  engine::Event<> AmountsChanged;
  engine::Event<> CollectionChanged;  // cards, emoticons or avatars

  // ---- the player ----
  std::string UserName, UserUID;  // the nickname, and the code that invited friends enter
  int AccountUID = 0;
  DateTime UserCreateTime;
  int tutorialStep = 0;  // bits of TutorialID
  int userWin = 0, userLose = 0;
  int PreferCardID = 0;  // card whose picture stands for the player in lobby and profile

  // ---- amounts ----
  int m_iGold = 0, m_iChargedJewel = 0, m_iJewel = 0;  // jewels that were bought, and all others
  int m_iQuestPoint = 0, m_iHonorPoint = 0, m_iRoyalPass = 0, m_iMasteryPoint = 0, m_iEXP = 0, m_iTrophy = 0;
  int m_level = 0;
  int UnshownMasteryPoints = 0;  // from new levels that the lobby has not shown yet; the server has added them already
  int m_iClass = 0, PrevSeasonClass = 0;  // CLASSDATA ids
  int PrevUpdateClass = 0;                // class and gauge that the lobby showed last
  float PrevUpdateClassGaugeAmount = 0;

  // ---- the season ----
  int CurSeasonID = 0;
  DateTime SeasonEndTime;
  bool m_bSeasonPass = false;  // whether the player owns the season pass
  int m_curSeasonPassTier = 0, m_curSeasonPassGoldPoint = 0, m_curSeasonPassReceiveGold = 0;
  List<Shared<SeasonPassRewardInfo>> SeasonPassRewardInfoList;
  List<int> ClassProgressReceivedRewardInfoList;  // TROPHYCOLLECTREWARD ids
  List<Shared<RankingInfoData>> CurSeasonRankingList, PrevSeasonRankingList;

  // ---- cards and decks; the collections have the order of their tables ----
  tsl::ordered_map<int, Shared<CardDataInfo>> CardDataDic;
  List<Deck> UserDeckCard;
  List<std::string> UserDeckNameList;  // empty for a deck without a name
  int CurDeckCardIndex = 0;
  List<BattleMatchCardInfo> BattleMatchCardList;                   // of all players of the battle being entered
  List<Shared<CardPackInfo>> CardPackInfoList;                     // by slot
  int CardPackDirectCashOpenTime = 0, CardPackOpenCashAmount = 0;  // `period` and price for TBL::OpeningPrice
  int CardPackOpenByADCount = 0;                                   // packs opened today by watching an advertisement

  // ---- emoticons, avatars, masteries ----
  tsl::ordered_map<int, Shared<EmoticonDataInfo>> EmoticonDataDic;
  List<Shared<EmoticonDataInfo>> UsedEmoticonList;  // by slot
  tsl::ordered_map<int, Shared<AvatarDataInfo>> AvatarInfoDic;
  int CurAvatarID = 0;
  List<Shared<MasteryDeckInfoData>> UserMasteryDeckInfoList;  // by DeckID
  int CurMasteryIndex = 0;

  // ---- quests, missions, mail ----
  Shared<UserQuestInfo> UserQuestInfoData = std::make_shared<UserQuestInfo>();
  int MissionChapterID = 1, MissionID = 101;
  bool MissionAllClear = false;
  bool MissionAction = false, MissionSlotAction = false;  // progress that the lobby, or the guide, has not shown yet
  List<Shared<SubMissionInfo>> subMissionList;            // steps of the current mission that the player has reached
  Shared<SubMissionInfo> ActiveSubMission;                // null between two missions
  List<Shared<UserPostInfo>> UserPostInfoList;

  // ---- modes ----
  std::map<UserItemType, UserTicketItemInfo> DicUserTicketItemList;
  int MazeThemeID = 0, MazeThemeChangeRemainCount = 0;
  int MazeThemeChangeChargeRemainCount = 0, MazeThemeChangeChargeMaxCount = 0;
  std::map<int, UserMazeClearInfo> DicMazeClearList;  // by theme
  int CurrentCooperationThemeID = 0;
  int CurrentCooperationClearedRound = 0;       // the highest round so far
  int CurrentTotalCooperationClearedRound = 0;  // cleared rounds that count towards the next reward
  int CooperationClearedRoundChangeValue = 0;   // how many of these the last battle added; 0 once this was shown
  List<Shared<CooperationRoundRewardInfo>> CooperationRoundRewardList;

  // ---- invitations ----
  List<Shared<InviteFriendInfoData>> InviteFriendInfoList;
  List<Shared<InviteFriendRewardInfo>> InviteFriendRewardInfoList;  // rewards for the friends' classes
  Shared<InviteFriendRewardInfo> AddInviteReward, InviteFirstReward, InviteDailyReward;  // null until they have arrived
  std::string InviteFriendUID;  // the player who invited this one

  // ---- attendance and news ----
  bool NeedAttendanceCheckReward = false;
  int AttendanceCheckLastOrder = 0;
  std::map<AttendanceCheckType, Shared<AttendanceCheckInfo>> DicUserAttendanceCheckInfo;
  GameNewsShowState CurrentGameNewsShowState{};
  List<Shared<GameNewsInfo>> GameNewsList;
  std::string GameNewsReadHistory;  // "1" (read) or "0" for each news item of the version below
  int GameNewsReadHistoryVer = -1;

  GameOptionInfo UserGameOptionInfo;

  // ---- core values (user_info_manager.cpp) ----
  void Init();  // called before a new snapshot of the account is read
  void Clear() override;
  void SetUserData(const std::string& name, int AUID, int win, int lose, const List<List<int>>& deckList);
  bool CheckTutorial(TutorialID id) const { return tutorialStep & static_cast<int>(id); }
  bool EndTutorial() const { return tutorialStep > static_cast<int>(TutorialID::EndTutorial); }
  void SetTutorialStep(TutorialID id);
  static int GetClass(int trophy);
  float GetClassGaugeAmount() const;
  int GetValidCardPackCount() const;
  static int GetCardPackOpenByADMaxCount();
  bool IsEnableCardPackOpenByAD() const {
    return GetCardPackOpenByADMaxCount() > 0 && GetCardPackOpenByADRemainCount() > 0;
  }
  int GetCardPackOpenByADRemainCount() const;
  int TotalJewel() const;
  std::string Gold_txt() const, Jewel_Text() const, ChargedJewel_Text() const, TotalJewel_Text() const;

  // ---- items given and taken (user_info_manager_items.cpp); amounts are changes ----
  // Only AddUserItemInfo and RemoveReward raise AmountsChanged. After the others, the caller raises it.
  void AddUserItem(int ItemID, int ItemCount);
  void RemoveUserItem(int ItemID, int ItemCount);
  bool NeedCostItemCount(UserItemType itemType, int itemNeedCount) const;  // whether the player has enough
  void AddUserItemInfo(const List<UserItemInfo>& items);
  // These apply a reward, and return the part of it that is shown to the player.
  List<UserItemInfo> AddReward(const List<UserItemInfo>& items);
  List<UserItemInfo> AddReward(const List<UserItemInfo>& items, const List<RewardCardInfo>& cards);
  List<UserItemInfo> AddRewardCard(const List<RewardCardInfo>& cards);
  void AddPackContents(const List<UserItemInfo>& contents);  // of a card pack whose opening is not shown
  List<UserItemInfo> RemoveReward(const List<UserItemInfo>& items);
  void AddLevels(int exp, int levels, int mastery_points);  // levels that the player gained by upgrading cards
  int ShownMasteryPoints(int total) const;  // `total` without the points that the lobby has not shown yet

  // ---- decks, collections and masteries (user_info_manager_collection.cpp) ----
  void InitializeCardData();
  Shared<CardDataInfo> GetCardDataInfo(int CardID) const;
  int UseCardCount() const;  // number of cards that the player owns
  int GetNewCardCount() const;
  int GetEnableLevelupCardCount() const;
  void SetUserDeckInfo(const List<List<int>>& deckList);  // adds to the existing decks
  void AddUserDeckNameInfo(int DeckID, const std::string& DeckName);
  const Deck& GetDeckCardList(int deckIndex, bool change);  // `change` makes it the current deck
  const Deck& GetCurDeckCardList() const;
  std::string GetCurDeckName() const;
  void InitializeEmoticonData();
  Shared<EmoticonDataInfo> GetEmoticonDataInfo(int EmoticonID) const;
  int GetNewEmoticonCount() const;
  void InitializeAvatarData();
  Shared<AvatarDataInfo> GetAvatarDataInfo(int AvatarID) const;
  void UseAvatar(int id);  // ignored if this client doesn't know the avatar
  int GetNewAvatarCount() const;
  void CreateUserMasteryList();
  void ClearUserMasteryInfo();
  Shared<MasteryDeckInfoData> GetMasteryDeckInfo(int deckID) const;
  Shared<MasteryInfoData> GetUserMasteryInfo(int ID) const;  // in the current preset
  void AddUserMasteryDeckNameInfo(int DeckID, const std::string& DeckName);
  std::string GetCurUserMasteryDeckName() const;
  bool IsEnableUserMasteryReset() const;
  int GetUserMasteryRedDotCount() const { return CurMasteryPoint(); }
  int CurMasteryPoint() const;
  int GetUserMasteryDeckCount() const { return static_cast<int>(UserMasteryDeckInfoList.size()); }

  // ---- quests, missions and mail (user_info_manager_quests.cpp) ----
  void SetUserQuestInfo(int id, int needPoint, List<Shared<DailyRewardInfoData>> dailyList,
      List<Shared<QuestInfoData>> questList, int addCostItemID, int addCostItemCount, int changeCostItemID,
      int changeCostItemCount, std::int64_t resetTime, int changeCount, int changeMaxCount, int addCount,
      int addMaxCount);
  void SetUserQuestInfo(const NetworkVeltrane::UserQuestPack& pack);
  void ResetUserQuestInfo() { UserQuestInfoData->ResetData(); }
  Shared<UserQuestInfo> GetUserQuestInfo() const;  // null until the server has sent the quests
  bool IsEnableQuestCardPackReward() const;
  int GetQuestCardPackID() const;
  void UpdateQuestCardPackInfo(int id, int needPoint);
  void UpdateQuestChangeInfo(int costItemID, int costItemCount, int changeCount);
  void UpdateQuestAddInfo(int costItemID, int costItemCount, int addCount);
  Shared<DailyRewardInfoData> GetDailyQuestInfo(int SlotID) const;
  int GetDailyQuestSlotID(int ID) const;  // -1 for none
  void RefreshDailyQuestStateInfo();
  Shared<QuestInfoData> GetQuestInfoData(int SlotID) const;
  int GetQuestSlotID(int ID) const;  // -1 for none
  int GetUserQuestRedDotCount() const;
  int GetGuideMissionRewardCount() const;
  bool GetGuideMissionNewDot() const;
  void AddPostInfo(const NetworkVeltrane::PostInfo& PostInfo);
  Shared<UserPostInfo> GetPostInfo(int iPostID) const;
  int GetPostSlotIndex(int iPostID) const;  // -1 for none
  int GetMailRedDotCount() const;

  // ---- tickets, maze and co-op (user_info_manager_modes.cpp) ----
  void AddUserTicketItemInfo(int ItemID, int ItemCount, int ItemMaxCount, std::int64_t ItemResetTime);
  void AddUserTicketItemInfo(const NetworkVeltrane::TicketInfo& info);
  void UpdateUserTicketItemCount(int ItemID, int ItemCount);
  int GetUserTicketItemCount(UserItemType type) const;
  int GetMaxUserTicketItemCount(UserItemType type) const;
  std::string GetUserTicketResetRemainTimeInfo(UserItemType type) const;  // "-" when there is nothing to tell
  void UpdateUserMazeClearedInfo(int MazeThemeID, int LastMazeClearedID);
  int GetLastClearedMazeID(int ThemeID) const;
  bool IsClearedMaze(int iMazeID) const;
  bool IsEmptyMazeClearInfo() const { return DicMazeClearList.empty(); }
  bool IsEnableEnterMaze(int iMazeID) const;
  void SetCooperationThemeID(int iThemeID);
  Shared<CooperationRoundRewardInfo> GettCooperationRoundRewardInfo(int iIndex) const;
  void UpdateCooperationClearedRound(int TempRound);
  int GetLastReceivedCooperationRewardRound() const;

  // ---- season pass, class rewards, attendance and invitations (user_info_manager_rewards.cpp) ----
  void UpdateSeasonPassRewardInfo(const NetworkVeltrane::SeasonPassInfo& info);
  void ClearSeasonPassRewardInfo() { SeasonPassRewardInfoList.clear(); }
  Shared<SeasonPassRewardInfo> GetSeasonPassRewardInfo(int Tier) const;
  int GetSeasonPassRewardRedDotCount() const;
  void AddClassProgressReceivedRewardInfo(int RewardID) { ClassProgressReceivedRewardInfoList.push_back(RewardID); }
  void ClearClassProgressReceivedRewardInfo() { ClassProgressReceivedRewardInfoList.clear(); }
  bool IsClassProgressReceivedReward(int RewardID) const;
  int GetClassProgressRedDotCount(int& RewardItemID) const;  // RewardItemID: item of the first ready reward, or 0
  void AddUserAttendanceCheckInfo(const NetworkVeltrane::AttenInfo& info);
  // Removes the attendance boards when a new day begins. Adds their rewards that were not shown yet to the account,
  // except those of `open_board`, which its page adds.
  void ClearUserAttendanceCheckInfo(const Shared<AttendanceCheckInfo>& open_board);
  bool IsEnableRecvAttendanceCheckReward() const;
  bool IsEnableShowAttendanceCheckUI() const { return !DicUserAttendanceCheckInfo.empty(); }
  void SetAttendanceCheckRewardComplete(AttendanceCheckType type);
  Shared<AttendanceCheckInfo> GetNextAttendanceCheckRewardInfo(AttendanceOpenType UIOpenType, int PrevShowOrder) const;
  int GetInviteFriendRedDotCount() const;

  // ---- news (user_info_manager_news.cpp) ----
  void InitializeGameNewsReadHistoryInfo(int TempVer);
  void ResetGameNewsReadHistoryInfo();
  bool IsAlreadyReadGameNews(int NewsNo) const;
  void SaveGameNewsReadHistory(int NewsNo);
  void AddGameNewsInfo(const NetworkVeltrane::NewsInfo& info);
  void AddGameNewsInfo(int Number, GMNewsType Type, GMNewsTypeImg ImageType, const DateTime& UpdateDate,
      const std::string& LinkTitle, const std::string& LinkURL, const std::string& NewsTitle,
      const std::string& NewsDesc, bool Read);
  void ClearGameNewsInfo() { GameNewsList.clear(); }
  List<Shared<GameNewsInfo>> GetSortedByShowOrder(GMNewsType type) const;
  Shared<GameNewsInfo> GetImageNewsInfo() const;
  int GetGameNewsInfoCount(GMNewsType type) const;
  int GetGameNewsRedDotCount(GMNewsType type) const;

  // ---- options, which are stored on the device (user_info_manager_options.cpp) ----
  void InitializeClientGameOption();
  GameOptionInfo GetUserGameOptionInfo() const { return UserGameOptionInfo; }
  void SaveUserGameOptionInfo(const GameOptionInfo& TempGameOptionInfo, bool SendToServer);
  void SavePushOption();  // saves the notification switches that the server knows
  bool IsEnableCardPackUnLockPush() const { return UserGameOptionInfo.Push_CardPackUnLock; }

 private:
  void ResetCommon();
};

inline UserInfoManager& User() { return UserInfoManager::Instance(); }
