#pragma once

namespace NetworkVeltrane {

// The request that SendDeathMatchRankingLoad sends. It must not be sent again before the server has answered it. So
// callers must first call Network().TryCloseGate with this type, and go on only if the result is true.
struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
