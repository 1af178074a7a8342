#pragma once

namespace NetworkVeltrane {

// A request type for Network().TryCloseGate<Request>(), which returns false while the same request is unanswered.
struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
