#pragma once

struct CooperationRoundRewardInfo {
  int RewardRound = 0, RewardID = 0;
};
