#pragma once

namespace NetworkVeltrane {

// Screens need this type for Network().PassGate, which keeps them from sending the request again before the answer.
struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
