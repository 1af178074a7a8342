// What happens when a card is dropped. The client sends a request, and the server's answer changes the slots. In the
// tutorial, which runs without a server, the client changes the slots itself.
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/slot.h"
#include "battle_view/trash_can.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"
#include "ui/popup_manager.h"

static constexpr int DiscardSound = 100001;
static constexpr int TutorialDiscardReward = 18;  // soul points

static CardSlotType TypeOf(const Slot& slot) { return slot.IsBattleSlot ? CardSlotType::Battle : CardSlotType::Deck; }

// If the player already has the maximum number of soul points, shows a warning that further ones are lost.
static void WarnIfSoulPointsAreFull() {
  const auto me = Battle().GetMyBattleUserInfo();
  const std::string text = TBL::Text("Ingame_Error0008");
  if (me && me->SoulPoint >= Battle().MaxSoulPoint() && !text.empty()) Popups().ShowTicker(text);
}

// Hides the dragged card in its old slot until the server answers.
void CardDragManager::HideDraggedCard() {
  if (CurSlot->IsBattleSlot)
    CurSlot->card->SetObjectActive(false);
  else
    CurSlot->SetSlotWaiting();
}

void CardDragManager::ClearDragAndShowDroppedCard() {
  const bool is_held_by_player = card->object().active();  // false if auto-play moves the card
  if (is_held_by_player && !BattleManager::IsTutorial()) {
    SceneObject& picture = engine::Instantiate(card->object(), *object().parent());
    engine::SetWorldPosition(picture, engine::WorldPosition(card->object()));
    dropped_cards_.push_back({CurSlot, &picture});
  }
  ClearDrag();
}

void CardDragManager::RemoveDroppedCardPicture(const Slot& source) {
  const auto dropped =
      std::ranges::find(dropped_cards_, &source, [](const DroppedCard& card) { return card.source.get(); });
  if (dropped == dropped_cards_.end()) return;
  dropped->picture->Destroy();
  dropped_cards_.erase(dropped);
}

void CardDragManager::StopAwaitingAnswers() {
  SlotsAwaitingAnswer.clear();
  for (const DroppedCard& dropped : std::exchange(dropped_cards_, {})) dropped.picture->Destroy();
}

// ---- for the auto-play agent and the tutorial ----

// Prepares to drop the card of `source` on `target`, as if the player had dragged it there. If the player is dragging a
// card, that card is put back first.
void CardDragManager::BeginDrag(Ref<Slot> source, Ref<Slot> target) {
  if (CurSlot) ReleaseCard(/*keeps_cell_marks=*/false);
  CurSlot = source;
  PointingSlot = target;
}
void CardDragManager::SwapCard(Ref<Slot> source, Ref<Slot> target) {
  BeginDrag(source, target);
  SwapCard(/*unused*/ true);
}
void CardDragManager::SupportCombine(Ref<Slot> source, Ref<Slot> target) {
  BeginDrag(source, target);
  SupportCombine(source->m_CardInfo);
}
void CardDragManager::Combine(Ref<Slot> source, Ref<Slot> target) {
  BeginDrag(source, target);
  Combine(source->m_CardInfo);
}
void CardDragManager::SetTrap(Ref<Slot> source, Ref<Slot> target) {
  BeginDrag(source, target);
  SetTrap(source->m_CardInfo);
}

// ---- the actions ----

// Puts the dragged card back, since the player has already placed as many characters as allowed.
void CardDragManager::RefuseAnotherCharacter() {
  if (!BattleManager::IsCoop()) {
    ReleaseWithMessage("Ingame_Error0002");
    return;
  }
  ReleaseCard(/*keeps_cell_marks=*/false);
  Popups().ShowRefusal(engine::Format(TBL::Text("COOP_Alert_MaxSetInCard"), Battle().CoopModeCharacterBatchCount));
}

void CardDragManager::SwapCard(bool /*unused*/) {
  const bool adds_character =
      !CurSlot->IsBattleSlot && PointingSlot->IsMyBattleSlot() && !PointingSlot->m_CardInfo.IsValid();
  if (adds_character && !Battle().CheckArrangement()) {
    RefuseAnotherCharacter();
    return;
  }
  if (BattleManager::IsTutorial()) {
    SwapInTutorial();
    return;
  }
  if (!NetworkVeltrane::SendBattleZoneCardSwap(
          TypeOf(*PointingSlot), PointingSlot->SlotIndex, TypeOf(*CurSlot), CurSlot->SlotIndex)) {
    ReleaseCard(/*keeps_cell_marks=*/false);
    return;
  }
  SlotsAwaitingAnswer.insert(SlotsAwaitingAnswer.end(), {CurSlot, PointingSlot});
  if (!CurSlot->IsBattleSlot) CurSlot->SetSlotWaiting();
  // If the card goes from the field to the hand, NullCardIndex is the place in the hand where the player dropped it.
  // The card moves to this place when the server has answered.
  PointingSlot->NullCardIndexCheckReturn = NullCardIndex;
  ClearDragAndShowDroppedCard();
}

void CardDragManager::SwapInTutorial() {
  const Ref<Slot> from = CurSlot, to = PointingSlot;
  if (!from->IsBattleSlot) from->SetSlotWaiting();
  std::swap(from->m_CardInfo, to->m_CardInfo);
  from->RefreshCard(false);
  to->RefreshCard(false);
  if (to->IsBattleSlot)
    to->SetSlotEffect(from->IsBattleSlot ? SlotEffectType::Move : SlotEffectType::Init, from);
  else if (NullCardIndex >= 0)
    to->object().SetSiblingIndex(NullCardIndex);
  ClearDrag();
  OnCardPosReset();
}

