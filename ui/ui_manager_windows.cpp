// The functions of UIManager that open the windows of the login and the lobby, or pass the server's answers to them.
#include "account/user_info_manager.h"
#include "core/device_config_manager.h"
#include "engine/format.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/friendly_matching_popup.h"
#include "lobby/game_option.h"
#include "lobby/image_news_ui.h"
#include "lobby/nickname_change_popup.h"
#include "lobby/normal_news_ui.h"
#include "lobby/profile_popup.h"
#include "login/social_manager.h"
#include "progression/create_nickname_popup.h"
#include "progression/mail_ui.h"
#include "progression/quest_ui.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/service_terms_popup.h"
#include "ui/ui_manager.h"

// A window that is closing doesn't count as open, so that it can be opened again.
static bool IsOpen(const Ref<UIPopupBase>& window) {
  return window && window->object().active() && !window->IsClosing();
}

// Puts a window in front of all pages. It stays there even if another page opens.
static void PutOverPages(const Ref<UIPopupBase>& window, const Ref<SceneObject>& layer) {
  if (window) window->object().SetParent(*layer);
}

// Puts a window on the lobby's canvas, so that it is hidden together with the lobby.
static void PutOnLobby(const Ref<UIPopupBase>& window, const Ref<Canvas>& lobby) {
  if (window && lobby) window->SetCanvas(*lobby);
}

void UIManager::CreateNickname() {
  CreateNickNamePopup = CreateNicknamePopup::ShowCreateNicknamePopup();
  if (CreateNickNamePopup) CreateNickNamePopup->SetCanvas(*NowUICanvas);
}

void UIManager::ShowNickNameChangePopup() {
  if (IsOpen(NickNameChangePopup)) return;
  NickNameChangePopup = ::NickNameChangePopup::ShowNickNameChangePopup();
  PutOverPages(NickNameChangePopup, Popup_TF);
}

void UIManager::ShowDeckNameChangePopup(DeckType change_deck_type) {
  if (IsOpen(DeckNameChangePopup)) return;
  DeckNameChangePopup = ::DeckNameChangePopup::ShowDeckNameChangePopup(change_deck_type);
  PutOverPages(DeckNameChangePopup, Popup_TF);
}

void UIManager::ShowServiceTermsPopup(Action<> after_finish_callback) {
  ServiceTermsPopup = ::ServiceTermsPopup::ShowServiceTermsPopup(after_finish_callback);
  if (ServiceTermsPopup) {
    ServiceTermsPopup->SetCanvas(*NowUICanvas);
    return;
  }
  engine::LogError("the terms of service could not be shown");
  after_finish_callback();
}

void UIManager::ShowUserProfilePopup(Shared<ProfileDataInfo> profile_info) {
  if (profile_info && !IsOpen(UserProfilePopup)) UserProfilePopup = ProfilePopup::ShowProfilePopup(profile_info);
}

void UIManager::ShowQuestUI() {
  if (!User().GetUserQuestInfo()) return;
  if (!IsOpen(questUI)) questUI = QuestUI::ShowQuestUIPopup();
  if (!questUI) return;
  PutOnLobby(questUI, LobbyUICanvas);
  questUI->SetObjectActive(true);
  questUI->RefreshQuestUI();
}

void UIManager::SetMailUI() {
  mailUI = MailUI::ShowMailUI();
  PutOnLobby(mailUI, LobbyUICanvas);
}

void UIManager::ShowGameImageNewsUI() {
  GameImageNewsUI = ImageNewsUI::ShowImageNewsUI();
  PutOnLobby(GameImageNewsUI, LobbyUICanvas);
}

void UIManager::ShowGameNormalNewsUI() {
  GameNormalNewsUI = NormalNewsUI::ShowNormalNewsUI();
  PutOnLobby(GameNormalNewsUI, LobbyUICanvas);
}

void UIManager::ShowGameOptionUI(GameOptionTab game_option_tab) {
  GameOptionUI = GameOption::ShowGameOptionUI(game_option_tab);
  PutOnLobby(GameOptionUI, LobbyUICanvas);
}

void UIManager::SetFriendlyMatchingPopup() {
  friendlyMatchingPopup = FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType::PVP_Friendly);
  PutOnLobby(friendlyMatchingPopup, LobbyUICanvas);
}

// The server's answer when a guest has asked to link the game to an external account, such as a Google account. All
// values except Linked are failures, including the values that are not listed here.
enum GuestLinkResult { Linked = 0, AccountHasGame = 3 };

static std::string GuestLinkMessage(int result) {
  if (result == Linked) return TBL::Text("Popup_Settings_CompleteAccountLinking");
  if (result == AccountHasGame) return TBL::Text("Popup_Settings_Alert_AccountLinking");
  return engine::Format(TBL::Text("Popup_Settings_FailAccountLinking"), result);
}

void UIManager::OnRecvGuestLinkResult(int result) {
  IsWaiting(false);
  SocialManager::Instance().StopLinkTimeout();
  if (result != Linked) SocialManager::Instance().OnSignOut(/*keeps_guest=*/true);
  if (!GameOptionUI || !GameOptionUI->IsShow()) return;
  if (result == Linked) GameOptionUI->RefreshUI();
  GameOptionUI->ShowMessage(GuestLinkMessage(result));
}

void UIManager::OnRecvUseCouponResult(int result) {
  if (GameOptionUI && GameOptionUI->IsShow()) GameOptionUI->RecvCouponUseResult(result);
}

void UIManager::CheckInviteFriend() {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const std::string key = User().UserUID + "_InviteCheck";
  if (device.HasKey(key)) return;
  device.SetInt(key, 1);
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_Invite_Title"), TBL::Text("Popup_Invite_Info_Text"),
      TBL::Text("Button_MoveInvite"), TBL::Text("Button_Close"), {this, [this] { SetInviteFriendUI(); }}, nullptr);
}
