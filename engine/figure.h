#pragma once
// Flat figures in a world with depth.
#include "engine/graphics.h"

namespace engine {

// Turns its object to whoever looks at it, so that what lies below is seen from the front, and stands where it is seen.
// Drawn looking to the right, it is mirrored when its parent faces the other way. All below it flashes and dissolves
// as one.
class Figure : public Component {
 public:
  Drawn<float> flash = 0.f;      // 0 ... 1 at its brightest
  Drawn<float> dissolved = 0.f;  // 0 intact ... 1 gone

  void OnLateFrame() override;
  void OnLook(Look& look) override;
};

// Only turns its object to whoever looks at it. A pointed one, drawn to the right, shows where its parent looks.
class Billboard : public Component {
 public:
  bool pointed = false;

  void OnShown() override { OnLateFrame(); }
  void OnLateFrame() override;
};

}  // namespace engine

using engine::Billboard, engine::Figure;
