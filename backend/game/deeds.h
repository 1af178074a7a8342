#pragma once
#include <set>

#include "backend/game/records.h"

namespace backend {

struct Session;

// The actions that quests and guide missions count, with the numbers of the data tables.
enum class Deed {
  Fight = 1,
  Win = 2,
  WinPerfectly = 3,
  FellMonster = 4,
  OpenPack = 5,
  LevelCard = 6,
  ChargeSoul = 8,
  CombineCards = 9,
  ClearMaze = 10,
  ClearCoopRound = 11,
  UseEmoticon = 12,
  FightWithClass = 13,
  LevelMastery = 14,
  ChangeDeck = 15,
  TakeClassReward = 16,
  TakeQuestReward = 17,
  ReachClass = 18,
  BuyBonus = 19
};

// The kind of battle in which a deed was done, with the numbers of the data tables.
enum class DeedMode { Anywhere, Duel, Maze, Coop, Event };

struct Done {
  Deed deed{};
  int count = 1;
  DeedMode mode{};
  int target = 0;  // depends on the deed: the class of a card, a maze stage, the player's class, or 0
};

// Counts deeds for an account's quests and guide missions, and tells which have progressed.
class Deeds {
 public:
  explicit Deeds(Account& account) : account_(account) {}

  void Count(const Done& done);
  std::vector<NetworkVeltrane::Record<NetworkVeltrane::QuestInfo>> Quests() const;  // those that have progressed
  List<NetworkVeltrane::Packet> News() const;                                       // messages that tell the player

 private:
  Account& account_;
  std::set<size_t> quests_;
  bool step_moved_ = false, step_began_ = false;  // of the guide mission; when a step has begun, all are sent
};

// Counts a single deed and tells the player.
void Count(Session& session, Account& account, Deed deed);

}  // namespace backend
