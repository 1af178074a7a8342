#pragma once

namespace NetworkVeltrane {

struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// Tells the server that the page of the death match has opened (`IsEnter` is true) or closed. The server answers the
// opening with the ranking. Before reporting an opening, call
// Network().TryBeginRequest<C2S_User_DeathMatchRanking_Load>(). If it returns false, the previous ranking has not
// arrived yet, and this function must not be called.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
