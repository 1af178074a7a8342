#pragma once

namespace NetworkVeltrane {

struct C2S_User_DeathMatchRanking_Load;  // callers pass this type to Network().PassGate

void SendLoadRanking();
void SendDeathMatchRankingLoad(bool IsEnter);  // true when the page of the death match opens, false when it closes

}  // namespace NetworkVeltrane
