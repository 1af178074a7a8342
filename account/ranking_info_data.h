#pragma once
#include <string>

struct RankingInfoData {
  int Rank = 0;
  int CharacterID = 0;  // the card whose picture represents the player
  int UAID = 0, Trophy = 0;
  int ChangeRank = 0;  // places gained since midnight; below 0 for lost places
  std::string NickName = {};
  int shardID = 0;
};
