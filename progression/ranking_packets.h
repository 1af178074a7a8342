#pragma once

namespace NetworkVeltrane {

// Callers pass this request to NetworkManager::PassGate, which returns false while an earlier one is unanswered.
struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
