#pragma once

namespace NetworkVeltrane {

void SendLoadRanking();
// Tells the server that the page of the death match has opened (`is_enter` is true) or closed. The server answers the
// opening with the ranking.
void SendDeathMatchRankingLoad(bool is_enter);

}  // namespace NetworkVeltrane
