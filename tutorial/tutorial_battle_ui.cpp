#include "tutorial/tutorial_battle_ui.h"

#include "account/analytics_event_manager.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "battle/grid_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/slot.h"
#include "battle_view/trash_can.h"
#include "engine/camera.h"
#include "engine/device.h"
#include "engine/input.h"
#include "tutorial/tutorial_agent.h"
#include "ui/ui_button_sound.h"

COMPONENT(TutorialBattleUI, TutorialPage) {
  FIELDS(FingerTargetAndDrag, targetMove, UITargetTingImage_sub, UITargetBtnImage)
  CALLS(OnTutorialSkilPopup, OnClickTutorialSkip)
}

using engine::Input;

static CardDragManager& Drag() { return *CardDragManager::Instance(); }
static bool IsDragging() { return bool(Drag().CurSlot); }

void TutorialBattleUI::OnStart() {
  AnalyticsEventManager::Instance().SendAE_TutorialBegin();
  battleui = Battle().battleUI;
  if (User().CheckTutorial(TutorialID::MazeEnd)) {  // the first battle is over, so this is the practice match
    StartRoutine(PVP());
    NolloBox->SetActive(false);
    return;
  }
  battleui->TimerSkipButton->SetObjectActive(false);  // there is no time limit for placing cards
  ResetPlacement(battleui->RoundText->object());      // centres the round number, since no time is shown below it
  GridManager::Instance().InitializeMapData(/*map_id=*/1, /*is_reverse_cell=*/false);
  battleui->UIWorldSlotPanel->SetActive(true);
  dec->text = "";
  UITargetTingImage->SetObjectActive(false);
  Battle().GetMyBattleUserInfo()->SoulPoint = 0;
  battleui->RefreshMySoulPointFixedValue(0);
  battleui->RefreshRoundInfo(1, BattleRoundType::Normal, 10, /*show_round_type_icon=*/false);
  DisableAllSlots();
  Combine = false;
  NextStep();
}

void TutorialBattleUI::NextStep() {
  const eTutorialMaze finished_step = curTutorialStep;
  curTutorialStep = static_cast<eTutorialMaze>(static_cast<int>(finished_step) + 1);
  if (finished_step == eTutorialMaze::None) StartRoutine(Step_1());
  if (finished_step == eTutorialMaze::Step_1) StartRoutine(Step_2());
  if (finished_step == eTutorialMaze::Step_2) {
    Combine = true;
    StartRoutine(Step_3());
  }
}

// ---- skipping the tutorial ----

void TutorialBattleUI::OnTutorialSkilPopup() { SkipPopup->SetActive(!SkipPopup->active()); }

// Called when the player presses the Escape key. Offers to skip the tutorial instead of giving up the battle, since the
// server does not know this battle.
void TutorialBattleUI::OnClickClose(Action<>) { OnTutorialSkilPopup(); }

void TutorialBattleUI::OnClickTutorialSkip() {
  User().SetTutorialStep(TutorialID::SkipTutorial);
  SkipPopup->SetActive(false);
  // The practice match continues, but without the hints of later rounds.
  if (!IsPracticeMatch()) {
    StopRoutines();  // so that this battle can't end with a victory while the lobby loads
    SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
  }
  TutorialAgent::Instance().tutorialBattleUI = nullptr;
}

// In development builds, the space key skips the battle.
void TutorialBattleUI::OnFixedStep() {
  if (!engine::Device::development || !Input::WentUp(engine::Key::Space)) return;
  User().SetTutorialStep(TutorialID::MazeEnd);
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
}

// ---- frames and the finger ----

Vector3 TutorialBattleUI::PositionOnPage(const SceneObject& target) const {
  const Vector2 screen = target.GetInParent<Canvas>()->ToScreen(WorldPosition(target));
  return LocalPoint(*battleui->UICanvaseSafeArea, battleui->UICanvas->ToWorld(screen));
}

// Shows the frame around the target. The frame becomes a child of the target, so that it moves and disappears with it.
void TutorialBattleUI::AttachFrame(Ref<Picture> frame, SceneObject& target) const {
  const engine::Rect area = target.rectangle()->rect();
  SceneObject& frame_object = frame->object();
  frame_object.SetParent(target);
  ResetPlacement(frame_object);
  frame_object.rectangle()->SetSize(FrameSize({area.width, area.height}));
  frame_object.SetActive(true);
}

// Like AttachFrame, but the frame becomes a child of this page, and is drawn behind the page's other objects.
void TutorialBattleUI::ShowFrameOnPage(const Ref<Picture>& frame, SceneObject& target) {
  AttachFrame(frame, target);
  frame->object().SetParent(object(), /*keep_world=*/true);
  frame->object().SetSiblingIndex(0);
}

