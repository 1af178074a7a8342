#pragma once

namespace NetworkVeltrane {

struct C2S_User_DeathMatchRanking_Load;  // for screens, which check its gate

void SendLoadRanking();
void SendDeathMatchRankingLoad(bool IsEnter);

}  // namespace NetworkVeltrane
