#include "account/account_requests.h"

#include "account/game_option_info.h"
#include "engine/format.h"
#include "net/request.h"
#include "protocol/account_generated.h"

namespace NetworkVeltrane {

void SendServiceTermsAgree() { SendReliably<C2S_User_TermsOfUse_Update>(); }
void SendUserTutorialUpdate(int tutorial_bits) { SendReliably<C2S_User_Tutorial_Update>(tutorial_bits); }

void SendUserPushOptionInfo(const List<PushOptionInfo>& options) {
  std::vector<Record<SettingInfo>> settings;
  for (const PushOptionInfo& option : options) settings.emplace_back(option.m_ePushType, option.m_bCheck);
  SendReliably<C2S_User_Setting_Change>(settings);
}

void ReqSendCommand(const std::string& command) { Send<C2S_User_GM_Command>(command); }
void SendLoginToken(const std::string& token) { ReqSendCommand(engine::Format("TOKEN : {0}", token)); }

}  // namespace NetworkVeltrane
