#pragma once
#include "core/singleton_mono.h"
#include "login/social_platforms.h"
#include "protocol/enums.h"

// Signs the player in through a provider of identities or as a guest, and remembers neither: the identity service and
// the guest's tokens on the device do.
class SocialManager : public CSingletonMono<SocialManager> {
 public:
  eSocialPlatform m_SocialType = eSocialPlatform::None;  // of the current or last sign-in
  std::unique_ptr<ISocialPlatform> ISocial;              // none for guests
  bool signedIn = false;                                 // the identity service knows who plays
  bool Refused = false;  // the game server did not take the last sign-in: the next one is the player's choice

  eSocialPlatform SocialType() const { return m_SocialType; }
  bool SignedIn() const { return signedIn; }
  bool GuestLogin() const;  // the device holds a guest's token

  void InitializeAuthInfo();
  void Init(eSocialPlatform platform, Action<bool> callback);
  void OnSignIn(Action<bool> callback);
  eSocialPlatform GetSignInSocialPlatform() const;

  // Each asks the game server once the identity service has given a token, and else says that it failed.
  void RequestSocialLogin(Action<> failed = nullptr);
  void RequestGuestLink();

  void StartGuestLogin();
  void CreateGuest(Action<> callback);  // without signing it in
  void OnGuestCreated() { std::exchange(guest_created_, nullptr)(); }
  void RequestGuestLinkToSocialPlatform(AuthType LinkSocialType);
  void OnLinkAnswered();
  void OnSignOut(bool IsGuestLinkFailProcess);
  static void ForgetGuest();  // on this device

  void OnDestroyed() override;

 private:
  void AuthStateChanged();
  void GetIdentity(Action<> then, Action<> failed);
  void AwaitLink(float seconds);

  Shared<engine::IdentityService::User> user_;
  Action<> listener_;
  Action<> guest_created_;
  Ref<Running> awaiting_link_;
};
