#include "battle_view/slot.h"

#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/game_manager.h"
#include "engine/camera.h"
#include "ui/tooltip.h"

COMPONENT(Slot, Component) {
  FIELDS(card, IsBattleSlot, dropSpeed, DropCard)
  OPTIONAL(SlotEnableImage, SlotDisableImage, SlotPointerImage, DeckSlotCombineEffect, SupportEffectObject,
      CombineEnableEffectObject, audio)
}

using engine::PointerEvent, engine::WorldPosition;

// Seconds from the press on a card until its tooltip opens. It also opens if the player has lifted the finger by then.
static constexpr float TooltipDelay = 0.1f;
static constexpr float CardTopOffset = 50;     // canvas units from the centre of a cell to the upper edge of its card
static constexpr float ScaleOverField = 0.8f;  // scale of the dragged card while it is over the field

static CardDragManager& DragManager() { return *CardDragManager::Instance(); }

// ---- the card ----

void Slot::OnStart() {
  RefreshCard(false);
  const GameManager& game = GameManager::Instance();
  canvas = game.UICanvas;
  rectTransformCanvas = canvas->object().rectangle();
  rectTransformWorldCanvas = game.UIWorldCanvas->object().rectangle();
  rectTransform = object().rectangle();
  RefreshSlotState(SlotState::Normal);
}

void Slot::OnHidden() {
  StopCardEtcEffect();
  ResetSlotPressedInfo();  // otherwise, the tooltip of the slot's next card could open without a press
}

void Slot::SetCardInfo(int card_id, int card_grade, int level, E_CARDTYPE card_type) {
  m_CardInfo.SetInfo(card_id, card_grade, level, card_type);
  SupportCard.clear();
}

void Slot::ResetCardInfo() {
  m_CardInfo.Reset();
  SupportCard.clear();
  NullCardIndexCheckReturn = -1;
  if (!IsBattleSlot) SetSlotWaiting();
  StopCardEtcEffect();
}

void Slot::RefreshCard(bool lacks_room_in_hand) {
  const bool is_on_field = IsBattleSlot && !lacks_room_in_hand;
  const bool is_in_hand = !IsBattleSlot && !lacks_room_in_hand;
  if (!m_CardInfo.IsValid()) {
    if (is_on_field) card->SetObjectActive(false);
    return;
  }
  if (is_in_hand) SetSlotDeck();
  card->SetCard(m_CardInfo, is_on_field, /*is_shown=*/true);
  RefreshBuff();
}

void Slot::RefreshBuff() { card->RefreshBuff(this); }

void Slot::AddSupportCard(const CardInfo& support) {
  if (support.IsValid() && IsEnableAddSupportCard(support.m_iCardID, support.m_iCardGrade))
    SupportCard[support.m_iCardID] = support;
}

bool Slot::IsEnableAddSupportCard(int card_id, int card_grade) const {
  const auto same_card = SupportCard.find(card_id);
  return same_card == SupportCard.end() || same_card->second.m_iCardGrade < card_grade;
}

void Slot::SetSlotWaiting() {
  object().SetParent(*DragManager().waitingTransform);
  object().position = Vector3();
  if (std::exchange(fixed_position_, std::nullopt)) card->object().position = Vector3();
}

void Slot::SetSlotDeck() {
  SceneObject& hand = DragManager().gridLayoutGroup->object();
  if (object().parent() != &hand) object().SetParent(hand);
}

void Slot::ReleaseCard() {
  if (IsBattleSlot || index == -1) return;
  SetSlotDeck();
  object().SetSiblingIndex(std::exchange(index, -1));
}

// ---- touches ----

void Slot::OnPress(const PointerEvent&) {
  if (m_CardInfo.IsValid()) {
    IsSlotPressed = true;
    SlotPressedTime = 0;
  }
  Battle().battleUI->CloseBattleRoundRecordUI();
}

void Slot::ResetSlotPressedInfo() {
  IsSlotPressed = false;
  SlotPressedTime = 0;
}

float Slot::CardTop() const {
  if (!IsBattleSlot) return engine::LocalPoint(canvas->object(), rectTransform->Corners()[1]).y;
  const Vector2 screen_position = Camera::Main()->ToScreen(WorldPosition(object()));
  return canvas->ToLocal(canvas->object(), screen_position).y + CardTopOffset;
}

void Slot::ShowCardInfoTooltip(bool is_shown) {
  ResetSlotPressedInfo();
  const Ref<BattleUI> battle_ui = Battle().battleUI;
  if (!battle_ui || battle_ui->IsShowCardInfoTooltip() == is_shown) return;
  if (!is_shown) {
    battle_ui->CloseCardInfoTooltip();
    return;
  }
  List<TooltipCardSupportInfo> supports;
  for (const auto& [id, support] : SupportCard) supports.push_back({id, support.m_iCardGrade, support.m_iCardLevel});
  battle_ui->ShowCardInfoTooltip(m_CardInfo.m_iCardID, m_CardInfo.m_iCardGrade, m_CardInfo.m_iCardLevel, supports,
      IsEnemyBattleSlot(), CardTop(), nullptr);
}

