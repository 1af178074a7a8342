#include "progression/event_mode_manager.h"

#include <algorithm>
#include <climits>

#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "protocol/event_mode_generated.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"

COMPONENT(EventModeManager, Component) {}

using TBL::Text;

EventModeGameInfo::EventModeGameInfo(int event_mode_id, std::int64_t start_time, std::int64_t end_time, bool is_show)
    : EventMode_ID(event_mode_id),
      IsShow(is_show),
      StartTime(SystemDef::ConvertFromUnixTimestamp(start_time)),
      EndTime(SystemDef::ConvertFromUnixTimestamp(end_time)),
      EventModeDataTB(TBL::EVENTMODEDATA_TABLE::FindById(event_mode_id)) {
  if (EventModeDataTB) EventMode_Type = EventModeDataTB->ModeType;
  if (EventMode_Type == EventModeType::AIEventMode)
    for (const auto& level : TBL::LevelsOfEvent(event_mode_id)) AIEventModeLevelInfos.push_back(level->EventAI_ID);
}

void EventModeGameInfo::Update(const NetworkVeltrane::EventModeInfo& record) {
  switch (EventMode_Type) {
    case EventModeType::AIEventMode: AddAIEventModeRewardInfo(record); return;
    case EventModeType::DeathMatchMode:
      DeathMatchWinCount = record.NRewardID();  // in a death match, this field contains the wins in a row
      return;
    case EventModeType::RandomDeckMode:
    case EventModeType::MirrorMode: UpdateRandomDeckEventModeRewardID(record.NRewardID()); return;
    case EventModeType::None: return;
  }
}

// ---- duration and tickets ----

EventModeState EventModeGameInfo::EventMode_State() const {
  if (!IsShow || Network().NowServerTime() <= 0) return EventModeState::None;
  const DateTime now = Network().ServerClock();
  if (now < StartTime) return EventModeState::Wait;
  return now < EndTime ? EventModeState::Play : EventModeState::End;
}

std::string EventModeGameInfo::GetEventModeStateString() const {
  const auto time_until = [](DateTime moment, const std::string& format) {
    const std::string time_left = Countdown::Text(moment - Network().ServerClock());
    return time_left.empty() ? time_left : engine::Format(format, time_left);
  };
  switch (EventMode_State()) {
    case EventModeState::Wait: return time_until(StartTime, Text("EventMode_TimeStart"));
    case EventModeState::Play: return time_until(EndTime, Text("EventMode_TimeEnd"));
    case EventModeState::End: return Text("EventMode_End");
    case EventModeState::None: break;
  }
  return "";
}

UserItemType EventModeGameInfo::TicketType() const {
  switch (EventMode_Type) {
    case EventModeType::DeathMatchMode: return UserItemType::DeathMatchModeTicket;
    case EventModeType::RandomDeckMode: return UserItemType::RandomDeckModeTicket;
    case EventModeType::MirrorMode: return UserItemType::MirrorModeTicket;
    default: return UserItemType::AIEventModeTicket;
  }
}

std::string EventModeGameInfo::GetEventModeTicketString() const {
  if (IsInfinityEnterEventMode()) return Text("EventMode_Unlimited");
  const UserItemType ticket = TicketType();
  return engine::Format(Text("PVE_TryCount", "도전횟수 {0}"),
      engine::Format("{0}/{1}", User().GetUserTicketItemCount(ticket), User().GetMaxUserTicketItemCount(ticket)));
}

bool EventModeGameInfo::CanBePlayed() const {
  return EventMode_State() == EventModeState::Play &&
         (IsInfinityEnterEventMode() || User().GetUserTicketItemCount(TicketType()) > 0);
}

// ---- AI events: the levels ----

void EventModeGameInfo::AddAIEventModeRewardInfo(const NetworkVeltrane::EventModeInfo& record) {
  const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(record.NID());
  if (EventMode_Type != EventModeType::AIEventMode || !level || level->EventData_ID != EventMode_ID) return;
  auto progress = GetAIEventModeRewardInfo(record.NID());
  if (!progress) progress = AIEventModeRewardInfos.emplace_back(std::make_shared<AIEventModeRewardInfo>());
  progress->SetData(record.NID(), record.NGetReward(), record.NGetClass(), record.NRewardID());
}

