#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

struct C2S_Battle_Zone_Create;  // screens ask for the gates of these
struct C2S_Battle_Zone_Exit;
struct C2S_Matching_Enter;
struct C2S_Matching_Exit;

// ---- into a battle ----
void SendBattleMatchingEnter(BattleZoneType eMatchingType, int iID);  // 0, or the number of a friendly room
void SendBattleMatchingExit();
void LeaveMatching();  // the server no longer looks for others
void CreateBattleZone(BattleZoneType eCreateBattleZoneType, int iMazeID);
void SendBattleZoneEnter(int uniqueMapID, int iKeyNumber);
void SendBattleZoneReEnter(int uniqueMapID);
void SendRequestFriendlyBattleZoneInfo(int iKeyNumber);
void SendBattleZoneLoadComplete();
void SendBattleZoneCharacterLoadComplete();

// ---- and out of it ----
void SendBattleZoneGiveup();
void ExitBattleZone();

}  // namespace NetworkVeltrane
