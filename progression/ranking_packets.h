#pragma once

namespace NetworkVeltrane {

// The type of a request. Screens need it for PassGate, so that players can't send the request again before the answer.
struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
