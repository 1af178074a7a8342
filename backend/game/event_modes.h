#pragma once
// The times of events, and the progress of players in them.
#include <map>

#include "backend/game/records.h"
#include "protocol/event_mode_generated.h"
#include "tables/mode_tables.h"

namespace backend {

// A period in which each duel gives an additional item.
struct BonusEvent {
  int item = 0;
  int max_per_player = 0;
  std::int64_t from = 0, to = 0;

  bool IsRunning(std::int64_t now) const { return from <= now && now <= to && item != 0; }
};
int ReceivedBonusItems(const Account& account, const BonusEvent& bonus);
std::vector<Record<NetworkVeltrane::GMEventInfo>> ToRecords(const Account& account, const BonusEvent& bonus);

// When events run. Orders can add bonus events, and change the times of event modes.
struct Events {
  struct Times {
    std::int64_t from, to;
  };
  BonusEvent bonus;
  std::map<int, Times> scheduled;  // by event mode, in place of the days in its table row

  // Unless it is in `scheduled`, an event ends with the season at the latest, since a new season resets the players'
  // progress in it.
  Times TimesOf(const TBL::EVENTMODEDATA& event, std::int64_t now) const;
  // The event of that type that runs now; null when there is none.
  Shared<const TBL::EVENTMODEDATA> FindRunning(EventModeType type, std::int64_t now) const;
};

// The player's progress in an event, as clients get it: an entry for each level of a trial, or one for other events.
List<Record<NetworkVeltrane::EventModeInfo>> EventInfos(const Account& account, const TBL::EVENTMODEDATA& event);

constexpr int RewardWaits = 1, RewardTaken = 2;  // states of a trial's level that was won, in Feats::trials

// The first level of the trial that isn't won yet; null if all are.
Shared<const TBL::EVENTMODEAIDATA> NextTrial(const Account& account, int event);
// The reward for the next win with a random deck, or with the opponent's deck.
Shared<const TBL::RANDOMDECKREWARDDATA> NextDeckReward(const Account& account, int event);

// The count of the entry with that id. If there is none, the first function adds one, and the second returns 0.
int& ValueOf(List<Item>& counts, int id);
int ValueOf(const List<Item>& counts, int id);

}  // namespace backend
