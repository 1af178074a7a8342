#pragma once
#include "backend/game/game_server.h"

namespace backend {

// What quests and guide missions count, numbered as in their tables.
enum class Deed {
  OpenPack = 5,
  LevelCard = 6,
  LevelMastery = 14,
  ChangeDeck = 15,
  TakeClassReward = 16,
  TakeQuestReward = 17,
  BuyBonus = 19
};

// Tells the player how far that brings them.
void Count(Session& session, Account& account, Deed deed);

}  // namespace backend
