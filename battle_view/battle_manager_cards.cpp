// The cards and traps of a battle. Handles the server's answers to what players do with their cards.
#include "app/veltrane_app.h"
#include "battle/battle_trap.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/particle_movement.h"
#include "battle_view/skill_effects.h"
#include "battle_view/slot.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/trap.h"
#include "battle_view/trash_can.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "net/network_manager.h"
#include "protocol/battle_round_generated.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"

using namespace NetworkVeltrane;

void BattleManager::PlaySoundAsset(const std::string& path) {
  Sounds().PlayUISound(engine::FindAsset(path, engine::AssetKind::Audio));
}

Ref<Slot> BattleManager::SlotAt(CardSlotType kind, int index) const {
  const bool is_known_kind = kind == CardSlotType::Deck || kind == CardSlotType::Battle;
  if (!battleUI || !is_known_kind || index < 0) return nullptr;
  const auto& slots = kind == CardSlotType::Deck ? battleUI->UISlotList : battleUI->UIWorldSlotList;
  return static_cast<size_t>(index) < slots.size() ? slots[index] : nullptr;
}

void BattleManager::RefreshCardSlotInfo(Ref<Slot> slot, const BattleCardInfo* info) {
  if (!slot) return;
  CardDragManager& drag_manager = *CardDragManager::Instance();
  drag_manager.RemoveDroppedCardPicture(*slot);
  List<Ref<Slot>>& awaiting_answer = drag_manager.SlotsAwaitingAnswer;
  const auto answered = std::ranges::find(awaiting_answer, slot);
  if (answered != awaiting_answer.end()) awaiting_answer.erase(answered);
  const auto card = info ? info->BattleCard() : nullptr;
  if (!card || card->CardID() <= 0) {
    slot->ResetCardInfo();
  } else if (const auto row = TBL::CARDDATA_TABLE::FindById(card->CardID())) {
    slot->SetCardInfo(card->CardID(), card->CardGrade(), card->CardLevel(), row->CardType);
    for (const auto* support : info->SupportCards())
      slot->AddSupportCard({support->CardID(), support->CardGrade(), support->CardLevel(), E_CARDTYPE::Support});
  }
  slot->RefreshCard(false);
}
void BattleManager::RefreshCardDeckSlotInfo(Ref<Slot> slot, const BattleCardInfo* info) {
  RefreshCardSlotInfo(slot, info);
}

// ---- the player's cards ----

void BattleManager::RecvCardSwap(const S2C_Battle_Zone_Card_Swap& data) {
  CardDragManager& drag_manager = *CardDragManager::Instance();
  const bool from_hand = data.SrcCardSlotType() == CardSlotType::Deck;
  if (from_hand) PlaySoundAsset(drag_manager.cardSound);
  if (const auto slot = SlotAt(data.DestCardSlotType(), data.DestCardSlotIndex())) {
    RefreshCardSlotInfo(slot, data.DestCardInfo().get());
    const bool has_card = slot->m_CardInfo.IsValid();
    if (slot->IsBattleSlot) {
      if (has_card && data.Result() == 0)
        slot->SetSlotEffect(from_hand ? SlotEffectType::Init : SlotEffectType::Move, nullptr);
    } else {  // the card is now in the hand; moves it to the place where the player has dropped it
      const int hand_index = std::exchange(slot->NullCardIndexCheckReturn, -1);
      if (has_card) {
        slot->SetSlotDeck();
        if (hand_index >= 0) slot->object().SetSiblingIndex(hand_index);
      }
    }
  }
  RefreshCardSlotInfo(SlotAt(data.SrcCardSlotType(), data.SrcCardSlotIndex()), data.SrcCardInfo().get());
  drag_manager.OnCardPosReset();
  if (battleUI) battleUI->RefreshBattleArrange(false);
}

