#pragma once
#include <set>

#include "backend/game/records.h"

namespace backend {

struct Session;

// The actions that quests and guide missions count. The values are the same as in the columns QuestType of QUESTDATA
// and MissionType of SUBMISSIONDATA.
enum class Deed {
  Fight = 1,
  Win = 2,
  WinPerfectly = 3,
  KillMonster = 4,
  OpenPack = 5,
  LevelCard = 6,
  ChargeSoul = 8,
  CombineCards = 9,
  ClearMaze = 10,
  ClearCoopRound = 11,
  UseEmoticon = 12,
  FightWithCardClass = 13,
  LevelMastery = 14,
  ChangeDeck = 15,
  TakeClassReward = 16,
  TakeQuestReward = 17,
  ReachClass = 18,
  BuyBonus = 19
};

// The kind of battle in which a deed was done. The values are the same as in the columns QuestMode of QUESTDATA
// and MissionMode of SUBMISSIONDATA.
enum class DeedMode { Anywhere, Duel, Maze, Coop, Event };

// What a player has done, and how often.
struct DoneDeed {
  Deed deed{};
  int count = 1;
  DeedMode mode{};
  // FightWithCardClass: the class of the player's units. ClearMaze: the maze stage. ReachClass: the player's class. All
  // other deeds: 0.
  int target = 0;
};

// Counts a player's deeds for the quests and the guide mission, and builds the messages that report the progress to the
// client.
class DeedCounter {
 public:
  explicit DeedCounter(Account& account) : account_(account) {}

  void Count(const DoneDeed& done);
  void CountForMission(const DoneDeed& done);  // counts only for the guide mission, not for quests
  std::vector<NetworkVeltrane::Record<NetworkVeltrane::QuestInfo>> ProgressedQuests() const;
  List<NetworkVeltrane::Packet> Messages() const;

 private:
  Account& account_;
  std::set<size_t> progressed_quests_;  // indices in Quests::slots
  bool has_step_progressed_ = false;    // whether the guide mission's current step has progressed
  bool has_step_started_ = false;       // whether the guide mission's next step has started
};

// Counts a single deed, and sends the progress to the player.
void CountDeed(Session& session, Account& account, Deed deed);

}  // namespace backend
