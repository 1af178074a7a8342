#include "progression/maze.h"

#include "account/user_info_manager.h"
#include "core/device_config_manager.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/maze_item.h"
#include "progression/mode_packets.h"
#include "shop/mobile_ads_manager.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "ui/common_popup.h"
#include "ui/item_icon.h"
#include "ui/screen_transition.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::C2S_User_MazeTheme_Change, NetworkVeltrane::C2S_User_MazeTheme_CountCharge;
using TBL::MAZEMAPDATA_TABLE, TBL::Text;

COMPONENT(Maze, BattleEntryPage) {
  FIELDS(scrollView, toggleGroup, info, Banner, Title, PlayCount, ThemeChangeBtn, ThemeChangeBtnText, EffectObject)
  OPTIONAL(AdsTestBtn)
  CALLS(OnClickThemeChange, OnClickAdsTestButton, OnClickLobby)
}

static constexpr int ThemeChangeSound = 100062;
static constexpr float ScrollTime = 0.3f;
static constexpr float PauseAfterChange = 0.5f;
static const char* const LastStageKey = "LASTPLAY_PVE_MAZEID";
static const char* const LastResultKey = "LASTPLAY_PVE_RESULT";

void Maze::OnStart() {
  if (!User().CheckTutorial(TutorialID::MazeUIComplete)) TutorialAgent::Instance().StartMazeUI();
}

void Maze::OnShown() {
  PageUI::OnShown();
  if (ThemeChangeTransition) ThemeChangeTransition->SetObjectActive(false);
  SetMazePage(User().MazeThemeID);
  NeedWatchAdRequest = false;
  if (AdsTestBtn) AdsTestBtn->SetObjectActive(false);
}

void Maze::OnFrame() {
  if (UI().CurrentSceneFadeOutState == SceneFadeOutState::Play) return;
  // NeedWatchAdRequest is true if the player has just agreed, in a popup, to watch an advert.
  if (std::exchange(NeedWatchAdRequest, false)) WatchAdsAfterThemeChangeCountCharge();
  ShowLastBattleRewards();
}

// ---- the stages ----

void Maze::SetMazePage(int maze_theme_id) {
  for (const Ref<MazeItem>& item : std::exchange(list, {})) item->object().Destroy();
  mazeData = TBL::MAZETHEMEDATA_TABLE::FindById(maze_theme_id);
  if (!mazeData) return;
  for (const int stage : mazeData->MazeID) {
    const Ref<SceneObject> item_object = PrefabConstData::Make("MazeItem", scrollView->content->object());
    if (!item_object) break;
    const Ref<MazeItem> item = item_object->Get<MazeItem>();
    item->index = static_cast<int>(list.size());
    item->maze = this;
    item->toggle->group = toggleGroup;
    item->SetMazeData(stage);
    list.push_back(item);
  }
  Title->text = Text(mazeData->MazeMapNameID);
  Banner->sprite = mazeData->ThemeBannerID;
  info->string_ID = mazeData->InfoTooltipID;
  ShowTries();
  RefreshThemeChangeInfo();
  scrollView->SetVerticalPosition(1);
}

void Maze::ShowTries() {
  PlayCount->text = engine::Format(Text("PVE_TryCount"), User().GetUserTicketItemCount(UserItemType::PVETicket));
}

// Each day brings new tries. If the day also brings a new theme, RecvMazeThemeChange shows the theme.
void Maze::RefreshDailyContent() {
  ShowTries();
  for (const Ref<MazeItem>& item : list) item->SetMazeData(item->MazeID);
}

int StageToOpen(const List<int>& stages, int last_played, bool won, int highest_cleared) {
  const bool comes_from_battle = last_played > 0;
  const bool has_won_highest_stage = won && highest_cleared == last_played;
  const bool advances = highest_cleared > 0 && (!comes_from_battle || has_won_highest_stage);
  const auto highest = advances ? MAZEMAPDATA_TABLE::FindById(highest_cleared) : nullptr;
  if (!highest) return last_played;
  const auto next = std::ranges::find_if(stages, [&](int stage) {
    const auto row = MAZEMAPDATA_TABLE::FindById(stage);
    return row && row->Lv == highest->Lv + 1;
  });
  return next == stages.end() ? last_played : *next;
}

void Maze::SelectFirstSlot() {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  LastPlayMazeID = device.GetInt(LastStageKey, 0);
  const int stage_to_open = StageToOpen(mazeData ? mazeData->MazeID : List<int>(), LastPlayMazeID,
      device.GetInt(LastResultKey, 0) > 0, User().GetLastClearedMazeID(User().MazeThemeID));
  for (const Ref<MazeItem>& item : list)
    if (item->MazeID == stage_to_open) item->toggle->Set(true);
  device.SetInt(LastStageKey, 0);
  device.SetInt(LastResultKey, 0);
}

void Maze::Refresh() {
  toggleGroup->SetAllOff();
  scrollView->SetVerticalPosition(0);
}

// Scrolls until the whole unfolded stage is visible. If it doesn't fit into the view, shows its top.
void Maze::SetScrollViewCardSelectContens(int index) {
  const float top = static_cast<float>(index) * MazeItem::ClosedHeight;  // all stages above are folded
  const float bottom = top + MazeItem::OpenHeight;
  const float view_top = scrollView->content->object().position->y;
  const float view_bottom = view_top + scrollView->object().rectangle()->rect().height;
  if (view_top > top)
    SetScrollPos(top - view_top, ScrollTime);
  else if (bottom > view_bottom)
    SetScrollPos(std::min(bottom - view_bottom, top - view_top), ScrollTime);
}

