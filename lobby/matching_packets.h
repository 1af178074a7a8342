#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

struct C2S_Matching_Enter;  // for Network().CanBeginRequest<Type>()

// Returns true from the moment when the server announces a battle until the player has left this battle. During this
// time, the player can't start another battle.
bool HasBattle();

// ---- entering a battle ----
// Starts the matchmaking. For a friendly battle, joins the friend's room `room_number`, or opens a new room if
// `room_number` is 0. Does nothing while the previous request is unanswered, or if HasBattle() is true.
void SendBattleMatchingEnter(BattleZoneType type, int room_number);
void SendBattleMatchingExit();
void EndMatchingWithoutBattle();  // unlocks the lobby when the matchmaking has ended without a battle
// Starts a battle without matchmaking. `stage_id` is the stage of a maze, or the level that the player has chosen in
// AIEventMode. Does nothing while the previous request is unanswered, or if HasBattle() is true.
void CreateBattleZone(BattleZoneType type, int stage_id);
// `key_number` is the number that the server has sent together with the id of the battle.
void SendBattleZoneEnter(int battle_id, int key_number);
void SendBattleZoneReEnter(int battle_id);
void SendRequestFriendlyBattleZoneInfo(int key_number);  // finds the battle by its key number, and enters it
void SendBattleZoneLoadComplete();                       // tells the server that the client has loaded the battle
void SendBattleZoneCharacterLoadComplete();  // tells the server that this client is ready for the fight of the round

// ---- leaving a battle ----
void SendBattleZoneGiveup();  // the player gives up, but still sees the result
void ExitBattleZone();        // returns to the lobby after the result

}  // namespace NetworkVeltrane
