#pragma once
#include "core/singleton_mono.h"
#include "login/social_platforms.h"
#include "protocol/enums.h"

// Signs the player in, either through a provider such as Google or as a guest. It stores nothing itself: the identity
// service remembers a player with a provider, and the device's settings hold the tokens of a guest.
class SocialManager : public CSingletonMono<SocialManager> {
 public:
  eSocialPlatform m_SocialType = eSocialPlatform::None;  // platform of the current or last sign-in
  std::unique_ptr<ISocialPlatform> ISocial;              // null for guests
  bool signedIn = false;                                 // whether the identity service has a signed-in user
  bool Refused = false;  // whether the game server refused the last sign-in; the player then has to choose an account

  eSocialPlatform SocialType() const { return m_SocialType; }
  bool SignedIn() const { return signedIn; }
  bool GuestLogin() const;  // whether this device has a guest's token

  void InitializeAuthInfo();
  void Init(eSocialPlatform platform, Action<bool> callback);
  void OnSignIn(Action<bool> callback);
  eSocialPlatform GetSignInSocialPlatform() const;

  // These get a token from the identity service and send it to the game server. If there is no token, the first one
  // calls `failed`, and the second one shows a notice.
  void RequestSocialLogin(Action<> failed = nullptr);
  void RequestGuestLink();

  void StartGuestLogin();
  void CreateGuest(Action<> callback);  // does not sign the guest in
  void OnGuestCreated() { std::exchange(guest_created_, nullptr)(); }
  void RequestGuestLinkToSocialPlatform(AuthType LinkSocialType);
  void StopLinkTimeout();
  void OnSignOut(bool IsGuestLinkFailProcess);  // true: the player stays a guest, so the guest's tokens are kept
  static void ForgetGuest();                    // deletes the guest's tokens from this device

  void OnDestroyed() override;

 private:
  void AuthStateChanged();
  void GetIdentityToken(Action<> succeeded, Action<> failed);  // stores the token in Network() for the request
  void StartLinkTimeout(float seconds);

  Shared<engine::IdentityService::User> user_;
  Action<> auth_listener_;
  Action<> guest_created_;
  Ref<RunningRoutine> link_timeout_;
};
