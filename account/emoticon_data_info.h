#pragma once
#include <cstdint>
#include <string>

struct EmoticonDataInfo {
  int EmoticonID = 0;
  std::string ImagePath = {};
  bool IsHaved = false;
  bool IsUsed = false;       // whether the player has chosen it for battles
  std::int64_t GetTime = 0;  // not read
  bool IsNew = false;        // the player has not looked at it yet
};
