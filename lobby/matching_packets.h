#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

// Request types for Network().TryCloseGate<Request>(), which returns false while the same request is unanswered.
struct C2S_Battle_Zone_Exit;
struct C2S_Matching_Enter;
struct C2S_Matching_Exit;

// Whether the server has announced a battle, so that the player can't start another one.
bool IsAboutToEnterBattle();

// ---- entering a battle ----
// Does nothing if the last such request is unanswered, or if the player is about to enter a battle. `room_number` is
// the friend's room that the player joins. In all other cases, such as opening a room, it is 0.
void SendBattleMatchingEnter(BattleZoneType type, int room_number);
void SendBattleMatchingExit();
void ResetMatching();  // makes the lobby usable again when the matchmaking has ended without a battle
// Starts a battle without matchmaking. Does nothing if the last such request is unanswered, or if the player is about
// to enter a battle. `stage_id` is the stage of a maze, or the level of AIEventMode.
void CreateBattleZone(BattleZoneType type, int stage_id);
// `key_number` is the number that the server has sent together with the id of the battle.
void SendBattleZoneEnter(int battle_id, int key_number);
void SendBattleZoneReEnter(int battle_id);
void SendRequestFriendlyBattleZoneInfo(int key_number);  // finds the battle by its key number, and enters it
void SendBattleZoneLoadComplete();                       // tells the server that the client has loaded the battle
void SendBattleZoneCharacterLoadComplete();              // tells the server that the fight of this round can begin

// ---- leaving a battle ----
void SendBattleZoneGiveup();  // the player gives up, but still sees the result
void ExitBattleZone();        // returns to the lobby after the result

}  // namespace NetworkVeltrane
