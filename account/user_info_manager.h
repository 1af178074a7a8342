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

// Why the attendance page is opened: to give the player new rewards, or because the player wants to look at it.
enum class AttendanceOpenType { None, RecvReward, CheckInfo };
enum class GameNewsShowState { None, NeedAutoShow, AutoShowComplete };

// The client's copy of the player's account, which messages from the server fill and change. Functions that look up a
// record return null if there is none.
class UserInfoManager : public CSingletonMono<UserInfoManager> {
 public:
  using Deck = List<Shared<CardDataInfo>>;  // eight cards; null for an empty place or an unknown card

  engine::Event<> AmountsChanged;     // raised after changes of gold, trophies and other amounts
  engine::Event<> CollectionChanged;  // raised after the player has received cards, an emoticon or an avatar

  // ---- the player ----
  std::string UserName;
  std::string UserUID;  // the code that friends enter to accept the player's invitation
  int AccountUID = 0;
  DateTime UserCreateTime;
  int tutorialStep = 0;  // bits of TutorialID
  int userWin = 0, userLose = 0;
  int PreferCardID = 0;  // the card whose picture represents the player
  // The card that represents players who have not chosen one.
  static constexpr int DefaultPreferCard = 1006000;

  // ---- amounts ----
  int m_iGold = 0;
  int m_iChargedJewel = 0;  // jewels that the player has bought
  int m_iJewel = 0;         // all other jewels
  int m_iQuestPoint = 0, m_iHonorPoint = 0, m_iRoyalPass = 0, m_iMasteryPoint = 0, m_iEXP = 0, m_iTrophy = 0;
  int m_level = 0;
  // Mastery points that the player has earned by upgrading a card, but has not seen yet. They are added to
  // m_iMasteryPoint when the player closes the level-up page. Totals from the server already include them, so
  // ShownMasteryPoints subtracts them.
  int UnshownMasteryPoints = 0;
  int m_iClass = 0, PrevSeasonClass = 0;  // CLASSDATA ids; classes are ranks that players reach by trophies
  int PrevUpdateClass = 0;                // the class that the lobby showed last
  float PrevUpdateClassGaugeAmount = 0;   // progress to the next class, 0 ... 1, as the lobby showed it last
  bool NeedShowClassLevelup = false;      // the lobby must announce a new class
  bool HasUnseenClass = false;            // the lobby marks the class as new until the player opens the class page

  // ---- the season ----
  int CurSeasonID = 0;
  DateTime SeasonEndTime;
  bool m_bSeasonPass = false;  // whether the player owns the season pass
  int m_curSeasonPassTier = 0;
  int m_curSeasonPassGoldPoint = 0;    // points beyond the last tier, which the player can exchange for gold
  int m_curSeasonPassReceiveGold = 0;  // gold that the player has received for points beyond the last tier
  List<Shared<SeasonPassRewardInfo>> SeasonPassRewardInfoList;
  List<int> ClassProgressReceivedRewardInfoList;  // TROPHYCOLLECTREWARD ids of the collected rewards
  List<Shared<RankingInfoData>> CurSeasonRankingList, PrevSeasonRankingList;

  // ---- cards and decks ----
  tsl::ordered_map<int, Shared<CardDataInfo>> CardDataDic;  // all cards that players can own, in the order of CARDDATA
  List<Deck> UserDeckCard;
  List<std::string> UserDeckNameList;  // one for each deck; an empty text for a deck without a name
  int CurDeckCardIndex = 0;
  List<BattleMatchCardInfo> BattleMatchCardList;  // all cards of all players in the battle that the player enters
  List<Shared<CardPackInfo>> CardPackInfoList;    // the index is the number of the slot
  // To open a pack at once, the player pays CardPackOpenCashAmount jewels for each CardPackDirectCashOpenTime seconds
  // of the remaining unlocking time.
  int CardPackDirectCashOpenTime = 0, CardPackOpenCashAmount = 0;
  int CardPackOpenByADCount = 0;  // packs that the player has opened today by watching an advertisement

