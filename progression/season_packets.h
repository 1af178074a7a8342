#pragma once

namespace NetworkVeltrane {

// Types of requests. Screens need them for PassGate and IsGateOpen, so that players can't send the same request again
// before the answer.
struct C2S_User_CollectReward_Get;
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

void SendCollrectRewardGet(int ID);  // `ID`: a TROPHYCOLLECTREWARD id
void SendSeasonPassUnlock();
// Asks for one of the tier's two rewards: the free one, or the one for owners of the pass. Exactly one flag is true.
void SendSeasonPassGet(int tier, bool free, bool paid);
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
