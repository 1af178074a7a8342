#pragma once

namespace NetworkVeltrane {

// Types of requests that the functions below send. Before sending one, call Network().TryBeginRequest with its type. If
// the result is false, the previous request of this type is still unanswered, and the new one must not be sent.
struct C2S_User_AIEventMode_GetReward;
struct C2S_User_Coop_Reward_Update;
struct C2S_User_MazeTheme_Change;
struct C2S_User_MazeTheme_CountCharge;

void SendAIEventModeGetReward(int level_id);  // `level_id` is an id from the table EVENTMODEAIDATA
void SendMazeThemeChange();
// After the player has watched an advert, this asks the server for one more change of the maze's theme.
void SendMazeThemeChangeCountCharge();
void SendMazeMonsterKill();  // tells the server that a monster has died
void SendRequestCoopReward();

}  // namespace NetworkVeltrane
