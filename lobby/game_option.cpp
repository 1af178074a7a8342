#include "lobby/game_option.h"

#include "account/user_info_manager.h"
#include "app/app_init.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(GameOption, UIPopupBase) {
  FIELDS(GameTabOn, PushTabOn, AuthTabOn, GameTabPanel, PushTabPanel, AuthTabPanel, GameTabText, PushTabText,
      AuthTabText, CashValueText, ChargedCashValueText, VersionInfoText)
  FIELDS(TouchBlock, MessagePopupObject, MessageTitle, MessageText)
  FIELDS(GameMenu_Toggle_FixedFrame, GameMenu_Toggle_ScreenShake, GameMenu_Toggle_ShowFPS,
      GameMenu_Toggle_ShowSSREffect, GameMenu_EffectSound_SpeakerSteps, GameMenu_EffectSoundSlider,
      GameMenu_EffectSound_VolumeText, GameMenu_BGMSound_SpeakerSteps, GameMenu_BGMSoundSlider,
      GameMenu_BGMSound_VolumeText)
  FIELDS(PushMenu_Toggle_AllPush, PushMenu_Toggle_EventPush, PushMenu_Toggle_NightPush, PushMenu_Toggle_SeasonPush,
      PushMenu_Toggle_GamePush, PushMenu_Toggle_CardPackUnlockPush, PushMenu_Toggle_DailyGiftPush)
  FIELDS(AuthMenu_GoogleLoginInfoText, AuthMenu_GoogleLoginCheck, AuthMenu_AppleLoginInfoText, AuthMenu_AppleLoginCheck,
      AuthMenu_FacebookLoginInfoText, AuthMenu_FacebookLoginCheck, AuthMenu_TwitterLoginInfoText,
      AuthMenu_TwitterLoginCheck, AuthMenu_GuestLoginInfoText, AuthMenu_GuestLoginCheck, AuthMenu_UserUIDText,
      AuthMenu_CurLanguageText)
  FIELDS(LinkSocialPupupDescText, CodePopup_InputField_Password, CodePopup_InputField_PasswordCheck, CouponPopup_Input)
  OPTIONAL(LogoutPopupObject, LinkSocialPopupObject, SocialLoginPopupObject, CodePopupObject, CodeResultPopupObject,
      LeavePopupObject, CouponPopupObject, LanguagePopupObject, LanguageMenuButtons)
  CALLS(OnClickGameTab, OnClickPushTab, OnClickAuthTab, OnClickMessagePopup_Ok)
  CALLS(OnClickGameMenu_FixedFrame, OnClickGameMenu_ScreenShake, OnClickGameMenu_ShowFPS, OnClickGameMenu_ShowSSREffect,
      OnClick_Game_EffectSound_Speaker, OnClick_Game_BGMSound_Speaker, OnValueChanged_Game_EffectSound,
      OnValueChanged_Game_BGMSound)
  CALLS(OnClickPushMenu_AllPush, OnClickPushMenu_EventPush, OnClickPushMenu_NightPush, OnClickPushMenu_SeasonPush,
      OnClickPushMenu_GamePush, OnClickPushMenu_CardPackUnlockPush, OnClickPushMenu_DailyGiftPush)
  CALLS(OnClickGoogleLogin, OnClickAppleLogin, OnClickFacebookLogin, OnClickTwitterLogin, OnClickGuestLogin,
      OnClickRequestCode, OnClickAuthMenu_Logout, OnClickOpenCouponPopup, OnClickLanguagePopup_Open, OnClickCopyUID,
      OnClickLeave, OnClickSendEmail, OnClickOpenWebURL, OnClickNaverGameLounge)
  CALLS(OnClickLogoutPopup_Ok, OnClickLogoutPopup_Close, OnClickSocialLoginPopup_Ok, OnClickSocialLoginPopup_Close,
      OnClickLinkSocialPopup_Ok, OnClickLinkSocialPopup_Close, OnClickLeavePopup_Ok, OnClickLeavePopup_Close,
      OnClickCouponPopup_Ok, OnClickCouponPopup_Close, OnClickCodePopup_Ok, OnClickCodePopup_Close,
      OnClickCodeResultPopup_Ok, OnClickLanguagePopup_Close)
}
COMPONENT(GameOptionMenuPopup, Component) {
  FIELDS(TitleStringID, DescStringID, CloseStringID, OkStringID)
  OPTIONAL(TitleText, DescText, CloseBtnText, OkBtnText)
}

