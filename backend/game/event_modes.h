#pragma once
// The times of events, and the progress of players in them. There are four types of events:
//   AIEventMode     a trial: duels against computer opponents, one after the other, who are the levels of the trial
//   DeathMatchMode  duels in which the reward grows with the number of wins in a row
//   RandomDeckMode  duels in which both players get random decks
//   MirrorMode      duels in which both players get the same random deck
// In addition, a bonus event can give items for duels that belong to no event.
#include <map>

#include "backend/game/records.h"
#include "protocol/event_mode_generated.h"
#include "tables/mode_tables.h"

namespace backend {

// A period in which each duel with a matched opponent gives an additional item.
struct BonusEvent {
  int item = 0;
  int max_per_player = 0;
  std::int64_t from = 0, to = 0;  // Unix seconds

  bool IsRunning(std::int64_t now) const { return from <= now && now <= to && item != 0; }
};
int ReceivedBonusItems(const Account& account, const BonusEvent& bonus);
std::vector<Record<NetworkVeltrane::GMEventInfo>> ToRecords(const Account& account, const BonusEvent& bonus);

// When events run. Orders to the server can start a bonus event, and change the times of the other events.
struct Events {
  struct Times {
    std::int64_t from, to;
  };
  BonusEvent bonus;
  std::map<int, Times> scheduled;  // by row of EVENTMODEDATA; replaces the days in that row

  // An event that is not in `scheduled` ends with the season at the latest, since a new season resets the players'
  // progress in events.
  Times TimesOf(const TBL::EVENTMODEDATA& event, std::int64_t now) const;
  // The event of that type that runs now; null when there is none.
  Shared<const TBL::EVENTMODEDATA> FindRunning(EventModeType type, std::int64_t now) const;
};

// The player's progress in an event, for messages to the client: an entry for each level of a trial, or a single entry
// for other events.
List<Record<NetworkVeltrane::EventModeInfo>> EventInfos(const Account& account, const TBL::EVENTMODEDATA& event);

constexpr int RewardWaits = 1, RewardTaken = 2;  // states of a won level of a trial, in Feats::trials

// The first level of the trial that the player has not won yet; null if all are won.
Shared<const TBL::EVENTMODEAIDATA> NextTrialLevel(const Account& account, int event);
// The reward for the player's next win in an event of RandomDeckMode or MirrorMode.
Shared<const TBL::RANDOMDECKREWARDDATA> NextDeckReward(const Account& account, int event);

// The count of the entry with that id.
int& FindOrAddCount(List<Item>& counts, int id);
int FindCount(const List<Item>& counts, int id);  // 0 if there is no such entry

}  // namespace backend
