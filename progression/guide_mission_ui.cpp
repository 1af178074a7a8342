#include "progression/guide_mission_ui.h"

#include <algorithm>

#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "engine/input.h"
#include "lobby/panel_holder.h"
#include "progression/mission_packets.h"
#include "progression/sub_mission_slot.h"
#include "tables/mission_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"
#include "ui/scrolling.h"
#include "ui/ui_manager.h"

COMPONENT(GuideMissionUI, PageUI) {
  FIELDS(left, mid, right, content, scrollRect, characterImage, CharacterLine, Title, Sub, MissionTitle, LeftBtn,
      RightBtn, RewardItem, Gauge, GaugeText, RewardReciveOn, ReceiveComplete, startColor, endColor, ActionCurve)
  CALLS(LeftMove, RightMove, OnClickMissionReward, OnClickLobby)
}

using engine::Input;

void GuideMissionUI::OnShown() {
  PageUI::OnShown();
  GuideMissionChapterUpdate();
}

// ---- the pages, one for each mission of the chapter ----

void GuideMissionUI::GuideMissionChapterUpdate() {
  delays_next_mission_ = false;
  const auto chapter = TBL::CHAPTERMISSIONDATA_TABLE::FindById(User().MissionChapterID);
  if (!chapter) return;
  MissionPageList = chapter->MissionGroup;
  const std::string title = TBL::Text(chapter->ChapterTitleText);
  Title->text = title;
  Title->SetObjectActive(!title.empty());
  GuideMissionUpdate(/*mission_id=*/0, /*scroll=*/true);
}

void GuideMissionUI::GuideMissionUpdate(int mission_id, bool scroll) {
  const int current = mission_id ? mission_id : User().MissionID;
  ActiveMissionPage = PageOf(current);
  if (const auto mission = TBL::MISSIONDATA_TABLE::FindById(current)) SetMissionPage(*mission, scroll);
}

void GuideMissionUI::OnMissionUpdate(bool is_same_mission) {
  if (delays_next_mission_) return;
  if (is_same_mission)
    GuideMissionUpdate(/*mission_id=*/0, /*scroll=*/true);
  else
    GuideMissionChapterUpdate();
}

int GuideMissionUI::PageOf(int mission) const {
  const auto found = std::ranges::find(MissionPageList, mission);
  return found == MissionPageList.end() ? -1 : static_cast<int>(found - MissionPageList.begin());
}

void GuideMissionUI::SetMissionPage(const TBL::MISSIONDATA& mission_data, bool scroll) {
  if (EffectAction) EffectAction->Complete();
  CurMissionPageIndex = PageOf(mission_data.MissionID);
  LeftBtn->SetObjectActive(CurMissionPageIndex > 0);
  RightBtn->SetObjectActive(CurMissionPageIndex + 1 < static_cast<int>(MissionPageList.size()));
  ShowMission(mission_data);
  ShowSteps(mission_data.SubMissionGroup);
  ShowProgress(static_cast<int>(mission_data.SubMissionGroup.size()));
  StartRoutine(ShowCurrentStep(scroll));
}

