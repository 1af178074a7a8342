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

void TutorialBattleUI::OnStart() {
  AnalyticsEventManager::Instance().SendAE_TutorialBegin();
  battleui = Battle().battleUI;
  if (User().CheckTutorial(TutorialID::MazeEnd)) {
    StartRoutine(PVP());
    NolloBox->SetActive(false);
    return;
  }
  battleui->TimerSkipButton->SetObjectActive(false);  // the set-up has no time limit
  ResetPlacement(battleui->RoundText->object());      // no time is shown below it
  GridManager::Instance().InitializeMapData(1, false);
  battleui->UIWorldSlotPanel->SetActive(true);
  dec->text = "";
  UITargetTingImage->SetObjectActive(false);
  Battle().GetMyBattleUserInfo()->SoulPoint = 0;
  battleui->RefreshMySoulPointFixedValue(0);
  battleui->RefreshRoundInfo(1, BattleRoundType::Normal, 10, false);
  DisableAllSlots();
  Combine = false;
  NextStep();
}

void TutorialBattleUI::NextStep() {
  const eTutorialMaze finished_step =
      std::exchange(curTutorialStep, static_cast<eTutorialMaze>(int(curTutorialStep) + 1));
  if (finished_step == eTutorialMaze::None) StartRoutine(Step_1());
  if (finished_step == eTutorialMaze::Step_1) StartRoutine(Step_2());
  if (finished_step == eTutorialMaze::Step_2) {
    Combine = true;
    StartRoutine(Step_3());
  }
}

// ---- skipping the tutorial ----

void TutorialBattleUI::OnTutorialSkilPopup() { SkipPopup->SetActive(!SkipPopup->active()); }

// Not passed on to the battle's page, which would offer to give up a battle that the server does not know.
void TutorialBattleUI::OnClickClose(Action<>) { OnTutorialSkilPopup(); }

void TutorialBattleUI::OnClickTutorialSkip() {
  User().SetTutorialStep(TutorialID::SkipTutorial);
  SkipPopup->SetActive(false);
  if (curTutorialStep != eTutorialMaze::None) {
    StopRoutines();  // a round that ended now would still win the battle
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

// Makes the frame a child of the target, so that it moves and disappears with it.
void TutorialBattleUI::Highlight(Ref<Picture> frame, const SceneObject& target) const {
  const engine::Rect area = target.rectangle()->rect();
  SceneObject& frame_object = frame->object();
  frame_object.SetParent(const_cast<SceneObject&>(target));
  ResetPlacement(frame_object);
  frame_object.rectangle()->SetSize(FrameSize({area.width, area.height}));
  frame_object.SetActive(true);
}

// Like Highlight, but leaves the frame on this page, below the page's other objects.
void TutorialBattleUI::HighlightFromPage(const Ref<Picture>& frame, const SceneObject& target) {
  Highlight(frame, target);
  frame->object().SetParent(object(), true);
  frame->object().SetSiblingIndex(0);
}

void TutorialBattleUI::PointAt(const SceneObject& target) {
  FingerTouch->position = PositionOnPage(target) - Vector3{target.rectangle()->rect().width * FingerOffset, 0, 0};
  FingerTouch->rotation = Vector3{0, 0, -85};
  FingerTouch->SetActive(true);
  Highlight(UITargetTingImage, target);
}

void TutorialBattleUI::HideGuidance() {
  FingerTouch->SetActive(false);
  UITargetTingImage->SetObjectActive(false);
  UITargetTingImage_sub->SetObjectActive(false);
}

// ---- what may be touched ----

Ref<Slot> TutorialBattleUI::SlotAt(bool field, int index) const {
  return (field ? battleui->UIWorldSlotList : battleui->UISlotList)[index];
}

// Allows picking up the slot's card and, on the field, dropping a card on the slot.
void TutorialBattleUI::SetTouchable(const Ref<Slot>& slot, bool touchable) const {
  slot->card->CardRating->touchable = touchable;
  if (const Ref cell = slot->object().Get<Picture>(); slot->IsBattleSlot && cell) cell->touchable = touchable;
}

void TutorialBattleUI::DisableAllSlots() const {
  for (const auto& slots : {battleui->UISlotList, battleui->UIWorldSlotList})
    for (const Ref<Slot>& slot : slots) SetTouchable(slot, false);
}

// ---- guided drags ----

void TutorialBattleUI::ShowDrag(const Ref<Slot>& from, const SceneObject& to) {
  targetMove->To = PositionOnPage(from->object());
  targetMove->From = PositionOnPage(to);
  FingerTargetAndDrag->SetActive(true);
  Highlight(UITargetTingImage, from->IsBattleSlot ? from->object() : from->card->object());
}

// Shows the drag until the card has left its slot. Only the target slot accepts the card. If both slots are in the
// hand, each card can be dropped on the other.
Routine TutorialBattleUI::DragCard(bool isBattleSelect, int Select, bool isBattleTarget, int Target) {
  const Ref<Slot> from = SlotAt(isBattleSelect, Select), to = SlotAt(isBattleTarget, Target);
  const bool is_swap = !isBattleSelect && !isBattleTarget;
  const auto is_left = [=] { return !from->m_CardInfo.IsValid() || (is_swap && !to->m_CardInfo.IsValid()); };
  DisableAllSlots();
  SetTouchable(from, true);
  SetTouchable(to, is_swap);
  Highlight(UITargetTingImage_sub, isBattleTarget ? to->object() : to->card->object());
  while (!is_left()) {
    if (Drag().CurSlot) {
      UITargetTingImage->SetObjectActive(false);
      FingerTargetAndDrag->SetActive(false);
      SetTouchable(to, true);
    } else if (!FingerTargetAndDrag->active()) {
      co_await NextFrame{};
      if (is_left()) break;
      if (!Drag().CurSlot) {
        SetTouchable(to, is_swap);
        ShowDrag(from, to->object());
      }
    }
    co_await NextFrame{};
  }
  FingerTargetAndDrag->SetActive(false);
  DisableAllSlots();
}

// The player drags a card: only cards that the text asks for can be touched.
bool TutorialBattleUI::HasStartedTask() const { return curTutorialStep != eTutorialMaze::None && Drag().CurSlot; }

Routine TutorialBattleUI::DeleteDrag(bool isBattleSelect, int Select) {
  const Ref<Slot> from = SlotAt(isBattleSelect, Select);
  const SceneObject& trash = Drag().TrashCan->object();
  const int card = from->m_CardInfo.m_iCardID;
  DisableAllSlots();
  SetTouchable(from, true);
  while (from->m_CardInfo.m_iCardID == card) {
    if (Drag().CurSlot) {
      FingerTargetAndDrag->SetActive(false);
      HighlightFromPage(UITargetTingImage, trash);
    } else if (!FingerTargetAndDrag->active()) {
      co_await NextFrame{};
      if (!Drag().CurSlot && from->m_CardInfo.m_iCardID == card) ShowDrag(from, trash);
    }
    co_await NextFrame{};
  }
  FingerTargetAndDrag->SetActive(false);
  UITargetTingImage->SetObjectActive(false);
  Drag().TrashCan->SoulEffect();
}

void TutorialBattleUI::DetectPress(const Ref<Picture>& button) {
  bClickAction = false;
  ReplacePressAction(*button->object().GetInParent<Button>(), {this, [this] { bClickAction = true; }});
}
