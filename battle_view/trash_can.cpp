#include "battle_view/trash_can.h"

#include "battle_view/card_drag_manager.h"
#include "battle_view/effect_unit.h"

COMPONENT(TrashCan, Component) { OPTIONAL(SoulEffectUnit) }

// Shows the effect once, so that OnCreated of its components runs now, and not when the player discards a card.
void TrashCan::OnStart() {
  if (!SoulEffectUnit) return;
  SoulEffectUnit->SetObjectActive(true);
  SoulEffectUnit->SetObjectActive(false);
}

void TrashCan::SoulEffect() {
  if (!SoulEffectUnit) return;
  SoulEffectUnit->SetObjectActive(false);
  SoulEffectUnit->SetObjectActive(true);
}

void TrashCan::OnEnter(const engine::PointerEvent& event) {
  if (event.dragging()) CardDragManager::Instance()->TrashCanPointing(this);
}
void TrashCan::OnExit(const engine::PointerEvent&) { CardDragManager::Instance()->TrashCanPointing(nullptr); }
