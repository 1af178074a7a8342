// Loading the account, and what the player tells about it.
#include "account/game_option_info.h"
#include "engine/format.h"
#include "net/request.h"
#include "protocol/account_generated.h"

namespace NetworkVeltrane {

void NetworkManager::LoadUserData() { Send<C2S_User_Load_Data>(AccountUID); }
void NetworkManager::SendServiceTermsAgree() { Send<C2S_User_TermsOfUse_Update>(0); }
void NetworkManager::SendZoneReEnterChecker(int isEnter) { Send<C2S_User_Battle_ReEnter>(isEnter); }
void NetworkManager::SendUserTutorialUpdate(int TutorialStep) { Send<C2S_User_Tutorial_Update>(TutorialStep); }

void NetworkManager::SendUserPushOptionInfo(const List<PushOptionInfo>& options) {
  std::vector<Record<SettingInfo>> settings;
  for (const PushOptionInfo& option : options) settings.emplace_back(option.m_ePushType, option.m_bCheck);
  if (!settings.empty()) Send<C2S_User_Setting_Change>(settings);
}

void NetworkManager::ReqSendCommand(const std::string& str) { Send<C2S_User_GM_Command>(str); }
void NetworkManager::SendLoginToken(const std::string& token) { ReqSendCommand(engine::Format("TOKEN : {0}", token)); }

}  // namespace NetworkVeltrane
