#pragma once

namespace NetworkVeltrane {

struct C2S_User_AIEventMode_GetReward;  // for screens, which check these gates
struct C2S_User_Coop_Reward_Update;
struct C2S_User_MazeTheme_Change;
struct C2S_User_MazeTheme_CountCharge;

// Event modes, maze and co-op.
void SendAIEventModeGetReward(int AIEventModeID);
void SendMazeThemeChange();
void SendMazeThemeChangeCountCharge();
void SendMazeMonsterKill();
void SendRequestCoopReward();

}  // namespace NetworkVeltrane
