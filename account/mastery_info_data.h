#pragma once
#include "engine/object.h"

struct MasteryInfoData {
  int Id = 0, level = 0;
  bool IsLevelUp = false;  // true from a level-up until the mastery's icon has shown an effect for it
};

// One of the player's presets: a level for each mastery, and the points that are not spent yet.
struct MasteryDeckInfoData {
  int DeckID = 0, MasteryPoint = 0;
  std::string MasteryDeckName = {};
  engine::List<engine::Shared<MasteryInfoData>> infoList = {};

  void AddUserMasteryInfo(int id, int level, bool is_level_up);  // sets the level; ignored if the id is unknown

  // The six presets of a new account, with level 0 for all masteries.
  static engine::List<engine::Shared<MasteryDeckInfoData>> NewPresets();
};
