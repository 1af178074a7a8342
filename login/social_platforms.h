#pragma once
#include "engine/engine.h"
#include "engine/services.h"

enum class eSocialPlatform { None, Guest, GooglePlay, AppleLogin, Facebook, Twitter };

// A provider of accounts, such as Google. Init and SignIn call `callback` once, with `true` if they succeeded.
class ISocialPlatform : public engine::Object {
 public:
  virtual eSocialPlatform PlatformType() const = 0;
  virtual void Init(Action<bool> callback) = 0;
  virtual void SignIn(Action<bool> callback) = 0;
  virtual void SignOut() = 0;

  static std::unique_ptr<ISocialPlatform> Create(eSocialPlatform platform);  // null for None and Guest

 protected:
  // Signs in to the identity service, which makes the token for the game server. `credential` is what the provider has
  // returned when the player signed in there.
  void SignInToIdentity(const engine::IdentityService::Credential& credential, Action<bool> callback);
  // Returns a function that logs the identity service's answer to a sign-in, and then runs `callback`.
  engine::IdentityService::SignedIn MakeSignInCallback(Action<bool> callback);
};

namespace SocialPlatform {

class GooglePlayPlatform : public ISocialPlatform {
 public:
  // The game's id at Google. Not needed on a PC, where a stand-in replaces Google's sign-in.
  static inline std::string WebClientId;

  eSocialPlatform PlatformType() const override { return eSocialPlatform::GooglePlay; }
  void Init(Action<bool> callback) override;
  void SignIn(Action<bool> callback) override;
  void SignOut() override;
};

class AppleLoginPlatform : public ISocialPlatform {
 public:
  eSocialPlatform PlatformType() const override { return eSocialPlatform::AppleLogin; }
  void Init(Action<bool> callback) override;
  void SignIn(Action<bool> callback) override;
  void SignOut() override {}
  void GetAccessToken(Action<std::string>) {}  // never calls back, since the game gets no token from Apple

 private:
  engine::IdentityService::OAuthProvider provider;
};

// Base of the platforms whose sign-in returns a token.
class TokenPlatform : public ISocialPlatform {
 public:
  const std::string& Token() const { return m_Token; }
  void GetAccessToken(Action<std::string> callback) { callback(m_Token); }

 protected:
  std::string m_Token;
};

class FaceBookLoginPlatform : public TokenPlatform {
 public:
  eSocialPlatform PlatformType() const override { return eSocialPlatform::Facebook; }
  void Init(Action<bool> callback) override;
  void SignIn(Action<bool> callback) override;
  void SignOut() override;

 private:
  void ActivateApp(Action<bool> callback);
};

class TwitterLoginPlatform : public TokenPlatform {
 public:
  eSocialPlatform PlatformType() const override { return eSocialPlatform::Twitter; }
  void Init(Action<bool> callback) override;
  void SignIn(Action<bool> callback) override;
  void SignOut() override;

 private:
  void SignInWith(const engine::TwitterSignIn::Session& session, Action<bool> callback);

  std::string m_Secret;
};

}  // namespace SocialPlatform
