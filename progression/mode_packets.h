#pragma once

namespace NetworkVeltrane {

// Request types for Network().TryCloseGate<Request>(), which returns false while the same request is unanswered.
struct C2S_User_AIEventMode_GetReward;
struct C2S_User_Coop_Reward_Update;
struct C2S_User_MazeTheme_Change;
struct C2S_User_MazeTheme_CountCharge;

void SendAIEventModeGetReward(int level_id);  // `level_id`: an EVENTMODEAIDATA id
void SendMazeThemeChange();
void SendMazeThemeChangeCountCharge();  // asks for one more change of the theme, as the reward for an advert
void SendMazeMonsterKill();             // tells the server that a monster has died
void SendRequestCoopReward();

}  // namespace NetworkVeltrane
