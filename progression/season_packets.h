#pragma once

namespace NetworkVeltrane {

// Request types for Network().TryBeginRequest<Request>() and CanBeginRequest<Request>(). Both return false while the
// server has not answered the previous request of this type. In this case, the request must not be sent again.
struct C2S_User_CollectReward_Get;
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

void SendCollrectRewardGet(int ID);  // `ID`: id of a row in the table TROPHYCOLLECTREWARD
void SendSeasonPassUnlock();
// Asks for one of the tier's two rewards: the free one, or the one for owners of the pass. Exactly one flag is true.
void SendSeasonPassGet(int tier, bool free, bool paid);
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
