#pragma once
// Components that arrange objects. The layout runs at the end of each frame in which something visible has changed.
#include "engine/graphics.h"

namespace engine {

// Base of components that arrange the active children of their object side by side, in sibling order.
class LayoutGroup : public Component {
 public:
  Drawn<Vector2> spacing = Vector2{0, 0};
  Drawn<float> left = 0.f, right = 0.f, top = 0.f, bottom = 0.f;  // padding
  Drawn<Align> align = Align::TopLeft;

  virtual Vector2 Needed() const = 0;  // the size that the children and the padding need
  virtual void Place() = 0;

  void OnLayout() override { Place(); }

 protected:
  Rect Area() const;
  void EachPlaced(Callback<Rectangle&> call) const;
  // The top left corner of a block that is aligned in the area, relative to the object's pivot.
  Vector2 Corner(const Rect& area, Vector2 block) const;
};

// Base of Row and Column.
class Line : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children are as high as the row, or as wide as the column
  Drawn<bool> share = false;    // children share the line's length equally

  Vector2 Needed() const override;
  void Place() override;

 protected:
  explicit Line(bool vertical) : vertical_(vertical) {}

 private:
  float Along(Vector2 size) const { return vertical_ ? size.y : size.x; }
  float Across(Vector2 size) const { return vertical_ ? size.x : size.y; }
  Vector2 Size(float along, float across) const { return vertical_ ? Vector2{across, along} : Vector2{along, across}; }
  Vector2 Block(const Rect& area, int& count) const;  // size and number of the children

  const bool vertical_;
};

class Row : public Line {
 public:
  Row() : Line(false) {}
};

class Column : public Line {
 public:
  Column() : Line(true) {}
};

// Fills one row after the other. An incomplete last row is aligned, too.
class Grid : public LayoutGroup {
 public:
  Drawn<Vector2> cell = Vector2{100, 100};
  Drawn<int> columns = 0, rows = 0;  // set at most one; if both are 0, each row has as many as fit
  Drawn<bool> upwards = false;       // the first row lies at the bottom

  Vector2 Needed() const override;
  void Place() override;

 private:
  std::pair<int, int> Counts(const Rect& area) const;  // columns and rows
  Vector2 Block(int across, int down) const;
};

// Gives its object the size that its layout group, text or sprite needs.
class FitContent : public Component {
 public:
  Drawn<bool> width = false, height = true;
  void OnLayout() override;
};

void Arrange(SceneObject& object);  // lays out the object and everything below it now

}  // namespace engine

using engine::Grid;
