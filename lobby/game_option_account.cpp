// The account tab of the options: sign-in, coupons, language, support, and deleting the account.
#include "account/naver_game_manager.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/prefab_const_data.h"
#include "core/service_config.h"
#include "core/useable_language_manager.h"
#include "engine/device.h"
#include "engine/format.h"
#include "engine/parse_number.h"
#include "engine/unicode.h"
#include "lobby/game_option.h"
#include "login/social_manager.h"
#include "net/network_manager.h"
#include "protocol/shop_generated.h"
#include "shop/shop_packets.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/language_menu.h"
#include "ui/text_fields.h"

using engine::Device, engine::Format, TBL::Text;
using NetworkVeltrane::UseableLanguageManager;

// The settings in the file ServiceConfig/support_config.
struct SupportConfig {
  std::string Mailbox;  // e-mail address to which players send their questions
};
RECORD(SupportConfig, Mailbox)

namespace {

// A way to sign in, and the keys of the texts that the account tab shows for it.
struct Provider {
  AuthType type;
  Ref<Label> GameOption::* info;
  Ref<SceneObject> GameOption::* check;
  const char* signed_in;            // shown while the player is signed in with this provider
  const char* can_link;             // shown to guests, who can link their account to this provider
  const char* signed_in_elsewhere;  // shown to players who are signed in with another provider
  const char* question;             // asked before a guest's account is linked to this provider
};
constexpr Provider Providers[] = {
    {AuthType::Google, &GameOption::AuthMenu_GoogleLoginInfoText, &GameOption::AuthMenu_GoogleLoginCheck,
        "Popup_AccountTab_Login_Google", "Popup_AccountTab_Linking_Google", "Popup_AccountTab_GoogleAccount",
        "Popup_LinkingAccount_GoogleAccount"},
    {AuthType::Apple, &GameOption::AuthMenu_AppleLoginInfoText, &GameOption::AuthMenu_AppleLoginCheck,
        "Popup_AccountTab_Login_Apple", "Popup_AccountTab_Linking_Apple", "Popup_AccountTab_AppleAccount",
        "Popup_LinkingAccount_AppleAccount"},
    {AuthType::Facebook, &GameOption::AuthMenu_FacebookLoginInfoText, &GameOption::AuthMenu_FacebookLoginCheck,
        "Popup_AccountTab_Login_Facebook", "Popup_AccountTab_Linking_Facebook", "Popup_AccountTab_FacebookAccount",
        "Popup_LinkingAccount_FacebookAccount"},
    {AuthType::Twitter, &GameOption::AuthMenu_TwitterLoginInfoText, &GameOption::AuthMenu_TwitterLoginCheck,
        "Popup_AccountTab_Login_Tweeter", "Popup_AccountTab_Linking_Tweeter", "Popup_AccountTab_TwitterAcount",
        "Popup_LinkingAccount_TwitterAccount"},
    {AuthType::Guest, &GameOption::AuthMenu_GuestLoginInfoText, &GameOption::AuthMenu_GuestLoginCheck,
        "Popup_AccountTab_Login_Guest", "", "Popup_AccountTab_Guest", ""}};

}  // namespace

void GameOption::ShowAccountTab() {
  CurrentLoginType = Network().eSocialAuthType;
  for (const Provider& provider : Providers) {
    const bool is_in_use = provider.type == CurrentLoginType;
    const bool can_link = CurrentLoginType == AuthType::Guest;
    (this->*provider.info)->text = Text(is_in_use  ? provider.signed_in
                                        : can_link ? provider.can_link
                                                   : provider.signed_in_elsewhere);
    (this->*provider.check)->SetActive(is_in_use);
  }
  AuthMenu_UserUIDText->text = User().UserUID;
  SelectLanguage(VeltraneApp::Instance().UseLanguageType);
}

// ---- changing the account ----

