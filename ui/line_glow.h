#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// A line on the battlefield, which pulses while cards can be placed. It is hidden at first; BattleManager shows and
// hides it.
class LineGlow : public Component {
 public:
  Ref<Graphic> material;

  void OnCreated() override;
  void OnStart() override { SetObjectActive(false); }
  void OnShown() override { StartRoutine(Pulse()); }
  void OnDestroyed() override;

 private:
  Routine Pulse();
};
