#pragma once
#include "engine/object.h"

struct MasteryInfoData {
  int Id = 0, level = 0;
  bool IsLevelUp = false;  // the icon has not shown the new level yet
};

// A preset: the levels of all masteries, and the points left.
struct MasteryDeckInfoData {
  int DeckID = 0, MasteryPoint = 0;
  std::string MasteryDeckName = {};
  engine::List<engine::Shared<MasteryInfoData>> infoList = {};

  void AddUserMasteryInfo(int id, int level, bool level_up);  // ignored if the id is unknown

  // The six presets of a new account, without any levels.
  static engine::List<engine::Shared<MasteryDeckInfoData>> NewPresets();
};
