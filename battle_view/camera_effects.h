#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Gives the camera's background another colour each time.
class RandomCameraColor : public Component {
 public:
  void OnStart() override;
};

// Shows what its camera sees through another picture.
class ScanEffectThreshold : public Component {
 public:
  Ref<Graphic> scaneEffectMat;  // over everything that the camera shows

  void OnShown() override { scaneEffectMat->SetShown(true); }
  void OnHidden() override {
    if (scaneEffectMat) scaneEffectMat->SetShown(false);
  }
};
