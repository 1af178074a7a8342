// The cards, soul points, rounds and results of a battle.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/battle_round_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

bool NetworkManager::SendBattleZoneCardSwap(
    CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex) {
  return Send<C2S_Battle_Zone_Card_Swap>(AccountUID, eDestSlotType, iDestSlotIndex, eSrcSlotType, iSrcSlotIndex);
}
void NetworkManager::SendBattleZoneCardAddSupport(
    CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex) {
  Send<C2S_Battle_Zone_Card_AddSupport>(AccountUID, eDestSlotType, iDestSlotIndex, eSrcSlotType, iSrcSlotIndex);
}
void NetworkManager::SendBattleZoneCardCombine(
    CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex) {
  Send<C2S_Battle_Zone_Card_Combine>(AccountUID, eDestSlotType, iDestSlotIndex, eSrcSlotType, iSrcSlotIndex);
}
void NetworkManager::SendBattleZoneCardDelete(CardSlotType eDeleteSlotType, int iDeleteSlotIndex) {
  Send<C2S_Battle_Zone_Card_Delete>(AccountUID, eDeleteSlotType, iDeleteSlotIndex);
}
void NetworkManager::SendBattleZonePlacementTrap(
    CardSlotType eTrapCardSlotType, int iTrapCardSlotIndex, int iPositionIndex) {
  Send<C2S_Battle_Zone_Placement_BattleTrap>(AccountUID, eTrapCardSlotType, iTrapCardSlotIndex, iPositionIndex);
}
void NetworkManager::SendBattleZonePlacementUtil(
    CardSlotType eUtilCardSlotType, int iUtilCardSlotIndex, int iPositionIndex) {
  Send<C2S_Battle_Zone_Placement_UtilCard>(AccountUID, eUtilCardSlotType, iUtilCardSlotIndex, iPositionIndex);
}
void NetworkManager::SendRequestCardCreate() { Send<C2S_Battle_Zone_Card_Create>(AccountUID); }
void NetworkManager::SendBattleZoneSoulPointCharge() { Send<C2S_Battle_Zone_SoulPoint_Charge>(0); }
void NetworkManager::SendBattleZoneEmoticonUse(int EmoticonID) { Send<C2S_Battle_Zone_Emoticon_Use>(EmoticonID); }
void NetworkManager::SendBattleZoneSkipWaitTime(bool bWantSkip) {
  Send<C2S_Battle_Zone_Skip_Waittime>(AccountUID, bWantSkip);
}
void NetworkManager::SendBattleZoneDrawCardEffectComplete() {
  Send<C2S_Battle_Zone_DrawCard_Effect_Complete>(AccountUID);
}
void NetworkManager::SendBattleRoundResultComplete() { Send<C2S_Battle_Zone_Round_Result_Complete>(AccountUID); }
void NetworkManager::SendBattleRoundEndComplete(int) { Send<C2S_Battle_Zone_Round_End_Complete>(AccountUID); }
void NetworkManager::SendPVEBattleRoundEndResult(
    ::BattleTeamType eWinTeam, bool bDraw, bool IsPerfectWin, std::uint8_t LiveCharacterCount) {
  Send<C2S_Battle_Zone_Pve_Round_End>(AccountUID, eWinTeam, bDraw, IsPerfectWin, LiveCharacterCount);
}
void NetworkManager::SendGetUserSoulPoint(int iSoulPoint) {
  Send<C2S_Battle_Zone_GetSoulPoint>(AccountUID, iSoulPoint);
}

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddBattleHandlers() {}

}  // namespace NetworkVeltrane