  // ---- emoticons, avatars, masteries ----
  tsl::ordered_map<int, Shared<EmoticonDataInfo>> EmoticonDataDic;  // all emoticons that players can own
  List<Shared<EmoticonDataInfo>> UsedEmoticonList;                  // the six that the player has chosen for battles
  tsl::ordered_map<int, Shared<AvatarDataInfo>> AvatarInfoDic;      // all avatars that players can own
  int CurAvatarID = 0;
  List<Shared<MasteryDeckInfoData>> UserMasteryDeckInfoList;  // the player's presets of mastery levels
  int CurMasteryIndex = 0;                                    // DeckID of the current preset

  // ---- quests, missions, mail ----
  Shared<UserQuestInfo> UserQuestInfoData = std::make_shared<UserQuestInfo>();
  int MissionChapterID = 1, MissionID = 101;
  bool MissionAllClear = false;                 // all missions are done, not only the current one
  bool MissionAction = false;                   // the lobby must announce that a mission step was completed
  bool MissionSlotAction = false;               // the mission page must highlight a new step
  List<Shared<SubMissionInfo>> subMissionList;  // steps of the current mission that the player has reached
  Shared<SubMissionInfo> ActiveSubMission;      // the last step in subMissionList; null while that list is empty
  List<Shared<UserPostInfo>> UserPostInfoList;

  // ---- modes ----
  std::map<UserItemType, UserTicketItemInfo> DicUserTicketItemList;
  int MazeThemeID = 0;
  int MazeThemeChangeRemainCount = 0;        // how often the player may still change the theme
  int MazeThemeChangeChargeRemainCount = 0;  // more changes that the player can get today by watching advertisements
  int MazeThemeChangeChargeMaxCount = 0;     // changes that the player can get each day by watching advertisements
  std::map<int, UserMazeClearInfo> DicMazeClearList;  // the key is the theme's id
  int CurrentCooperationThemeID = 0;
  int CurrentCooperationClearedRound = 0;       // the highest round that the player has ever cleared
  int CurrentTotalCooperationClearedRound = 0;  // cleared rounds that the player can still exchange for card packs
  int CooperationClearedRoundChangeValue = 0;   // newly cleared rounds that the co-op page has not shown yet
  List<Shared<CooperationRoundRewardInfo>> CooperationRoundRewardList;

  // ---- invitations ----
  List<Shared<InviteFriendInfoData>> InviteFriendInfoList;
  List<Shared<InviteFriendRewardInfo>> InviteFriendRewardInfoList;  // for the classes that invited friends reach
  // Rewards for inviting friends; null until the server has sent them.
  Shared<InviteFriendRewardInfo> AddInviteReward,  // for every three friends
      InviteFirstReward,                           // for the first friend
      InviteDailyReward;                           // at most once for each day on which friends join
  std::string InviteFriendUID;  // UserUID of the player whose invitation this player accepted; empty for none

  // ---- attendance and news ----
  bool NeedAttendanceCheckReward = false;  // the lobby must check whether there are new attendance rewards to show
  int AttendanceCheckLastOrder = 0;        // the highest ShowOrder in DicUserAttendanceCheckInfo
  // The attendance boards, which show a reward for each day on which the player signs in.
  std::map<AttendanceCheckType, Shared<AttendanceCheckInfo>> DicUserAttendanceCheckInfo;
  GameNewsShowState CurrentGameNewsShowState{};
  List<Shared<GameNewsInfo>> GameNewsList;
  // One character for each of 64 consecutive news items: '1' if the player has read the item, otherwise '0'.
  std::string GameNewsReadHistory;
  int GameNewsReadHistoryVer = -1;  // the group of these items: 0 for NewsNo 0 to 63, 1 for 64 to 127, and so on

  GameOptionInfo UserGameOptionInfo;

