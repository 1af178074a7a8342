#pragma once
#include "engine/object.h"

struct MasteryInfoData {
  int Id = 0, level = 0;
  bool IsLevelUp = false;  // its icon has yet to show it
};

// A preset: the levels of all masteries, and the points left.
struct MasteryDeckInfoData {
  int DeckID = 0, MasteryPoint = 0;
  std::string MasteryDeckName = {};
  engine::List<engine::Shared<MasteryInfoData>> infoList = {};

  void AddUserMasteryInfo(int id, int level, bool level_up);  // an unknown one is ignored

  // The six presets of an account that has learned nothing.
  static engine::List<engine::Shared<MasteryDeckInfoData>> NewPresets();
};
