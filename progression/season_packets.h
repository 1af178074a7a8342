#pragma once

namespace NetworkVeltrane {

struct C2S_User_SeasonPass_Unlock;  // for Network().CanBeginRequest<Type>()

void SendCollrectRewardGet(int id);  // asks for the reward in the row `id` of TROPHYCOLLECTREWARD
void SendSeasonPassUnlock();
// Asks for one of the tier's two rewards: the free one, or the one for owners of the pass. Exactly one flag is true.
void SendSeasonPassGet(int tier, bool free, bool paid);
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