  // ---- core values (user_info_manager.cpp) ----
  void Init();  // empties the account; called after signing in, before the data from the server is stored
  void Clear() override;
  void SetUserData(const std::string& name, int uaid, int win, int lose, const List<List<int>>& deck_list);
  // Under this key, the device stores the class that the lobby announced last. So if the player quits before a new
  // class is announced, the lobby announces it after the restart.
  std::string AnnouncedClassKey() const { return UserUID + "_AnnouncedClass"; }
  bool CheckTutorial(TutorialID id) const { return HasTutorialStep(tutorialStep, id); }
  // Don't use this to check whether the tutorial is over: the result is false if no other step is finished. Use
  // CheckTutorial(TutorialID::EndTutorial) instead.
  bool EndTutorial() const { return tutorialStep > static_cast<int>(TutorialID::EndTutorial); }
  void SetTutorialStep(TutorialID id);
  static int GetClass(int trophy);
  float GetClassGaugeAmount() const;
  int GetValidCardPackCount() const;  // number of slots that contain a pack
  static int GetCardPackOpenByADMaxCount();
  bool IsEnableCardPackOpenByAD() const {
    return GetCardPackOpenByADMaxCount() > 0 && GetCardPackOpenByADRemainCount() > 0;
  }
  int GetCardPackOpenByADRemainCount() const;
  int TotalJewel() const;
  std::string Gold_txt() const, Jewel_Text() const, ChargedJewel_Text() const, TotalJewel_Text() const;

  // ---- adding and removing items (user_info_manager_items.cpp) ----
  // AddUserItemInfo, AddPackContents and RemoveReward raise AmountsChanged. The other functions here don't, so their
  // callers must raise this event.
  void AddUserItem(int item_id, int item_count);
  void RemoveUserItem(int item_id, int item_count);                           // only for items in the section "amounts"
  bool NeedCostItemCount(UserItemType item_type, int item_need_count) const;  // whether the player can pay this price
  void AddUserItemInfo(const List<UserItemInfo>& items);
  // The player gets a compensation for items that are of no use, such as an avatar that the player already has.
  // AddReward and AddRewardCard add the items and the compensation, and return the items that the screen has to show.
  List<UserItemInfo> AddReward(const List<UserItemInfo>& items);
  List<UserItemInfo> AddReward(const List<UserItemInfo>& items, const List<RewardCardInfo>& cards);
  List<UserItemInfo> AddRewardCard(const List<RewardCardInfo>& cards);
  void AddPackContents(const List<UserItemInfo>& contents);          // adds a pack's contents without showing them
  List<UserItemInfo> RemoveReward(const List<UserItemInfo>& items);  // subtracts the items, and returns them
  void AddExpAndLevels(int exp, int levels, int mastery_points);  // adds what the player has gained by upgrading a card
  int ShownMasteryPoints(int total) const;                        // `total` without UnshownMasteryPoints

  // ---- decks, collections and masteries (user_info_manager_collection.cpp) ----
  void InitializeCardData();
  Shared<CardDataInfo> GetCardDataInfo(int card_id) const;
  int UseCardCount() const;  // number of different cards that the player owns
  int GetNewCardCount() const;
  int GetEnableLevelupCardCount() const;
  void SetUserDeckInfo(const List<List<int>>& deck_list);  // adds these decks to the existing ones
  void AddUserDeckNameInfo(int deck_id, const std::string& deck_name);
  const Deck& GetDeckCardList(int deck_index, bool make_current);
  const Deck& GetCurDeckCardList() const;
  std::string GetCurDeckName() const;
  void InitializeEmoticonData();
  Shared<EmoticonDataInfo> GetEmoticonDataInfo(int emoticon_id) const;
  int GetNewEmoticonCount() const;
  void InitializeAvatarData();
  Shared<AvatarDataInfo> GetAvatarDataInfo(int avatar_id) const;
  void UseAvatar(int id);  // has no effect if there is no such avatar
  int GetNewAvatarCount() const;
  void CreateUserMasteryList();  // appends the six presets of a new account
  void ClearUserMasteryInfo();   // replaces the presets by new ones, in which all masteries have level 0
  Shared<MasteryDeckInfoData> GetMasteryDeckInfo(int deck_id) const;
  Shared<MasteryInfoData> GetUserMasteryInfo(int id) const;  // in the current preset
  void AddUserMasteryDeckNameInfo(int deck_id, const std::string& deck_name);
  std::string GetCurUserMasteryDeckName() const;
  bool IsEnableUserMasteryReset() const;
  int GetUserMasteryRedDotCount() const { return CurMasteryPoint(); }
  int CurMasteryPoint() const;
  int GetUserMasteryDeckCount() const { return static_cast<int>(UserMasteryDeckInfoList.size()); }

