#pragma once
// Widgets that place others.
#include "engine/graphics.h"

namespace engine {

// Places the visible children of its object, in sibling order, whenever something changed.
class LayoutGroup : public Component {
 public:
  Drawn<Vector2> spacing = Vector2{0, 0};
  Drawn<float> left = 0.f, right = 0.f, top = 0.f, bottom = 0.f;  // padding
  Drawn<Align> align = Align::TopLeft;

  virtual Vector2 Arrange() = 0;  // gives the size that all of it needs
};

class Row : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children take all the height, and share the width
  Vector2 Arrange() override;
};

class Column : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children take all the width
  Vector2 Arrange() override;
};

class Grid : public LayoutGroup {
 public:
  Drawn<Vector2> cell = Vector2{100, 100};
  Drawn<int> columns = 0, rows = 0;  // 0: as many as fit
  Vector2 Arrange() override;
};

// Left out by the layout around it.
class Unplaced : public Component {};

// Takes the size that its layout group or label needs.
class FitContent : public Component {
 public:
  Drawn<bool> width = false, height = true;
};

void Arrange(SceneObject& object);  // now, with all below it; otherwise layout settles at the end of the frame

}  // namespace engine
