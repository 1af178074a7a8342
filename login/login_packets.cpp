#include "login/login_packets.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/naver_game_manager.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "core/device_config_manager.h"
#include "engine/device.h"
#include "engine/format.h"
#include "lobby/matching_packets.h"
#include "login/loading_packets.h"
#include "login/social_manager.h"
#include "net/net_utils.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "net/session_manager.h"
#include "protocol/account_generated.h"
#include "protocol/login_generated.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

static OSType CurrentSystem() {
  if (engine::Device::platform == "ios") return OSType::ios;
  if (engine::Device::platform == "android") return OSType::android;
  return OSType::corvex;
}

void ReqLogin_ToLoginServer(const std::string& user_id) {
  SendAwaited<C2S_Login>({.AccountID = user_id,
      .Password = Network().Config.LoginPassword,
      .OsType = CurrentSystem(),
      .EProtocolVersion = ProtocolVersion::Current});
}

void ReqKeyLogin_ToLoginServer(int key, int uaid) { SendAwaited<C2S_KeyLogin>(key, uaid); }

void StartSocialLogin() {
  NetworkManager& manager = Network();
  manager.ReqConnect_ToLoginServer(manager.strServerIP, manager.iServerPort, {&manager, ReqSocialLogin});
}

void ReqSocialLogin() {
  const NetworkManager& manager = Network();
  if (manager.eRequestSocialAuthType == AuthType::None) return;
  RequestSocialLogin(manager.eRequestSocialAuthType, manager.strRequestSocialAuthToken,
      DeviceConfigManager::Instance().GetString("SubToken", ""));
}

void RequestSocialLogin(AuthType login_auth_type, const std::string& auth_token, const std::string& sub_auth_token) {
  // Any system but Android is reported as iOS. The server doesn't use this value.
  const OSType system = engine::Device::platform == "android" ? OSType::android : OSType::ios;
  engine::Log(engine::Format("Request Social Login : {0}, {1}", ProtocolVersion::Current, system));
  SendAwaited<C2S_AuthLogin>({.EProtocolVersion = ProtocolVersion::Current,
      .EOSType = system,
      .EAuthType = login_auth_type,
      .SAuthToken = auth_token,
      .SSubAuthToken = sub_auth_token});
}

void NetworkManager::UpdateLoginSocialAuthInfo() {
  eSocialAuthType = std::exchange(eRequestSocialAuthType, AuthType::None);
  strSocialAuthToken = std::exchange(strRequestSocialAuthToken, "");
  AnalyticsEventManager::Instance().SetLoginTypeProperty(eSocialAuthType);
}

// Not used at present, since a guest's first sign-in also creates the account.
void CreateGuest() { Send<C2S_CreateGuest>(ProtocolVersion::Current, OSType::android); }

void SendGuestLink(AuthType auth_type, const std::string& auth_token) { Send<C2S_Guest_Link>(auth_type, auth_token); }

void SendPushToken(const std::string& token) { SendReliably<C2S_PushCode_Set>(token); }

void SendRequestAccountDrop() { SendReliably<C2S_Account_Drop>(0); }

// ---- answers ----

