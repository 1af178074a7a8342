#pragma once
#include "core/singleton_mono.h"
#include "login/social_platforms.h"
#include "protocol/enums.h"

// Signs the player in, either as a guest or with an account of a provider such as Google. Guests sign in with tokens
// that are stored on this device. All others sign in with a token from an external identity service.
class SocialManager : public CSingletonMono<SocialManager> {
 public:
  eSocialPlatform m_SocialType = eSocialPlatform::None;  // platform of the current sign-in; OnSignOut resets it
  std::unique_ptr<ISocialPlatform> ISocial;              // null for guests
  bool signedIn = false;                                 // whether the identity service has a signed-in user
  bool Refused = false;  // whether the game server refused the last sign-in; if so, the player must choose an account

  eSocialPlatform SocialType() const { return m_SocialType; }
  bool SignedIn() const { return signedIn; }
  bool GuestLogin() const;  // whether this device has a guest's token

  void InitializeAuthInfo();
  void Init(eSocialPlatform platform, Action<bool> callback);
  void OnSignIn(Action<bool> callback);
  eSocialPlatform GetSignInSocialPlatform() const;

  // Signs in to the game server with a token from the identity service. Calls `failed` if there is no token.
  void RequestSocialLogin(Action<> failed = nullptr);
  // Asks the game server to link the guest's account to the provider through which the player has just signed in.
  void RequestGuestLink();

  void StartGuestLogin();
  void CreateGuest(Action<> callback);  // not used: if this device has no guest account, StartGuestLogin creates one
  void OnGuestCreated() { std::exchange(guest_created_, nullptr)(); }
  void RequestGuestLinkToSocialPlatform(AuthType link_social_type);
  void StopLinkTimeout();
  static void ForgetGuest();         // deletes the guest's tokens from this device
  void OnSignOut(bool keeps_guest);  // if `keeps_guest` is false, also calls ForgetGuest
  // Asks the game server to delete the account. When it has done so, signs out and restarts the game.
  void DeleteAccount() { StartRoutine(DeleteAccountAndRestart()); }

  void OnDestroyed() override;

 private:
  void AuthStateChanged();
  void FetchIdentityToken(Action<> succeeded, Action<> failed);  // stores the token in NetworkManager
  void StartLinkTimeout(float seconds);
  Routine DeleteAccountAndRestart();

  Shared<engine::IdentityService::User> user_;
  Action<> auth_listener_;
  Action<> guest_created_;
  Ref<RunningRoutine> link_timeout_;
};