static constexpr Color White{1, 1, 1}, Pale{0xBF / 255.f, 0xCA / 255.f, 0xDC / 255.f}, Grey{0.506f, 0.506f, 0.506f};

// ---- the window ----

Ref<GameOption> GameOption::ShowGameOptionUI(GameOptionTab game_option_tab) {
  return OpenWindow<GameOption>("GameOption", game_option_tab);
}

void GameOption::OnCreated() {
  UIPopupBase::OnCreated();
  User().AmountsChanged.Add({this, [this] { ShowJewels(); }});
}

void GameOption::SetPopup(GameOptionTab game_option_tab) {
  CloseAllPopup();
  MakeLanguageMenu();
  CurrentOptionInfo = User().GetUserGameOptionInfo();
  CurrentSelectTab = game_option_tab;
  RefreshUI();
}

void GameOption::SelectTab(GameOptionTab tab) {
  if (std::exchange(CurrentSelectTab, tab) != tab) RefreshUI();
}

void GameOption::OnClick_Close() {
  CloseAllPopup();
  SaveOptions();
  CurrentOptionInfo.reset();
  CurrentSelectTab = GameOptionTab::None;
  UIPopupBase::OnClick_Close();
}

void GameOption::SaveOptions() {
  if (!CurrentOptionInfo) return;
  User().SaveUserGameOptionInfo(*CurrentOptionInfo, /*send_to_server=*/true);
  // The player may have switched the notification about card packs on or off. So the slots of the packs must be
  // updated, which schedules or deletes this notification.
  if (const auto lobby = UI().LobbyUIPanelHolder)
    for (const auto& slot : lobby->LobbyCardPackSlotList) slot->NeedUpdateCardPackSlot = true;
}

void GameOption::OnQuit() {
  SaveOptions();
  // After SaveOptions, the slots of the packs would schedule their notification in the next frame. Since the game ends
  // before that frame, the notification is scheduled here.
  LobbyCardPackSlot::ScheduleNotification();
}

// Closes the panel that is open in front of the window. If there is none, closes the window.
void GameOption::OnEscape() {
  if (!TouchBlock->active()) {
    OnClick_Close();
    return;
  }
  CloseAllPopup();
  SelectLanguage(VeltraneApp::Instance().UseLanguageType);  // undoes an unconfirmed choice of a language
}

// ---- panels in front of the window ----

// The panels in the order of GameOptionPopup.
static constexpr Ref<SceneObject> GameOption::* Panels[] = {&GameOption::MessagePopupObject,
    &GameOption::LogoutPopupObject, &GameOption::LinkSocialPopupObject, &GameOption::SocialLoginPopupObject,
    &GameOption::CodePopupObject, &GameOption::CodeResultPopupObject, &GameOption::LeavePopupObject,
    &GameOption::CouponPopupObject, &GameOption::LanguagePopupObject};

void GameOption::ShowGameOptionPopup(GameOptionPopup popup_type) {
  UI().FadeOutPreviousScreen();
  CloseAllPopup();
  const Ref<SceneObject> panel = this->*Panels[static_cast<int>(popup_type)];
  if (!panel) return;
  TouchBlock->SetActive(true);
  panel->SetActive(true);
}

void GameOption::CloseAllPopup() {
  if (TouchBlock->active()) UI().FadeOutPreviousScreen();
  for (const auto panel : Panels)
    if (this->*panel) (this->*panel)->SetActive(false);
  for (const Ref<TextInput>& input : {CodePopup_InputField_Password, CodePopup_InputField_PasswordCheck})
    input->SetQuietly("");
  TouchBlock->SetActive(false);
}

