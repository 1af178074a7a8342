#include "backend/game/event_modes.h"

#include <algorithm>

#include "backend/game/game_data.h"

using namespace NetworkVeltrane;

namespace backend {

int CountReceivedBonusItems(const Account& account, const BonusEvent& bonus) {
  // `bonus_item_count` belongs to the event that began at `bonus_event_start`. If that was an earlier event, the player
  // has received no items from `bonus` yet.
  const bool is_same_event = account.feats.bonus_event_start == bonus.from;
  return is_same_event ? account.feats.bonus_item_count : 0;
}
std::vector<Record<GMEventInfo>> ToRecords(const Account& account, const BonusEvent& bonus) {
  if (!bonus.item) return {};
  return {Record<GMEventInfo>({.EType = GMEventType::PVP_BonusItem,
      .TStart = bonus.from,
      .TEnd = bonus.to,
      .NItemID = bonus.item,
      .NItemGetMax = bonus.max_per_player,
      .NItemGetCount = CountReceivedBonusItems(account, bonus)})};
}

Events::Times Events::TimesOf(const TBL::EVENTMODEDATA& event, std::int64_t now) const {
  if (const auto times = times_set_by_testers.find(event.EventModeID); times != times_set_by_testers.end())
    return times->second;
  const auto season = CurrentSeason(now);
  const std::int64_t end = EndOfDay(event.EndDay);
  return {StartOfDay(event.StartDay), season ? std::min(end, EndOfDay(season->EndDay)) : end};
}

Shared<const TBL::EVENTMODEDATA> Events::FindRunning(EventModeType type, std::int64_t now) const {
  for (const auto& event : TBL::EVENTMODEDATA_TABLE::RowsRef()) {
    const auto [from, to] = TimesOf(*event, now);
    if (event->ModeType == type && event->ModeOnOff && from <= now && now < to) return event;
  }
  return nullptr;
}

Shared<const TBL::EVENTMODEAIDATA> NextTrialLevel(const Account& account, int event) {
  for (const auto& level : TBL::LevelsOfEvent(event))
    if (!FindNumber(account.feats.trials, level->EventAI_ID)) return level;
  return nullptr;
}

Shared<const TBL::RANDOMDECKREWARDDATA> RewardForNextWin(const Account& account, int event) {
  // The id is 0 before the first win, and again after the last reward. In both cases, the first reward is next.
  const int next_reward_id = FindNumber(account.feats.event_progress, event);
  Shared<const TBL::RANDOMDECKREWARDDATA> first;
  for (const auto& row : TBL::RANDOMDECKREWARDDATA_TABLE::RowsRef()) {
    if (row->EventData_ID != event) continue;
    if (row->RandomRewardID == next_reward_id) return row;
    if (!first) first = row;
  }
  return first;
}

List<Record<EventModeInfo>> EventInfos(const Account& account, const TBL::EVENTMODEDATA& event) {
  List<Record<EventModeInfo>> infos;
  const auto add = [&](int id, int state, int reward) { infos.emplace_back(id, state, account.player_class, reward); };
  switch (event.ModeType) {
    case EventModeType::AIEventMode:
      for (const auto& level : TBL::LevelsOfEvent(event.EventModeID))
        add(level->EventAI_ID, FindNumber(account.feats.trials, level->EventAI_ID), level->EventAI_RewardID);
      break;
    // For a death match, the message's field for the reward contains the number of wins in a row.
    case EventModeType::DeathMatchMode: add(0, 0, FindNumber(account.feats.event_progress, event.EventModeID)); break;
    default:
      if (const auto reward = RewardForNextWin(account, event.EventModeID)) add(0, 0, reward->RandomRewardID);
  }
  return infos;
}

}  // namespace backend
