#pragma once
#include "engine/object.h"

struct MasteryInfoData {
  int Id = 0, level = 0;
  bool IsLevelUp = false;  // the mastery's icon still has to play the level-up animation
};

// A preset, which stores a level for each mastery. Masteries strengthen the player in battles.
struct MasteryDeckInfoData {
  int DeckID = 0, MasteryPoint = 0;  // MasteryPoint: points that the player can still spend on levels
  std::string MasteryDeckName = {};
  engine::List<engine::Shared<MasteryInfoData>> infoList = {};

  void AddUserMasteryInfo(int id, int level, bool is_level_up);  // does nothing if infoList lacks the id

  // The six presets of a new account, with level 0 for all masteries.
  static engine::List<engine::Shared<MasteryDeckInfoData>> NewPresets();
};