void GameOption::OpenAccountPanel(GameOptionPopup panel) {
  if (CurrentSelectTab != GameOptionTab::Auth) return;
  if (panel == GameOptionPopup::CouponInput) CouponPopup_Input->SetQuietly("");
  if (panel == GameOptionPopup::Language) {
    if (LanguageMenuList.empty()) return;
    SelectLanguage(VeltraneApp::Instance().UseLanguageType);
  }
  ShowGameOptionPopup(panel);
}

// Asks a guest whether to link the account to the provider. Asks all other players whether to sign out, since they can
// only change the provider by signing in again.
void GameOption::ChooseProvider(AuthType provider) {
  if (CurrentLoginType == AuthType::None || CurrentLoginType == provider) return;
  if (CurrentLoginType != AuthType::Guest) {
    SelectLinkSocialType = AuthType::None;
    OpenAccountPanel(GameOptionPopup::ChangeSocial);
    return;
  }
  SelectLinkSocialType = provider;
  LinkSocialPupupDescText->text = Text(std::ranges::find(Providers, provider, &Provider::type)->question);
  OpenAccountPanel(GameOptionPopup::LinkSocial);
}

void GameOption::OnClickLinkSocialPopup_Ok() {
  CloseAllPopup();
  const AuthType provider = std::exchange(SelectLinkSocialType, AuthType::None);
  if (CurrentLoginType == AuthType::Guest) SocialManager::Instance().RequestGuestLinkToSocialPlatform(provider);
}

void GameOption::OnClickLinkSocialPopup_Close() {
  CloseAllPopup();
  SelectLinkSocialType = AuthType::None;
}

void GameOption::OnClickLogoutPopup_Ok() {
  CloseAllPopup();
  SaveOptions();
  SocialManager::Instance().OnSignOut(/*keeps_guest=*/false);
  VeltraneApp::Instance().RebootApp();
}

void GameOption::OnClickLeavePopup_Ok() {
  CloseAllPopup();
  SaveOptions();  // must come first, since the server can't store options for a deleted account
  SocialManager::Instance().DeleteAccount();
}

// ---- coupons, and the unfinished password feature ----

void GameOption::OnClickCouponPopup_Ok() {
  // While the request for the previous coupon is unanswered, the panel stays open, so that the player can try again.
  if (!Network().CanBeginRequest<NetworkVeltrane::C2S_User_Coupon_Update>()) return;
  const std::string coupon = CouponPopup_Input->text();
  CloseAllPopup();
  if (!coupon.empty()) NetworkVeltrane::SendRequestCouponUse(coupon);
}

void GameOption::RecvCouponUseResult(int result) {
  static constexpr std::pair<const char*, const char*> Results[] = {
      {"Popup_Coupon_Pass_Title", "Popup_Coupon_Pass_Text"}, {"Popup_Coupon_Fail_Title", "Popup_Coupon_Fail_Text01"},
      {"Popup_Coupon_Fail_Title", "Popup_Coupon_Fail_Text02"}};
  const bool is_known = result >= 0 && result < std::ssize(Results);
  const std::string title = is_known ? Text(Results[result].first) : Text("Popup_Coupon_Error_Title");
  const std::string message =
      is_known ? Text(Results[result].second) : Text("Popup_Coupon_Error_Text02") + Format("--[{0}]", result);
  if (!title.empty()) ShowMessage(message, title);
}

void GameOption::OnClickRequestCode() {
  if (CurrentSelectTab == GameOptionTab::Auth) Popups().ShowRefusal(Text("Popup_AccountTab_CodeSoon"));
}

// Returns the number in `text` without leading zeros, or an empty text if `text` isn't a number.
static std::string NormalizedNumber(const std::string& text) {
  const auto number = engine::ParseNumber<std::int64_t>(text);
  return number ? std::to_string(*number) : "";
}

