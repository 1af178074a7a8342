#pragma once

namespace NetworkVeltrane {

struct C2S_User_CollectReward_Get;  // callers pass these types to Network().PassGate or IsGateOpen
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

void SendCollrectRewardGet(int ID);  // a TROPHYCOLLECTREWARD id
void SendSeasonPassUnlock();
void SendSeasonPassGet(int tier, bool free, bool paid);  // takes the free reward or that of the paid pass, not both
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
