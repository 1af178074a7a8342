// Profiles, names and the battles of the past.
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/create_nickname_popup.h"
#include "protocol/profile_generated.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendUserProfileLoad(int UAID, int ShardID) { Send<C2S_User_Profile_Load>(UAID, ShardID); }
void NetworkManager::SendUserPreferCardID(int CardID) { Send<C2S_User_PreferCard_Change>(CardID); }
void NetworkManager::SendChangeNickname(const std::string& nickname) { Send<C2S_User_Nickname_Change>(nickname); }
void NetworkManager::SendBattleRecordLoad() { Send<C2S_User_BattleRecord_Load>(0); }

// ---- answers -----------------------------------------------------------------------------

namespace {

void OnNicknameChange(const S2C_User_Nickname_Change& answer) {
  NetworkManager::Instance().SetPacketResponseInfo(3, 85, true);
  const UIManager& ui = UIManager::Instance();
  UserInfoManager& account = UserInfoManager::Instance();
  const bool accepted = answer.NResult() == 0;
  if (accepted) account.UserName = answer.SNickname();
  if (ui.currentUI == CurrentUIType::Login) {
    if (const auto first = ui.CreateNickNamePopup) accepted ? first->CreateCompleteNickName() : first->CreateFail();
    return;
  }
  if (accepted) account.AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
}

}  // namespace

void PacketHandler::AddProfileHandlers() { AddAction(OnNicknameChange); }

}  // namespace NetworkVeltrane
