#pragma once
// Flat pictures in a 3D world, which turn towards the camera.
#include "engine/graphics.h"

namespace engine {

// Turns its object towards the main camera, and mirrors it while the object's parent faces left. So the pictures of the
// object and its children must face right.
class Figure : public Component {
 public:
  // These effects apply to the object and all its children.
  Drawn<float> flash = 0.f;      // 0 none ... 1 brightest; also squeezes the figure, as after a hit
  Drawn<float> dissolved = 0.f;  // 0 intact ... 1 gone

  void OnLateFrame() override;
  void OnLook(Look& look) override;
};

// Turns its object towards the main camera, without mirroring it.
class Billboard : public Component {
 public:
  // True: the picture is an arrow that points to the right. It is rotated to the direction in which the parent looks.
  bool pointed = false;

  void OnShown() override { OnLateFrame(); }
  void OnLateFrame() override;
};

}  // namespace engine

using engine::Billboard, engine::Figure;
