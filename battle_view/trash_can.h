#pragma once
#include "engine/engine.h"
#include "engine/input.h"

class EffectUnit;

// The player drops cards here to discard them for soul points.
class TrashCan : public Component, public engine::HoverTarget {
 public:
  Ref<EffectUnit> SoulEffectUnit;

  void SoulEffect();  // shows soul points that fly out of the trash can

  void OnStart() override;
  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;
};
