// The second part of the login: signs the player in, and then opens the lobby. The first part, which updates the
// content, is in login.cpp.
#include "app/scene_change_manager.h"
#include "core/coroutine_ex.h"
#include "core/device_config_manager.h"
#include "engine/random.h"
#include "login/loading_packets.h"
#include "login/login.h"
#include "login/login_packets.h"
#include "login/social_manager.h"
#include "net/network_manager.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::NetworkManager;

static constexpr float AutoSignInDelay = 2;  // seconds

void Login::ShowMessage(const std::string& message) {
  if (SocialLoginMessage) SocialLoginMessage->text = message;
}

// Signs in to the account that this device remembers. If there is none, or if the server has refused the last sign-in,
// the player must choose an account.
void Login::RefreshSocialLoginUI() {
  EnableTouchStartEvent(false);
  SocialManager& social = SocialManager::Instance();
  const bool is_guest = social.GuestLogin();
  // If this device has a guest's account and is also signed in to a provider such as Google, the game was closed while
  // the account was being linked to the provider. The linking is cancelled here.
  if (is_guest && social.signedIn) social.OnSignOut(/*keeps_guest=*/true);
  const eSocialPlatform known_platform = social.signedIn ? social.GetSignInSocialPlatform() : eSocialPlatform::None;
  was_refused_ = std::exchange(social.Refused, false);
  if (was_refused_ || (known_platform == eSocialPlatform::None && !is_guest)) {
    ShowAccountChoice(TBL::Text("Login_ChooseAccount"));
    return;
  }
  ShowMessage(TBL::Text("Login_Soon"));
  CoroutineEx::StartWaitThenCallback(*this, AutoSignInDelay, {this, [this, known_platform, is_guest] {
    if (is_guest) {
      StartGuestLogin();
    } else {
      SignIn(known_platform, /*asks_provider=*/false);
    }
  }});
}

void Login::ShowAccountChoice(const std::string& message) {
  ShowMessage(message);
  SetSocialLoginButtonText(GoogleLoginBtn, "Popup_AccountTab_GoogleAccount");
  SetSocialLoginButtonText(AppleLoginBtn, "Popup_AccountTab_AppleAccount");
  SetSocialLoginButtonText(TwitterLoginBtn, "Popup_AccountTab_TwitterAcount");
  SetSocialLoginButtonText(FaceBookLoginBtn, "Popup_AccountTab_FacebookAccount");
  SetSocialLoginButtonText(GuestLoginBtn, "Popup_AccountTab_Guest");
  if (!SocialLoginObject || SocialLoginObject->active()) return;
  UI().FadeOutPreviousScreen();
  SocialLoginObject->SetActive(true);
}

void Login::SetSocialLoginButtonText(Ref<SceneObject> button, const std::string& string_key) {
  const Ref text = button && !string_key.empty() ? button->GetInChildren<Label>() : nullptr;
  if (text) text->text = TBL::Text(string_key);
}

void Login::SignIn(eSocialPlatform platform, bool asks_provider) {
  // The server has refused this device's guest account, but may accept it later. Signing in with another account
  // deletes the guest account's tokens from this device, so the player could never open the guest account again. So
  // the player must confirm the sign-in first.
  if (was_refused_ && SocialManager::Instance().GuestLogin()) {
    const Action<> replace_guest{this, [this, platform, asks_provider] {
      was_refused_ = false;
      SignIn(platform, asks_provider);
    }};
    CommonPopup::ShowCommonPopup(TBL::Text("Popup_AccountTab_Guest"), TBL::Text("Login_Guest_Replaced"),
        TBL::Text("Button_Ok"), TBL::Text("Button_Close"), replace_guest, nullptr);
    return;
  }
  SocialManager::Instance().Init(platform, {this, [this, asks_provider](bool is_usable) {
    if (!is_usable) {
      ShowAccountChoice(TBL::Text("Warning_SignIn_Fail"));
      return;
    }
    if (!asks_provider) {
      ReqSocialLogin();
      return;
    }
    SocialManager::Instance().OnSignIn({this, [this](bool signed_in) {
      if (signed_in) ReqSocialLogin();
    }});
  }});
}

void Login::GuestLoginCancelClick() {
  UI().FadeOutPreviousScreen();
  GuestLoginNotice->SetActive(false);
}

void Login::OnGuestLogin() {
  SocialManager::Instance().Init(eSocialPlatform::Guest, {this, [this](bool is_usable) {
    if (!is_usable) return;
    if (was_refused_ && SocialManager::Instance().GuestLogin()) {
      AskToReplaceGuest();
      return;
    }
    StartGuestLogin();
  }});
}

