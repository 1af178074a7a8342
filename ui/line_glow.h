#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// A pulsing line on the battlefield. BattleManager shows it only while the player can place cards.
class LineGlow : public Component {
 public:
  Ref<Graphic> material;  // despite its name, this is the picture of the line

  void OnCreated() override;
  void OnStart() override { SetObjectActive(false); }
  void OnShown() override { StartRoutine(Pulse()); }
  void OnDestroyed() override;

 private:
  Routine Pulse();
};
