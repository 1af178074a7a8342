#pragma once

namespace NetworkVeltrane {

struct C2S_User_DeathMatchRanking_Load;

void SendLoadRanking();
// `IsEnter` is true when the page of the death match opens, and false when it closes. When the page opens, first call
// Network().TryBeginRequest<C2S_User_DeathMatchRanking_Load>(). If it returns false, don't send the request, because
// the server has not answered the previous one yet.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
