#pragma once
#include <map>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "protocol/enums.h"

namespace NetworkVeltrane {
struct GMEventInfo;
}

// An event, started by the operators of the game, during which duels give extra items.
struct GMEventModeInfo {
  GMEventType EventType{};
  std::int64_t EventStartTime = 0, EventEndTime = 0;  // in seconds since 1970
  DateTime DTEventEndTime;
  int RewardItemID = 0;
  int GetRewardItemCount = 0;  // how many items the player has received
  int MaxRewardItemCount = 0;

  void SetData(GMEventType type, std::int64_t start, std::int64_t end, int item, int received, int max);
  void ResetData() { *this = {}; }
  std::string GetRewardCountInfo() const;
  std::string GetEventReamainTimeInfo() const;  // the time until the event ends
};

// The events that the operators of the game have started, at most one of each type.
class GMEventManager : public CSingletonMono<GMEventManager> {
 public:
  std::map<GMEventType, Shared<GMEventModeInfo>> DicGMEventModeInfos;

  void Initialize() { DicGMEventModeInfos.clear(); }
  void AddGMEventInfo(const NetworkVeltrane::GMEventInfo& record);
  void AddGMEventInfo(GMEventType event_type, std::int64_t start_time, std::int64_t end_time, int reward_item_id,
      int get_reward_item_count, int max_reward_item_count);
  bool IsEnableGMEventMode(GMEventType event_type) const { return bool(GetGMEventModeInfo(event_type)); }
  Shared<GMEventModeInfo> GetGMEventModeInfo(GMEventType event_type) const;    // null unless the event is running
  void UpdateGMEventModeRewardInfo(GMEventType event_type, int reward_count);  // adds to the number of received items
};
