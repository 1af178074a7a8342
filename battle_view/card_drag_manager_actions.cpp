// The actions of dropped cards. Each sends one request. In the tutorial, which has no server, the client changes the
// slots itself.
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

static constexpr int DiscardSound = 100001, TutorialSoulPoint = 18;

static CardSlotType TypeOf(const Slot& slot) { return slot.IsBattleSlot ? CardSlotType::Battle : CardSlotType::Deck; }

// Tells the player that further soul points are lost.
static void WarnIfGaugeIsFull() {
  const auto me = Battle().GetMyBattleUserInfo();
  const std::string text = TBL::Text("Ingame_Error0008");
  if (me && me->SoulPoint >= Battle().MaxSoulPoint() && !text.empty()) Popups().ShowTicker(text);
}

// Hides the card until the server's answer arrives.
void CardDragManager::HideDraggedCard() {
  if (CurSlot->IsBattleSlot)
    CurSlot->card->SetObjectActive(false);
  else
    CurSlot->SetSlotWaiting();
}

// ---- for the auto-play agent and the tutorial ----

// If the player is already dragging a card, that card goes back first.
const CardInfo& CardDragManager::BeginDrag(Ref<Slot> from, Ref<Slot> to) {
  if (CurSlot) ReleaseCard(false);
  CurSlot = from;
  PointingSlot = to;
  return from->m_CardInfo;
}
void CardDragManager::SwapCard(Ref<Slot> curSlot, Ref<Slot> pointSlot) {
  BeginDrag(curSlot, pointSlot);
  SwapCard(true);
}
void CardDragManager::SupportCombine(Ref<Slot> curSlot, Ref<Slot> pointSlot) {
  SupportCombine(CardInfo(BeginDrag(curSlot, pointSlot)));
}
void CardDragManager::Combine(Ref<Slot> curSlot, Ref<Slot> pointSlot) {
  Combine(CardInfo(BeginDrag(curSlot, pointSlot)));
}
void CardDragManager::SetTrap(Ref<Slot> curSlot, Ref<Slot> pointSlot) {
  SetTrap(CardInfo(BeginDrag(curSlot, pointSlot)));
}

// ---- the actions ----

void CardDragManager::SwapCard(bool) {
  if (!CurSlot->IsBattleSlot && PointingSlot->IsMyBattleSlot() && !PointingSlot->m_CardInfo.IsValid() &&
      !Battle().CheckArrangement()) {
    if (!BattleManager::IsCoop()) {
      ReleaseWithMessage("Ingame_Error0002");
      return;
    }
    ReleaseCard(false);
    Popups().Refuse(engine::Format(
        TBL::Text("COOP_Alert_MaxSetInCard", "현재 캐릭터는 <color=#E77027>{0}</color>개 이상 배치할 수 없습니다."),
        Battle().CoopModeCharacterBatchCount));
    return;
  }
  if (BattleManager::IsTutorial()) {
    SwapInTutorial();
    return;
  }
  if (!NetworkVeltrane::SendBattleZoneCardSwap(
          TypeOf(*PointingSlot), PointingSlot->SlotIndex, TypeOf(*CurSlot), CurSlot->SlotIndex)) {
    ReleaseCard(false);
    return;
  }
  if (!CurSlot->IsBattleSlot) CurSlot->SetSlotWaiting();
  PointingSlot->NullCardIndexCheckReturn = NullCardIndex;
  EndDrag();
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
  EndDrag();
  OnCardPosReset();
}

void CardDragManager::Combine(const CardInfo& TempCardInfo) {
  if (!TempCardInfo.IsValid()) return;
  const int max_grade = VeltraneApp::Instance().GetGameConstantDataIntValue("MAX_CARD_GRADE");
  if (TempCardInfo.m_iCardGrade >= max_grade || PointingSlot->m_CardInfo.m_iCardGrade >= max_grade) {
    ReleaseWithMessage("Ingame_Error0005");
    return;
  }
  if (BattleManager::IsTutorial()) {
    CombineInTutorial();
    return;
  }
  NetworkVeltrane::SendBattleZoneCardCombine(
      TypeOf(*PointingSlot), PointingSlot->SlotIndex, TypeOf(*CurSlot), CurSlot->SlotIndex);
  HideDraggedCard();
  EndDrag();
}

