#pragma once

namespace NetworkVeltrane {

struct C2S_User_AIEventMode_GetReward;  // callers pass these types to Network().PassGate
struct C2S_User_Coop_Reward_Update;
struct C2S_User_MazeTheme_Change;
struct C2S_User_MazeTheme_CountCharge;

void SendAIEventModeGetReward(int level_id);  // an EVENTMODEAIDATA id
void SendMazeThemeChange();
void SendMazeThemeChangeCountCharge();
void SendMazeMonsterKill();
void SendRequestCoopReward();

}  // namespace NetworkVeltrane
