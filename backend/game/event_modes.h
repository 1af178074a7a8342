#pragma once
// How far players are in the event modes.
#include <map>

#include "backend/game/records.h"
#include "protocol/event_mode_generated.h"
#include "tables/mode_tables.h"

namespace backend {

// A time in which duels give something more.
struct BonusEvent {
  int item = 0, most = 0;  // that a player gets in all
  std::int64_t from = 0, to = 0;

  bool Runs(std::int64_t now) const { return from <= now && now <= to && item != 0; }
};
int BonusGot(const Account& account, const BonusEvent& bonus);
std::vector<Record<NetworkVeltrane::GMEventInfo>> ToRecords(const Account& account, const BonusEvent& bonus);

// What the operators run for a while.
struct Events {
  struct Times {
    std::int64_t from, to;
  };
  BonusEvent bonus;
  std::map<int, Times> ordered;  // of event modes, in place of the days in their rows

  // It ends with the season at the latest, as players begin it anew with each.
  Times TimesOf(const TBL::EVENTMODEDATA& event, std::int64_t now) const;
  // The event of that type that runs now; null when there is none.
  Shared<const TBL::EVENTMODEDATA> Running(EventModeType type, std::int64_t now) const;
};

// What clients know of an event: each level of a trial, or one entry for the others.
List<Record<NetworkVeltrane::EventModeInfo>> EventInfos(const Account& account, const TBL::EVENTMODEDATA& event);

constexpr int RewardWaits = 1, RewardTaken = 2;  // of a level that was won

// The first level of the trial that isn't won; null behind the last.
Shared<const TBL::EVENTMODEAIDATA> NextTrial(const Account& account, int event);
// The row of RANDOMDECKREWARDDATA that the next win pays.
Shared<const TBL::RANDOMDECKREWARDDATA> NextDeckReward(const Account& account, int event);

int& ValueOf(List<Item>& counts, int id);  // 0 until it has been set
int ValueOf(const List<Item>& counts, int id);

}  // namespace backend