void GameOption::ShowMessage(const std::string& message, const std::string& title) {
  if (message.empty()) return;
  MessageTitle->text = title.empty() ? TBL::Text("Popup_Shortage_Title") : title;
  MessageText->text = message;
  ShowGameOptionPopup(GameOptionPopup::None);  // `None` stands for the message panel
}

void GameOptionMenuPopup::OnStart() {
  const std::pair<const std::string&, Ref<Label>> texts[] = {
      {TitleStringID, TitleText}, {DescStringID, DescText}, {CloseStringID, CloseBtnText}, {OkStringID, OkBtnText}};
  for (const auto& [key, label] : texts)
    if (!key.empty() && label) label->text = TBL::Text(key);
}

// ---- toggles ----

namespace {

// An option that is on or off, and the tab on which it is shown.
struct Switch {
  GameOptionTab tab;
  List<Ref<Toggle>> GameOption::* toggles;  // one for "on" and one for "off"
  bool GameOptionInfo::* value;
};
using enum GameOptionTab;
constexpr Switch ScreenShake{Game, &GameOption::GameMenu_Toggle_ScreenShake, &GameOptionInfo::Game_ScreenShake},
    ShowFPS{Game, &GameOption::GameMenu_Toggle_ShowFPS, &GameOptionInfo::Game_ShowFPS},
    ShowSSREffect{Game, &GameOption::GameMenu_Toggle_ShowSSREffect, &GameOptionInfo::Game_ShowSSREffect},
    AllPush{Push, &GameOption::PushMenu_Toggle_AllPush, &GameOptionInfo::Push_All},
    EventPush{Push, &GameOption::PushMenu_Toggle_EventPush, &GameOptionInfo::Push_Event},
    NightPush{Push, &GameOption::PushMenu_Toggle_NightPush, &GameOptionInfo::Push_Night},
    SeasonPush{Push, &GameOption::PushMenu_Toggle_SeasonPush, &GameOptionInfo::Push_Season},
    GamePush{Push, &GameOption::PushMenu_Toggle_GamePush, &GameOptionInfo::Push_Game},
    CardPackPush{Push, &GameOption::PushMenu_Toggle_CardPackUnlockPush, &GameOptionInfo::Push_CardPackUnLock},
    DailyGiftPush{Push, &GameOption::PushMenu_Toggle_DailyGiftPush, &GameOptionInfo::Push_DailyGift};
// The options that AllPush and GamePush switch together.
constexpr std::initializer_list<Switch> AllPushOptions{EventPush, NightPush, SeasonPush},
    GamePushOptions{CardPackPush, DailyGiftPush};

void ShowSelected(const List<Ref<Toggle>>& toggles, int selected) {
  for (int i = 0; i < std::ssize(toggles); ++i) {
    const bool on = i == selected;
    toggles[i]->SetQuietly(on);
    if (const Ref text = toggles[i]->object().GetInChildren<Label>()) text->color = on ? White : Grey;
  }
}

void Show(GameOption& window, const Switch& option) {
  ShowSelected(window.*option.toggles, (*window.CurrentOptionInfo).*option.value ? 0 : 1);
}

// Shows a switch that changes several options at once. While these options differ, it shows neither "on" nor "off".
void ShowGroup(GameOption& window, const Switch& group, std::initializer_list<Switch> options) {
  const auto is_on = [&](const Switch& option) { return (*window.CurrentOptionInfo).*option.value; };
  int selected = -1;
  if (std::ranges::all_of(options, is_on)) selected = 0;
  if (std::ranges::none_of(options, is_on)) selected = 1;
  ShowSelected(window.*group.toggles, selected);
}

void ShowGroups(GameOption& window) {
  ShowGroup(window, AllPush, AllPushOptions);
  ShowGroup(window, GamePush, GamePushOptions);
}

// Returns whether `tab` is open and its toggle at `index` is on. When the player chooses a toggle, the previous toggle
// is switched off, and the handlers of both toggles are called. This check makes the handler of the previous toggle do
// nothing.
bool WasSwitchedOn(const GameOption& window, GameOptionTab tab, const List<Ref<Toggle>>& toggles, int index) {
  return window.CurrentSelectTab == tab && toggles[index]->on();
}

// Called when a toggle of an option changes. `index` is 0 for the toggle "on", and 1 for "off". The dependent options
// get the same value as `option`.
void ApplyToggle(GameOption& window, const Switch& option, int index, std::initializer_list<Switch> dependent = {}) {
  if (!WasSwitchedOn(window, option.tab, window.*option.toggles, index)) return;
  const auto set = [&](const Switch& changed) {
    (*window.CurrentOptionInfo).*changed.value = index == 0;
    Show(window, changed);
  };
  set(option);
  std::ranges::for_each(dependent, set);
  window.CurrentOptionInfo->UpdateGroupSwitches();
  ShowGroups(window);
}

constexpr int MinFrameRate = 30, FrameRateStep = 15;  // frames per second

// The index of the toggle for a frame rate, or -1 if there is no such toggle.
int FrameRateToggle(int rate) {
  constexpr int MaxFrameRate = MinFrameRate + 2 * FrameRateStep;
  const bool has_toggle = rate >= MinFrameRate && rate <= MaxFrameRate && rate % FrameRateStep == 0;
  return has_toggle ? (rate - MinFrameRate) / FrameRateStep : -1;
}

}  // namespace

