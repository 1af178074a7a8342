// The way into a battle and out of it, and who takes part.
#include "battle/battle_game_user_info.h"
#include "net/request.h"
#include "protocol/battle_zone_generated.h"

namespace NetworkVeltrane {

// Widened, and 0 in the message for who opens a room or queues.
void NetworkManager::SendBattleMatchingEnter(::BattleZoneType eMatchingType, int iID) {
  Send<C2S_Matching_Enter>(static_cast<int>(eMatchingType), iID);
}
void NetworkManager::SendBattleMatchingExit() { Send<C2S_Matching_Exit>(BattleMatchingID); }

void NetworkManager::CreateBattleZone(::BattleZoneType eCreateBattleZoneType, int iMazeID) {
  if (eCreateBattleZoneType != ::BattleZoneType::None)
    Send<C2S_Battle_Zone_Create>(AccountUID, iMazeID, eCreateBattleZoneType);
}
void NetworkManager::SendBattleZoneEnter(int uniqueMapID, int iKeyNumber) {
  Send<C2S_Battle_Zone_Enter>(AccountUID, uniqueMapID, iKeyNumber);
}
void NetworkManager::SendBattleZoneReEnter(int uniqueMapID) {
  Send<C2S_Battle_Zone_ReEnter>(AccountUID, uniqueMapID, 0);
}
void NetworkManager::SendRequestFriendlyBattleZoneInfo(int iKeyNumber) {
  Send<C2S_Battle_Zone_Get_Room_Info>(AccountUID, iKeyNumber);
}
void NetworkManager::SendBattleZoneLoadComplete() { Send<C2S_Battle_Zone_Load_Complete>(AccountUID); }
void NetworkManager::SendBattleZoneCharacterLoadComplete() { Send<C2S_Battle_Zone_CharacterLoad_Complete>(AccountUID); }
void NetworkManager::SendBattleZoneGiveup() { Send<C2S_Battle_Zone_Giveup>(0); }
void NetworkManager::ExitBattleZone() { Send<C2S_Battle_Zone_Exit>(AccountUID, UniqueMapID); }

void NetworkManager::AddBattleGameUserInfo(const BattleZoneUserInfo* record) {
  if (!record) return;
  if (const auto known = GetBattleGameUserInfo(record->UAID()))
    known->UpdateData(*record);
  else
    BattleGameUserInfos.push_back(std::make_shared<BattleGameUserInfo>(*record));
}

static Shared<BattleGameUserInfo> First(const List<Shared<BattleGameUserInfo>>& users, auto fits) {
  const auto found = std::ranges::find_if(users, fits, [](const auto& user) { return user->UserUAID; });
  return found == users.end() ? nullptr : *found;
}
Shared<BattleGameUserInfo> NetworkManager::GetBattleGameUserInfo(int UAID) const {
  return First(BattleGameUserInfos, [=](int id) { return id == UAID; });
}
Shared<BattleGameUserInfo> NetworkManager::GetAnotherUserGameUserInfo(int MyUAID) const {
  return First(BattleGameUserInfos, [=](int id) { return id != MyUAID; });
}

void NetworkManager::ResetBattleInfo() {
  UniqueMapID = 0;
  BattleZoneType = ::BattleZoneType::None;
  BattleTeamType = ::BattleTeamType::None;
  BattleMapID = 0;
  BattleZoneReEnter = false;
  ClearBattleGameUserInfo();
  ClearPacketResponseInfo();
}

}  // namespace NetworkVeltrane
