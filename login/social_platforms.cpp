#include "login/social_platforms.h"

#include "engine/format.h"

using engine::Log, engine::LogError, engine::Outcome, engine::Services;

std::unique_ptr<ISocialPlatform> ISocialPlatform::Create(eSocialPlatform platform) {
  switch (platform) {
    case eSocialPlatform::GooglePlay: return std::make_unique<SocialPlatform::GooglePlayPlatform>();
    case eSocialPlatform::AppleLogin: return std::make_unique<SocialPlatform::AppleLoginPlatform>();
    case eSocialPlatform::Facebook: return std::make_unique<SocialPlatform::FaceBookLoginPlatform>();
    case eSocialPlatform::Twitter: return std::make_unique<SocialPlatform::TwitterLoginPlatform>();
    case eSocialPlatform::None:
    case eSocialPlatform::Guest: break;
  }
  return nullptr;
}

engine::IdentityService::SignedIn ISocialPlatform::MakeSignInCallback(Action<bool> callback) {
  return {this, [this, callback](Outcome outcome, std::string reason) {
    if (outcome == Outcome::Done) {
      const auto user = Services::Identity().CurrentUser();
      Log(engine::Format("{0}User signed in successfully: {1} ({2})",
          PlatformType() == eSocialPlatform::GooglePlay ? "Google " : "", user ? user->name : "",
          user ? user->id : ""));
    } else {
      LogError(outcome == Outcome::Cancelled ? "the provider sign-in was cancelled" : "EXCEPTION : " + reason);
    }
    callback(outcome == Outcome::Done);
  }};
}

void ISocialPlatform::SignInToIdentity(const engine::IdentityService::Credential& credential, Action<bool> callback) {
  Services::Identity().SignIn(credential, MakeSignInCallback(std::move(callback)));
}

namespace SocialPlatform {

// ---- Google ----

void GooglePlayPlatform::Init(Action<bool> callback) {
  static bool configured = false;
  if (!std::exchange(configured, true))
    Services::Google().Configure({.request_email = true, .request_id_token = true, .web_client_id = WebClientId});
  callback(true);
}

void GooglePlayPlatform::SignIn(Action<bool> callback) {
  Services::Google().SignIn(
      {this, [this, callback](Outcome outcome, engine::GoogleSignIn::User user, std::string reason) {
    if (outcome != Outcome::Done) {
      Log(outcome == Outcome::Cancelled ? "Canceled" : reason);
      callback(false);
      return;
    }
    Log(engine::Format("Welcome: {0}", user.name));
    SignInToIdentity({.provider = "google", .token = user.id_token}, callback);
  }});
}

void GooglePlayPlatform::SignOut() { Services::Google().SignOut(); }

// ---- Apple ----

void AppleLoginPlatform::Init(Action<bool> callback) {
  provider = {.id = "apple.com", .scopes = {"email", "name"}, .parameters = {{"language", "ko"}}};
  callback(true);
}

// Unlike the other platforms, Apple needs no service of its own. The identity service carries out the whole sign-in.
void AppleLoginPlatform::SignIn(Action<bool> callback) {
  Services::Identity().SignIn(provider, MakeSignInCallback(std::move(callback)));
}

// ---- Facebook ----

void FaceBookLoginPlatform::ActivateApp(Action<bool> callback) {
  Services::Facebook().ActivateApp();
  callback(true);
}

void FaceBookLoginPlatform::Init(Action<bool> callback) {
  if (Services::Facebook().initialized()) {
    ActivateApp(callback);
    return;
  }
  const Action<> on_initialization_ended{this, [this, callback] {
    if (Services::Facebook().initialized()) {
      Log("Success to Initialize the Facebook SDK");
      ActivateApp(callback);
      return;
    }
    Log("Failed to Initialize the Facebook SDK");
    callback(false);
  }};
  Services::Facebook().Initialize(
      on_initialization_ended, [](bool is_game_visible) { engine::Clock::scale = is_game_visible ? 1 : 0; });
}

// Signs in to the identity service even if the player is already logged in to Facebook, since the game server needs the
// identity service's token.
void FaceBookLoginPlatform::SignIn(Action<bool> callback) {
  const Action<> on_login_ended{this, [this, callback] {
    const auto token = Services::Facebook().Current();
    if (!token) {
      Log("User Cancelled Login");
      callback(false);
      return;
    }
    Log(engine::Format("Success Login : {0}", token->user_id));
    m_Token = token->text;
    SignInToIdentity({.provider = "facebook", .token = m_Token}, callback);
  }};
  if (Services::Facebook().Current()) {
    on_login_ended();
  } else {
    Services::Facebook().LogIn({"public_profile", "email"}, on_login_ended);
  }
}

void FaceBookLoginPlatform::SignOut() { Services::Facebook().LogOut(); }

// ---- Twitter ----

void TwitterLoginPlatform::Init(Action<bool> callback) { callback(Services::Twitter().Initialize()); }

void TwitterLoginPlatform::SignIn(Action<bool> callback) {
  if (const auto session = Services::Twitter().Current()) {
    SignInWith(*session, callback);
    return;
  }
  using engine::TwitterSignIn;
  const Action<TwitterSignIn::Session> on_success{
      this, [this, callback](TwitterSignIn::Session session) { SignInWith(session, callback); }};
  const Action<int, std::string> on_failure{this, [callback](int code, std::string message) {
    Log(engine::Format("code={0} msg={1}", code, message));
    callback(false);
  }};
  Services::Twitter().LogIn(on_success, on_failure);
}

void TwitterLoginPlatform::SignInWith(const engine::TwitterSignIn::Session& session, Action<bool> callback) {
  Log(engine::Format("Success Login : {0}", session.name));
  m_Token = session.token;
  m_Secret = session.secret;
  SignInToIdentity({.provider = "twitter", .token = m_Token, .secret = m_Secret}, callback);
}

void TwitterLoginPlatform::SignOut() { Services::Twitter().LogOut(); }

}  // namespace SocialPlatform
