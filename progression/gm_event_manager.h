#pragma once
#include <map>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "protocol/enums.h"

namespace NetworkVeltrane {
struct GMEventInfo;
}

// A bonus that the operators give for a while. Times are the server's, in Unix seconds.
struct GMEventModeInfo {
  GMEventType EventType{};
  std::int64_t EventStartTime = 0, EventEndTime = 0;
  DateTime DTEventEndTime;
  int RewardItemID = 0, GetRewardItemCount = 0, MaxRewardItemCount = 0;  // the counts: received so far, and the limit

  void SetData(GMEventType type, std::int64_t start, std::int64_t end, int item, int received, int max);
  void ResetData() { *this = {}; }
  std::string GetRewardCountInfo() const;
  std::string GetEventReamainTimeInfo() const;
};

// Events that the operators run, at most one of each type.
class GMEventManager : public CSingletonMono<GMEventManager> {
 public:
  std::map<GMEventType, Shared<GMEventModeInfo>> DicGMEventModeInfos;

  void Initialize() { DicGMEventModeInfos.clear(); }
  void AddGMEventInfo(const NetworkVeltrane::GMEventInfo& record);
  void AddGMEventInfo(GMEventType EventType, std::int64_t StartTime, std::int64_t EndTime, int RewardItemID,
      int GetRewardItemCount, int MaxRewardItemCount);
  bool IsEnableGMEventMode(GMEventType EventType) const { return bool(GetGMEventModeInfo(EventType)); }
  Shared<GMEventModeInfo> GetGMEventModeInfo(GMEventType EventType) const;  // null unless the event runs
  void UpdateGMEventModeRewardInfo(GMEventType EventType, int RewardCount);
};
