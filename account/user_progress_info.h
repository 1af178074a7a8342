#pragma once
#include <cstdint>

// The player's tickets for one game mode.
struct UserTicketItemInfo {
  int TicketItemID = 0, TicketItemCount = 0, TicketItemMaxCount = 0;
  std::int64_t TicketItemResetTime = 0;  // time of the next refill in Unix seconds; 0 for none
};

struct UserMazeClearInfo {
  int MazeThemeID = 0, LastClearedMazeID = 0;

  void ResetData() { *this = {}; }
};
