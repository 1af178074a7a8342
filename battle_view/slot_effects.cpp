// Effects and motions of cards on the field, and of drawn cards.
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
static constexpr float Height = -4, Rest = 0.1f, FlashTime = 0.6f, Grown = 1.2f;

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

void Slot::SetSlotEffect(SlotEffectType slotEffectType, Ref<Slot> ScrSlot) {
  if (!IsBattleSlot) {
    if (slotEffectType == SlotEffectType::Combine) FlashCombined();
    return;
  }
  switch (slotEffectType) {
    case SlotEffectType::Move: ShowEffect(Moved, WorldPosition(object())); return Sounds().PlaySound(PlaceSound);
    case SlotEffectType::Init:
    case SlotEffectType::Monster:
    case SlotEffectType::BossMonster: return Drop(slotEffectType);
    case SlotEffectType::Combine:
    case SlotEffectType::AddSupport: return Join(slotEffectType, ScrSlot);
    case SlotEffectType::Reset: return;
  }
}

void Slot::FlashCombined() {
  Sounds().PlaySound(CombineSound);
  if (!DeckSlotCombineEffect) return;
  DeckSlotCombineEffect->SetActive(true);
  CoroutineEx::StartWaitThenCallback(*this, FlashTime, {this, [this] { DeckSlotCombineEffect->SetActive(false); }});
}

// Puts a copy of a card high above this cell, and lets it fall.
Motion& Slot::Fall(Ref<Card> falling) {
  BattleUI& screen = *Battle().battleUI;
  SceneObject& copy = falling->object();
  SetWorldPosition(copy, WorldPosition(object()));
  copy.SetParent(*screen.EffectPosPivotList[lineIndex], true);
  Vector3 above = copy.position;
  above.z = Height;
  copy.position = above;
  copy.SetActive(true);
  return Motion::To(copy, &SceneObject::position, &Vector3::z, 0.f, dropSpeed).Eased(DropCard);
}

void Slot::Drop(SlotEffectType kind) {
  IsCardDrop = true;
  const Ref<Card> falling = Battle().battleUI->GetEffectCard();
  if (!falling) return Land(kind);
  falling->SetCard(m_CardInfo, true, true);
  falling->RefreshBuff(this);
  card->SetShown(false);
  Fall(falling).OnComplete = {this, [this, falling, kind] {
    falling->SetShown(false);
    Land(kind);
  }};
}

// By now the slot may hold another card, or its card may be dragged.
void Slot::Land(SlotEffectType kind) {
  IsCardDrop = false;
  if (!IsDragging) RefreshCard(false);
  Sounds().PlaySound(PlaceSound);
  ShowEffect(kind == SlotEffectType::Init      ? Placed
             : kind == SlotEffectType::Monster ? MonsterPlaced
                                               : BossPlaced,
      WorldPosition(object()));
}

void Slot::Join(SlotEffectType kind, Ref<Slot> from) {
  const Ref<Card> falling = from ? Battle().battleUI->GetEffectCard() : nullptr;
  if (!falling) return;
  falling->SetCard(from->m_CardInfo, false, true);
  falling->RefreshBuff(from);
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Fall(falling)).Append(Rest);
  sequence.OnComplete = {this, [this, falling, kind, support = from->m_CardInfo.m_iCardID] {
    falling->SetShown(false);
    if (kind == SlotEffectType::Combine) {
      Sounds().PlaySound(CombineSound);
      ShowEffect(Combined, WorldPosition(object()));
    } else if (const auto name = Battle().m_SupportEffectName.find(support);
        name != Battle().m_SupportEffectName.end()) {
      ShowEffect(name->second, WorldPosition(object()));
    }
    Battle().PlayCameraShake(ShakeModeType::AddSupport);
  }};
}

// ---- draws ----

// A drawn card flies from the pile to the centre of the screen.
Motion& Slot::FlyToCentre(Vector2 pos) {
  SceneObject& drawn = card->object();
  const Vector3 centre = Battle().battleUI->UICanvas->ToWorld(pos);
  drawn.SetActive(false);
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Motion::To(drawn, WorldPosition, SetWorldPosition, centre, Battle().cardCreateMoveCenterTime));
  sequence.Join(Motion::To(drawn, &SceneObject::scale, Vector3{Grown, Grown, 1}, Battle().cardCreateMoveCenterTime));
  sequence.OnStarted = {this, [this] {
    SetWorldPosition(card->object(), WorldPosition(*Battle().battleUI->start));
    card->object().scale = Vector3{1, 1, 1};
    card->SetShown(true);
  }};
  return sequence;
}

static float RestingTime(bool round_draw) { return Battle().cardCreateCenterWaitTime * (round_draw ? 1 : 0.5f); }

Motion& Slot::CreateCard(Vector2 pos, bool IsRoundRandomCardCreate) {
  const float time = Battle().cardCreateMoveDeckTime;
  Motion& sequence = FlyToCentre(pos);
  const Action<> appear = sequence.OnStarted;
  sequence.OnStarted = {this, [appear] {
    appear();
    Sounds().PlaySound(DrawSound);
  }};
  sequence.Append(RestingTime(IsRoundRandomCardCreate));
  sequence.Append(Motion::To(card->object(), &SceneObject::position, Vector3(), time));
  sequence.Join(Motion::To(card->object(), &SceneObject::scale, Vector3{1, 1, 1}, time));
  return sequence;
}

Motion& Slot::LostCard(Vector2 pos, bool) {
  Motion& sequence = FlyToCentre(pos);
  sequence.Append(Battle().cardLostCenterWaitTime);
  sequence.OnComplete = {this, [this] {
    ShowEffect(Lost, WorldPosition(card->object()), Grown);
    Sounds().PlaySound(LostSound);
    card->object().position = Vector3();
    card->object().scale = Vector3{1, 1, 1};
  }};
  return sequence;
}

// While the hand makes room for new cards, its cards stay where they were, and can be dragged from there.
Motion& Slot::StayPos(bool IsRoundRandomCardCreate) {
  SceneObject& staying = card->object();
  stays_at_ = *object().position + *staying.position;
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Battle().cardCreateMoveCenterTime + RestingTime(IsRoundRandomCardCreate));
  sequence.Append({this, [this] { stays_at_.reset(); }});
  sequence.Append(Motion::To(staying, &SceneObject::position, Vector3(), Battle().cardCreateMoveDeckTime));
  return sequence;
}

void Slot::OnLayout() {
  if (stays_at_) card->object().position = *stays_at_ - *object().position;
}
