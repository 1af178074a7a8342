// Signing in, and what goes with it.
#include "account/analytics_event_manager.h"
#include "core/device_config_manager.h"
#include "engine/device.h"
#include "engine/format.h"
#include "net/request.h"
#include "protocol/account_generated.h"
#include "protocol/login_generated.h"

namespace NetworkVeltrane {

void NetworkManager::ReqLogin_ToLoginServer(const std::string& UserID) {
  const std::string& platform = engine::Device::platform;
  const OSType system = platform == "ios" ? OSType::ios : platform == "android" ? OSType::android : OSType::corvex;
  Send<C2S_Login>(UserID, Config.LoginPassword, system, ProtocolVersion::Current, nullptr);
}

void NetworkManager::ReqKeyLogin_ToLoginServer(int nKey, int nUAID) { Send<C2S_KeyLogin>(nKey, nUAID); }

void NetworkManager::StartSocialLogin() {
  ReqConnect_ToLoginServer(strServerIP, iServerPort, {this, [this] { ReqSocialLogin(); }});
}

void NetworkManager::ReqSocialLogin() {
  if (eRequestSocialAuthType == AuthType::None) return;
  RequestSocialLogin(
      eRequestSocialAuthType, strRequestSocialAuthToken, DeviceConfigManager::Instance().GetString("SubToken", ""));
}

void NetworkManager::RequestSocialLogin(
    AuthType eLoginAuthType, const std::string& strAuthToken, const std::string& strSubAuthToken) {
  const OSType system = engine::Device::platform == "android" ? OSType::android : OSType::ios;
  engine::Log(engine::Format("Request Social Login : {0}, {1}", ProtocolVersion::Current, system));
  Send<C2S_AuthLogin>(ProtocolVersion::Current, system, eLoginAuthType, strAuthToken, strSubAuthToken);
}

void NetworkManager::UpdateLoginSocialAuthInfo() {
  eSocialAuthType = std::exchange(eRequestSocialAuthType, AuthType::None);
  strSocialAuthToken = std::exchange(strRequestSocialAuthToken, "");
  AnalyticsEventManager::Instance().SetLoginTypeProperty(eSocialAuthType);
}

void NetworkManager::CreateGuest() { Send<C2S_CreateGuest>(ProtocolVersion::Current, OSType::android); }

void NetworkManager::SendGuestLink(AuthType eAuthType, const std::string& strAuthToken) {
  Send<C2S_Guest_Link>(eAuthType, strAuthToken);
}

void NetworkManager::SendPushToken(const std::string& token) { Send<C2S_PushCode_Set>(token); }

void NetworkManager::SendRequestAccountDrop() { Send<C2S_Account_Drop>(0); }

}  // namespace NetworkVeltrane