namespace {

constexpr int AlreadyConnected = 10000, Maintenance = 1000;  // values of S2C_Login::Result
// A server can send the client to another server. After this number of moves during one sign-in, the client gives up,
// since the servers are probably sending it in a circle.
constexpr int MaxServerMoves = 5;

// The game can't continue, so closing the popup does the same as pressing its button.
void ShowFinalNotice(
    const std::string& title, const std::string& text, const std::string& button, void (*on_closed)()) {
  CommonPopup::ShowCommonPopup(title, text, button, on_closed, on_closed);
}
void Restart() { VeltraneApp::Instance().RebootApp(""); }
void Quit() { engine::Device::Quit(); }

// Call this before a notice that the server has refused the sign-in or signed the player out. The server soon closes
// such connections, and the notice of a lost connection would then cover the one with the real reason.
void DisconnectSilently() { NetUtils::Login().DisconnectFromServer(); }

// Leaves the current server and signs in to another one, as the current server has requested. The player notices
// nothing unless the move fails.
void MoveToServer(const std::string& ip, int port, NetworkManager::eReLoginState state, void (*sign_in)()) {
  NetworkManager& manager = Network();
  const bool is_circle = ++manager.ServerMoves > MaxServerMoves;
  // With None, DisconnectLoginServer tells the player that the connection is lost.
  manager.SetReLoginState(is_circle ? NetworkManager::eReLoginState::None : state);
  manager.DisconnectLoginServer();
  if (is_circle) return;
  manager.ClearPacketResponseInfo();  // the client no longer waits for answers of the old server
  manager.ReqConnect_ToLoginServer(ip, port, {&manager, [&manager, sign_in] {
    manager.SetReLoginState(NetworkManager::eReLoginState::None);
    if (NetUtils::Login().IsConnected == Connection::CONNECT) {
      manager.ClearPacketResponseInfo();  // requests that were sent before the sign-in will get no answer
      sign_in();
    } else {
      NetUtils::Sessions().OnDisconnected();  // tells the player that the connection is lost
    }
  }});
}

// The two ways to sign in to the new server, for MoveToServer. The client is already connected to it.
void RecConnectLogin_ToLoginServer() {
  NetworkManager& manager = Network();
  if (manager.eRequestSocialAuthType != AuthType::None)
    ReqSocialLogin();
  else
    ReqLogin_ToLoginServer(manager.ReLoginUserID);
}

void RecConnectKeyLogin_ToLoginServer() { ReqKeyLogin_ToLoginServer(Network().ReLoginKey, Network().AccountUID); }

void ShowMaintenance() {
  NaverGameManager& lounge = NaverGameManager::Instance();
  if (lounge.EnableNaverGame) {
    lounge.OpenNaverGameBanner(NaverGameBanner::Inspect, Quit);
    return;
  }
  ShowFinalNotice(
      TBL::Text("Popup_Maintenance_Title"), TBL::Text("Popup_Maintenance_Info"), TBL::Text("Button_Ok"), Quit);
}

void OnLoginResponse(const S2C_Login& login) {
  NetworkManager& manager = Network();
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_LOGIN_COMPLETE);
  if (login.Result() != 0) DisconnectSilently();
  if (login.Result() == Maintenance) {
    ShowMaintenance();
    return;
  }
  if (login.Result() == AlreadyConnected) {
    SystemPopup::ShowPopup(TBL::Text("Warning_Retry_ConnectingAccount"), Restart);
    return;
  }
  SocialManager::Instance().Refused = login.Result() != 0;
  if (login.Result() != 0) {
    SystemPopup::ShowPopup(TBL::MessageWithResult("Fault_Login", "Login Fail : {0}", login.Result()), Restart);
    return;
  }

  DeviceConfigManager& device = DeviceConfigManager::Instance();
  SendPushToken(device.GetString("FCM_TOKEN", ""));
  AnalyticsEventManager::Instance().SendAE_Login();
  AppsFlyerManager::Instance().SendAFEvent("af_login");
  if (!login.SGuestID().empty()) {
    device.SetString("GuestToken", login.SGuestID());
    device.SetString("SubToken", login.SGuestSubID());
    device.Save();  // saves immediately, since a guest can't sign in again without these tokens
  }

  if (login.SServerIP().empty()) {
    manager.ServerMoves = 0;
    manager.UpdateLoginSocialAuthInfo();
    manager.SetUAID(login.UAID());
    // The lobby needs the server's time: by the device's clock, a card pack could seem ready too early.
    manager.SendRequestNowServerTime();
    LoadUserData();
  } else {
    // If this server has just created a guest account, the next server must get the account's token. Without the token,
    // it would create a second account.
    if (manager.eRequestSocialAuthType == AuthType::Guest && !login.SGuestID().empty())
      manager.strRequestSocialAuthToken = std::string(login.SGuestID());
    MoveToServer(login.SServerIP(), login.NServerPort(), NetworkManager::eReLoginState::ReConnect,
        RecConnectLogin_ToLoginServer);
  }
}

