#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

// The types of the requests that SendRequestCardCreate, SendBattleZoneEmoticonUse and SendBattleZoneSoulPointCharge
// send. Before you call one of these functions, call Network().TryBeginRequest<Request>() with the type. If it returns
// false, don't send the request, because the previous one is still being processed.
struct C2S_Battle_Zone_Card_Create;
struct C2S_Battle_Zone_Emoticon_Use;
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
void SendRequestCardCreate();

// ---- soul points, emoticons, and the time to place cards ----
void SendBattleZoneSoulPointCharge();
// In mazes, the player gets soul points for each own unit that dies. This message claims them.
void SendGetUserSoulPoint(int iSoulPoint);
void SendBattleZoneEmoticonUse(int EmoticonID);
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
