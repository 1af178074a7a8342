// The part of Slot for effects and motions of cards, for example when a card falls onto the field or is drawn.
#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/card.h"
#include "battle_view/slot.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"

using engine::SetWorldPosition, engine::WorldPosition;

static constexpr int LostSound = 100001, CombineSound = 100002, PlaceSound = 100005, DrawSound = 100017;
static constexpr float StartZ = -4;        // z at which the fall of a card begins; negative z is above the field
static constexpr float StayTime = 0.1f;    // seconds for which a card stays visible after its fall onto another card
static constexpr float FlashTime = 0.6f;   // seconds
static constexpr float DrawnScale = 1.2f;  // scale of a drawn card in the middle of the screen

// Indexes of BattleUI::CardEffectNameList.
enum CardEffect { Placed, Moved, Combined, Lost, MonsterPlaced, BossPlaced };

static void ShowEffect(const std::string& name, const Vector3& place, float scale = 1) {
  const Ref<ManagedPrefab> effect = name.empty() ? nullptr : ObjectPoolManager::Instance().GetEffectObj(name);
  if (!effect) return;
  SetWorldPosition(effect->object(), place);
  effect->object().scale = Vector3{scale, scale, scale};
}
static void ShowEffect(CardEffect effect, const Vector3& place, float scale = 1) {
  const List<std::string>& names = Battle().battleUI->CardEffectNameList;
  if (effect < static_cast<int>(names.size())) ShowEffect(names[effect], place, scale);
}

void Slot::StopCardEtcEffect() {
  if (SupportEffectObject) SupportEffectObject->SetActive(false);
  if (CombineEnableEffectObject) CombineEnableEffectObject->SetActive(false);
  card->SetEnableCombineEffect(false);
}

void Slot::SetSlotEffect(SlotEffectType type, Ref<Slot> source) {
  if (!IsBattleSlot) {
    if (type == SlotEffectType::Combine) FlashCombined();
    return;
  }
  switch (type) {
    case SlotEffectType::Move:
      ShowEffect(Moved, WorldPosition(object()));
      Sounds().PlaySound(PlaceSound);
      break;
    case SlotEffectType::Init:
    case SlotEffectType::Monster:
    case SlotEffectType::BossMonster: PlayDrop(type); break;
    case SlotEffectType::Combine:
    case SlotEffectType::AddSupport: PlayCombine(type, source); break;
    case SlotEffectType::Reset: break;
  }
}

void Slot::FlashCombined() {
  Sounds().PlaySound(CombineSound);
  if (!DeckSlotCombineEffect) return;
  DeckSlotCombineEffect->SetActive(true);
  CoroutineEx::StartWaitThenCallback(*this, FlashTime, {this, [this] { DeckSlotCombineEffect->SetActive(false); }});
}

// Puts a card high above this cell, and returns the motion with which it falls.
Motion& Slot::FallMotion(Ref<Card> falling_card) {
  BattleUI& screen = *Battle().battleUI;
  SceneObject& card_object = falling_card->object();
  SetWorldPosition(card_object, WorldPosition(object()));
  card_object.SetParent(*screen.EffectPosPivotList[lineIndex], true);
  Vector3 start = card_object.position;
  start.z = StartZ;
  card_object.position = start;
  card_object.SetActive(true);
  return Motion::To(card_object, &SceneObject::position, &Vector3::z, 0.f, dropSpeed).Eased(DropCard);
}

void Slot::PlayDrop(SlotEffectType type) {
  IsCardDrop = true;
  const Ref<Card> falling_card = Battle().battleUI->GetEffectCard();
  if (!falling_card) {
    FinishDrop(type);
    return;
  }
  falling_card->SetCard(m_CardInfo, /*is_on_field=*/true, /*is_shown=*/true);
  falling_card->RefreshBuff(this);
  card->SetObjectActive(false);
  FallMotion(falling_card).OnComplete = {this, [this, falling_card, type] {
    falling_card->SetObjectActive(false);
    FinishDrop(type);
  }};
}

static CardEffect EffectOfDrop(SlotEffectType type) {
  if (type == SlotEffectType::Init) return Placed;
  return type == SlotEffectType::Monster ? MonsterPlaced : BossPlaced;
}

// Called when the falling copy of this slot's card has landed. Shows the slot's card again, which may have changed
// during the fall. If the player is dragging the card, it stays hidden.
void Slot::FinishDrop(SlotEffectType type) {
  IsCardDrop = false;
  if (!IsDragging) RefreshCard(false);
  Sounds().PlaySound(PlaceSound);
  ShowEffect(EffectOfDrop(type), WorldPosition(object()));
}

