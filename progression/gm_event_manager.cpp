#include "progression/gm_event_manager.h"

#include "core/system_def.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "protocol/event_mode_generated.h"
#include "tables/text_tables.h"

COMPONENT(GMEventManager, Component) {}

void GMEventModeInfo::SetData(GMEventType type, std::int64_t start, std::int64_t end, int item, int received, int max) {
  *this = {.EventType = type,
      .EventStartTime = start,
      .EventEndTime = end,
      .DTEventEndTime = SystemDef::ConvertFromUnixTimestamp(end),
      .RewardItemID = item,
      .GetRewardItemCount = received,
      .MaxRewardItemCount = max};
}

std::string GMEventModeInfo::GetRewardCountInfo() const {
  return engine::Format("{0}/{1}", GetRewardItemCount, MaxRewardItemCount);
}

// Returns, for example, "1 day 2 hours left" or, on the last day, "2 hours 5 minutes left".
std::string GMEventModeInfo::GetEventReamainTimeInfo() const {
  const TimeSpan time_left = DTEventEndTime - Network().ServerClock();
  std::string text = time_left.Days() > 0
                         ? TBL::TimeText({{"Time_Day", time_left.Days()}, {"Time_Hour", time_left.Hours()}})
                         : TBL::TimeText({{"Time_Hour", time_left.Hours()}, {"Time_Min", time_left.Minutes()}});
  if (text.empty()) text = TBL::Text("Event_LastMinute");
  return engine::Format(TBL::Text("Event_TimeLeft"), text);
}

void GMEventManager::AddGMEventInfo(const NetworkVeltrane::GMEventInfo& record) {
  AddGMEventInfo(
      record.EType(), record.TStart(), record.TEnd(), record.NItemID(), record.NItemGetCount(), record.NItemGetMax());
}

void GMEventManager::AddGMEventInfo(GMEventType event_type, std::int64_t start_time, std::int64_t end_time,
    int reward_item_id, int get_reward_item_count, int max_reward_item_count) {
  if (event_type == GMEventType::None) return;
  Shared<GMEventModeInfo>& info = DicGMEventModeInfos[event_type];
  if (!info) info = std::make_shared<GMEventModeInfo>();
  info->SetData(event_type, start_time, end_time, reward_item_id, get_reward_item_count, max_reward_item_count);
}

Shared<GMEventModeInfo> GMEventManager::GetGMEventModeInfo(GMEventType event_type) const {
  const auto found = DicGMEventModeInfos.find(event_type);
  if (found == DicGMEventModeInfos.end()) return nullptr;
  const std::int64_t now = Network().NowServerTime();
  return found->second->EventStartTime <= now && now <= found->second->EventEndTime ? found->second : nullptr;
}

void GMEventManager::UpdateGMEventModeRewardInfo(GMEventType event_type, int reward_count) {
  const auto found = DicGMEventModeInfos.find(event_type);
  if (found != DicGMEventModeInfos.end())
    found->second->GetRewardItemCount = ClampedSum(found->second->GetRewardItemCount, reward_count);
}
