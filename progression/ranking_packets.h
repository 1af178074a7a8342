#pragma once

namespace NetworkVeltrane {

struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// Tells the server that the page of the death match has opened (`IsEnter` is true) or closed. When the page opens, call
// this only if Network().TryBeginRequest<C2S_User_DeathMatchRanking_Load>() returns true. If it returns false, the
// previous request is still unanswered.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