void GuideMissionUI::ShowMission(const TBL::MISSIONDATA& mission) {
  if (const std::string title = TBL::Text(mission.MissionTitleText); !title.empty()) {
    Sub->text = title;
    MissionTitle->text = engine::Format("[{0}]", title);
  }
  RewardItem->SetIcon(mission.RewardItemID, mission.RewardItemAmount, SpriteAlignment::TopLeft,
      SpriteAlignment::BottomLeft, /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
  if (ShowsPassedMission() || ShowsFutureMission())
    CharacterLine->text = TBL::Text(ShowsPassedMission() ? "Mission_Info_Complete" : "Mission_Info_Unable");
}

void GuideMissionUI::ShowSteps(const List<int>& steps) {
  while (slotList.size() < steps.size()) {
    const Ref<SceneObject> slot = PrefabConstData::Make("GuideMissionSlot", *content);
    slot->SetSiblingIndex(0);
    slotList.push_back(slot->Get<SubMissionSlot>());
  }
  const auto& reached_steps = User().subMissionList;
  for (size_t i = 0; i < slotList.size(); ++i) {
    SubMissionSlot& slot = *slotList[i];
    const bool is_last = i + 1 == steps.size();
    slot.ActiveEffect->SetObjectActive(false);
    slot.SetObjectActive(false);
    if (i >= steps.size()) continue;
    if (ShowsPassedMission())
      slot.SetAllClearSlot(steps[i], is_last);
    else if (ShowsFutureMission())
      slot.SetPrevSlot(steps[i], is_last);
    else
      slot.SetSlot(steps[i], i < reached_steps.size() ? reached_steps[i] : nullptr, is_last);
  }
}

void GuideMissionUI::ShowProgress(int step_count) {
  const auto rewarded_steps =
      std::ranges::count_if(User().subMissionList, [](const auto& step) { return step->isGetReward; });
  int done = static_cast<int>(rewarded_steps);
  if (ShowsPassedMission()) done = step_count;
  if (ShowsFutureMission()) done = 0;
  ShowFraction(*Gauge, *GaugeText, done, step_count);
  ReceiveComplete->SetActive(ShowsPassedMission() || User().MissionAllClear);
  RewardReciveOn->SetActive(done == step_count && !ReceiveComplete->active());
}

Routine GuideMissionUI::ShowCurrentStep(bool scroll) {
  co_await NextFrame{};  // new slots have no position until the next frame, so the page can't scroll to them yet
  if (CurMissionPageIndex != ActiveMissionPage) {
    constexpr float LastStep = 1, FirstStep = 0;  // scroll positions
    if (scroll) scrollRect->SetVerticalPosition(ShowsPassedMission() ? LastStep : FirstStep);
    co_return;
  }
  // After the player has completed a mission, this is 0 until the server sends the first step of the next mission.
  const size_t reached_count = User().subMissionList.size();
  if (reached_count == 0 || reached_count > slotList.size()) co_return;
  const SubMissionSlot& newest_slot = *slotList[reached_count - 1];
  if (scroll) SetSelectUI(newest_slot.object());
  const auto step = TBL::SUBMISSIONDATA_TABLE::FindById(newest_slot.subMissionID);
  if (!step) co_return;
  CharacterLine->text = TBL::Text(User().MissionAllClear ? "Mission_Info_Complete" : step->SubTipText);
  characterImage->sprite = step->SubTipIconPath;
  if (std::exchange(User().MissionSlotAction, false) && !User().MissionAllClear) HighlightStep(newest_slot);
}

void GuideMissionUI::SetSelectUI(const SceneObject& obj) {
  scrollRect->StopMoving();
  scrollRect->SetVerticalPosition(CenteredScrollPosition(*scrollRect, obj));
}

void GuideMissionUI::HighlightStep(const SubMissionSlot& slot) {
  constexpr float Delay = 0.2f, Duration = 1;  // seconds
  const Ref<Picture> effect = slot.ActiveEffect;
  Motion& motion = Motion::To(*effect, &Picture::color, endColor, Duration).Delay(Delay).Eased(ActionCurve);
  motion.OnStarted = {effect, [effect, color = startColor] {
    effect->color = color;
    effect->SetObjectActive(true);
  }};
  motion.OnComplete = {effect, [effect] { effect->SetObjectActive(false); }};
  EffectAction = &motion;
}

Vector3 GuideMissionUI::RewardPosition(int sub_mission_id) const {
  const auto slot = First(slotList, &SubMissionSlot::subMissionID, sub_mission_id);
  return slot ? engine::WorldPosition(slot->itemIcon->object()) : Vector3();
}

// ---- turning the pages ----

void GuideMissionUI::TurnPage(const Ref<Button>& button, int direction) {
  if (!button->object().active()) return;
  ActiveMissionPage = PageOf(User().MissionID);
  const int mission = MissionPageList[CurMissionPageIndex + direction];
  if (const auto row = TBL::MISSIONDATA_TABLE::FindById(mission)) SetMissionPage(*row, /*scroll=*/true);
}

void GuideMissionUI::OnFrame() {
  if (Input::PressedThisFrame()) BeginSwipe();
  if (startDragRect) ContinueSwipe();
  if (startDragRect && Input::ReleasedThisFrame()) EndSwipe();
}

static bool IsTouched(const Ref<Rectangle>& zone) { return Input::IsOver(zone->object(), Input::Position()); }

void GuideMissionUI::BeginSwipe() {
  isChange = false;
  startDragRect = nullptr;
  const SceneObject* touched = Input::TouchableAt(Input::Position());
  if (!touched || !touched->GetInParent<GuideMissionUI>()) return;  // the touch is on a popup or outside this page
  if (IsTouched(left))
    startDragRect = left;
  else if (IsTouched(right))
    startDragRect = right;
}

void GuideMissionUI::ContinueSwipe() {
  const Vector2 movement = Input::Movement();
  if (movement == Vector2()) return;
  const bool is_vertical = std::abs(movement.x) < std::abs(movement.y);
  if (is_vertical) {
    startDragRect = nullptr;  // the player is scrolling the list, not turning the page
    return;
  }
  const Ref<Rectangle>& opposite_side = startDragRect == left ? right : left;
  isChange = IsTouched(mid) || IsTouched(opposite_side);
}

void GuideMissionUI::EndSwipe() {
  const bool began_left = std::exchange(startDragRect, nullptr) == left;
  if (!isChange) return;
  if (began_left)
    LeftMove();
  else
    RightMove();
}

// ---- buttons ----

void GuideMissionUI::OnClickMissionReward() {
  if (!ReceiveComplete->active() && CurMissionPageIndex == ActiveMissionPage) NetworkVeltrane::SendMissionReward();
}

void GuideMissionUI::OnClickClose(Action<> callback) {
  const Action<> while_covered{this, [] {
    User().MissionAction = false;  // keeps the lobby from announcing a step that the player has seen here
    UI().LobbyUIPanelHolder->UpdateLobbyGuideMissionIcon();
    RefreshDot(RedDotContentsType::GuideMission);
  }};
  LeaveForLobby(Transition::BehindPicture, while_covered, callback);
}
