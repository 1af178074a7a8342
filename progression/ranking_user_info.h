#pragma once
#include <string>

// A line of the death match's ranking.
struct RankingUserInfo {
  int Rank = 0, ShardID = 0, UAID = 0, PreferCardID = 0;
  std::string NickName = {};
  int WinCount = 0;  // in a row
  bool IsOnline = false;

  void ResetData() { *this = {}; }
};