  // ---- quests, missions and mail (user_info_manager_quests.cpp) ----
  void SetUserQuestInfo(int id, int need_point, List<Shared<DailyRewardInfoData>> daily_list,
      List<Shared<QuestInfoData>> quest_list, int add_cost_item_id, int add_cost_item_count, int change_cost_item_id,
      int change_cost_item_count, std::int64_t reset_time, int change_count, int change_max_count, int add_count,
      int add_max_count);
  void SetUserQuestInfo(const NetworkVeltrane::UserQuestPack& pack);
  void ResetUserQuestInfo() { UserQuestInfoData->ResetData(); }
  Shared<UserQuestInfo> GetUserQuestInfo() const;  // null until the server has sent the quests
  bool IsEnableQuestCardPackReward() const;
  int GetQuestCardPackID() const;
  void UpdateQuestCardPackInfo(int id, int need_point);
  void UpdateQuestChangeInfo(int cost_item_id, int cost_item_count, int change_count);
  void UpdateQuestAddInfo(int cost_item_id, int cost_item_count, int add_count);
  Shared<DailyRewardInfoData> GetDailyQuestInfo(int slot_id) const;
  int GetDailyQuestSlotID(int id) const;  // slot of the daily reward with this ItemID; -1 if there is none
  void RefreshDailyQuestStateInfo();
  Shared<QuestInfoData> GetQuestInfoData(int slot_id) const;
  int GetQuestSlotID(int id) const;  // -1 if there is no such quest
  int GetUserQuestRedDotCount() const;
  int GetGuideMissionRewardCount() const;
  bool GetGuideMissionNewDot() const;
  void AddPostInfo(const NetworkVeltrane::PostInfo& post_info);
  Shared<UserPostInfo> GetPostInfo(int post_id) const;
  int GetPostSlotIndex(int post_id) const;  // index in UserPostInfoList; -1 if there is no such mail
  int GetMailRedDotCount() const;

  // ---- tickets, maze and co-op (user_info_manager_modes.cpp) ----
  void AddUserTicketItemInfo(int item_id, int item_count, int item_max_count, std::int64_t item_reset_time);
  void AddUserTicketItemInfo(const NetworkVeltrane::TicketInfo& info);
  void UpdateUserTicketItemCount(int item_id, int item_count);
  int GetUserTicketItemCount(UserItemType type) const;
  int GetMaxUserTicketItemCount(UserItemType type) const;
  DateTime GetUserTicketResetTime(UserItemType type) const;  // time of the next refill; in 1970 if there is none
  // The time until the next refill, such as "2h 5m"; "-" if it is less than a minute, or if there is no refill.
  std::string GetUserTicketResetRemainTimeInfo(UserItemType type) const;
  void UpdateUserMazeClearedInfo(int maze_theme_id, int last_maze_cleared_id);
  int GetLastClearedMazeID(int theme_id) const;
  bool IsClearedMaze(int maze_id) const;
  bool IsEmptyMazeClearInfo() const { return DicMazeClearList.empty(); }
  bool IsEnableEnterMaze(int maze_id) const;
  void SetCooperationThemeID(int theme_id);
  Shared<CooperationRoundRewardInfo> GettCooperationRoundRewardInfo(int index) const;
  void UpdateCooperationClearedRound(int round);
  // Called after a co-op battle, with numbers from the server.
  void SetCooperationResult(int exchangeable_rounds, int best_round);
  int GetLastReceivedCooperationRewardRound() const;

