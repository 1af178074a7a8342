// The pager, in which the player swipes between the pages of the lobby, and the buttons that open other screens.
#include "lobby/panel_holder.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/user_info_manager.h"
#include "app/app_init.h"
#include "core/tween.h"
#include "engine/device.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_character.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_menu.h"
#include "lobby/matching_packets.h"
#include "lobby/profile_packets.h"
#include "net/network_manager.h"
#include "progression/event_mode_panel.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "ui/canvas_scaler_setting.h"
#include "ui/red_dot.h"
#include "ui/ui_manager.h"

COMPONENT(PanelHolder, Component) {
  FIELDS(gap, easing, scrollbar, tabSlider, scrollRect, layout, panels, rectList, checkMark, tweenGroups,
      LobbyMenuObject, menu)
  OPTIONAL(TouchBlock)
  FIELDS(NickNameText, cashText, goldText, trophyText, royalPassText, levelText, expText, classText,
      GuideMissionClearText, royalPassGauge, seasonPassIcon, levelGauge, levelFrame, characterIcon, characterIconBG,
      characterIconDeco, questIcon, questGauge, classGuage, classIcon, classLevelUpMark, guideMissionGauge)
  FIELDS(seasonPassGoldRecevieObj, seasonPassRewardRecevieObj, NolloPassCheck, NolloPassNotice, guideMissionClearObj,
      guideMissionGaugeObj, GuideMissionTweenObj, GuideMissionActionTween, CharacterPos, LobbyCardPackSlotList,
      GoldArrivalImage, CashArrivalImage, TrophyArrivalImage)
  FIELDS(Gold_ParticleEnd, Cash_ParticleEnd, Trophy_ParticleEnd, Stamp_ParticleEnd, NolloLevel_ParticleEnd)
  OPTIONAL(AvatarEffectPos)
  FIELDS(RedDotList, PVPBtn, PVP_GMEventEffect, PVP_GMEvent_RewardIcon, PVP_GMEvent_RewardCount, PVP_GMEvent_Duration)
  FIELDS(ModeUI, Maze_InfoText, COOP_InfoText, Maze_Block, COOP_Block, RandomDeckModeUI, RandomDeckModeTitle,
      RandomDeckModeBanner, RandomDeckModeDesc)
  FIELDS(MoveDistance_Top, MoveDistance_Bottom)
  OPTIONAL(LobbyEtcEffectObject, MatchingEffectPanel_Top1, MatchingEffectPanel_Top2, MatchingEffectPanel_Bottom1,
      MatchingEffectPanel_Bottom2)
  CALLS(OnClick, OnToggle, OnClickQuest, OnClickGuideMission, OnClickMail, OnClickProfile, OnClickClassProgress,
      OnClickSeasonPass, OnClickBuyNolloPass, OnClickCash, OnClickGold)
  CALLS(OnClickPVPBattle, OnClickMode, OnClickMazeBattle, OnClickCooperation, OnClickDeathMatchEventMode,
      OnClickFriendly, OnClickRandomDeckBattleEnter)
  CALLS(OnClickTestTutorial, OnClickShowFrameLog, OnClickMazeTestEnter1, OnClickMazeTestEnter2, OnClickMazeTestEnter3,
      OnClickMazeTestEnter4, OnClickMazeTestEnter5, OnClickMazeTestEnter6, LoginTest, Test)
}

// If two pages are partly visible, the left page is the current one until more than this fraction of it is hidden.
static constexpr float MaxHiddenFraction = 0.7f;
// A drag that is too short to reach another page still turns the page if the pointer's last movement is longer than
// this (in pixels).
static constexpr float MinFlick = 14;
// After a drag, the pager moves to its target by this fraction of the remaining distance in each frame.
static constexpr float ApproachPerFrame = 0.1f;
static constexpr float SnapDistance = 2e-5f;  // at this distance (less than a pixel), the pager jumps to its target

// ---- start and frames ----

void PanelHolder::OnStart() {
  ClearRedDotContentsUpdateInfo();
  for (int i = 0; i < MenuCount; ++i) Pos[i] = PositionOf(i);
  targetPos = scrollbar->value();
  InitUIScale();
  SeasonPassUpdate();
  SetLobbyAvatar(User().CurAvatarID);
  SetLobbyAvatarEffect(User().m_iClass, /*shows_change_effect=*/false);
  SetVisibleClassLevelUPMark(User().HasUnseenClass);
  if (UI().IsTutorial && LobbyCharacter)
    if (const auto face = LobbyCharacter->GetInChildren<::LobbyCharacter>()->Face) face->touchable = false;
  if (Network().PrevBattleZoneType != BattleZoneType::None)
    DirectSetIndex(Home, /*keeps_layout=*/false);
  else
    OnClick(Home);
  CheckLobbyRewardItemProcess = EnableLobbyProcess = false;
  User().AmountsChanged.Add({this, [] { UI().UpdateUserData(); }});
}

void PanelHolder::OnShown() {
  StartRoutine(UIScale());
  CheckLobbyRewardItemProcess = false;
}

