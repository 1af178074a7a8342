#include "login/social_manager.h"

#include "account/local_push_manager.h"
#include "app/veltrane_app.h"
#include "core/coroutine_ex.h"
#include "core/device_config_manager.h"
#include "login/login_packets.h"
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "tables/text_tables.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

COMPONENT(SocialManager, Component) {}

using engine::Services;

static constexpr std::pair<const char*, eSocialPlatform> PlatformsByProvider[] = {
    {"google", eSocialPlatform::GooglePlay}, {"apple", eSocialPlatform::AppleLogin},
    {"facebook", eSocialPlatform::Facebook}, {"twitter", eSocialPlatform::Twitter}};

// Except for None, the value of each platform is higher by one in AuthType than in eSocialPlatform, because AuthType
// also contains Dev.
static AuthType AuthTypeOf(eSocialPlatform platform) {
  return platform == eSocialPlatform::None ? AuthType::None : static_cast<AuthType>(static_cast<int>(platform) + 1);
}

static eSocialPlatform PlatformOf(AuthType type) { return static_cast<eSocialPlatform>(static_cast<int>(type) - 1); }

bool SocialManager::GuestLogin() const { return DeviceConfigManager::Instance().HasKey("GuestToken"); }

// ---- the signed-in user ----

void SocialManager::InitializeAuthInfo() {
  if (auth_listener_) return;
  auth_listener_ = {this, [this] { AuthStateChanged(); }};
  Services::Identity().AddListener(auth_listener_);
}

void SocialManager::OnDestroyed() {
  if (auth_listener_) Services::Identity().RemoveListener(auth_listener_);
}

void SocialManager::AuthStateChanged() {
  const auto current = Services::Identity().CurrentUser();
  if (current == user_) return;
  signedIn = bool(current);
  if (!signedIn && user_) engine::Log("Signed out " + user_->id);
  user_ = current;
  if (signedIn) engine::Log("Signed in " + user_->id);
}

eSocialPlatform SocialManager::GetSignInSocialPlatform() const {
  const auto user = Services::Identity().CurrentUser();
  if (!user) return eSocialPlatform::None;
  for (const std::string& provider : user->providers)
    for (const auto& [name, platform] : PlatformsByProvider)
      if (provider.find(name) != provider.npos) return platform;
  return eSocialPlatform::None;
}

// ---- signing in and out ----

void SocialManager::Init(eSocialPlatform platform, Action<bool> callback) {
  m_SocialType = platform;
  const bool keeps_platform = platform == eSocialPlatform::None;
  if (!keeps_platform) engine::DeleteLater(std::exchange(ISocial, ISocialPlatform::Create(platform)));
  if (ISocial) {
    ISocial->Init(callback);
    return;
  }
  callback(platform == eSocialPlatform::Guest);
}

void SocialManager::OnSignIn(Action<bool> callback) {
  if (ISocial) ISocial->SignIn(callback);
}

void SocialManager::OnSignOut(bool keeps_guest) {
  if (ISocial && m_SocialType != eSocialPlatform::Guest) {
    ISocial->SignOut();
    engine::DeleteLater(std::move(ISocial));
  }
  if (!keeps_guest) ForgetGuest();
  LocalPushManager::Instance().DeleteAll();
  Services::Identity().SignOut();
  m_SocialType = keeps_guest ? eSocialPlatform::Guest : eSocialPlatform::None;
}

void SocialManager::ForgetGuest() {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  device.DeleteKey("GuestToken");
  device.DeleteKey("SubToken");
  device.Save();
}

// Signs out only after the server has handled the request. If the connection is lost before that, the player is still
// signed in, and can try again.
Routine SocialManager::DeleteAccountAndRestart() {
  UI().IsWaiting(true);
  NetworkVeltrane::SendRequestAccountDrop();
  NetworkVeltrane::SessionManager& session_manager = NetworkVeltrane::SessionManager::Instance();
  // BeginPlayerWait sends a time request. The server's answer to it confirms all requests that were sent in earlier
  // frames. So BeginPlayerWait must be called one frame after SendRequestAccountDrop.
  co_await NextFrame{};
  session_manager.BeginPlayerWait();
  co_await session_manager.WaitUntilConfirmed();
  OnSignOut(/*keeps_guest=*/false);
  VeltraneApp::Instance().RebootApp();
}

