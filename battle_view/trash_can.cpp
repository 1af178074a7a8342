#include "battle_view/trash_can.h"

#include "battle_view/card_drag_manager.h"
#include "battle_view/effect_unit.h"

COMPONENT(TrashCan, Component) { OPTIONAL(SoulEffectUnit) }

// Activates the effect once, so that its components are set up now, and don't delay the first discard of a card.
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
