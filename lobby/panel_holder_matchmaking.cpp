// During matchmaking, the panels of the lobby slide away to make room for the waiting screen.
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "lobby/lobby_character.h"
#include "lobby/matching_ui.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "protocol/battle_zone_generated.h"
#include "ui/ui_manager.h"

static constexpr float SlideTime = 0.35f;  // seconds
// The panels slide by their heights plus these distances, so that they leave the screen completely.
static constexpr float ExtraDistanceTop = 100, ExtraDistanceBottom = 300;
static constexpr bool Up = true, Down = false;  // values for is_up_move, the last parameter of PlayMatchingEffect

void PanelHolder::MatchingEffectInitialize() {
  if (std::exchange(IsMatchingEffectInitialize, true)) return;
  if (!MatchingEffectPanel_Top1 || !MatchingEffectPanel_Top2 || !MatchingEffectPanel_Bottom1 ||
      !MatchingEffectPanel_Bottom2)
    return;
  // Stores the panel's rectangle and position, and returns its height.
  const auto measure = [](SceneObject& panel, Ref<Rectangle>& rectangle, Vector3& origin) {
    rectangle = panel.rectangle();
    origin = panel.position;
    return rectangle ? rectangle->rect().height : 0;
  };
  MoveDistance_Top += measure(*MatchingEffectPanel_Top1, Top1RectTransform, OriginPosition_Top1);
  MoveDistance_Top += measure(*MatchingEffectPanel_Top2, Top2RectTransform, OriginPosition_Top2);
  MoveDistance_Bottom += measure(*MatchingEffectPanel_Bottom1, Bottom1RectTransform, OriginPosition_Bottom1);
  MoveDistance_Bottom += measure(*MatchingEffectPanel_Bottom2, Bottom2RectTransform, OriginPosition_Bottom2);
  MoveDistance_Top += ExtraDistanceTop;
  MoveDistance_Bottom += ExtraDistanceBottom;
  IsEnableMatchingEffect = Top1RectTransform && Top2RectTransform && Bottom1RectTransform && Bottom2RectTransform;
}

void PanelHolder::ResetMatchingEffectPanel() {
  Top1RectTransform->object().position = OriginPosition_Top1;
  Top2RectTransform->object().position = OriginPosition_Top2;
  Bottom1RectTransform->object().position = OriginPosition_Bottom1;
  Bottom2RectTransform->object().position = OriginPosition_Bottom2;
}

void PanelHolder::PlayMatchingEffect(Ref<Motion> main_sequence, Ref<Rectangle> effect_object_rect_transform,
    float start_position_y, float move_distance, float move_time, bool is_up_move) {
  SceneObject& panel = effect_object_rect_transform->object();
  const float end = start_position_y + (is_up_move ? move_distance : -move_distance);
  Motion& slide = Motion::Y(panel, end, move_time);
  slide.OnStarted = {this, [effect_object_rect_transform, start_position_y] {
    SceneObject& moved = effect_object_rect_transform->object();
    moved.position = Vector3{moved.position->x, start_position_y, moved.position->z};
  }};
  main_sequence->Join(slide);
}

// If the panels are still moving, jumps to the end of that motion. This also calls the motion's callbacks.
void PanelHolder::CompletePanelMotions() {
  for (const Ref<Motion> sequence : {StartMatchingEffectSequence, StopMatchingEffectSequence})
    if (sequence && sequence->IsPlaying()) sequence->Complete();
}

bool PanelHolder::IsMatchmaking() const {
  return IsShowMatchingEffect || !Network().CanBeginRequest<NetworkVeltrane::C2S_Matching_Enter>();
}

