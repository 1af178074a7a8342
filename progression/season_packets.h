#pragma once

namespace NetworkVeltrane {

struct C2S_User_CollectReward_Get;  // for screens, which check these gates
struct C2S_User_SeasonPass_GetGold;
struct C2S_User_SeasonPass_Unlock;

// Class rewards and the season pass.
void SendCollrectRewardGet(int ID);
void SendSeasonPassUnlock();
void SendSeasonPassGet(int tier, bool free, bool paid);  // either the free reward or that of the paid pass
void SendSeasonPassGetGold();

}  // namespace NetworkVeltrane
