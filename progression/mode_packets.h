#pragma once

namespace NetworkVeltrane {

// Types for calls such as Network().TryBeginRequest<C2S_User_MazeTheme_Change>(), which returns false while the
// previous request of this type is unanswered. In this case, the request must not be sent again.
struct C2S_User_AIEventMode_GetReward;
struct C2S_User_Coop_Reward_Update;
struct C2S_User_MazeTheme_Change;
struct C2S_User_MazeTheme_CountCharge;

void SendAIEventModeGetReward(int level_id);  // `level_id` is an id from the table EVENTMODEAIDATA
void SendMazeThemeChange();
// Call this when the player has watched an advert. The player can then change the maze's theme once more.
void SendMazeThemeChangeCountCharge();
void SendMazeMonsterKill();  // tells the server that a monster has died
void SendRequestCoopReward();

}  // namespace NetworkVeltrane