void OnReLogin(const S2C_ReLogin& order) {
  NetworkManager& manager = Network();
  manager.SetReLoginInfo(order.NKey(), order.SServerIP(), order.NServerPort());
  MoveToServer(manager.ReLoginIP, manager.ReLoginPort, NetworkManager::eReLoginState::KeyLogin,
      RecConnectKeyLogin_ToLoginServer);
}

// Handles the answer to the sign-in after a move to another server (see OnReLogin). If the player is in a battle, the
// client disconnects, because the player can only return to the battle by restarting the game.
void OnKeyLogin(const S2C_KeyLogin& answer) {
  NetworkManager& manager = Network();
  // While BattleMatchingID is set, the player has not entered the battle yet.
  const bool is_in_battle = manager.UniqueMapID != 0 && manager.BattleMatchingID == 0;
  if (answer.NResult() != 0 || is_in_battle) {
    manager.DisconnectLoginServer();
    return;
  }
  manager.ServerMoves = 0;
  // Must come before LoadUserData, so that the loaded account contains the effects of these requests.
  NetUtils::Sessions().ResendUnconfirmed();
  manager.SendRequestNowServerTime();
  const bool is_signing_in = UI().currentUI == CurrentUIType::Login && !SceneChangeManager::Instance().loading;
  if (is_signing_in && !manager.CheckRecvUserDataStep(NetworkManager::RecvSubData)) {
    LoadUserData();  // the move has interrupted the loading of the account, so it begins again
    return;
  }
  // If a match was already found, the client still enters its battle. Otherwise, the player would lose this battle.
  const bool is_searching = manager.BattleMatchingID != 0 && !HasBattle();
  if (!is_searching) return;
  EndMatchingWithoutBattle();  // the old server's matchmaking has ended with the move
  Popups().ShowTicker(TBL::Text("Lobby_Matching_Stopped"));
}

void OnGuestLinkResult(const S2C_Guest_Link& answer) {
  // If the request to link the guest account has timed out, eRequestSocialAuthType is None, and this device still signs
  // in with the guest's tokens. So a late answer must not delete these tokens.
  const bool has_timed_out = Network().eRequestSocialAuthType == AuthType::None;
  if (has_timed_out) return;
  if (answer.NResult() == 0) {
    SocialManager::ForgetGuest();
    Network().UpdateLoginSocialAuthInfo();
    AnalyticsEventManager::Instance().SendAE_SignUp(Network().eSocialAuthType);
  }
  UI().OnRecvGuestLinkResult(answer.NResult());
}

void OnUserKickOut(const S2C_User_Kick_Out& notice) {
  const std::string text = notice.Reason() == 0 ? TBL::Text("Warning_Quit_SameAccount")
                                                : engine::Format("Recv Kick Out - [{0}]", notice.Reason());
  if (text.empty()) return;
  DisconnectSilently();
  ShowFinalNotice(TBL::Text("Warning_Quit_Connecting"), text, TBL::Text("Popup_Quit_Text"), Restart);
}

void OnCreateGuestResult(const S2C_CreateGuest&) { SocialManager::Instance().OnGuestCreated(); }

}  // namespace

void SessionManager::ShowPopup(const ClientPopupEventArgs& popup) {
  SystemPopup::ShowPopup(popup.EventContext, popup.Type == ClientConnectionEvent::Connect ? Action<>() : Restart);
}

// There is no handler for S2C_AuthLogin: the server also sends S2C_Login, which contains the same data.
void PacketHandler::AddLoginHandlers() {
  AddAwaitedAction(OnLoginResponse, OnKeyLogin);
  AddAction(OnReLogin, OnCreateGuestResult, OnGuestLinkResult, OnUserKickOut);
}

}  // namespace NetworkVeltrane
