#pragma once
#include <optional>

#include "account/game_option_info.h"
#include "core/system_language.h"
#include "engine/widgets.h"
#include "ui/ui_popup_base.h"

class LanguageMenu;

enum class GameOptionTab { None, Game, Push, Auth };
// The panels that open in front of the options window.
enum class GameOptionPopup {
  None,  // stands for the message panel, which ShowMessage opens
  Logout,
  LinkSocial,
  ChangeSocial,
  CodeRequest,
  CodeResult,
  Leave,
  CouponInput,
  Language
};

// The options window. It edits a copy of the options, which is saved when the window closes or the game ends. Most
// changes take effect when the copy is saved. Only the volumes, the frame rate and the display of the frame rate change
// at once.
class GameOption : public UIPopupBase {
 public:
  Ref<SceneObject> GameTabOn, PushTabOn, AuthTabOn, GameTabPanel, PushTabPanel, AuthTabPanel;
  Ref<Label> GameTabText, PushTabText, AuthTabText;
  Ref<Label> CashValueText, ChargedCashValueText, VersionInfoText;
  Ref<SceneObject> TouchBlock;  // blocks touches on the window while a panel is open in front of it
  Ref<SceneObject> MessagePopupObject;
  Ref<Label> MessageTitle, MessageText;

  // ---- game and notifications ----
  // Each list holds the toggles of one option: first "on" and then "off", or 30, 45 and 60 frames per second.
  List<Ref<Toggle>> GameMenu_Toggle_FixedFrame, GameMenu_Toggle_ScreenShake, GameMenu_Toggle_ShowFPS,
      GameMenu_Toggle_ShowSSREffect;
  // The speaker icons beside the two volume sliders, from quiet to loud. Each slider has at most one visible icon.
  List<Ref<SceneObject>> GameMenu_EffectSound_SpeakerSteps, GameMenu_BGMSound_SpeakerSteps;
  Ref<Slider> GameMenu_EffectSoundSlider, GameMenu_BGMSoundSlider;
  Ref<Label> GameMenu_EffectSound_VolumeText, GameMenu_BGMSound_VolumeText;
  List<Ref<Toggle>> PushMenu_Toggle_AllPush, PushMenu_Toggle_EventPush, PushMenu_Toggle_NightPush,
      PushMenu_Toggle_SeasonPush, PushMenu_Toggle_GamePush, PushMenu_Toggle_CardPackUnlockPush,
      PushMenu_Toggle_DailyGiftPush;

  // ---- the account ----
  Ref<Label> AuthMenu_GoogleLoginInfoText, AuthMenu_AppleLoginInfoText, AuthMenu_FacebookLoginInfoText,
      AuthMenu_TwitterLoginInfoText, AuthMenu_GuestLoginInfoText;
  Ref<SceneObject> AuthMenu_GoogleLoginCheck, AuthMenu_AppleLoginCheck, AuthMenu_FacebookLoginCheck,
      AuthMenu_TwitterLoginCheck, AuthMenu_GuestLoginCheck;
  Ref<Label> AuthMenu_UserUIDText, AuthMenu_CurLanguageText;
  Ref<SceneObject> LogoutPopupObject, LinkSocialPopupObject, SocialLoginPopupObject, CodePopupObject,
      CodeResultPopupObject, LeavePopupObject, CouponPopupObject, LanguagePopupObject;
  Ref<Label> LinkSocialPupupDescText;
  Ref<TextInput> CodePopup_InputField_Password, CodePopup_InputField_PasswordCheck, CouponPopup_Input;
  Ref<SceneObject> LanguageMenuButtons;  // parent of the buttons for the languages

  std::optional<GameOptionInfo> CurrentOptionInfo;  // the edited copy; empty while the window is closed
  GameOptionTab CurrentSelectTab{};
  AuthType CurrentLoginType{};      // the provider with which the player is signed in
  AuthType SelectLinkSocialType{};  // the provider that a guest has chosen to link the account to
  SystemLanguage CurrentSelectLanguage{};
  List<Ref<LanguageMenu>> LanguageMenuList;

