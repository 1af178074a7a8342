#pragma once
// Flat pictures in a 3D world, which turn towards the camera.
#include "engine/graphics.h"

namespace engine {

// Turns its object, such as the body of a unit, towards the main camera, so that everything below it is seen from the
// front. The pictures must face right; they are mirrored when the parent object faces left.
class Figure : public Component {
 public:
  // These effects apply to everything below the object.
  Drawn<float> flash = 0.f;      // 0 none ... 1 brightest; also squeezes the figure, as after a hit
  Drawn<float> dissolved = 0.f;  // 0 intact ... 1 gone

  void OnLateFrame() override;
  void OnLook(Look& look) override;
};

// Turns its object towards the main camera, without mirroring it. If `pointed` is true, the picture must point to the
// right, as an arrow does, and is rotated to the direction in which the parent looks.
class Billboard : public Component {
 public:
  bool pointed = false;

  void OnShown() override { OnLateFrame(); }
  void OnLateFrame() override;
};

}  // namespace engine

using engine::Billboard, engine::Figure;