void BattleManager::RecvCardAddSupport(const S2C_Battle_Zone_Card_AddSupport& data) {
  const Ref<Slot> source = SlotAt(data.SrcCardSlotType(), data.SrcCardSlotIndex());
  if (const auto slot = SlotAt(data.DestCardSlotType(), data.DestCardSlotIndex())) {
    if (data.Result() == 0 && data.AddedSupportCardID() > 0) {
      const auto row = TBL::CARDDATA_TABLE::FindById(data.AddedSupportCardID());
      const bool is_upgrade = row && row->SupportType == E_SUPPORTTYPE::CharacterUpgrade;
      slot->SetSlotEffect(is_upgrade ? SlotEffectType::Combine : SlotEffectType::AddSupport, source);
    }
    RefreshCardSlotInfo(slot, data.DestCardInfo().get());
  }
  RefreshCardSlotInfo(source, data.SrcCardInfo().get());
  CardDragManager::Instance()->OnCardPosReset();
}

void BattleManager::RecvCardCombine(const S2C_Battle_Zone_Card_Combine& data) {
  CardDragManager& drag_manager = *CardDragManager::Instance();
  const Ref<Slot> source = SlotAt(data.SrcCardSlotType(), data.SrcCardSlotIndex());
  if (const auto slot = SlotAt(data.DestCardSlotType(), data.DestCardSlotIndex())) {
    if (data.Result() == 0) slot->SetSlotEffect(SlotEffectType::Combine, source);
    RefreshCardSlotInfo(slot, data.DestCardInfo().get());
    if (data.Result() == 0) PlaySoundAsset(drag_manager.CardCombineSound);
  }
  RefreshCardSlotInfo(source, data.SrcCardInfo().get());
  drag_manager.OnCardPosReset();
  if (battleUI) battleUI->RefreshBattleArrange(false);
}

void BattleManager::RecvCardDelete(const S2C_Battle_Zone_Card_Delete& data) {
  constexpr int DeleteSound = 100001;
  CardDragManager& drag_manager = *CardDragManager::Instance();
  RefreshCardSlotInfo(SlotAt(data.DeleteCardSlotType(), data.DeleteCardSlotIndex()), data.DeleteCardInfo().get());
  if (data.Result() == 0) {
    ++CardDestroyCount;
    drag_manager.TrashCan->SoulEffect();
    Sounds().PlaySound(DeleteSound);
  }
  drag_manager.OnCardPosReset();
  if (battleUI) battleUI->RefreshBattleArrange(false);
}

void BattleManager::RecvBattleZonePlacementUtilResult(const S2C_Battle_Zone_Placement_UtilCard& data) {
  if (data.Result() == 0) ShowUsedUtilCard(data.UtilCardID(), data.UtilCardGrade(), data.UtilPositionIndex());
  if (data.UtilCardSlotType() == CardSlotType::Deck)
    RefreshCardDeckSlotInfo(SlotAt(CardSlotType::Deck, data.UtilCardSlotIndex()), data.UtilCardInfo().get());
  CardDragManager::Instance()->OnCardPosReset();
}

// Shows an effect that flies from the cell to the player's avatar. When the effect arrives, the card appears in the
// screen's list of used cards. If there is no effect, the card appears there at once.
void BattleManager::ShowUsedUtilCard(int id, int grade, int cell) {
  const auto name = m_UtilEffectName.find(id);
  const Vector3 start = GridManager::Instance().GetBattleZoneCellPosition(cell);  // zero if there is no such cell
  const auto effect = name != m_UtilEffectName.end() && start != Vector3()
                          ? ObjectPoolManager::Instance().ShowEffect(name->second, start)
                          : nullptr;
  const auto flight = effect ? Ref(effect->object().GetInChildren<Effects::ParticleMovement>()) : nullptr;
  const auto anchor =
      MySoulStoneObject ? MySoulStoneObject->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  if (!flight || !anchor) {
    battleUI->AddUsedUtilCard(id, grade);
    return;
  }
  const Action<> arrive{this, [this, id, grade] {
    battleUI->AddUsedUtilCard(id, grade);
    MySoulStoneObject->ShowPlatformCharacterEffect(SoulPointHitEffectName, AvatarEffectDummy::FX_Bottom);
  }};
  flight->InitAttractorMove(anchor, /*is_auto_kill=*/false, /*is_arrive_kill=*/false, nullptr, arrive);
}

// ---- new cards ----

