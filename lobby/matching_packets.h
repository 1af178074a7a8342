#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

// Callers need these types for NetworkManager::PassGate and IsGateOpen.
struct C2S_Battle_Zone_Create;
struct C2S_Battle_Zone_Exit;
struct C2S_Matching_Enter;
struct C2S_Matching_Exit;

// ---- entering a battle ----
// `room_number` is the number of the friend's room that the player joins. It is 0 if the player opens a room, and for
// all battles that are not friendly.
void SendBattleMatchingEnter(BattleZoneType type, int room_number);
void SendBattleMatchingExit();
void ResetMatching();  // makes the lobby usable again when the matchmaking has ended without a battle
void CreateBattleZone(BattleZoneType type, int stage_id);  // a stage of the maze, or a level of the AI event
// `key_number` is the number that the server has sent together with the id of the battle.
void SendBattleZoneEnter(int battle_id, int key_number);
void SendBattleZoneReEnter(int battle_id);
void SendRequestFriendlyBattleZoneInfo(int key_number);
void SendBattleZoneLoadComplete();
void SendBattleZoneCharacterLoadComplete();

// ---- leaving a battle ----
void SendBattleZoneGiveup();
void ExitBattleZone();

}  // namespace NetworkVeltrane
