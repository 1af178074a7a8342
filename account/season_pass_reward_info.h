#pragma once

// Which rewards of a season pass tier the player has taken. Each tier has a free reward, and a "charge" reward for
// players who have bought the pass.
struct SeasonPassRewardInfo {
  int m_iTier = 0;
  bool m_bReceivedFreeReward = false, m_bReceivedChargeReward = false;

  int GetEnableReceiveRewardCount(bool has_season_pass_ticket) const {
    return !m_bReceivedFreeReward + (has_season_pass_ticket && !m_bReceivedChargeReward);
  }
  void ResetData() { *this = {}; }
};
