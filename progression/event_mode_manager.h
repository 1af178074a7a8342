#pragma once
#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "tables/mode_tables.h"

enum class EventModeState { None, Wait, Play, End };
enum class UserItemType;

namespace NetworkVeltrane {
struct EventModeInfo;
struct EventModePack;
}  // namespace NetworkVeltrane

// The player's progress in one level of an AI event, which is a series of battles against computer opponents.
struct AIEventModeRewardInfo {
  enum State { NotCleared, Claimable, Received };

  int AIEventModeLevelID = 0;  // EVENTMODEAIDATA id
  int GetReward = NotCleared;  // one of the values of State
  int GetClass = 1;            // the player's class, as sent with the progress; the client doesn't use it
  int RewardItemID = 0;

  void SetData(int level, int state, int player_class, int item) { *this = {level, state, player_class, item}; }
  void ResetData() { *this = {}; }
};

// A player in the ranking of the death match.
struct RankingUserInfo {
  int Rank = 0, ShardID = 0, UAID = 0, PreferCardID = 0;
  std::string NickName;
  int WinCount = 0;  // wins in a row
  bool IsOnline = false;

  void ResetData() { *this = {}; }
};

// An event mode and the player's progress in it. Members that are named after a type of event mode, such as
// DeathMatchWinCount, are only used for this type. But RandomDeckEventModeRewardID is also used for mirror events.
struct EventModeGameInfo {
  int EventMode_ID = 0;  // EVENTMODEDATA id
  bool IsShow = false;
  DateTime StartTime, EndTime;
  EventModeType EventMode_Type{};
  Shared<const TBL::EVENTMODEDATA> EventModeDataTB;
  List<Shared<AIEventModeRewardInfo>> AIEventModeRewardInfos;
  List<int> AIEventModeLevelInfos;      // EVENTMODEAIDATA ids of all levels, in the order of the table
  int RandomDeckEventModeRewardID = 1;  // RANDOMDECKREWARDDATA id of the next reward
  List<RankingUserInfo> DeathMatchRankingList;
  int DeathMatchWinCount = 0;  // the player's wins in a row

  EventModeGameInfo() = default;
  EventModeGameInfo(int event_mode_id, std::int64_t start_time, std::int64_t end_time, bool is_show);
  void ResetData() { *this = {}; }
  void Update(const NetworkVeltrane::EventModeInfo& record);  // takes the player's progress from the server's record

  EventModeState EventMode_State() const;  // None if the event is hidden, or if the server's time is not known yet
  std::string GetEventModeStateString() const;
  UserItemType TicketType() const;
  std::string GetEventModeTicketString() const;
  bool IsInfinityEnterEventMode() const { return EventModeDataTB && EventModeDataTB->PlayCount <= 0; }
  bool CanBePlayed() const;  // true if the event is running, and the player has a ticket or needs none

  void AddAIEventModeRewardInfo(const NetworkVeltrane::EventModeInfo& record);
  // The index of the first level that is not cleared, or of the last level if all are cleared.
  int GetCurrentAIEventModeLevelIndex() const;
  int GetAIEventModeLevelID(int index) const;  // -1 if there is no such level
  bool IsAllClearAIEventModeLevel() const;
  Shared<AIEventModeRewardInfo> GetAIEventModeRewardInfo(int event_mode_level_id) const;
  int GetLastAIEventModeLevelIndex() const;

  void UpdateRandomDeckEventModeRewardID(int new_id);

  void ClearDeathMatchRankingList();
  void AddDeathMatchRankingList(int rank, int shard_id, int uaid, int preferred_card_id, const std::string& nickname,
      int win_count, bool is_online);
  void SortDeathMatchRankingList();
};

// All event modes that the server has announced.
class EventModeManager : public CSingletonMono<EventModeManager> {
 public:
  List<Shared<EventModeGameInfo>> EventModeInfos;

  void Initialize() { EventModeInfos.clear(); }
  void AddEventModeInfo(const NetworkVeltrane::EventModePack& pack);  // does nothing if the mode is already in the list
  void SortEventModeInfo();
  void UpdateEventModeInfo(int event_mode_id, const NetworkVeltrane::EventModeInfo& record);
  Shared<EventModeGameInfo> GetEventModeInfo(int event_mode_id) const;
  Shared<EventModeGameInfo> GetEventModeInfo(EventModeType type) const;
  const List<Shared<EventModeGameInfo>>& GetEventModeInfos() const { return EventModeInfos; }
};
