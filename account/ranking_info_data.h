#pragma once
#include <string>

struct RankingInfoData {
  int Rank = 0, CharacterID = 0, UAID = 0, Trophy = 0;
  int ChangeRank = 0;  // places risen since the ranking before
  std::string NickName = {};
  int shardID = 0;
};