void TutorialBattleUI::PointAt(SceneObject& target) {
  FingerTouch->position = PositionOnPage(target) - Vector3{target.rectangle()->rect().width * FingerOffset, 0, 0};
  FingerTouch->rotation = Vector3{0, 0, -85};
  FingerTouch->SetActive(true);
  AttachFrame(UITargetTingImage, target);
}

void TutorialBattleUI::HideGuidance() {
  FingerTouch->SetActive(false);
  UITargetTingImage->SetObjectActive(false);
  UITargetTingImage_sub->SetObjectActive(false);
}

// ---- what may be touched ----

Ref<Slot> TutorialBattleUI::HandSlot(int index) const { return battleui->UISlotList[index]; }
Ref<Slot> TutorialBattleUI::FieldSlot(int cell) const { return battleui->UIWorldSlotList[cell]; }

// Sets whether the player can pick up the slot's card and, on the field, drop a card on the slot.
void TutorialBattleUI::SetTouchable(const Ref<Slot>& slot, bool touchable) const {
  slot->card->CardRating->touchable = touchable;  // the only picture of the card that reacts to touches
  if (const Ref cell = slot->object().Get<Picture>(); slot->IsBattleSlot && cell) cell->touchable = touchable;
}

void TutorialBattleUI::DisableAllSlots() const {
  for (const auto& slots : {battleui->UISlotList, battleui->UIWorldSlotList})
    for (const Ref<Slot>& slot : slots) SetTouchable(slot, false);
}

// ---- guided drags ----

void TutorialBattleUI::ShowDrag(const Ref<Slot>& from, const SceneObject& to) {
  // Despite their names, `To` is where the finger's movement starts, and `From` is where it ends.
  targetMove->To = PositionOnPage(from->object());
  targetMove->From = PositionOnPage(to);
  FingerTargetAndDrag->SetActive(true);
  AttachFrame(UITargetTingImage, from->IsBattleSlot ? from->object() : from->card->object());
}

// Shows how to drag a card, and ends when the player has done so. The card can only be dropped on the target slot.
Routine TutorialBattleUI::DragCard(bool is_from_field, int from_index, bool is_to_field, int to_index) {
  const Ref<Slot> from = is_from_field ? FieldSlot(from_index) : HandSlot(from_index);
  const Ref<Slot> to = is_to_field ? FieldSlot(to_index) : HandSlot(to_index);
  const bool are_both_in_hand = !is_from_field && !is_to_field;  // if so, the player can drag in either direction
  const auto is_done = [=] { return !from->m_CardInfo.IsValid() || (are_both_in_hand && !to->m_CardInfo.IsValid()); };
  DisableAllSlots();
  SetTouchable(from, true);
  SetTouchable(to, are_both_in_hand);
  AttachFrame(UITargetTingImage_sub, is_to_field ? to->object() : to->card->object());
  while (!is_done()) {
    if (IsDragging()) {
      UITargetTingImage->SetObjectActive(false);
      FingerTargetAndDrag->SetActive(false);
      SetTouchable(to, true);
    } else if (!FingerTargetAndDrag->active()) {
      co_await NextFrame{};  // after a drag, the cards in the hand only return to their places at the end of the frame
      if (is_done()) break;
      if (!IsDragging()) {
        SetTouchable(to, are_both_in_hand);
        ShowDrag(from, to->object());
      }
    }
    co_await NextFrame{};
  }
  FingerTargetAndDrag->SetActive(false);
  DisableAllSlots();
}

// Returns whether the player is already dragging the card that the tutorial's text asks for. If so, the tutorial
// continues without waiting for a press on the text. In the practice match, the player can drag any card at any time,
// so the result is always false.
bool TutorialBattleUI::HasStartedTask() const { return !IsPracticeMatch() && IsDragging(); }

// Like DragCard, but the player drags the card to the trash can.
Routine TutorialBattleUI::DeleteDrag(bool is_from_field, int from_index) {
  const Ref<Slot> from = is_from_field ? FieldSlot(from_index) : HandSlot(from_index);
  SceneObject& trash = Drag().TrashCan->object();
  const int card_id = from->m_CardInfo.m_iCardID;
  DisableAllSlots();
  SetTouchable(from, true);
  while (from->m_CardInfo.m_iCardID == card_id) {
    if (IsDragging()) {
      FingerTargetAndDrag->SetActive(false);
      ShowFrameOnPage(UITargetTingImage, trash);
    } else if (!FingerTargetAndDrag->active()) {
      co_await NextFrame{};
      if (!IsDragging() && from->m_CardInfo.m_iCardID == card_id) ShowDrag(from, trash);
    }
    co_await NextFrame{};
  }
  FingerTargetAndDrag->SetActive(false);
  UITargetTingImage->SetObjectActive(false);
  Drag().TrashCan->SoulEffect();
}

void TutorialBattleUI::WatchForPress(const Ref<Picture>& button) {
  bClickAction = false;
  ReplaceClickAction(*button->object().GetInParent<Button>(), {this, [this] { bClickAction = true; }});
}
