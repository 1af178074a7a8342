#pragma once
#include "core/resource_update_popup_info.h"
#include "core/web_request_manager.h"
#include "login/social_platforms.h"
#include "ui/page_ui.h"

struct Need_DownloadPatch_Result;

// The login scene: updates the content, and signs the player in.
class Login : public PageUI {
 public:
  // ---- objects and assets of the scene ----
  Ref<Canvas> canvas;
  Ref<Label> versionText;
  Ref<SceneObject> DevLoginObject;
  Ref<Button> ConnectButton;
  Ref<Label> SocialLoginMessage;
  Ref<Label> TouchStartText;
  Ref<Button> TouchStartEventButton;
  Ref<SceneObject> TitleSpineObject;
  Ref<SceneObject> SocialLoginObject;  // the panel with the sign-in buttons
  Ref<SceneObject> GuestLoginNotice;
  Ref<SceneObject> GoogleLoginBtn, AppleLoginBtn, TwitterLoginBtn, FaceBookLoginBtn, GuestLoginBtn;
  Ref<TextInput> InputText;  // account id that a developer types
  Ref<Dropdown> ServerListDropDown;
  engine::AssetRef LoginBGMAudioClip;
  List<ResourceUpdatePopupInfo> PatchPopupInfoList;

  // ---- data from the version file ----
  std::string SeverIP_Patch;  // address of the game server
  std::string URL;            // address of the patch server
  std::string DonwURL;        // address of the app store; only set if this client is too old
  int selectIndex = -1;       // index of the entry that declares this client too old, or -1 if there is none

  // ---- the state of the login ----
  std::string version;  // version of the client and of the content, which the login screen shows
  bool LoginTitleStartComplete = false;
  std::string serverIP;  // the server to connect to: numeric address, followed by ":port" unless the port is 10000
  std::string UserID;
  List<std::string> LiveServerIPList;

  void EnableTouchStartEvent(bool enable);
  void CheckPatchServer();
  void CheckPatchHeader();
  void Proc_Patch_AssetBundle();
  const ResourceUpdatePopupInfo* GetPatchPopupInfo() const;
  void ProcessAssetBundlePatch(const Need_DownloadPatch_Result& result, const ResourceUpdatePopupInfo& info);
  void InitializeLoginUI();
  void OnUpdate_Display_ClientVersion(const std::string& patch_name);

  // ---- signing in ----
  void OnClickStart();
  void RefreshSocialLoginUI();
  void OnGooglePlayLogin(bool run_social_platform_sign_in) {
    SignIn(eSocialPlatform::GooglePlay, run_social_platform_sign_in);
  }
  void OnAppleLogin(bool run_social_platform_sign_in) {
    SignIn(eSocialPlatform::AppleLogin, run_social_platform_sign_in);
  }
  void OnFaceBookLogin(bool run_social_platform_sign_in) {
    SignIn(eSocialPlatform::Facebook, run_social_platform_sign_in);
  }
  void OnTwitterLogin(bool run_social_platform_sign_in) {
    SignIn(eSocialPlatform::Twitter, run_social_platform_sign_in);
  }
  void OnGuestLogin();
  void OnLogout();
  void GuestLoginClick() { GuestLoginNotice->SetActive(true); }
  void GuestLoginCancelClick();
  void ReqSocialLogin();
  void StartGuestLogin();
  void LoadUserData();

  // ---- a developer's sign-in by account id ----
  void ServerDropDownList();
  bool IsLiveServer(const std::string& ip) const;
  void DropdownValueChanged(int index);
  void ConnectToServer();
  void ServerLogin();
  void RecConnect_ToLoginServer();

  void OnClickClose(Action<> callback = nullptr) override;

  void OnStart() override;
  void OnFrame() override;

 private:
  void ReadVersionFile(const std::string& text);
  void AskForRetry(Action<> retry, bool write_failed = false);
  void LoadContent();
  Routine WaitForTitle();
  Routine FinishDownload();

  // If `asks_provider` is true, the player must first sign in at the provider of the account, such as Google.
  void SignIn(eSocialPlatform platform, bool asks_provider);
  void AskToReplaceGuest();
  void ShowAccountChoice(const std::string& message);
  void SetSocialLoginButtonText(Ref<SceneObject> button, const std::string& string_key);
  void ShowMessage(const std::string& message);
  void SelectServer(const std::string& address);
  void SelectGameServer();  // selects the server whose address is in the version file
  void ProcessLoginStep();

  Ref<RunningRoutine> LoginProcessCoroutine;
  double content_loaded_at_ = 0;  // the value of Clock::real when the start prompt appeared
  bool was_refused_ = false;      // whether the game server refused the last sign-in
};
