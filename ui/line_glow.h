#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// The line on the battlefield that pulses while cards can be placed. It starts hidden; the battle shows and hides it.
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
