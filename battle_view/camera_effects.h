#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Gives the main camera a random background colour.
class RandomCameraColor : public Component {
 public:
  void OnStart() override;
};

// While this component is shown, a picture covers the camera's view.
class ScanEffectThreshold : public Component {
 public:
  Ref<Graphic> scaneEffectMat;  // the covering picture

  void OnShown() override { scaneEffectMat->SetObjectActive(true); }
  void OnHidden() override {
    if (scaneEffectMat) scaneEffectMat->SetObjectActive(false);
  }
};