// Shows that the card of `source` is combined with this slot's card, or attached to it as a support card. A copy of the
// source's card falls onto this cell, and disappears there.
void Slot::PlayCombine(SlotEffectType type, Ref<Slot> source) {
  const Ref<Card> falling_card = source ? Battle().battleUI->GetEffectCard() : nullptr;
  if (!falling_card) return;
  falling_card->SetCard(source->m_CardInfo, /*is_on_field=*/false, /*is_shown=*/true);
  falling_card->RefreshBuff(source);
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(FallMotion(falling_card)).Append(StayTime);
  sequence.OnComplete = {this, [this, falling_card, type, source_card_id = source->m_CardInfo.m_iCardID] {
    falling_card->SetObjectActive(false);
    if (type == SlotEffectType::Combine) {
      Sounds().PlaySound(CombineSound);
      ShowEffect(Combined, WorldPosition(object()));
    } else if (const auto name = Battle().m_SupportEffectName.find(source_card_id);
        name != Battle().m_SupportEffectName.end()) {
      ShowEffect(name->second, WorldPosition(object()));
    }
    Battle().PlayCameraShake(ShakeModeType::AddSupport);
  }};
}

// ---- cards that the player draws ----

// Creates the first part of a drawn card's motion: the card flies from BattleUI::start to `centre`.
Motion& Slot::FlyToCentre(Vector2 centre) {
  SceneObject& card_object = card->object();
  const Vector3 end = Battle().battleUI->UICanvas->ToWorld(centre);
  card_object.SetActive(false);
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Motion::To(card_object, WorldPosition, SetWorldPosition, end, Battle().cardCreateMoveCenterTime));
  sequence.Join(Motion::To(
      card_object, &SceneObject::scale, Vector3{DrawnScale, DrawnScale, 1}, Battle().cardCreateMoveCenterTime));
  sequence.OnStarted = {this, [this] {
    SetWorldPosition(card->object(), WorldPosition(*Battle().battleUI->start));
    card->object().scale = Vector3{1, 1, 1};
    card->SetObjectActive(true);
  }};
  return sequence;
}

// Seconds for which a drawn card waits in the middle of the screen before it flies into the hand.
static float CentreWaitTime(bool waits_long_at_centre) {
  return Battle().cardCreateCenterWaitTime * (waits_long_at_centre ? 1 : 0.5f);
}

Motion& Slot::CreateCard(Vector2 centre, bool waits_long_at_centre) {
  const float time = Battle().cardCreateMoveDeckTime;
  Motion& sequence = FlyToCentre(centre);
  const Action<> appear = sequence.OnStarted;
  sequence.OnStarted = {this, [appear] {
    appear();
    Sounds().PlaySound(DrawSound);
  }};
  sequence.Append(CentreWaitTime(waits_long_at_centre));
  sequence.Append(Motion::To(card->object(), &SceneObject::position, Vector3(), time));
  sequence.Join(Motion::To(card->object(), &SceneObject::scale, Vector3{1, 1, 1}, time));
  return sequence;
}

Motion& Slot::LostCard(Vector2 centre, bool /*Bonus*/) {
  Motion& sequence = FlyToCentre(centre);
  sequence.Append(Battle().cardLostCenterWaitTime);
  sequence.OnComplete = {this, [this] {
    ShowEffect(Lost, WorldPosition(card->object()), DrawnScale);
    Sounds().PlaySound(LostSound);
    card->object().position = Vector3();
    card->object().scale = Vector3{1, 1, 1};
  }};
  return sequence;
}

// Called for each card that is already in the hand when the player draws new cards. The card's slot moves aside at
// once, to make room for the new cards. The card itself stays at its old place until the new cards fly into the hand,
// and then moves to its slot.
Motion& Slot::StayPos(bool waits_long_at_centre) {
  SceneObject& card_object = card->object();
  fixed_position_ = *object().position + *card_object.position;
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Battle().cardCreateMoveCenterTime + CentreWaitTime(waits_long_at_centre));
  sequence.Append({this, [this] { fixed_position_.reset(); }});
  sequence.Append(Motion::To(card_object, &SceneObject::position, Vector3(), Battle().cardCreateMoveDeckTime));
  return sequence;
}

void Slot::OnLayout() {
  if (fixed_position_) card->object().position = *fixed_position_ - *object().position;
}
