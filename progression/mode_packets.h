#pragma once

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<Type>().
struct C2S_User_MazeTheme_Change;
struct C2S_User_MazeTheme_CountCharge;

void SendAIEventModeGetReward(int level_id);  // `level_id` is an id from the table EVENTMODEAIDATA
void SendMazeThemeChange();
// Call this when the player has watched an advert. The player can then change the maze's theme once more.
void SendMazeThemeChangeCountCharge();
void SendMazeMonsterKill();  // tells the server that a monster has died
void SendRequestCoopReward();

}  // namespace NetworkVeltrane
