#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

struct C2S_Battle_Zone_Create;  // declared here for callers of PassGate and IsGateOpen
struct C2S_Battle_Zone_Exit;
struct C2S_Matching_Enter;
struct C2S_Matching_Exit;

// ---- into a battle ----
void SendBattleMatchingEnter(BattleZoneType eMatchingType, int iID);  // `iID` is the number of a friendly room, or 0
void SendBattleMatchingExit();
void ResetMatching();  // resets the client after the matchmaking has ended
void CreateBattleZone(BattleZoneType eCreateBattleZoneType, int iMazeID);
void SendBattleZoneEnter(int uniqueMapID, int iKeyNumber);
void SendBattleZoneReEnter(int uniqueMapID);
void SendRequestFriendlyBattleZoneInfo(int iKeyNumber);
void SendBattleZoneLoadComplete();
void SendBattleZoneCharacterLoadComplete();

// ---- out of a battle ----
void SendBattleZoneGiveup();
void ExitBattleZone();

}  // namespace NetworkVeltrane
