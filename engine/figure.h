#pragma once
// Flat pictures in a 3D world, which turn towards the camera.
#include "engine/graphics.h"

namespace engine {

// Turns its object towards the main camera, and mirrors it while the object's parent faces left. So the pictures of the
// object and its children must face right.
class Figure : public Component {
 public:
  // These effects apply to the object and all its children.
  Drawn<float> flash = 0.f;      // 0 ... 1; brightens and squashes the figure, for example when it is hit
  Drawn<float> dissolved = 0.f;  // 0 intact ... 1 gone

  void OnLateFrame() override;
  void AdjustLook(Look& look) override;
};

// Turns its object towards the main camera, without mirroring it.
class Billboard : public Component {
 public:
  // True: rotates the picture, so that it points in the direction in which the object's parent faces. The unrotated
  // picture must point to the right.
  bool pointed = false;

  void OnShown() override { OnLateFrame(); }
  void OnLateFrame() override;
};

}  // namespace engine

using engine::Billboard, engine::Figure;