// Called if the server has refused this device's guest account. Asks the player whether to create a new account or to
// try again.
void Login::AskToReplaceGuest() {
  const Action<> create_guest{this, [this] {
    SocialManager::Instance().OnSignOut(/*keeps_guest=*/false);
    StartGuestLogin();
  }};
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_AccountTab_Guest"), TBL::Text("Login_Guest_Unknown"),
      TBL::Text("Login_Guest_Anew"), TBL::Text("Button_Retry"), create_guest, {this, [this] { StartGuestLogin(); }});
}

void Login::OnLogout() { SocialManager::Instance().OnSignOut(/*keeps_guest=*/false); }

void Login::SelectServer(const std::string& address) {
  UI().FadeOutPreviousScreen();
  for (const Ref<SceneObject>& panel : {SocialLoginObject, GuestLoginNotice})
    if (panel) panel->SetActive(false);
  serverIP = address;
  std::tie(Network().strServerIP, Network().iServerPort) = ServerIPListData::SplitAddress(address);
  DeviceConfigManager::Instance().SetInt("ServerSelect", ServerListDropDown ? ServerListDropDown->value() : 0);
}

void Login::SelectGameServer() {
  SelectServer(SeverIP_Patch);
  ShowMessage(IsLiveServer(Network().strServerIP) ? TBL::Text("Login_Connecting") : TBL::Text("Login_ConnectingTest"));
}

void Login::ReqSocialLogin() {
  SocialManager::ForgetGuest();
  SelectGameServer();
  SocialManager::Instance().RequestSocialLogin({this, [this] { ShowAccountChoice(TBL::Text("Warning_SignIn_Fail")); }});
}

void Login::StartGuestLogin() {
  SelectGameServer();
  SocialManager::Instance().StartGuestLogin();
}

void Login::LoadUserData() { NetworkVeltrane::LoadUserData(); }

// Opens the lobby as soon as two steps are done. RecvSubData: the account is loaded. RecvLoadData: the player has
// finished everything that comes before the lobby, such as the terms of use, the tutorial or an unfinished battle.
void Login::ProcessLoginStep() {
  if (!Network().CheckRecvUserDataStep(NetworkManager::RecvLoadData) ||
      !Network().CheckRecvUserDataStep(NetworkManager::RecvSubData))
    return;
  Network().ResetRecvUserDataStep();
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
}

// ---- a developer's sign-in by account id ----

// Sets `serverIP` to a random live server, or to the first server if none is live. Also empties the drop-down list of
// servers, so the player can't choose another server.
void Login::ServerDropDownList() {
  if (ServerListDropDown) ServerListDropDown->SetOptions({});
  LiveServerIPList.clear();
  const auto& servers = Network().Config.ServerIPList.param;
  for (const auto& server : servers)
    if (server.Live && !server.IP.empty()) LiveServerIPList.push_back(server.IP);
  if (!LiveServerIPList.empty())
    serverIP = LiveServerIPList[engine::Random::Range(0, static_cast<int>(LiveServerIPList.size()))];
  else if (!servers.empty())
    serverIP = servers.front().IP;
}

bool Login::IsLiveServer(const std::string& ip) const { return Network().Config.ServerIPList.IsLiveServer(ip); }

void Login::DropdownValueChanged(int index) {
  const auto& options = ServerListDropDown->options;
  if (index < 0 || index >= static_cast<int>(options.size())) return;
  for (const auto& server : Network().Config.ServerIPList.param) {
    if (server.prefix != options[index]) continue;
    serverIP = server.IP;
    return;
  }
}

void Login::ConnectToServer() {
  if (InputText->text().empty()) {
    CommonPopup::ShowCommonPopup("Log In", "ID 입력해주세요.", "확인", nullptr, POPUP_TYPE::Common);
    return;
  }
  UserID = InputText->text();
  DeviceConfigManager::Instance().SetString("USER_ID", UserID);
  serverIP = SeverIP_Patch.empty() ? Network().Config.DefaultServerIP : SeverIP_Patch;
  ServerLogin();
}

void Login::ServerLogin() {
  SelectServer(serverIP);
  Network().ReqConnect_ToLoginServer(
      Network().strServerIP, Network().iServerPort, {this, [this] { RecConnect_ToLoginServer(); }});
}

void Login::RecConnect_ToLoginServer() {
  Network().SetReLoginUserID(UserID);
  NetworkVeltrane::ReqLogin_ToLoginServer(UserID);
}
