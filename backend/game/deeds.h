#pragma once
#include <set>

#include "backend/game/records.h"

namespace backend {

struct Session;

// What quests and guide missions count, numbered as in their tables.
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

// Where it was done, as the tables number it.
enum class DeedMode { Anywhere, Duel, Maze, Coop, Event };

struct Done {
  Deed deed{};
  int count = 1;
  DeedMode mode{};
  int target = 0;  // the class of a card, a stage of the maze or a class of the player, where it has one
};

// How far deeds bring an account.
class Deeds {
 public:
  explicit Deeds(Account& account) : account_(account) {}

  void Count(const Done& done);
  std::vector<NetworkVeltrane::Record<NetworkVeltrane::QuestInfo>> Quests() const;  // those that moved
  List<NetworkVeltrane::Packet> News() const;                                       // as the player hears of it

 private:
  Account& account_;
  std::set<size_t> quests_;
  bool step_moved_ = false, step_began_ = false;  // of the guide's mission: then all steps are told
};

// Counts it and tells the player.
void Count(Session& session, Account& account, Deed deed);

}  // namespace backend