// ---- requests to the game server ----

void SocialManager::FetchIdentityToken(Action<> succeeded, Action<> failed) {
  if (!Services::Identity().CurrentUser()) {
    failed();
    return;
  }
  Services::Identity().GetToken(
      /*refresh=*/true, {this, [this, succeeded, failed](engine::Outcome outcome, std::string token) {
    if (outcome != engine::Outcome::Done) {
      failed();
      return;
    }
    if (const eSocialPlatform signed_in = GetSignInSocialPlatform(); signed_in != eSocialPlatform::None)
      m_SocialType = signed_in;
    if (m_SocialType == eSocialPlatform::None) {
      failed();
      return;
    }
    Network().strRequestSocialAuthToken = token;
    Network().eRequestSocialAuthType = AuthTypeOf(m_SocialType);
    succeeded();
  }});
}

void SocialManager::RequestSocialLogin(Action<> failed) {
  FetchIdentityToken([] { NetworkVeltrane::StartSocialLogin(); }, failed);
}

void SocialManager::StartGuestLogin() {
  m_SocialType = eSocialPlatform::Guest;
  Network().strRequestSocialAuthToken = DeviceConfigManager::Instance().GetString("GuestToken", "");
  Network().eRequestSocialAuthType = AuthType::Guest;
  NetworkVeltrane::StartSocialLogin();
}

void SocialManager::CreateGuest(Action<> callback) {
  guest_created_ = callback;
  NetworkVeltrane::CreateGuest();
}

static void EndLinkWaiting() {
  UI().IsWaiting(false);
  SocialManager::Instance().StopLinkTimeout();
}

static void FailLink() {
  if (!UI().IsWaiting()) return;  // the timeout has already told the player of the failure
  EndLinkWaiting();
  Network().eRequestSocialAuthType = AuthType::None;  // so that OnGuestLinkResult ignores an answer that comes later
  SocialManager::Instance().OnSignOut(/*keeps_guest=*/true);
  SystemPopup::ShowPopup(TBL::Text("Warning_SignIn_Fail"));
}

void SocialManager::RequestGuestLink() {
  constexpr float Timeout = 15;  // seconds
  StartLinkTimeout(Timeout);
  FetchIdentityToken([] {
    const bool has_timed_out = !UI().IsWaiting();
    if (!has_timed_out)
      NetworkVeltrane::SendGuestLink(Network().eRequestSocialAuthType, Network().strRequestSocialAuthToken);
  }, FailLink);
}

void SocialManager::StopLinkTimeout() {
  if (link_timeout_) link_timeout_->Stop();
}

// The player can't press anything while a guest's account is being linked. So FailLink ends the linking if it takes
// longer than `seconds`.
void SocialManager::StartLinkTimeout(float seconds) {
  StopLinkTimeout();
  link_timeout_ = CoroutineEx::StartWaitThenCallback(*this, seconds, FailLink);
}

void SocialManager::RequestGuestLinkToSocialPlatform(AuthType link_social_type) {
  if (link_social_type < AuthType::Google || link_social_type > AuthType::Twitter) return;
  constexpr float Timeout = 180;  // seconds; players may have to look up their password
  UI().IsWaiting(true);
  StartLinkTimeout(Timeout);
  OnSignOut(/*keeps_guest=*/true);
  Init(PlatformOf(link_social_type), {this, [this](bool is_usable) {
    if (!is_usable) {
      EndLinkWaiting();
      return;
    }
    OnSignIn({this, [this](bool signed_in) {
      if (signed_in) {
        RequestGuestLink();
      } else {
        EndLinkWaiting();
      }
    }});
  }});
}
