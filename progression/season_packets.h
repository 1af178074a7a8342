#pragma once

namespace NetworkVeltrane {

// Template arguments for Network().TryBeginRequest<T>(), which returns false while the previous request of type T is
// unanswered. In this case, no new request of this type may be sent.
struct C2S_User_CollectReward_Get;
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

void SendCollrectRewardGet(int ID);  // asks for the reward in the row `ID` of TROPHYCOLLECTREWARD
void SendSeasonPassUnlock();
// Asks for one of the tier's two rewards: the free one, or the one for owners of the pass. Exactly one flag is true.
void SendSeasonPassGet(int tier, bool free, bool paid);
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
