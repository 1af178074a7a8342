#pragma once
// The events that run, and how far players are in them.
#include <map>

#include "backend/game/records.h"
#include "protocol/event_mode_generated.h"
#include "tables/mode_tables.h"

namespace backend {

// A period in which each duel gives an additional item.
struct BonusEvent {
  int item = 0, most = 0;  // most: how many a player can get in all
  std::int64_t from = 0, to = 0;

  bool Runs(std::int64_t now) const { return from <= now && now <= to && item != 0; }
};
int BonusGot(const Account& account, const BonusEvent& bonus);
std::vector<Record<NetworkVeltrane::GMEventInfo>> ToRecords(const Account& account, const BonusEvent& bonus);

// The events that the operators have scheduled.
struct Events {
  struct Times {
    std::int64_t from, to;
  };
  BonusEvent bonus;
  std::map<int, Times> ordered;  // by event mode; replace the days in its table row

  // Unless it is in `ordered`, an event ends with the season at the latest, since a new season resets the players'
  // progress in it.
  Times TimesOf(const TBL::EVENTMODEDATA& event, std::int64_t now) const;
  // The event of that type that runs now; null when there is none.
  Shared<const TBL::EVENTMODEDATA> Running(EventModeType type, std::int64_t now) const;
};

// An event as clients know it: an entry for each level of a trial, or a single one for other events.
List<Record<NetworkVeltrane::EventModeInfo>> EventInfos(const Account& account, const TBL::EVENTMODEDATA& event);

constexpr int RewardWaits = 1, RewardTaken = 2;  // states of a level that was won

// The first level of the trial that isn't won yet; null if all are.
Shared<const TBL::EVENTMODEAIDATA> NextTrial(const Account& account, int event);
// The reward for the next win.
Shared<const TBL::RANDOMDECKREWARDDATA> NextDeckReward(const Account& account, int event);

int& ValueOf(List<Item>& counts, int id);  // adds an entry with 0 if there is none
int ValueOf(const List<Item>& counts, int id);

}  // namespace backend
