#pragma once
#include "engine/engine.h"
#include "engine/input.h"

class EffectUnit;

// Turns a card that is dropped on it into soul points.
class TrashCan : public Component, public engine::HoverTarget {
 public:
  Ref<EffectUnit> SoulEffectUnit;

  void SoulEffect();  // shows the soul points

  void OnStart() override;
  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;
};
