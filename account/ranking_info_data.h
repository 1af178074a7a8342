#pragma once
#include <string>

struct RankingInfoData {
  int Rank = 0, CharacterID = 0, UAID = 0, Trophy = 0;
  int ChangeRank = 0;  // places gained since the previous ranking
  std::string NickName = {};
  int shardID = 0;
};
