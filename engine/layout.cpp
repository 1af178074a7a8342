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

void LayoutGroup::EachPlaced(Callback<Rectangle&> call) const {
  for (const SceneObject* child : object().children())
    if (const Ref area = child->rectangle(); area && child->active() && !area->unplaced) call(*area);
}

Vector2 LayoutGroup::Corner(const Rect& area, Vector2 block) const {
  const auto place = static_cast<int>(*align);
  const Vector2 free_space = Vector2{area.width - left - right, area.height - top - bottom} - block;
  return {area.x + left + free_space.x * static_cast<float>(place % 3) / 2,
      area.y + area.height - top - free_space.y * static_cast<float>(place / 3) / 2};
}

static Vector2 SizeOf(const Rectangle& child, const Rect& outer) {
  const Rect rect = child.rect(outer);
  return {rect.width, rect.height};
}

static void MoveTo(Rectangle& child, const Rect& outer, Vector2 corner) {
  const Rect rect = child.rect(outer);
  child.SetLocalPosition({corner.x - rect.x, corner.y - rect.y - rect.height, child.object().position->z}, outer);
}

Vector2 Line::Block(const Rect& area, int& count) const {
  float along = 0, across = 0;
  EachPlaced([&](Rectangle& child) {
    const Vector2 size = SizeOf(child, area);
    along += Along(size) + (count++ ? Along(spacing) : 0);
    across = std::max(across, Across(size));
  });
  return Size(along, across);
}

Vector2 Line::Needed() const {
  int count = 0;
  return Block(Area(), count) + Vector2{left + right, top + bottom};
}

void Line::Place() {
  const Rect area = Area();
  const Vector2 inner{area.width - left - right, area.height - top - bottom};
  int count = 0;
  float length = Along(Block(area, count));
  const float equal_length =
      (Along(inner) - Along(spacing) * static_cast<float>(count - 1)) / static_cast<float>(std::max(count, 1));
  if (share) length = Along(inner);
  float offset = 0;
  EachPlaced([&](Rectangle& child) {
    Vector2 size = SizeOf(child, area);
    if (share || stretch) {
      size = Size(share ? equal_length : Along(size), stretch ? Across(inner) : Across(size));
      child.SetSize(size, area);
    }
    const Vector2 corner = Corner(area, Size(length, Across(size)));
    MoveTo(child, area, corner + (vertical_ ? Vector2{0, -offset} : Vector2{offset, 0}));
    offset += Along(size) + Along(spacing);
  });
}

std::pair<int, int> Grid::Counts(const Rect& area) const {
  int count = 0;
  EachPlaced([&](Rectangle&) { ++count; });
  const auto lines = [&](int length) { return (count + length - 1) / length; };
  if (columns > 0) return {columns, lines(columns)};
  if (rows > 0) return {std::max(lines(rows), 1), rows};
  const float step = std::max(cell->x + spacing->x, 1.f);
  const int fit = std::max(static_cast<int>((area.width - left - right + spacing->x + 0.01f) / step), 1);
  return {fit, lines(fit)};
}

Vector2 Grid::Block(int across, int down) const {
  const Vector2 counts{static_cast<float>(across), static_cast<float>(down)};
  return counts * (*cell + *spacing) - Vector2{across ? spacing->x : 0, down ? spacing->y : 0};
}

Vector2 Grid::Needed() const {
  const auto [across, down] = Counts(Area());
  return Block(across, down) + Vector2{left + right, top + bottom};
}

void Grid::Place() {
  const Rect area = Area();
  const auto [across, down] = Counts(area);
  int count = 0, index = 0;
  EachPlaced([&](Rectangle&) { ++count; });
  const int longest = std::min(across, count);
  const Vector2 corner = Corner(area, Block(longest, down));
  const float side = static_cast<float>(static_cast<int>(*align) % 3) / 2;
  EachPlaced([&](Rectangle& child) {
    const int row = upwards ? down - 1 - index / across : index / across,
              in_row = std::min(longest, count - index / across * across);
    const Vector2 place{
        static_cast<float>(index % across) + static_cast<float>(longest - in_row) * side, -static_cast<float>(row)};
    child.SetSize(cell, area);
    MoveTo(child, area, corner + place * (*cell + *spacing));
    ++index;
  });
}

// ---- sizes ----

void FitContent::OnLayout() {
  const Ref area = object().rectangle();
  if (!area) return;
  const Rect current = area->rect();
  Vector2 needed{current.width, current.height};
  if (const Ref group = object().Get<LayoutGroup>())
    needed = group->Needed();
  else if (const Ref label = object().Get<Label>())
    needed = label->TextSize(width ? 0 : current.width);
  else if (const Ref picture = object().Get<Picture>())
    needed = picture->SpriteSize();
  area->SetSize({width ? needed.x : current.width, height ? needed.y : current.height});
}

// ---- running the layout ----

static constexpr int MaxPasses = 8;  // at most; the sizes of parents and children depend on each other

// Repeats `pass` until nothing changes any more. Returns false when that takes too many passes.
template <class F>
static bool Settle(unsigned& settled, F pass) {
  for (int i = 0; i < MaxPasses && settled != picture_changes; ++i) {
    settled = picture_changes;
    pass();
  }
  return settled == picture_changes;
}

void RunLayout() {
  static unsigned settled = 0;
  static bool reported = false;
  if (Settle(settled, [] { Steps::Run(Steps::Layout, &Component::OnLayout); }))
    reported = false;
  else if (!std::exchange(reported, true))
    Report("layout does not settle: two widgets want different sizes for the same area");
}

static void CollectLayouts(const SceneObject& object, std::vector<Ref<Component>>& found) {
  for (const auto& component : object.components())
    if (component->type().steps & Steps::Layout) found.emplace_back(component.get());
  for (const SceneObject* child : object.children()) CollectLayouts(*child, found);
}

void Arrange(SceneObject& object) {
  std::vector<Ref<Component>> all;
  CollectLayouts(object, all);
  unsigned settled = picture_changes - 1;
  Settle(settled, [&] {
    for (size_t i = all.size(); i-- > 0;)
      if (all[i] && all[i]->shown()) Guarded([&] { all[i]->OnLayout(); });
  });
}

}  // namespace engine
