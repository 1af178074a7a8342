#pragma once

namespace NetworkVeltrane {

// Types for calls such as Network().TryBeginRequest<C2S_User_SeasonPass_Unlock>(), which returns false while the
// previous request of this type is unanswered. In this case, the request must not be sent again.
struct C2S_User_CollectReward_Get;
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

void SendCollrectRewardGet(int ID);  // asks for the reward in the row `ID` of TROPHYCOLLECTREWARD
void SendSeasonPassUnlock();
// Asks for one of the tier's two rewards: the free one, or the one for owners of the pass. Exactly one flag is true.
void SendSeasonPassGet(int tier, bool free, bool paid);
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