void CardDragManager::CombineInTutorial() {
  const Ref<Slot> from = CurSlot, to = PointingSlot;
  const Ref<TutorialBattleUI> tutorial = TutorialAgent::Instance().tutorialBattleUI;
  if (User().CheckTutorial(TutorialID::MazeEnd) || (tutorial && tutorial->Combine)) {
    to->SetSlotEffect(SlotEffectType::Combine, from);
    ++to->m_CardInfo.m_iCardGrade;
    for (const auto& [_, support] : from->SupportCard) to->AddSupportCard(support);
    from->ResetCardInfo();
  } else {
    from->ReleaseCard();
  }
  from->RefreshCard(false);
  to->RefreshCard(false);
  EndDrag();
  OnCardPosReset();
}

void CardDragManager::SupportCombine(const CardInfo& TempCardInfo) {
  if (!TempCardInfo.IsValid()) return;
  const Ref<Slot> from = CurSlot, to = PointingSlot;
  if (BattleManager::IsTutorial()) {
    to->SetSlotEffect(SlotEffectType::AddSupport, from);
    to->AddSupportCard(TempCardInfo);
    from->ResetCardInfo();
    to->RefreshCard(false);
    EndDrag();
    OnCardPosReset();
    return;
  }
  NetworkVeltrane::SendBattleZoneCardAddSupport(TypeOf(*to), to->SlotIndex, TypeOf(*from), from->SlotIndex);
  from->SetSlotWaiting();
  EndDrag();
}

void CardDragManager::SetTrap(const CardInfo& TempCardInfo) {
  if (!TempCardInfo.IsValid()) return;
  NetworkVeltrane::SendBattleZonePlacementTrap(TypeOf(*CurSlot), CurSlot->SlotIndex, PointingSlot->SlotIndex);
  HideDraggedCard();
  EndDrag();
}

void CardDragManager::SetUtilCard(const CardInfo& TempCardInfo) {
  if (!TempCardInfo.IsValid()) return;
  const auto util = TBL::UTILCOMMONDATA_TABLE::FindById(TempCardInfo.m_iCardID);
  if (util && util->UtilType == E_UTILTYPE::AddSoulPoint) WarnIfGaugeIsFull();
  NetworkVeltrane::SendBattleZonePlacementUtil(TypeOf(*CurSlot), CurSlot->SlotIndex, PointingSlot->SlotIndex);
  HideDraggedCard();
  EndDrag();
}

// ---- discards ----

// Whether the player would still have a character after discarding the dragged card.
bool CardDragManager::CheckHaveCharacterCard() const {
  const int placed = Battle().battleUI->GetArrangement();
  if (placed > 1 || (placed == 1 && !CurSlot->IsBattleSlot)) return true;
  return std::ranges::any_of(list, [](const Ref<Slot>& slot) {
    return slot->m_CardInfo.IsValid() && slot->m_CardInfo.m_eCardType == E_CARDTYPE::Character;
  });
}

void CardDragManager::RemoveCard() {
  if (m_bPlayCardDestroyEffect || !CheckHaveCharacterCard()) {
    ReleaseCard(false);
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
    Battle().AddBattleUserSoulPoint(Network().AccountUID, TutorialSoulPoint * from->m_CardInfo.m_iCardGrade, false);
    from->ResetCardInfo();
    from->RefreshCard(false);
  } else {
    WarnIfGaugeIsFull();
    NetworkVeltrane::SendBattleZoneCardDelete(TypeOf(*from), from->SlotIndex);
    if (!from->IsBattleSlot) from->SetSlotWaiting();
  }
  EndDrag();
  PointingTrashCan = nullptr;
}
