#pragma once

namespace NetworkVeltrane {

void SendLoadRanking();
// Tells the server that the page of the death match has opened (`IsEnter` is true) or closed. The server answers the
// opening with the ranking.
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