void PanelHolder::StartMatchingEffect(BattleZoneType type) {
  CompletePanelMotions();
  MatchingEffectInitialize();
  if (!IsEnableMatchingEffect) return;
  Motion& sequence = Motion::Sequence(this);
  StartMatchingEffectSequence = &sequence;
  sequence.OnStarted = {this, [this] { ResetMatchingEffectPanel(); }};
  PlayMatchingEffect(&sequence, Top1RectTransform, OriginPosition_Top1.y, MoveDistance_Top, SlideTime, Up);
  PlayMatchingEffect(&sequence, Top2RectTransform, OriginPosition_Top2.y, MoveDistance_Top, SlideTime, Up);
  PlayMatchingEffect(&sequence, Bottom1RectTransform, OriginPosition_Bottom1.y, MoveDistance_Bottom, SlideTime, Down);
  PlayMatchingEffect(&sequence, Bottom2RectTransform, OriginPosition_Bottom2.y, MoveDistance_Bottom, SlideTime, Down);
  sequence.OnComplete = {this, [this, type] {
    if (const Ref<::LobbyCharacter> character = UI().lobbyCharacter) character->SetMatchingAnimation(true);
    if (IsShowMatchingEffect) ShowMatchingWaitUI(type);  // else the search has already ended
  }};
  IsShowMatchingEffect = true;
  scrollRect->SetEnabled(false);
  // If the player is dragging the pages, the drag must end here, since OnEndDrag does nothing during matchmaking.
  isDrag = false;
}

void PanelHolder::ShowRunningMatchmaking(BattleZoneType type) {
  if (Network().UniqueMapID != 0) {  // the battle is about to begin
    UI().ShowTouchBlock(type, true);
    return;
  }
  // BattleMatchingID is 0 if the matchmaking has already ended.
  if (Network().BattleMatchingID != 0) StartMatchingEffect(type);
}

void PanelHolder::StopMatchingEffect(Action<> close_complete_action) {
  if (!std::exchange(IsShowMatchingEffect, false)) return;
  CompletePanelMotions();
  if (!IsEnableMatchingEffect) return;
  Motion& sequence = Motion::Sequence(this);
  StopMatchingEffectSequence = &sequence;
  sequence.OnStarted = {this, [this] { CloseMatchingWaitUI(); }};
  const float top_distance = MoveDistance_Top, bottom_distance = MoveDistance_Bottom;
  PlayMatchingEffect(&sequence, Top1RectTransform, OriginPosition_Top1.y + top_distance, top_distance, SlideTime, Down);
  PlayMatchingEffect(&sequence, Top2RectTransform, OriginPosition_Top2.y + top_distance, top_distance, SlideTime, Down);
  PlayMatchingEffect(
      &sequence, Bottom1RectTransform, OriginPosition_Bottom1.y - bottom_distance, bottom_distance, SlideTime, Up);
  PlayMatchingEffect(
      &sequence, Bottom2RectTransform, OriginPosition_Bottom2.y - bottom_distance, bottom_distance, SlideTime, Up);
  sequence.OnComplete = {this, [close_complete_action] {
    if (const Ref<::LobbyCharacter> character = UI().lobbyCharacter) character->SetMatchingAnimation(false);
    close_complete_action();
  }};
  scrollRect->SetEnabled(true);
}

// ---- the waiting screen ----

void PanelHolder::ShowMatchingWaitUI(BattleZoneType type) {
  if (!LobbyEtcEffectObject) return;
  const bool exists = bool(MatchingWaitObject);
  if (!exists) {
    if (!PrefabConstData::IsExistPrefabInfo("Matching_NEW")) return;
    MatchingWaitObject = ResourceManager::Instance().InstantiateAtCenter(
        PrefabConstData::GetPrefab("Matching_NEW"), *LobbyEtcEffectObject);
  }
  MatchingUI& waiting_screen = *MatchingWaitObject->Get<MatchingUI>();
  waiting_screen.CurrentMatchingBattleZoneType = type;
  if (exists) waiting_screen.ShowMatchingUI(true);  // MatchingUI::OnStart starts a new waiting screen
}

void PanelHolder::CloseMatchingWaitUI() {
  if (MatchingWaitObject) MatchingWaitObject->Get<MatchingUI>()->ShowMatchingUI(false);
}

void PanelHolder::DestroyMatchingWaitObject() {
  if (MatchingWaitObject) MatchingWaitObject->Destroy();
  MatchingWaitObject = nullptr;
}
