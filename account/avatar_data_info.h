#pragma once

struct AvatarDataInfo {
  int AvatarID = 0, RatingID = 0;
  bool IsHaved = false, IsUsed = false;
  bool IsNew = false;  // the player has not looked at the avatar yet
};
