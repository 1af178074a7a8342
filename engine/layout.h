#pragma once
// Components that arrange objects. The layout runs before drawing, in each frame in which something visible has
// changed.
#include "engine/graphics.h"

namespace engine {

// Base of Row, Column and Grid, which arrange the active children of their object in sibling order.
class LayoutGroup : public Component {
 public:
  Drawn<Vector2> spacing = Vector2{0, 0};
  Drawn<float> left = 0.f, right = 0.f, top = 0.f, bottom = 0.f;  // padding
  Drawn<Align> align = Align::TopLeft;

  virtual Vector2 NeededSize() const = 0;  // for all children, with the spacing and the padding
  virtual void PlaceChildren() = 0;

  void OnLayout() override { PlaceChildren(); }

 protected:
  Rect Area() const;
  // Calls `call` for each child that the layout places: all active children without Rectangle::unplaced.
  void ForEachPlacedChild(Callback<Rectangle&> call) const;
  // Aligns a block of this size within the object's `area`, and returns the block's top left corner.
  Vector2 AlignedCorner(const Rect& area, Vector2 block_size) const;
};

// Base of Row and Column.
class Line : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children are as high as the row, or as wide as the column
  Drawn<bool> share = false;    // children fill the line, each with the same length

  Vector2 NeededSize() const override;
  void PlaceChildren() override;

 protected:
  explicit Line(bool vertical) : vertical_(vertical) {}

 private:
  // "Along" is horizontal in a row, and vertical in a column. "Across" is the other direction.
  float Along(Vector2 size) const { return vertical_ ? size.y : size.x; }
  float Across(Vector2 size) const { return vertical_ ? size.x : size.y; }
  Vector2 Size(float along, float across) const { return vertical_ ? Vector2{across, along} : Vector2{along, across}; }
  // Returns the size that all children need together, including the spacing, and the number of children.
  std::pair<Vector2, int> MeasureChildren(const Rect& area) const;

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

// Places the children in cells of equal size, row by row. `align` places the grid within the object, and
// an incomplete last row within the grid.
class Grid : public LayoutGroup {
 public:
  Drawn<Vector2> cell = Vector2{100, 100};
  Drawn<int> columns = 0, rows = 0;  // only one may be set; if both are 0, each row has as many cells as fit
  Drawn<bool> upwards = false;       // the first row lies at the bottom

  Vector2 NeededSize() const override;
  void PlaceChildren() override;

 private:
  std::pair<int, int> CountColumnsAndRows(const Rect& area) const;
  Vector2 BlockSize(int column_count, int row_count) const;
};

// Gives its object the size that its layout group, text or sprite needs.
class FitContent : public Component {
 public:
  Drawn<bool> width = false;  // whether to set the width
  Drawn<bool> height = true;  // whether to set the height
  void OnLayout() override;
};

void Arrange(SceneObject& object);  // lays out the object and all its descendants immediately

}  // namespace engine

using engine::Grid;
