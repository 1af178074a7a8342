#pragma once

namespace NetworkVeltrane {

// A request that must not be sent again before the server has answered it. So call Network().TryCloseGate with this
// type before sending it, and send it only if the result is true.
struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
