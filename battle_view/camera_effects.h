#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Gives the camera a random background colour.
class RandomCameraColor : public Component {
 public:
  void OnStart() override;
};

// While shown, covers what its camera shows with another picture.
class ScanEffectThreshold : public Component {
 public:
  Ref<Graphic> scaneEffectMat;  // the covering picture

  void OnShown() override { scaneEffectMat->SetShown(true); }
  void OnHidden() override {
    if (scaneEffectMat) scaneEffectMat->SetShown(false);
  }
};