// Checks the password that the player has typed twice, but doesn't use it. This feature isn't ready, so nothing opens
// its panel yet.
void GameOption::OnClickCodePopup_Ok() {
  const std::string code = NormalizedNumber(CodePopup_InputField_Password->text());
  const std::string repeated_code = NormalizedNumber(CodePopup_InputField_PasswordCheck->text());
  CodePopup_InputField_Password->SetQuietly(code);
  CodePopup_InputField_PasswordCheck->SetQuietly(repeated_code);
  const auto has_valid_length = [](const std::string& text) { return text.size() >= 4 && text.size() <= 12; };
  const auto refuse = [](const char* text_key) { Popups().ShowRefusal(Text(text_key)); };
  if (code.empty() || repeated_code.empty()) {
    refuse("Popup_Password_Info_1");
    return;
  }
  if (!has_valid_length(code) || !has_valid_length(repeated_code)) {
    refuse("Popup_Password_Info_2");
    return;
  }
  if (code != repeated_code) {
    refuse("Popup_Password_Info_3");
    return;
  }
  CloseAllPopup();
}

// ---- the language ----

void GameOption::MakeLanguageMenu() {
  const auto* languages = UseableLanguageManager::Instance().GetUseableLanguageList();
  if (!languages || !LanguageMenuButtons || !LanguageMenuList.empty()) return;
  for (const UseableLanguage& language : *languages) {
    const Ref<LanguageMenu> entry = PrefabConstData::Make("LanguageMenu", *LanguageMenuButtons)->Get<LanguageMenu>();
    entry->SetLanguageMenuInfo(language.LanguageType, language.LanguageName, /*is_select=*/false);
    entry->MenuButton->Clicked.Add({this, [this, type = language.LanguageType] { OnClickLanguagePopup_Select(type); }});
    LanguageMenuList.push_back(entry);
  }
}

void GameOption::SelectLanguage(SystemLanguage language) {
  CurrentSelectLanguage = language;
  AuthMenu_CurLanguageText->text = UseableLanguageManager::Instance().GetLanguageName(language);
  for (const Ref<LanguageMenu>& entry : LanguageMenuList)
    entry->RefreshLanguageSelectState(entry->LanguageType == language);
}

void GameOption::OnClickLanguagePopup_Close() {
  CloseAllPopup();
  VeltraneApp& app = VeltraneApp::Instance();
  if (CurrentSelectLanguage == app.UseLanguageType) return;
  const std::string question = Text("Popup_ChangeLanguage_Info");
  const Action<> change_language{this, [this, &app, language = CurrentSelectLanguage] {
    SaveOptions();
    app.SetUseLanguageType(language);
    app.RebootApp();
  }};
  CommonPopup::ShowCommonPopup(Text("Popup_ChangeLanguage_Title"),
      Format(question, UseableLanguageManager::Instance().GetLanguageName(CurrentSelectLanguage)), Text("Button_Ok"),
      Text("Button_Back"), change_language, {this, [this, &app] { SelectLanguage(app.UseLanguageType); }});
}

// ---- support ----

void GameOption::OnClickCopyUID() {
  const std::string& id = AuthMenu_UserUIDText->text;
  if (id.empty()) return;
  ClipboardExtension::CopyToClipboard(id);
  Popups().ShowTicker(Text("Popup_Settings_CopyUID"));
}

void GameOption::OnClickSendEmail() {
  CloseAllPopup();
  const std::string device = Format("{0}({1}) & {2}", Device::model, Device::system, Network().VersionInfo);
  const std::string body =
      Format(Text("Popup_ContactCS_Info"), device, User().UserUID, VeltraneApp::Instance().UseLanguageType);
  Device::OpenMail(Format("mailto:{0}?subject={1}&body={2}", ServiceConfig<SupportConfig>("support_config").Mailbox,
      engine::EscapeUri(Text("Popup_ContactCS_Title")), engine::EscapeUri(body)));
}

void GameOption::OnClickOpenWebURL(std::string url) {
  if (!url.empty()) Device::OpenInBrowser(url);
}

void GameOption::OnClickNaverGameLounge() {
  CloseGameOption();
  NaverGameManager::Instance().OpenNaverGameBanner(NaverGameBanner::Home, nullptr);
}