  // ---- season pass, class rewards, attendance and invitations (user_info_manager_rewards.cpp) ----
  void UpdateSeasonPassRewardInfo(const NetworkVeltrane::SeasonPassInfo& info);
  void ClearSeasonPassRewardInfo() { SeasonPassRewardInfoList.clear(); }
  Shared<SeasonPassRewardInfo> GetSeasonPassRewardInfo(int tier) const;
  int GetSeasonPassRewardRedDotCount() const;
  void AddClassProgressReceivedRewardInfo(int reward_id) { ClassProgressReceivedRewardInfoList.push_back(reward_id); }
  void ClearClassProgressReceivedRewardInfo() { ClassProgressReceivedRewardInfoList.clear(); }
  bool IsClassProgressReceivedReward(int reward_id) const;
  // Returns the number of rewards that can be taken, and sets reward_item_id to the item of the first of them, or to 0.
  int GetClassProgressRedDotCount(int& reward_item_id) const;
  void AddUserAttendanceCheckInfo(const NetworkVeltrane::AttenInfo& info);
  // Removes all attendance boards, and adds the rewards that the player has not seen yet to the account. Leaves out the
  // reward of `open_board`, which the attendance page adds itself. `open_board` can be null.
  void CollectAndClearAttendanceBoards(const Shared<AttendanceCheckInfo>& open_board);
  bool IsEnableRecvAttendanceCheckReward() const;
  bool IsEnableShowAttendanceCheckUI() const { return !DicUserAttendanceCheckInfo.empty(); }
  void SetAttendanceCheckRewardComplete(AttendanceCheckType type);
  Shared<AttendanceCheckInfo> GetNextAttendanceCheckRewardInfo(
      AttendanceOpenType ui_open_type, int previous_show_order) const;
  int GetInviteFriendRedDotCount() const;

  // ---- news (user_info_manager_news.cpp) ----
  // Loads GameNewsReadHistory and GameNewsReadHistoryVer from the device. If the stored history is for an earlier group
  // of 64 news items than `group`, begins an empty history for `group`.
  void InitializeGameNewsReadHistoryInfo(int group);
  void ResetGameNewsReadHistoryInfo();
  bool IsAlreadyReadGameNews(int news_no) const;
  void SaveGameNewsReadHistory(int news_no);
  void AddGameNewsInfo(const NetworkVeltrane::NewsInfo& info);
  void AddGameNewsInfo(int number, GMNewsType type, GMNewsTypeImg image_type, const DateTime& update_date,
      const std::string& link_title, const std::string& link_url, const std::string& news_title,
      const std::string& news_desc, bool is_read);
  void ClearGameNewsInfo() { GameNewsList.clear(); }
  List<Shared<GameNewsInfo>> GetSortedByShowOrder(GMNewsType type) const;
  Shared<GameNewsInfo> GetImageNewsInfo() const;
  int GetGameNewsInfoCount(GMNewsType type) const;
  int GetGameNewsRedDotCount(GMNewsType type) const;

  // ---- options, which are stored on the device (user_info_manager_options.cpp) ----
  void InitializeClientGameOption();
  GameOptionInfo GetUserGameOptionInfo() const { return UserGameOptionInfo; }
  void SaveUserGameOptionInfo(const GameOptionInfo& options, bool send_to_server);
  void SavePushOption();  // saves the notification switches that the server also stores, and no other options
  // Called after each sign-in. If the server has not confirmed the player's last change of the notification switches,
  // sends all switches again, and returns true. If the function returns false, the caller can replace the switches on
  // this device with those from the server.
  bool SendUnsentPushOptions();
  bool IsEnableCardPackUnLockPush() const { return UserGameOptionInfo.Push_CardPackUnLock; }

 private:
  void ResetForInitAndClear();
  void SendPushOptions(const List<PushOptionInfo>& switches);
  Routine DeleteSwitchesKeyWhenConfirmed();
};

inline UserInfoManager& User() { return UserInfoManager::Instance(); }