void PanelHolder::OnFrame() {
  // After a change of the canvas's width, parts of two pages would be visible until UIScale fits the pages.
  const Ref<Canvas> canvas = UI().LobbyUICanvas;
  if (canvas && layout->rect().width != canvas->object().rectangle()->rect().width * MenuCount) InitUIScale();
  tabSlider->SetQuietly(scrollbar->value());
  if (!isDrag) ApproachTarget();
  ProcessRedDotContentsUpdateInfo();
  ProcessWindowQueue();
}

void PanelHolder::ApproachTarget() {
  const float position = scrollbar->value();
  if (position == targetPos) return;
  const bool is_close = std::abs(targetPos - position) < SnapDistance;
  scrollbar->Set(is_close ? targetPos : engine::Lerp(position, targetPos, ApproachPerFrame));
}

void PanelHolder::SetHolder() {
  UpdateUserInfo();
  if (const Ref scaler = object().GetInParent<CanvasScalerSetting>())
    scaler->AddResolutionCheck({this, [this] { UpdateUI(); }});
}

bool PanelHolder::IsUncovered() const { return UI().currentUI == CurrentUIType::Lobby && !UI().IsPageCovered(); }

// ---- layout ----

void PanelHolder::UpdateUI() { StartRoutine(UIScale()); }

// Fits the pages to the canvas. Waits first, because the canvas may not have its new size yet.
Routine PanelHolder::UIScale() {
  co_await Seconds{0.1f};
  InitUIScale();
}

void PanelHolder::InitUIScale() {
  const engine::Rect area = UI().LobbyUICanvas->object().rectangle()->rect();
  layout->SetSize({area.width * MenuCount, area.height});
  for (size_t i = 0; i < panels.size(); ++i) {
    panels[i]->SetSize({area.width, area.height});
    panels[i]->SetLocalPosition({area.width * static_cast<float>(i), 0, 0});
  }
  if (isDrag || ButtonPanelMoveOn) return;
  scrollbar->Set(targetPos);  // keeps the same page in view
  scrollRect->SetHorizontalPosition(targetPos);
}

// ---- moving to another page ----

// Called before the player leaves the current page. If this page is the deck editor, clears its selection.
void PanelHolder::ResetDeckSelection() {
  if (curIndex != Deck) return;
  if (const Ref<LobbyDeckInfo> deck = UI().lobbyDeckInfo) deck->OnReleasePage();
}

void PanelHolder::TurnToPage(int index, float seconds) {
  ResetDeckSelection();
  StartMove(PositionOf(index), seconds);
  targetIndex = curIndex = index;
}

void PanelHolder::OnClick(int index, bool skips_motion) {
  if (index == curIndex && !skips_motion) return;
  if (skips_motion) isDrag = false;
  TurnToPage(index, skips_motion ? 0 : easing);
  SetLobbyMenuToggle(index);
}

void PanelHolder::DirectSetIndex(int index, bool keeps_layout) {
  if (index == curIndex) return;
  if (!keeps_layout) InitUIScale();
  TurnToPage(index, /*seconds=*/0);
  if (!keeps_layout) {
    curPos = targetPos;
    tabSlider->SetQuietly(targetPos);
  }
  // Hides the highlight of the previous tab without its closing motion.
  for (const Ref<TweenGroup>& group : tweenGroups)
    if (group) group->SetObjectActive(false);
  OnToggle(index);
  MissionAction();
}

void PanelHolder::StartMove(float end_position, float seconds) {
  if (swipeCo) swipeCo->Stop();  // this also makes swipeCo empty
  ButtonPanelMoveOn = true;
  if (seconds > 0) swipeCo = StartRoutine(SmoothMove(scrollbar->value(), end_position, seconds));
  if (!swipeCo) FinishMove(end_position);  // `seconds` is 0, or the lobby is hidden, so that no routine can start
}

void PanelHolder::FinishMove(float end_position) {
  targetPos = end_position;
  scrollbar->Set(end_position);
  ButtonPanelMoveOn = false;
}

Routine PanelHolder::SmoothMove(float start_position, float end_position, float seconds) {
  // Hiding the lobby stops this routine. Even then, ButtonPanelMoveOn must become false: ProcessWindowQueue opens no
  // window while it is true.
  const engine::Finally done{{this, [this, end_position] {
    targetPos = end_position;
    ButtonPanelMoveOn = false;
  }}};
  for (float progress = 0; progress <= 1;) {
    progress += engine::Clock::delta / seconds;
    const float fraction = std::min(progress, 1.f);
    scrollbar->Set(engine::Lerp(start_position, end_position, fraction * fraction * (3 - 2 * fraction)));
    co_await NextFrame{};
  }
  scrollbar->Set(end_position);
}

// Sets targetIndex to the page in view, and returns the scrollbar position of this page.
float PanelHolder::SetPos() {
  const float position = scrollbar->value();
  for (int i = 0; i < MenuCount; ++i) {
    if (position >= Pos[i] + gap * MaxHiddenFraction || position <= Pos[i] - gap * MaxHiddenFraction) continue;
    targetIndex = i;
    return Pos[i];
  }
  return 0;
}

