#pragma once
#include <cstdint>
#include <string>

struct EmoticonDataInfo {
  int EmoticonID = 0;
  std::string ImagePath = {};
  bool IsHaved = false;
  bool IsUsed = false;  // one of those that the player can use in battles
  std::int64_t GetTime = 0;
  bool IsNew = false;  // the player has not looked at it yet
};