void GameOption::OnClickGameMenu_FixedFrame(int index) {
  if (!WasSwitchedOn(*this, GameOptionTab::Game, GameMenu_Toggle_FixedFrame, index)) return;
  int& rate = CurrentOptionInfo->Game_FixedFrame;
  // The settings file can contain a frame rate for which there is no toggle, such as 120. The player can't change such
  // a frame rate here.
  if (FrameRateToggle(rate) >= 0) {
    rate = MinFrameRate + FrameRateStep * index;
    VeltraneApp::Instance().SetFrameRate(rate);
  }
  ShowSelected(GameMenu_Toggle_FixedFrame, FrameRateToggle(rate));
}

void GameOption::OnClickGameMenu_ShowFPS(int index) {
  ApplyToggle(*this, ShowFPS, index);
  if (IsShow()) AppInit::ShowFrameLog = CurrentOptionInfo->Game_ShowFPS;
}

void GameOption::OnClickGameMenu_ScreenShake(int index) { ApplyToggle(*this, ScreenShake, index); }
void GameOption::OnClickGameMenu_ShowSSREffect(int index) { ApplyToggle(*this, ShowSSREffect, index); }
void GameOption::OnClickPushMenu_AllPush(int index) { ApplyToggle(*this, AllPush, index, AllPushOptions); }
void GameOption::OnClickPushMenu_EventPush(int index) { ApplyToggle(*this, EventPush, index); }
void GameOption::OnClickPushMenu_NightPush(int index) { ApplyToggle(*this, NightPush, index); }
void GameOption::OnClickPushMenu_SeasonPush(int index) { ApplyToggle(*this, SeasonPush, index); }
void GameOption::OnClickPushMenu_GamePush(int index) { ApplyToggle(*this, GamePush, index, GamePushOptions); }
void GameOption::OnClickPushMenu_CardPackUnlockPush(int index) { ApplyToggle(*this, CardPackPush, index); }
void GameOption::OnClickPushMenu_DailyGiftPush(int index) { ApplyToggle(*this, DailyGiftPush, index); }

// ---- volumes ----