void CardDragManager::Combine(const CardInfo& dragged) {
  if (!dragged.IsValid()) return;
  const int max_grade = VeltraneApp::Instance().GetGameConstantDataIntValue("MAX_CARD_GRADE");
  if (dragged.m_iCardGrade >= max_grade || PointingSlot->m_CardInfo.m_iCardGrade >= max_grade) {
    ReleaseWithMessage("Ingame_Error0005");
    return;
  }
  if (BattleManager::IsTutorial()) {
    CombineInTutorial();
    return;
  }
  NetworkVeltrane::SendBattleZoneCardCombine(
      TypeOf(*PointingSlot), PointingSlot->SlotIndex, TypeOf(*CurSlot), CurSlot->SlotIndex);
  SlotsAwaitingAnswer.insert(SlotsAwaitingAnswer.end(), {CurSlot, PointingSlot});
  HideDraggedCard();
  ClearDragAndShowDroppedCard();
}

void CardDragManager::CombineInTutorial() {
  const Ref<Slot> from = CurSlot, to = PointingSlot;
  const Ref<TutorialBattleUI> tutorial = TutorialAgent::Instance().tutorialBattleUI;
  // In the tutorial's first battle, players can't combine cards before the tutorial has explained it.
  const bool is_allowed = User().CheckTutorial(TutorialID::MazeEnd) || (tutorial && tutorial->Combine);
  if (is_allowed) {
    to->SetSlotEffect(SlotEffectType::Combine, from);
    ++to->m_CardInfo.m_iCardGrade;
    for (const auto& [_, support] : from->SupportCard) to->AddSupportCard(support);
    from->ResetCardInfo();
  } else {
    from->ReleaseCard();
  }
  from->RefreshCard(false);
  to->RefreshCard(false);
  ClearDrag();
  OnCardPosReset();
}

void CardDragManager::SupportCombine(const CardInfo& dragged) {
  if (!dragged.IsValid()) return;
  const Ref<Slot> from = CurSlot, to = PointingSlot;
  if (BattleManager::IsTutorial()) {
    to->SetSlotEffect(SlotEffectType::AddSupport, from);
    to->AddSupportCard(dragged);
    from->ResetCardInfo();
    to->RefreshCard(false);
    ClearDrag();
    OnCardPosReset();
    return;
  }
  NetworkVeltrane::SendBattleZoneCardAddSupport(TypeOf(*to), to->SlotIndex, TypeOf(*from), from->SlotIndex);
  SlotsAwaitingAnswer.insert(SlotsAwaitingAnswer.end(), {from, to});
  from->SetSlotWaiting();
  ClearDragAndShowDroppedCard();
}

void CardDragManager::SetTrap(const CardInfo& dragged) {
  if (!dragged.IsValid()) return;
  NetworkVeltrane::SendBattleZonePlacementTrap(TypeOf(*CurSlot), CurSlot->SlotIndex, PointingSlot->SlotIndex);
  HideDraggedCard();
  ClearDragAndShowDroppedCard();
}

void CardDragManager::SetUtilCard(const CardInfo& dragged) {
  if (!dragged.IsValid()) return;
  const auto util = TBL::UTILCOMMONDATA_TABLE::FindById(dragged.m_iCardID);
  if (util && util->UtilType == E_UTILTYPE::AddSoulPoint) WarnIfSoulPointsAreFull();
  NetworkVeltrane::SendBattleZonePlacementUtil(TypeOf(*CurSlot), CurSlot->SlotIndex, PointingSlot->SlotIndex);
  HideDraggedCard();
  ClearDragAndShowDroppedCard();
}

// ---- discards ----

// Whether the player will still have a character after discarding the dragged card.
bool CardDragManager::CheckHaveCharacterCard() const {
  const int discarded_from_field = CurSlot->IsBattleSlot ? 1 : 0;
  if (Battle().battleUI->GetArrangement() > discarded_from_field) return true;
  // `list` contains the cards in the hand, without the dragged card.
  return std::ranges::any_of(list, [](const Ref<Slot>& slot) {
    return slot->m_CardInfo.IsValid() && slot->m_CardInfo.m_eCardType == E_CARDTYPE::Character;
  });
}

void CardDragManager::RemoveCard() {
  if (m_bPlayCardDestroyEffect || !CheckHaveCharacterCard()) {
    ReleaseCard(/*keeps_cell_marks=*/false);
    return;
  }
  m_bPlayCardDestroyEffect = true;
  SendToServerCardDelete();
}

void CardDragManager::SendToServerCardDelete() {
  m_bPlayCardDestroyEffect = false;
  const Ref<Slot> from = CurSlot;
  if (BattleManager::IsTutorial()) {
    TrashCan->SoulEffect();
    Sounds().PlaySound(DiscardSound);
    Battle().AddBattleUserSoulPoint(Network().AccountUID, TutorialDiscardReward, false);
    from->ResetCardInfo();
    from->RefreshCard(false);
  } else {
    WarnIfSoulPointsAreFull();
    NetworkVeltrane::SendBattleZoneCardDelete(TypeOf(*from), from->SlotIndex);
    SlotsAwaitingAnswer.push_back(from);
    if (!from->IsBattleSlot) from->SetSlotWaiting();
  }
  ClearDragAndShowDroppedCard();
  PointingTrashCan = nullptr;
}
