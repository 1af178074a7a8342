#pragma once
#include "protocol/enums.h"

namespace NetworkVeltrane {

// Screens pass these types to PassGate and IsGateOpen, which tell whether the answer to a request is pending.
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

// ---- soul points, emoticons, and skipping the set-up ----
void SendBattleZoneSoulPointCharge();
void SendBattleZoneEmoticonUse(int EmoticonID);
void SendBattleZoneSkipWaitTime(bool bWantSkip);

// ---- reports for which the server waits ----
void SendBattleZoneDrawCardEffectComplete();
void SendBattleRoundResultComplete();
void SendBattleRoundEndComplete(int);
void SendPVEBattleRoundEndResult(
    BattleTeamType eWinTeam, bool bDraw, bool IsPerfectWin, std::uint8_t LiveCharacterCount);
void SendGetUserSoulPoint(int iSoulPoint);

}  // namespace NetworkVeltrane
