#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<Type>().
struct C2S_Battle_Zone_Card_Create;
struct C2S_Battle_Zone_SoulPoint_Charge;

// ---- cards ----
bool SendBattleZoneCardSwap(CardSlotType destination_slot_type, int destination_slot_index,
    CardSlotType source_slot_type, int source_slot_index);
void SendBattleZoneCardAddSupport(CardSlotType destination_slot_type, int destination_slot_index,
    CardSlotType source_slot_type, int source_slot_index);
void SendBattleZoneCardCombine(CardSlotType destination_slot_type, int destination_slot_index,
    CardSlotType source_slot_type, int source_slot_index);
void SendBattleZoneCardDelete(CardSlotType delete_slot_type, int delete_slot_index);
void SendBattleZonePlacementTrap(CardSlotType trap_card_slot_type, int trap_card_slot_index, int position_index);
void SendBattleZonePlacementUtil(CardSlotType util_card_slot_type, int util_card_slot_index, int position_index);
void SendRequestCardCreate();  // buys a card

// ---- soul points, emoticons, and the time to place cards ----
// Does nothing while the previous request is pending. The caller decides how long it is pending, by calling EndRequest.
void SendBattleZoneSoulPointCharge();
// In mazes, the player gets soul points for each own unit that dies. This message claims them.
void SendGetUserSoulPoint(int soul_point);
bool SendBattleZoneEmoticonUse(int emoticon_id);  // returns false while the previous request is unanswered
// Tells the server whether the player wants the fight to begin before the time to place cards is over.
void SendBattleZoneSkipWaitTime(bool wants_skip);

// ---- reports for which the server waits ----
void SendBattleZoneDrawCardEffectComplete();  // reports that the drawn cards were shown
// After each round, the client calls SendBattleRoundEndComplete when it has shown the result, and
// SendBattleRoundResultComplete when it has cleared the board.
void SendBattleRoundEndComplete(int /*round*/);
void SendBattleRoundResultComplete();
// Sends the result of a fight in a maze. The client calculates these fights, not the server.
void SendPVEBattleRoundEndResult(
    BattleTeamType win_team, bool is_draw, bool is_perfect_win, std::uint8_t live_character_count);

}  // namespace NetworkVeltrane