  static Ref<GameOption> ShowGameOptionUI(GameOptionTab game_option_tab);
  void SetPopup(GameOptionTab game_option_tab);
  bool IsShow() const { return CurrentOptionInfo.has_value(); }
  void RefreshUI();
  void ShowJewels();
  void ShowGameOptionPopup(GameOptionPopup popup_type);
  void CloseAllPopup();
  void ShowMessage(const std::string& message, const std::string& title = "");
  void CloseGameOption() { OnClick_Close(); }
  void OnCreated() override;
  void OnDestroyed() override { SaveOptions(); }  // a restart or a battle can destroy the window while it is open
  void OnQuit() override;
  void OnClick_Close() override;
  void OnEscape() override;

  void OnClickGameTab() { SelectTab(GameOptionTab::Game); }
  void OnClickPushTab() { SelectTab(GameOptionTab::Push); }
  void OnClickAuthTab() { SelectTab(GameOptionTab::Auth); }
  void OnClickMessagePopup_Ok() { CloseAllPopup(); }

  void OnClickGameMenu_FixedFrame(int index);
  void OnClickGameMenu_ScreenShake(int index);
  void OnClickGameMenu_ShowFPS(int index);
  void OnClickGameMenu_ShowSSREffect(int index);
  void OnClick_Game_EffectSound_Speaker();
  void OnClick_Game_BGMSound_Speaker();
  void OnValueChanged_Game_EffectSound();
  void OnValueChanged_Game_BGMSound();
  void OnClickPushMenu_AllPush(int index);
  void OnClickPushMenu_EventPush(int index);
  void OnClickPushMenu_NightPush(int index);
  void OnClickPushMenu_SeasonPush(int index);
  void OnClickPushMenu_GamePush(int index);
  void OnClickPushMenu_CardPackUnlockPush(int index);
  void OnClickPushMenu_DailyGiftPush(int index);

  // ---- the account (game_option_account.cpp) ----
  void OnClickGoogleLogin() { ChooseProvider(AuthType::Google); }
  void OnClickAppleLogin() { ChooseProvider(AuthType::Apple); }
  void OnClickFacebookLogin() { ChooseProvider(AuthType::Facebook); }
  void OnClickTwitterLogin() { ChooseProvider(AuthType::Twitter); }
  void OnClickGuestLogin() { ChooseProvider(AuthType::Guest); }
  void OnClickRequestCode();
  void OnClickAuthMenu_Logout() { OpenAccountPanel(GameOptionPopup::Logout); }
  void OnClickOpenCouponPopup() { OpenAccountPanel(GameOptionPopup::CouponInput); }
  void OnClickLanguagePopup_Open() { OpenAccountPanel(GameOptionPopup::Language); }
  void OnClickCopyUID();
  void OnClickLeave() { ShowGameOptionPopup(GameOptionPopup::Leave); }
  void OnClickSendEmail();
  void OnClickOpenWebURL(std::string url);
  void OnClickNaverGameLounge();

  void OnClickLogoutPopup_Ok();
  void OnClickLogoutPopup_Close() { CloseAllPopup(); }
  // Signs out, so that the player can sign in with another provider.
  void OnClickSocialLoginPopup_Ok() { OnClickLogoutPopup_Ok(); }
  void OnClickSocialLoginPopup_Close() { CloseAllPopup(); }
  void OnClickLinkSocialPopup_Ok();
  void OnClickLinkSocialPopup_Close();
  void OnClickLeavePopup_Ok();
  void OnClickLeavePopup_Close() { CloseAllPopup(); }
  void OnClickCouponPopup_Ok();
  void OnClickCouponPopup_Close() { CloseAllPopup(); }
  void OnClickCodePopup_Ok();
  void OnClickCodePopup_Close() { CloseAllPopup(); }
  void OnClickCodeResultPopup_Ok() { CloseAllPopup(); }
  void OnClickLanguagePopup_Select(SystemLanguage language_type) { SelectLanguage(language_type); }
  void OnClickLanguagePopup_Close();
  void RecvCouponUseResult(int result);

 private:
  void SaveOptions();
  void SelectTab(GameOptionTab tab);
  void ShowAccountTab();
  void MakeLanguageMenu();
  void SelectLanguage(SystemLanguage language);
  void ChooseProvider(AuthType provider);
  void OpenAccountPanel(GameOptionPopup panel);
};

// Fills the texts of a GameOptionPopup panel from the string table.
class GameOptionMenuPopup : public Component {
 public:
  std::string TitleStringID, DescStringID, CloseStringID, OkStringID;
  Ref<Label> TitleText, DescText, CloseBtnText, OkBtnText;

  void OnStart() override;
};
