#pragma once
#include <cstdint>
#include <string>

struct EmoticonDataInfo {
  int EmoticonID = 0;
  std::string ImagePath = {};
  bool IsHaved = false;
  bool IsUsed = false;       // whether the player has chosen the emoticon for battles
  std::int64_t GetTime = 0;  // when the player got the emoticon; the client never reads this
  bool IsNew = false;        // the player has not looked at the emoticon yet
};
