#include "engine/layout.h"

#include "engine/phases.h"

COMPONENT(engine::LayoutGroup, Component) { FIELDS(spacing, left, right, top, bottom, align) }
COMPONENT(engine::Line, engine::LayoutGroup) { FIELDS(stretch, share) }
COMPONENT(engine::Row, engine::Line) {}
COMPONENT(engine::Column, engine::Line) {}
COMPONENT(engine::Grid, engine::LayoutGroup) { FIELDS(cell, columns, rows, upwards) }
COMPONENT(engine::FitContent, Component) { FIELDS(width, height) }

namespace engine {

// ---- groups ----

Rect LayoutGroup::Area() const { return AreaOf(object()); }

void LayoutGroup::ForEachPlacedChild(Callback<Rectangle&> call) const {
  for (const SceneObject* child : object().children())
    if (const Ref area = child->rectangle(); area && child->active() && !area->unplaced) call(*area);
}

Vector2 LayoutGroup::AlignedCorner(const Rect& area, Vector2 block_size) const {
  const auto align_index = static_cast<int>(*align);  // Align lists the nine positions row by row
  const Vector2 free_space = Vector2{area.width - left - right, area.height - top - bottom} - block_size;
  return {area.x + left + free_space.x * static_cast<float>(align_index % 3) / 2,
      area.y + area.height - top - free_space.y * static_cast<float>(align_index / 3) / 2};
}

static Vector2 SizeOf(const Rectangle& child, const Rect& parent_area) {
  const Rect rect = child.rect(parent_area);
  return {rect.width, rect.height};
}

static void MoveTopLeftTo(Rectangle& child, const Rect& parent_area, Vector2 corner) {
  const Rect rect = child.rect(parent_area);
  child.SetLocalPosition({corner.x - rect.x, corner.y - rect.y - rect.height, child.object().position->z}, parent_area);
}

std::pair<Vector2, int> Line::MeasureChildren(const Rect& area) const {
  float along = 0, across = 0;
  int count = 0;
  ForEachPlacedChild([&](Rectangle& child) {
    const Vector2 size = SizeOf(child, area);
    along += Along(size) + (count > 0 ? Along(spacing) : 0);
    across = std::max(across, Across(size));
    ++count;
  });
  return {Size(along, across), count};
}

Vector2 Line::NeededSize() const { return MeasureChildren(Area()).first + Vector2{left + right, top + bottom}; }

void Line::PlaceChildren() {
  const Rect area = Area();
  const Vector2 inner_size{area.width - left - right, area.height - top - bottom};
  const auto [children_size, count] = MeasureChildren(area);
  const float shared_length =
      (Along(inner_size) - Along(spacing) * static_cast<float>(count - 1)) / static_cast<float>(std::max(count, 1));
  const float line_length = share ? Along(inner_size) : Along(children_size);
  float offset = 0;
  ForEachPlacedChild([&](Rectangle& child) {
    Vector2 size = SizeOf(child, area);
    if (share) size = Size(shared_length, Across(size));
    if (stretch) size = Size(Along(size), Across(inner_size));
    if (share || stretch) child.SetSize(size, area);
    const Vector2 corner = AlignedCorner(area, Size(line_length, Across(size)));
    MoveTopLeftTo(child, area, corner + (vertical_ ? Vector2{0, -offset} : Vector2{offset, 0}));
    offset += Along(size) + Along(spacing);
  });
}

std::pair<int, int> Grid::CountColumnsAndRows(const Rect& area) const {
  int child_count = 0;
  ForEachPlacedChild([&](Rectangle&) { ++child_count; });
  const auto lines_needed = [&](int cells_per_line) { return (child_count + cells_per_line - 1) / cells_per_line; };
  if (columns > 0) return {columns, lines_needed(columns)};
  if (rows > 0) return {std::max(lines_needed(rows), 1), rows};
  const float step = std::max(cell->x + spacing->x, 1.f);
  const int fitting_columns = std::max(static_cast<int>((area.width - left - right + spacing->x + 0.01f) / step), 1);
  return {fitting_columns, lines_needed(fitting_columns)};
}

Vector2 Grid::BlockSize(int column_count, int row_count) const {
  const Vector2 counts{static_cast<float>(column_count), static_cast<float>(row_count)};
  return counts * (*cell + *spacing) - Vector2{column_count ? spacing->x : 0, row_count ? spacing->y : 0};
}

Vector2 Grid::NeededSize() const {
  const auto [column_count, row_count] = CountColumnsAndRows(Area());
  return BlockSize(column_count, row_count) + Vector2{left + right, top + bottom};
}

void Grid::PlaceChildren() {
  const Rect area = Area();
  const auto [column_count, row_count] = CountColumnsAndRows(area);
  int child_count = 0;
  ForEachPlacedChild([&](Rectangle&) { ++child_count; });
  const int row_length = std::min(column_count, child_count);
  const Vector2 corner = AlignedCorner(area, BlockSize(row_length, row_count));
  // 0: left, 0.5: centre, 1: right
  const float horizontal_align = static_cast<float>(static_cast<int>(*align) % 3) / 2;
  int index = 0;
  ForEachPlacedChild([&](Rectangle& child) {
    const int row = index / column_count, column = index % column_count;
    const int cells_in_row = std::min(row_length, child_count - row * column_count);
    const float indent = static_cast<float>(row_length - cells_in_row) * horizontal_align;
    const int rows_above = upwards ? row_count - 1 - row : row;
    const Vector2 cell_position{static_cast<float>(column) + indent, -static_cast<float>(rows_above)};
    child.SetSize(cell, area);
    MoveTopLeftTo(child, area, corner + cell_position * (*cell + *spacing));
    ++index;
  });
}

// ---- FitContent ----

void FitContent::OnLayout() {
  const Ref area = object().rectangle();
  if (!area) return;
  const Rect current = area->rect();
  Vector2 needed{current.width, current.height};
  if (const Ref group = object().Get<LayoutGroup>())
    needed = group->NeededSize();
  else if (const Ref label = object().Get<Label>())
    needed = label->TextSize(width ? 0 : current.width);
  else if (const Ref picture = object().Get<Picture>())
    needed = picture->SpriteSize();
  area->SetSize({width ? needed.x : current.width, height ? needed.y : current.height});
}

// ---- running the layout ----

// The layout may need several passes, since the sizes of parents and children depend on each other.
static constexpr int MaxPasses = 8;

// Calls `pass` until a call changes nothing visible. Returns false if even the last of MaxPasses calls has changed
// something. `changes_before_pass` is the value of visible_change_count before the latest call. If nothing has changed
// since then, `pass` is not called.
template <class F>
static bool Settle(unsigned& changes_before_pass, F pass) {
  for (int i = 0; i < MaxPasses && changes_before_pass != visible_change_count; ++i) {
    changes_before_pass = visible_change_count;
    pass();
  }
  return changes_before_pass == visible_change_count;
}

void RunLayout() {
  static unsigned changes_before_pass = 0;
  static bool reported = false;
  if (Settle(changes_before_pass, [] { Steps::Run(Steps::Layout, &Component::OnLayout); }))
    reported = false;
  else if (!std::exchange(reported, true))
    Report("layout does not settle: two widgets want different sizes for the same area");
}

static void CollectLayouts(const SceneObject& object, std::vector<Ref<Component>>& layouts) {
  for (const auto& component : object.components())
    if (component->type().steps & Steps::Layout) layouts.emplace_back(component.get());
  for (const SceneObject* child : object.children()) CollectLayouts(*child, layouts);
}

void Arrange(SceneObject& object) {
  std::vector<Ref<Component>> layouts;
  CollectLayouts(object, layouts);
  unsigned changes_before_pass = visible_change_count - 1;  // so that there is at least one pass
  Settle(changes_before_pass, [&] {
    for (size_t i = layouts.size(); i-- > 0;)  // children before parents
      if (layouts[i] && layouts[i]->shown()) Guarded([&] { layouts[i]->OnLayout(); });
  });
}

}  // namespace engine