void BattleManager::OnRecvCardCreateResult(const S2C_Battle_Zone_Card_Create& data) {
  IsBuyingCard = false;
  const float delay = VeltraneApp::Instance().GetGameConstantDataFloatValue("CardCreateDelaytime");
  // After this delay, the player can buy the next card.
  CoroutineEx::StartWaitThenCallback(
      delay > 0 ? delay : 0.5f, {&Network(), [] { Network().EndRequest<C2S_Battle_Zone_Card_Create>(); }});
  if (data.Result() == static_cast<int>(SERVER_ERROR::CARDEDIT_DECK_FULL))
    Popups().ShowRefusal(TBL::Text("Battle_HandFull"));
  if (!battleUI || data.Result() != 0) return;
  const auto card = data.DeckCard();
  CreateCard(data.SlotIndex(), card->CardID(), card->CardGrade(), card->CardLevel(), /*waits_long_at_centre=*/false);
}

void BattleManager::CreateCard(int slot, int card_id, int card_grade, int card_level, bool waits_long_at_centre) {
  ++CardCreateCount;
  const Ref<Slot> target = SlotAt(CardSlotType::Deck, slot);
  const auto row = TBL::CARDDATA_TABLE::FindById(card_id);
  if (!target || target->m_CardInfo.IsValid() || !row) return;
  // BeginDrawSequence must be called before the new card is added to the hand. It keeps the other cards at their
  // current positions until the new card flies into the hand.
  Motion& sequence = BeginDrawSequence(waits_long_at_centre);
  target->m_CardInfo.SetInfo(card_id, card_grade, card_level, row->CardType);
  target->RefreshCard(false);
  target->SetSlotDeck();
  Vector2 centre = ScreenPosition(battleUI->wait);
  centre.x += (ScreenPosition(battleUI->waitEnd).x - centre.x) * 0.5f;
  sequence.Join(target->CreateCard(centre, waits_long_at_centre));
  CardCreateSequence = &sequence;
  CardDragManager::Instance()->OnCardPosReset();
}

bool BattleManager::IsPlayCardCreateEffect() const { return CardCreateSequence && CardCreateSequence->IsPlaying(); }

// ---- the partner's cards ----

void BattleManager::OnRecvBattleZoneCardChanged(const S2C_Battle_Zone_Card_Changed& data) {
  if (!IsCoop() || data.NUAID() == Network().AccountUID || data.ECardSlotType() != CardSlotType::Battle) return;
  for (const auto* entry : data.StBattleCardInfoList())
    RefreshCardSlotInfo(SlotAt(CardSlotType::Battle, entry->SlotIndex()), entry->BattleCard().get());
}

// ---- traps ----

// Puts a trap on its cell. `user_location_type` is the side of this client's player. SkillCheckerList has a marker for
// each cell. For a player in the north, the markers are in reverse order.
void BattleManager::CreateTrap(const Shared<BattleTrap>& info, BattleLocationType user_location_type) {
  if (!battleUI) return;
  const Ref<ManagedPrefab> trap = ObjectPoolManager::Instance().GetTrap(info->m_iTableID);
  info->m_trap = trap;
  const auto& markers = battleUI->SkillCheckerList;
  const int index = user_location_type == BattleLocationType::South
                        ? info->m_iPositionIndex
                        : static_cast<int>(markers.size()) - 1 - info->m_iPositionIndex;
  if (trap && index >= 0 && index < std::ssize(markers))
    SetWorldPosition(trap->object(), WorldPosition(markers[index]->object()));
}

void BattleManager::ShowTrapState(const BattleTrap& trap, BattleTrapStateType state) {
  if (const auto shown_trap = trap.m_trap.As<Trap>()) shown_trap->ChangeState(state);
}

void BattleManager::RecvBattleZonePlacementBattleTrap(const S2C_Battle_Zone_Placement_BattleTrap& data) {
  if (data.Result() == 0) {
    AddBattleTrap(data.TrapID(), data.TrapCardID(), data.TrapCardGrade(), data.TrapCardLevel(),
        data.TrapPositionIndex(), Network().BattleTeamType, Network().BattleLocationType);
    BattleTrapChangeState(data.TrapID(), BattleTrapStateType::Wait);
  }
  if (data.TrapCardSlotType() == CardSlotType::Deck)
    RefreshCardDeckSlotInfo(SlotAt(CardSlotType::Deck, data.TrapCardSlotIndex()), data.TrapCardInfo().get());
  CardDragManager::Instance()->OnCardPosReset();
}
