#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

struct C2S_Battle_Zone_Create;  // the requests that callers name in PassGate and IsGateOpen
struct C2S_Battle_Zone_Exit;
struct C2S_Matching_Enter;
struct C2S_Matching_Exit;

// ---- entering a battle ----
void SendBattleMatchingEnter(BattleZoneType eMatchingType, int iID);  // `iID` is the number of a friendly room, or 0
void SendBattleMatchingExit();
void ResetMatching();  // called when the matchmaking has ended without a battle; makes the lobby usable again
void CreateBattleZone(BattleZoneType eCreateBattleZoneType, int iMazeID);
void SendBattleZoneEnter(int uniqueMapID, int iKeyNumber);
void SendBattleZoneReEnter(int uniqueMapID);
void SendRequestFriendlyBattleZoneInfo(int iKeyNumber);
void SendBattleZoneLoadComplete();
void SendBattleZoneCharacterLoadComplete();

// ---- leaving a battle ----
void SendBattleZoneGiveup();
void ExitBattleZone();

}  // namespace NetworkVeltrane
