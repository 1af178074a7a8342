#pragma once
// Flat figures in a 3D world.
#include "engine/graphics.h"

namespace engine {

// Turns its object towards the main camera, so that everything below it is seen from the front. Its pictures face
// right, and are mirrored when the parent faces left. `flash` and `dissolved` apply to everything below it.
class Figure : public Component {
 public:
  Drawn<float> flash = 0.f;      // 0 ... 1 (brightest)
  Drawn<float> dissolved = 0.f;  // 0 intact ... 1 gone

  void OnLateFrame() override;
  void OnLook(Look& look) override;
};

// Only turns its object towards the main camera. If `pointed`, it also rotates its picture, which points to the right,
// to the direction in which the parent looks.
class Billboard : public Component {
 public:
  bool pointed = false;

  void OnShown() override { OnLateFrame(); }
  void OnLateFrame() override;
};

}  // namespace engine

using engine::Billboard, engine::Figure;
