#pragma once

namespace NetworkVeltrane {

// Template arguments for Network().TryBeginRequest<T>(), which returns false while the previous request of type T is
// unanswered. In this case, no new request of this type may be sent.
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
