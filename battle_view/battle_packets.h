#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<Type>().
struct C2S_Battle_Zone_Card_Create;
struct C2S_Battle_Zone_SoulPoint_Charge;

// ---- cards ----
bool SendBattleZoneCardSwap(
    CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex);
void SendBattleZoneCardAddSupport(
    CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex);
void SendBattleZoneCardCombine(
    CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex);
void SendBattleZoneCardDelete(CardSlotType eDeleteSlotType, int iDeleteSlotIndex);
void SendBattleZonePlacementTrap(CardSlotType eTrapCardSlotType, int iTrapCardSlotIndex, int iPositionIndex);
void SendBattleZonePlacementUtil(CardSlotType eUtilCardSlotType, int iUtilCardSlotIndex, int iPositionIndex);
void SendRequestCardCreate();  // buys a card

// ---- soul points, emoticons, and the time to place cards ----
// Does nothing while the previous request is pending. The caller decides how long it is pending, by calling EndRequest.
void SendBattleZoneSoulPointCharge();
// In mazes, the player gets soul points for each own unit that dies. This message claims them.
void SendGetUserSoulPoint(int iSoulPoint);
bool SendBattleZoneEmoticonUse(int EmoticonID);  // returns false while the previous request is unanswered
// Tells the server whether the player wants the fight to begin before the time to place cards is over.
void SendBattleZoneSkipWaitTime(bool bWantSkip);

// ---- reports for which the server waits ----
void SendBattleZoneDrawCardEffectComplete();  // reports that the drawn cards were shown
// After each round, the client calls SendBattleRoundEndComplete when it has shown the result, and
// SendBattleRoundResultComplete when it has cleared the board.
void SendBattleRoundEndComplete(int /*round*/);
void SendBattleRoundResultComplete();
// Sends the result of a fight in a maze. The client calculates these fights, not the server.
void SendPVEBattleRoundEndResult(
    BattleTeamType eWinTeam, bool bDraw, bool IsPerfectWin, std::uint8_t LiveCharacterCount);

}  // namespace NetworkVeltrane