void PanelHolder::OnBeginDrag(const engine::PointerEvent&) {
  if (IsShowMatchingEffect) return;
  if (swipeCo) swipeCo->Stop();  // the pager follows the finger now
  curPos = SetPos();
  curIndex = targetIndex;
}

void PanelHolder::OnDrag(const engine::PointerEvent&) {
  if (!IsShowMatchingEffect) isDrag = true;
}

void PanelHolder::OnEndDrag(const engine::PointerEvent& event) {
  if (IsShowMatchingEffect) return;
  isDrag = false;
  targetPos = SetPos();
  const bool was_drag_short = targetPos == curPos;
  const bool has_previous_page = curPos - gap >= 0, has_next_page = curPos + gap <= 1.01f;  // 0.01 for rounding errors
  if (was_drag_short && event.delta.x > MinFlick && has_previous_page) {
    targetPos = curPos - gap;
    --targetIndex;
  } else if (was_drag_short && event.delta.x < -MinFlick && has_next_page) {
    targetPos = curPos + gap;
    ++targetIndex;
  }
  const Ref<LobbyDeckInfo> deck = UI().lobbyDeckInfo;
  if (deck && curIndex == Deck && targetIndex != Deck) {
    ResetDeckSelection();
    deck->SetScrollRefresh();
  }
  curIndex = targetIndex;
  SetLobbyMenuToggle(targetIndex);
}

// ---- the tabs ----

void PanelHolder::OnToggle(int index) {
  const auto tab = static_cast<size_t>(index);
  for (const Ref<SceneObject>& mark : checkMark) mark->SetActive(false);
  checkMark[tab]->SetActive(true);
  if (tweenGroups[tab]) tweenGroups[tab]->SetObjectActive(true);
}

void PanelHolder::SetLobbyMenuToggle(int index) {
  const auto tab = static_cast<size_t>(index);
  const Ref<TweenGroup> group = tweenGroups[tab];
  // A tab that the player has left keeps its highlight until it has closed. Only the current tab has both a highlight
  // and a check mark.
  const bool is_current = group && group->object().active() && checkMark[tab]->active();
  if (is_current) return;
  static constexpr const char* Views[] = {"Shop", "Deck", "Lobby"};
  if (index <= Home) AnalyticsEventManager::Instance().SendAE_LogView("MainActivity", Views[tab]);
  for (const Ref<TweenGroup>& highlight : tweenGroups)
    if (highlight && highlight->object().active()) highlight->Reverse(nullptr);
  for (const Ref<SceneObject>& mark : checkMark) mark->SetActive(false);
  checkMark[tab]->SetActive(true);
  if (group) {
    group->SetObjectActive(false);
    group->SetObjectActive(true);  // plays the highlight from the start
  }
  // On the pages Home and Events, the top bar shows the new amounts after the battle rewards have flown there. On the
  // other pages, it shows them at once, since the player may want to spend them there.
  if (!IsBattleTab() && !UI().UnshownRewards.empty()) UpdateUserInfo();
  MissionAction();
  const Ref<EventModePanel> events = UI().LobbyEventModePanel;
  if (index == Events && events) events->RefreshEventModeUI();
}

// ---- other screens ----

void PanelHolder::OnClickQuest() { UI().ShowQuestUI(); }
void PanelHolder::OnClickGuideMission() { UI().SetGuideMissionUI(); }
void PanelHolder::OnClickMail() { UI().SetMailUI(); }
void PanelHolder::OnClickSeasonPass() { UI().SetSeasonPassUI(); }

void PanelHolder::OnClickProfile() { NetworkVeltrane::SendUserProfileLoad(User().AccountUID, /*shard_id=*/0); }

void PanelHolder::OnClickClassProgress() {
  UI().UIChangeEffect([] { UI().SetClassProgressUI(); }, nullptr, /*play_transition_effect=*/true);
}

void PanelHolder::OnClickBuyNolloPass() {
  if (User().m_bSeasonPass) return;
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
      UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr);
}

void PanelHolder::OnClickCash() {
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType::Cash, /*mentions_shortage=*/false, nullptr);
}

void PanelHolder::OnClickGold() {
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType::Gold, /*mentions_shortage=*/false, nullptr);
}

// ---- for developers ----

void PanelHolder::OnClickTestTutorial() {
  UI().IsTutorial = true;
  User().tutorialStep = static_cast<int>(TutorialID::EndTutorial) - 1;  // the bits of all steps before EndTutorial
  StartPracticeMatch();
}

void PanelHolder::OnClickShowFrameLog() { AppInit::ShowFrameLog = !AppInit::ShowFrameLog; }

void PanelHolder::TestMaze(int stage_id) { NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, stage_id); }

void PanelHolder::Test() {
  AppsFlyerManager::Instance().SendAFEvent("fb_mobile_tutorial_completion",
      {{"fb_content_id", "sentFriendRequest"}, {"fb_description", "sentFriendRequest??"}, {"fb_success", "1"}});
}