void Maze::SetScrollPos(float distance, float seconds) {
  SceneObject& content = scrollView->content->object();
  if (scroll_motion_) scroll_motion_->Kill();
  scrollView->StopMoving();
  scrollView->vertical = false;  // the player can't scroll until the motion ends
  scroll_motion_ = &Motion::Y(content, content.position->y + distance, seconds).Eased(MazeItem::SmoothStep);
  scroll_motion_->OnComplete = {this, [this] { scrollView->vertical = true; }};
}

Vector3 Maze::GetRewardEffectPosition() const {
  for (const Ref<MazeItem>& item : list)
    if (item->MazeID == LastPlayMazeID)
      return engine::WorldPosition(item->MazeBG ? item->MazeBG->object() : item->object());
  return engine::WorldPosition(object());
}

// ---- changing the theme ----

void Maze::RefreshThemeChangeInfo() {
  ThemeChangeBtnText->text = engine::Format(Text("PVE_ChangeThemeCount"), User().MazeThemeChangeRemainCount);
}

void Maze::OnClickThemeChange() {
  const std::string title = Text("Popup_ChangeMazeTheme_Title"), ok = Text("Button_Ok"), close = Text("Button_Close");
  const int adverts_left = User().MazeThemeChangeChargeRemainCount, max_adverts = User().MazeThemeChangeChargeMaxCount;
  if (User().MazeThemeChangeRemainCount > 0) {
    if (!Network().CanBeginRequest<C2S_User_MazeTheme_Change>()) return;  // the last request is still unanswered
    const Action<> change{this, [theme = User().MazeThemeID] {
      // A new day may have changed the theme while the popup was open. Then nothing is sent, since the player wanted to
      // replace the old theme, not the new one.
      if (User().MazeThemeID == theme) NetworkVeltrane::SendMazeThemeChange();
    }};
    CommonPopup::ShowCommonPopup(title,
        engine::Format(Text("Popup_ChangeMazeTheme_Info_1"), User().MazeThemeChangeRemainCount), ok, close, change,
        nullptr);
  } else if (adverts_left > 0) {
    if (!Network().CanBeginRequest<C2S_User_MazeTheme_CountCharge>()) return;
    CommonPopup::ShowCommonPopup(title, engine::Format(Text("Popup_ChangeMazeTheme_Info_2"), adverts_left, max_adverts),
        ok, close, {this, [this] { NeedWatchAdRequest = true; }}, nullptr);
  } else {
    CommonPopup::ShowNotice(title, engine::Format(Text("Popup_ChangeMazeTheme_Info_3"), adverts_left, max_adverts));
  }
}

void Maze::WatchAdsAfterThemeChangeCountCharge() {
  MobileAdsManager& adverts = MobileAdsManager::Instance();
  if (!Network().CanBeginRequest<C2S_User_MazeTheme_CountCharge>() ||
      !adverts.IsEnableWatchAds(/*show_error_message=*/true))
    return;
  adverts.WatchAd(
      ADRequestType::ChargeMazeTheme, {&Network(), [](int) { NetworkVeltrane::SendMazeThemeChangeCountCharge(); }});
}

void Maze::OnClickAdsTestButton() {
  MobileAdsManager& adverts = MobileAdsManager::Instance();
  if (adverts.IsEnableWatchAds(/*show_error_message=*/true)) adverts.WatchAd(ADRequestType::Test, nullptr);
}

void Maze::RecvMazeThemeChange(int, bool is_auto_update) {
  const Action<> play_change{this, [this] { StartRoutine(PlayThemeChangeEffect()); }};
  if (!is_auto_update) {
    play_change();
    return;
  }
  // play_change is passed twice, so that the new theme also appears if the player closes the popup without pressing OK.
  CommonPopup::ShowCommonPopup(Text("Popup_ResetMazeTheme_Title"), Text("Popup_ResetMazeTheme_Info_1"),
      Text("Button_Ok"), play_change, play_change);
}

Routine Maze::PlayThemeChangeEffect() {
  if (!ThemeChangeTransition)
    if (const Ref<SceneObject> transition = PrefabConstData::Make("MazeTransition", *EffectObject))
      ThemeChangeTransition = transition->Get<ScreenTransition>();
  Sounds().PlaySound(ThemeChangeSound);
  if (!ThemeChangeTransition) co_return;
  IsPlayThemeChangeEffect = true;
  const engine::Finally done{{this, [this] { IsPlayThemeChangeEffect = false; }}};
  ThemeChangeTransition->Cover();
  co_await Seconds{ThemeChangeTransition->duration + PauseAfterChange};
  SetMazePage(User().MazeThemeID);  // reads the theme only now, since it may have changed again during the wait
  ThemeChangeTransition->Uncover();
  co_await Seconds{ThemeChangeTransition->duration};
  SelectFirstSlot();
  co_await Seconds{PauseAfterChange};
}

void Maze::OnClickClose(Action<> callback) {
  if (!IsPlayThemeChangeEffect) LeaveForLobby(Transition::BehindPicture, {this, [this] { Refresh(); }}, callback);
}
