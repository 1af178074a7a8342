#pragma once

// Which rewards of a tier of the season pass were taken.
struct SeasonPassRewardInfo {
  int m_iTier = 0;
  bool m_bReceivedFreeReward = false, m_bReceivedChargeReward = false;

  int GetEnableReceiveRewardCount(bool IsSeasonPassTicketBuy) const {
    return !m_bReceivedFreeReward + (IsSeasonPassTicketBuy && !m_bReceivedChargeReward);
  }
  void ResetData() { *this = {}; }
};
