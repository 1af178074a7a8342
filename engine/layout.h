#pragma once
// Widgets that place others. Layout settles at the end of each frame in which something changed.
#include "engine/graphics.h"

namespace engine {

// Places the visible children of its object in sibling order, one beside the other.
class LayoutGroup : public Component {
 public:
  Drawn<Vector2> spacing = Vector2{0, 0};
  Drawn<float> left = 0.f, right = 0.f, top = 0.f, bottom = 0.f;  // padding
  Drawn<Align> align = Align::TopLeft;

  virtual Vector2 Needed() const = 0;  // the size in which all of it has room
  virtual void Place() = 0;

  void OnLayout() override { Place(); }

 protected:
  Rect Area() const;
  void EachPlaced(Callback<Rectangle&> call) const;
  // The top left corner, from the object's pivot, of a block that is aligned in its area.
  Vector2 Corner(const Rect& area, Vector2 block) const;
};

// What a row and a column have in common.
class Line : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children take all the room across the line
  Drawn<bool> share = false;    // children share the line's length

  Vector2 Needed() const override;
  void Place() override;

 protected:
  explicit Line(bool vertical) : vertical_(vertical) {}

 private:
  float Along(Vector2 size) const { return vertical_ ? size.y : size.x; }
  float Across(Vector2 size) const { return vertical_ ? size.x : size.y; }
  Vector2 Size(float along, float across) const { return vertical_ ? Vector2{across, along} : Vector2{along, across}; }
  Vector2 Block(const Rect& area, int& count) const;  // what the children take, and how many there are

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

// Fills one row after the other. A last row that is not full is aligned, too.
class Grid : public LayoutGroup {
 public:
  Drawn<Vector2> cell = Vector2{100, 100};
  Drawn<int> columns = 0, rows = 0;  // one of them may be fixed; else a row has as many as fit
  Drawn<bool> upwards = false;       // the first row lies at the bottom

  Vector2 Needed() const override;
  void Place() override;

 private:
  std::pair<int, int> Counts(const Rect& area) const;  // columns and rows
  Vector2 Block(int across, int down) const;
};

// Takes the size that the layout group, the text or the sprite of its object needs.
class FitContent : public Component {
 public:
  Drawn<bool> width = false, height = true;
  void OnLayout() override;
};

void Arrange(SceneObject& object);  // now, with all below it

}  // namespace engine

using engine::Grid;