int EventModeGameInfo::GetCurrentAIEventModeLevelIndex() const {
  int index = 0;
  for (const auto& level : AIEventModeRewardInfos) {
    if (level->GetReward == AIEventModeRewardInfo::NotCleared) return index;
    ++index;
  }
  return std::max(index - 1, 0);
}

bool EventModeGameInfo::IsAllClearAIEventModeLevel() const {
  return !AIEventModeRewardInfos.empty() &&
         !First(AIEventModeRewardInfos, &AIEventModeRewardInfo::GetReward, AIEventModeRewardInfo::NotCleared);
}

int EventModeGameInfo::GetAIEventModeLevelID(int index) const {
  const bool exists = index >= 0 && index < std::ssize(AIEventModeLevelInfos);
  return exists ? AIEventModeLevelInfos[index] : -1;
}

Shared<AIEventModeRewardInfo> EventModeGameInfo::GetAIEventModeRewardInfo(int event_mode_level_id) const {
  return First(AIEventModeRewardInfos, &AIEventModeRewardInfo::AIEventModeLevelID, event_mode_level_id);
}

int EventModeGameInfo::GetLastAIEventModeLevelIndex() const {
  return std::max(static_cast<int>(AIEventModeLevelInfos.size()) - 1, 0);
}

// ---- random deck, mirror and death match events ----

void EventModeGameInfo::UpdateRandomDeckEventModeRewardID(int new_id) {
  if (EventMode_Type == EventModeType::RandomDeckMode || EventMode_Type == EventModeType::MirrorMode)
    RandomDeckEventModeRewardID = new_id;
}

void EventModeGameInfo::ClearDeathMatchRankingList() { DeathMatchRankingList.clear(); }

void EventModeGameInfo::AddDeathMatchRankingList(int rank, int shard_id, int uaid, int preferred_card_id,
    const std::string& nickname, int win_count, bool is_online) {
  if (EventMode_Type != EventModeType::DeathMatchMode) return;
  DeathMatchRankingList.push_back({.Rank = rank,
      .ShardID = shard_id,
      .UAID = uaid,
      .PreferCardID = preferred_card_id,
      .NickName = nickname,
      .WinCount = win_count,
      .IsOnline = is_online});
}

void EventModeGameInfo::SortDeathMatchRankingList() {
  std::ranges::stable_sort(DeathMatchRankingList, {}, &RankingUserInfo::Rank);
}

// ---- the list of events ----

void EventModeManager::AddEventModeInfo(const NetworkVeltrane::EventModePack& pack) {
  if (GetEventModeInfo(pack.NID())) return;
  const auto mode = std::make_shared<EventModeGameInfo>(pack.NID(), pack.TStart(), pack.TEnd(), pack.NOnOff() == 1);
  for (const NetworkVeltrane::EventModeInfo* record : pack.StEventModeInfoList()) mode->Update(*record);
  EventModeInfos.push_back(mode);
}

void EventModeManager::SortEventModeInfo() {
  std::ranges::stable_sort(EventModeInfos, {},
      [](const auto& mode) { return mode->EventModeDataTB ? mode->EventModeDataTB->ModeSlot : INT_MAX; });
}

void EventModeManager::UpdateEventModeInfo(int event_mode_id, const NetworkVeltrane::EventModeInfo& record) {
  if (const auto mode = GetEventModeInfo(event_mode_id)) mode->Update(record);
}

Shared<EventModeGameInfo> EventModeManager::GetEventModeInfo(int event_mode_id) const {
  return First(EventModeInfos, &EventModeGameInfo::EventMode_ID, event_mode_id);
}

Shared<EventModeGameInfo> EventModeManager::GetEventModeInfo(EventModeType type) const {
  return First(EventModeInfos, &EventModeGameInfo::EventMode_Type, type);
}
