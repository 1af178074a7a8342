#pragma once

namespace NetworkVeltrane {

// Screens need these types for PassGate and IsGateOpen, which keep them from sending a request again before the answer.
struct C2S_User_CollectReward_Get;
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

void SendCollrectRewardGet(int ID);  // `ID`: a TROPHYCOLLECTREWARD id
void SendSeasonPassUnlock();
// Asks for one of the tier's two rewards: the free one, or the one for owners of the pass. Exactly one flag is true.
void SendSeasonPassGet(int tier, bool free, bool paid);
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
