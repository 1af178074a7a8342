#pragma once
// The times of events, and the progress of players in them. There are four types of events:
//   AIEventMode     a trial: a series of levels, each a duel against a different computer opponent
//   DeathMatchMode  duels in which the reward grows with the number of wins in a row
//   RandomDeckMode  duels in which both players get random decks
//   MirrorMode      duels in which both players get the same random deck
// Besides, there can be a bonus event, which rewards ordinary duels with an additional item.
#include <map>

#include "backend/game/records.h"
#include "protocol/event_mode_generated.h"
#include "tables/mode_tables.h"

namespace backend {

// While a bonus event runs, each ordinary duel (PVP_Matching) gives an additional item. Each player can get up to
// `max_per_player` of these items.
struct BonusEvent {
  int item = 0;  // id of the additional item; 0 if there is no bonus event
  int max_per_player = 0;
  std::int64_t from = 0, to = 0;  // Unix seconds

  bool IsRunning(std::int64_t now) const { return from <= now && now <= to && item != 0; }
};
// How many items the account got in this bonus event.
int CountReceivedBonusItems(const Account& account, const BonusEvent& bonus);
std::vector<Record<NetworkVeltrane::GMEventInfo>> ToRecords(const Account& account, const BonusEvent& bonus);

// The times at which events run. Testers can change them with the server's commands "bonus" and "event" (see main.cpp).
struct Events {
  struct Times {
    std::int64_t from, to;
  };
  BonusEvent bonus;
  // The times that testers have set with the command "event", by EventModeID. They replace the event's StartDay and
  // EndDay.
  std::map<int, Times> times_set_by_testers;

  // Returns when the event starts and ends. If its EndDay is after the end of the current season, the event ends with
  // the season, because a new season resets the players' progress in events.
  Times TimesOf(const TBL::EVENTMODEDATA& event, std::int64_t now) const;
  // The event of that type that runs now; null when there is none.
  Shared<const TBL::EVENTMODEDATA> FindRunning(EventModeType type, std::int64_t now) const;
};

// The player's progress in an event, for messages to the client: an entry for each level of a trial, or a single entry
// for other events.
List<Record<NetworkVeltrane::EventModeInfo>> EventInfos(const Account& account, const TBL::EVENTMODEDATA& event);

// Feats::trials has an entry for each trial level that the player has won. The entry's `count` is one of these values,
// and tells whether the player has taken the level's reward.
constexpr int RewardWaits = 1, RewardTaken = 2;

// The first level of the trial that the player has not won yet; null if all are won.
Shared<const TBL::EVENTMODEAIDATA> NextTrialLevel(const Account& account, int event);
// The reward for the player's next win in an event of RandomDeckMode or MirrorMode.
Shared<const TBL::RANDOMDECKREWARDDATA> RewardForNextWin(const Account& account, int event);

}  // namespace backend
