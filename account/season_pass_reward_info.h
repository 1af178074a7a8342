#pragma once

// A tier of the season pass, and which of its two rewards the player has taken: the free reward, and the reward that
// only owners of the season pass get.
struct SeasonPassRewardInfo {
  int m_iTier = 0;
  bool m_bReceivedFreeReward = false, m_bReceivedChargeReward = false;

  int GetEnableReceiveRewardCount(bool IsSeasonPassTicketBuy) const {
    return !m_bReceivedFreeReward + (IsSeasonPassTicketBuy && !m_bReceivedChargeReward);
  }
  void ResetData() { *this = {}; }
};