void Slot::OnBeginDrag(const PointerEvent& event) {
  ShowCardInfoTooltip(false);
  CardDragManager& drag = DragManager();
  if (drag.m_bPlayCardDestroyEffect) return;
  StopCardEtcEffect();
  if (!m_CardInfo.IsValid() || !Battle().m_bDrawCardEffectComplete) return;
  if (std::ranges::count(drag.SlotsAwaitingAnswer, this, &Ref<Slot>::get)) return;
  if (IsBattleSlot) {
    if (!IsMyBattleSlot()) return;
    card->SetObjectActive(false);
  } else {
    index = drag.Index(*this);
    SetSlotWaiting();
    drag.UpdateCard();
  }
  drag.SelectCard(this);
  IsDragging = true;
  ScaleDraggedCard(event);
}

void Slot::ScaleDraggedCard(const PointerEvent& event) {
  const bool is_over_field = engine::Input::IsOver(rectTransformWorldCanvas->object(), event.position);
  DragManager().card->object().scale = is_over_field ? Vector3{ScaleOverField, ScaleOverField, 1} : Vector3{1, 1, 1};
}

void Slot::OnDrag(const PointerEvent& event) {
  CardDragManager& drag = DragManager();
  if (!IsDragging || drag.CurSlot != this) return;  // the drag may have been cancelled
  ScaleDraggedCard(event);
  engine::SetWorldPosition(drag.object(), canvas->ToWorld(event.position));
  if (engine::Input::IsOver(drag.gridRectTransform->object(), event.position)) {
    drag.OnEnter(event.position);
    return;
  }
  drag.OnCardPosReset();
  drag.NullCardIndex = CardDragManager::OutsideHand;
}

void Slot::OnEndDrag(const PointerEvent& event) {
  // DragEnd puts the card into the gap in the hand. An answer from the server may have closed this gap, so OnDrag opens
  // it again.
  OnDrag(event);
  if (!std::exchange(IsDragging, false)) return;
  CardDragManager& drag = DragManager();
  drag.DragEnd(event);
  drag.DisplayCheckerRemove();
  drag.ResetCardUIEffect(false);
}

void Slot::OnEnter(const PointerEvent&) {
  CardDragManager& drag = DragManager();
  drag.PointingCard(this);
  if (!IsBattleSlot) return;
  IsInPointer = true;
  if (!drag.CurSlot) return;
  if (drag.CurCardInfo.m_eCardType == E_CARDTYPE::Trap) drag.DisplayTrapChecker(SlotIndex);
  if (drag.CurCardInfo.m_eCardType == E_CARDTYPE::Character) drag.DisplayCharacterAttackRangeChecker(SlotIndex);
}

void Slot::OnExit(const PointerEvent&) {
  ResetPointerEffect();
  DragManager().PointingCard(nullptr);
}

void Slot::ResetPointerEffect() {
  if (!IsBattleSlot) return;
  IsInPointer = false;
  CurSlotState = SlotState::None;
  CardDragManager& drag = DragManager();
  const E_CARDTYPE type = drag.CurCardInfo.m_eCardType;
  if (drag.CurSlot && (type == E_CARDTYPE::Trap || type == E_CARDTYPE::Character)) drag.DisplayCheckerRemove();
}

// ---- marks ----

void Slot::OnFixedStep() {
  if (IsSlotPressed) {
    SlotPressedTime += engine::Clock::delta;
    if (SlotPressedTime >= TooltipDelay) ShowCardInfoTooltip(true);
  }
  if (IsBattleSlot) RefreshSlotState(WantedState());
  if (CombineEnableEffectObject) {
    const bool can_combine = CanCombineWithDraggedCard();
    if (can_combine != CombineEnableEffectObject->active()) {
      CombineEnableEffectObject->SetActive(can_combine);
      card->SetEnableCombineEffect(can_combine);
    }
  }
  if (SupportEffectObject) SupportEffectObject->SetActive(ShowsSupports());
}

bool Slot::CanCombineWithDraggedCard() const {
  const Ref<Slot> dragged = DragManager().CurSlot;
  return dragged && !IsDragging && m_CardInfo.IsValid() && !IsEnemyBattleSlot() &&
         dragged->m_CardInfo.IsEnableCombine(m_CardInfo);
}

// Returns whether to show the mark for characters with support cards. A single upgrade card needs no mark, since the
// character's grade already shows the upgrade.
bool Slot::ShowsSupports() const {
  if (!IsBattleSlot || !m_CardInfo.IsValid() || IsDragging || IsCardDrop || SupportCard.empty()) return false;
  return SupportCard.size() > 1 || SupportCard.begin()->second.GetSupportType() != E_SUPPORTTYPE::CharacterUpgrade;
}

SlotState Slot::WantedState() const {
  if (IsInPointer) return SlotState::Pointer;
  const Ref<Slot> dragged = DragManager().CurSlot;
  if (!dragged) return SlotState::Normal;
  switch (dragged->m_CardInfo.m_eCardType) {
    case E_CARDTYPE::Character: return IsEnemyBattleSlot() ? SlotState::Disable : SlotState::Enable;
    case E_CARDTYPE::Support: return SlotState::Disable;  // a support card goes onto a character, not onto a cell
    case E_CARDTYPE::Monster: return SlotState::Normal;
    case E_CARDTYPE::Trap:
    case E_CARDTYPE::Util: break;
  }
  return SlotState::Enable;
}

void Slot::RefreshSlotState(SlotState state) {
  if (!IsBattleSlot || state == CurSlotState) return;
  CurSlotState = state;
  const std::pair<Ref<Picture>, SlotState> marks[] = {{SlotEnableImage, SlotState::Enable},
      {SlotDisableImage, SlotState::Disable}, {SlotPointerImage, SlotState::Pointer}};
  for (const auto& [mark, shown_state] : marks)
    if (mark) mark->SetObjectActive(shown_state == state);
}