namespace {

// A volume, and the widgets that show and change it.
struct Volume {
  List<Ref<SceneObject>> GameOption::* speakers;  // icons from quiet to loud, of which at most one is shown
  Ref<Slider> GameOption::* slider;
  Ref<Label> GameOption::* number;
  int GameOptionInfo::* value;
  void (SoundManager::*apply)(int);
};
constexpr Volume EffectSound{&GameOption::GameMenu_EffectSound_SpeakerSteps, &GameOption::GameMenu_EffectSoundSlider,
    &GameOption::GameMenu_EffectSound_VolumeText, &GameOptionInfo::Game_EffectSoundVolume,
    &SoundManager::SetEffectSoundVolume};
constexpr Volume BGMSound{&GameOption::GameMenu_BGMSound_SpeakerSteps, &GameOption::GameMenu_BGMSoundSlider,
    &GameOption::GameMenu_BGMSound_VolumeText, &GameOptionInfo::Game_BGMSoundVolume, &SoundManager::SetBGMSoundVolume};

void Show(GameOption& window, const Volume& volume) {
  const int value = (*window.CurrentOptionInfo).*volume.value;
  const int loudness = (value > 0) + (value > 32) + (value > 66);  // 0 shows no speaker, 1 the first one, and so on
  const List<Ref<SceneObject>>& speakers = window.*volume.speakers;
  for (int i = 0; i < std::ssize(speakers); ++i) speakers[i]->SetActive(i + 1 == loudness);
  (window.*volume.number)->text = engine::ToText(value);
}

void MoveSlider(GameOption& window, const Volume& volume) {
  const int value = (*window.CurrentOptionInfo).*volume.value;
  // Unlike Set, SetQuietly doesn't call ApplySlider, which would calculate the volume from the slider's position. A
  // volume of 59 would become 58, since 0.59f * 100 is 58.999996.
  (window.*volume.slider)->SetQuietly(static_cast<float>(value) / 100);
}

void SetVolume(GameOption& window, const Volume& volume, int value) {
  if (std::exchange((*window.CurrentOptionInfo).*volume.value, value) == value) return;
  Show(window, volume);
  (Sounds().*volume.apply)(value);
}

void ApplySlider(GameOption& window, const Volume& volume) {
  if (window.CurrentSelectTab == Game)
    SetVolume(window, volume, static_cast<int>((window.*volume.slider)->value() * 100));
}

void Mute(GameOption& window, const Volume& volume) {
  if (window.CurrentSelectTab != Game) return;
  SetVolume(window, volume, 0);
  MoveSlider(window, volume);
}

}  // namespace

void GameOption::OnValueChanged_Game_EffectSound() { ApplySlider(*this, EffectSound); }
void GameOption::OnValueChanged_Game_BGMSound() { ApplySlider(*this, BGMSound); }
void GameOption::OnClick_Game_EffectSound_Speaker() { Mute(*this, EffectSound); }
void GameOption::OnClick_Game_BGMSound_Speaker() { Mute(*this, BGMSound); }

// ---- showing the current values ----

void GameOption::RefreshUI() {
  const struct {
    GameOptionTab tab;
    Ref<SceneObject> mark, panel;
    Ref<Label> text;
  } tabs[] = {{Game, GameTabOn, GameTabPanel, GameTabText}, {Push, PushTabOn, PushTabPanel, PushTabText},
      {Auth, AuthTabOn, AuthTabPanel, AuthTabText}};
  for (const auto& [tab, mark, panel, text] : tabs) {
    const bool is_current = tab == CurrentSelectTab;
    mark->SetActive(is_current);
    panel->SetActive(is_current);
    text->color = is_current ? White : Pale;
  }
  ShowSelected(GameMenu_Toggle_FixedFrame, FrameRateToggle(CurrentOptionInfo->Game_FixedFrame));
  for (const Switch& option :
      {ScreenShake, ShowFPS, ShowSSREffect, EventPush, NightPush, SeasonPush, CardPackPush, DailyGiftPush})
    Show(*this, option);
  ShowGroups(*this);
  for (const Volume& volume : {EffectSound, BGMSound}) {
    Show(*this, volume);
    MoveSlider(*this, volume);
  }
  ShowAccountTab();
  ShowJewels();
  VersionInfoText->text = engine::Format("Ver {0}", Network().VersionInfo);
}

void GameOption::ShowJewels() {
  CashValueText->text = User().Jewel_Text();
  ChargedCashValueText->text = User().ChargedJewel_Text();
}
