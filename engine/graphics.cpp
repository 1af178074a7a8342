#include "engine/graphics.h"

#include <numbers>

#include "engine/device.h"
#include "engine/draw.h"
#include "engine/phases.h"
#include "engine/sprites.h"
#include "engine/text.h"
#include "engine/typed_text.h"

COMPONENT(engine::Canvas, Component) {
  FIELDS(mode, planeDistance, sorting, reference, match, touchable, whole)
  OPTIONAL(camera)
}
COMPONENT(engine::Graphic, Component) {
  FIELDS(color, touchable)
  description.Field("material", self.material_);
}
COMPONENT(engine::Picture, engine::Graphic) { FIELDS(sprite, fill, fillFrom, keepAspect) }
COMPONENT(engine::Label, engine::Graphic) { FIELDS(text, fontSize, align, bold, wrap, fit, rich, outline) }
COMPONENT(engine::Clip, Component) {}
COMPONENT(engine::Fade, Component) { FIELDS(alpha, touchable) }
COMPONENT(engine::Shadow, Component) { FIELDS(color, offset) }
COMPONENT(engine::Dissolve, Component) { FIELDS(factor) }

namespace engine {

// ---- canvases ----

static std::vector<Canvas*>& shown_canvases = *new std::vector<Canvas*>;
static bool is_order_valid = false;

const Canvas& Canvas::OutermostCanvas() const {
  const Ref above = object().parent() ? object().parent()->GetInParent<Canvas>() : nullptr;
  return above ? above->OutermostCanvas() : *this;
}

void Canvas::OnShown() {
  if (!object().rectangle()) object().Add<Rectangle>();
  shown_canvases.push_back(this);
  is_order_valid = false;
  Place();
}

void Canvas::OnHidden() {
  std::erase(shown_canvases, this);
  is_order_valid = false;
}

Camera* Canvas::EffectiveCamera() const {
  if (mode == Mode::Overlay) return nullptr;
  return camera && camera->shown() ? camera.get() : Camera::Main();
}

void Canvas::Place() {
  if (mode == Mode::World || &OutermostCanvas() != this) return;
  const Camera* view_camera = EffectiveCamera();
  const Rect screen{0, 0, Device::screen.x, Device::screen.y};
  const Rect viewport = view_camera ? view_camera->ScreenArea() : screen;
  const Rect safe = viewport == screen ? Device::safe_area : viewport;
  const Rect& covered = whole ? viewport : safe;
  const float scale_by_width = safe.width / std::max(reference->x, 1.f),
              scale_by_height = safe.height / std::max(reference->y, 1.f);
  // Screen pixels per unit of the canvas.
  const float scale = std::max(scale_by_width + (scale_by_height - scale_by_width) * match, 1e-4f);
  // The size of a screen pixel in world units. Without a camera, a world unit is a pixel.
  const float pixel_size = view_camera ? view_camera->PixelSize(planeDistance) : 1;
  Rectangle& area = *object().rectangle();
  area.anchorMin = area.anchorMax = area.pivot = Vector2{0.5f, 0.5f};
  area.sizeDelta = Vector2{covered.width / scale, covered.height / scale};
  const Vector3 middle{covered.x + covered.width / 2, covered.y + covered.height / 2, 0};  // in screen pixels
  Placement placement{middle, {}, Vector3{1, 1, 1} * (scale * pixel_size)};
  if (view_camera) {
    const Vector3 view_middle{viewport.x + viewport.width / 2, viewport.y + viewport.height / 2, 0};
    const Quaternion rotation = WorldRotation(view_camera->object());
    placement.position = WorldPoint(view_camera->object(), {}) + Forward(view_camera->object()) * planeDistance +
                         rotation * ((middle - view_middle) * pixel_size);
    placement.rotation = rotation.ToDegrees();
  }
  SetWorldPlacement(object(), placement);
}

void PlaceCanvases() {
  static std::optional<unsigned> placed_change_count;  // empty before the first call
  static Rect last_safe_area;
  if (placed_change_count == visible_change_count && last_safe_area == Device::safe_area) return;
  for (Canvas* canvas : shown_canvases) canvas->Place();
  placed_change_count = visible_change_count;
  last_safe_area = Device::safe_area;
}

// Returns the sibling index of each object from the root down to `object`.
static std::vector<int> SiblingPath(const SceneObject& object) {
  std::vector<int> path;
  for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->parent())
    path.push_back(ancestor->SiblingIndex());
  std::ranges::reverse(path);
  return path;
}

// The canvas with the lowest key is drawn first.
struct SortKey {
  bool has_no_camera;  // canvases without a camera lie over all others
  int camera_depth, sorting;
  float nearness;  // the negative distance from the camera
  std::vector<int> sibling_path;
  auto operator<=>(const SortKey&) const = default;
};

static SortKey SortKeyOf(const Canvas& canvas, const Camera* camera) {
  float nearness = 0;
  if (camera && canvas.mode == Canvas::Mode::World) nearness = -camera->Distance(WorldPosition(canvas.object()));
  if (camera && canvas.mode == Canvas::Mode::Camera) nearness = -*canvas.planeDistance;
  return {!camera, camera ? *camera->depth : 0, canvas.sorting, nearness, SiblingPath(canvas.object())};
}

const std::vector<Canvas*>& Canvas::InOrder() {
  static std::vector<Canvas*>& ordered = *new std::vector<Canvas*>;
  static unsigned sorted_change_count = 0;  // the value of visible_change_count when `ordered` was sorted
  if (is_order_valid && sorted_change_count == visible_change_count) return ordered;
  is_order_valid = true;
  sorted_change_count = visible_change_count;
  std::vector<std::pair<SortKey, Canvas*>> keys;
  for (Canvas* canvas : shown_canvases) {
    if (&canvas->OutermostCanvas() != canvas) continue;
    const Camera* camera = canvas->EffectiveCamera();
    if (!camera && canvas->mode == Mode::World) continue;  // a canvas in the world is only visible through a camera
    keys.emplace_back(SortKeyOf(*canvas, camera), canvas);
  }
  std::ranges::sort(keys, [](const auto& a, const auto& b) { return (a.first <=> b.first) < 0; });
  ordered.clear();
  for (const auto& [_, canvas] : keys) ordered.push_back(canvas);
  return ordered;
}

Vector2 Canvas::ToScreen(const Vector3& world) const {
  const Camera* camera = OutermostCanvas().EffectiveCamera();
  return camera ? camera->ToScreen(world) : Vector2{world.x, world.y};
}
Vector2 Canvas::ToLocal(const SceneObject& widget, Vector2 pixel) const {
  return UnadjustedLook(widget).projection.ToLocal(pixel).value_or(Vector2());
}
Vector3 Canvas::ToWorld(Vector2 pixel) const {
  const Vector2 local = ToLocal(object(), pixel);
  return WorldPoint(object(), {local.x, local.y, 0});
}

// ---- graphics ----

float Graphic::Material(std::string_view name) const {
  const auto found = std::ranges::find(material_, name, &std::pair<std::string, float>::first);
  return found == material_.end() ? 0 : found->second;
}

void Graphic::SetMaterial(std::string_view name, float value) {
  float* found = material_.Find(name);
  if (!found) found = &material_.emplace_back(name, 0.f).second;
  if (std::exchange(*found, value) != value) RequestRedraw();
}

void Graphic::AdjustLook(Look& look) {
  if (material_.empty()) return;
  look.effects.glow += Material("_Emission") + Material("_GlowIntensity");
  look.effects.tear += Material("_GlitchIntensity");
}

Vector2 Picture::SpriteSize() const { return sprite->empty() ? Vector2() : Sprites::SizeOf(sprite); }
void Picture::SetNativeSize() {
  if (object().rectangle() && !sprite->empty()) object().rectangle()->SetSize(SpriteSize());
}

// Draws a tile with the sprite's name in place of a missing sprite.
static void DrawMissing(Painter& painter, const Rect& area, const std::string& path, float alpha) {
  static TextLayout& name_layout = *new TextLayout;
  const Vector2 name_area{area.width * 0.9f, area.height * 0.9f};
  name_layout.Set(path.substr(path.rfind('/') + 1),
      {.size = 28, .rich = false, .wraps = true, .shrinks_to_fit = true, .area = name_area});
  const float hue = static_cast<float>(std::hash<std::string>()(path) % 8) / 8;
  painter.Draw(area, {0.30f + 0.25f * hue, 0.36f, 0.55f - 0.2f * hue, alpha});
  float top = area.y + (area.height + name_layout.size().y) / 2;
  size_t first_run = 0;  // of the line
  for (const TextLayout::Line& line : name_layout.lines()) {
    const float left = area.x + (area.width - line.width) / 2;
    for (const TextLayout::Run& run : std::span(name_layout.runs()).subspan(first_run, line.run_count))
      painter.Write(std::string_view(name_layout.text()).substr(run.begin, run.end - run.begin),
          {left, top - line.baseline}, run.x, {run.size}, {1, 1, 1, alpha});
    first_run += line.run_count;
  }
}

// Draws a sector of a picture, clockwise from the top. `part` is its angle, as a fraction of a full turn.
static void DrawSector(Painter& painter, const Rect& area, float part, const Color& color, SDL_Texture* texture) {
  const auto corner = [&](float x, float y) {
    return Corner{{area.x + area.width * x, area.y + area.height * y}, {x, 1 - y}};
  };
  const auto edge = [&](float turn) {  // the point where a ray from the centre leaves the area
    const float angle = turn * 2 * std::numbers::pi_v<float>, x = std::sin(angle), y = std::cos(angle);
    const float reach = 0.5f / std::max(std::abs(x), std::abs(y));
    return corner(0.5f + x * reach, 0.5f + y * reach);
  };
  // Divides the sector into triangles, which meet in the centre. Each number is a direction, as a fraction of a turn:
  // the top, the four corners, and the top again.
  constexpr float Stops[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
  for (size_t i = 1; i < std::size(Stops) && Stops[i - 1] < part; ++i) {
    const Corner corners[] = {corner(0.5f, 0.5f), edge(Stops[i - 1]), edge(std::min(Stops[i], part))};
    painter.Draw(corners, color, texture);
  }
}

// Returns the part of the area that is filled. `part` is its size as a fraction, and `from` the side where it begins:
// 0 left, 1 right, 2 bottom, 3 top. For any other `from`, returns the whole area.
static Rect FilledPart(const Rect& area, float part, int from) {
  Rect filled = area;
  if (from < 2)
    filled.width *= part;
  else if (from < 4)
    filled.height *= part;
  if (from == 1) filled.x += area.width - filled.width;
  if (from == 3) filled.y += area.height - filled.height;
  return filled;
}

// One of the four edges of a rectangular piece of a sprite.
struct PieceEdge {
  float position;          // x of the left or right edge, y of the bottom or top edge
  float texture_position;  // where the edge lies in the texture: from 0 at the left or bottom to 1 at the right or top
};

// Moves two opposite edges of a piece, so that the piece lies between `from` and `to`. Returns false if nothing of the
// piece is left.
static bool Trim(PieceEdge& low, PieceEdge& high, float from, float to) {
  if (low.position >= high.position) return false;
  const auto edge_at = [low, high](float position) {
    const float share = (position - low.position) / (high.position - low.position);
    return PieceEdge{position, std::lerp(low.texture_position, high.texture_position, share)};
  };
  if (low.position < from) low = edge_at(from);
  if (high.position > to) high = edge_at(to);
  return low.position < high.position;
}

struct LoadedSprite {
  SDL_Texture* texture = nullptr;
  Vector2 size;      // in pixels
  float border = 0;  // pixels at each side that aren't stretched with the sprite
};

// Stretches a sprite over `area`, but draws only the part within `filled`. The sprite is drawn in nine pieces, since
// its borders aren't stretched.
static void DrawStretched(
    Painter& painter, const LoadedSprite& sprite, const Rect& area, const Rect& filled, const Color& color) {
  const float border = sprite.texture ? std::min({sprite.border, area.width / 2, area.height / 2}) : 0;
  const auto edges = [&](float start, float length, float pixels) -> std::array<PieceEdge, 4> {
    // Leaves at least two pixels of the texture between the borders, for the part that is stretched.
    const float texture_border = border > 0 ? std::min(sprite.border, pixels / 2 - 1) / pixels : 0;
    return {{{start, 0}, {start + border, texture_border}, {start + length - border, 1 - texture_border},
        {start + length, 1}}};
  };
  const auto x_edges = edges(area.x, area.width, sprite.size.x), y_edges = edges(area.y, area.height, sprite.size.y);
  for (size_t row = 0; row < 3; ++row)
    for (size_t column = 0; column < 3; ++column) {
      PieceEdge left = x_edges[column], right = x_edges[column + 1], bottom = y_edges[row], top = y_edges[row + 1];
      if (!Trim(left, right, filled.x, filled.x + filled.width)) continue;
      if (!Trim(bottom, top, filled.y, filled.y + filled.height)) continue;
      painter.Draw({left.position, bottom.position, right.position - left.position, top.position - bottom.position},
          color, sprite.texture,
          {left.texture_position, 1 - top.texture_position, right.texture_position, 1 - bottom.texture_position});
    }
}

// Returns the largest area in the middle of `area` that has the aspect ratio of `size`.
static Rect FitInside(const Rect& area, Vector2 size) {
  const float zoom = std::min(area.width / size.x, area.height / size.y);
  return {area.x + (area.width - size.x * zoom) / 2, area.y + (area.height - size.y * zoom) / 2, size.x * zoom,
      size.y * zoom};
}

void Picture::OnDraw(Painter& painter) {
  const Color tint = color;
  const float part = std::clamp(*fill, 0.f, 1.f);
  Rect area = painter.look().area;
  if (tint.a <= 0 || part <= 0 || !painter.MayBeVisible(area)) return;
  LoadedSprite loaded;
  if (!sprite->empty()) {
    const Vector2 size = SpriteSize();
    if (size.x <= 0) {
      DrawMissing(painter, area, sprite, tint.a);
      return;
    }
    if (keepAspect) area = FitInside(area, size);
    const float border = Sprites::BorderOf(sprite);
    // The factor by which the sprite is enlarged. Sprites::Find uses it to choose a texture that is sharp enough. For a
    // sprite with a border, the factor is 1, since the border is drawn in its original size.
    const float zoom = border > 0 ? 1 : std::max(area.width / size.x, area.height / size.y);
    loaded = {Sprites::Find(sprite, zoom * painter.scale()), size, border};
    if (!loaded.texture) return;
  }
  if (fillFrom == 4 && part < 1) {
    DrawSector(painter, area, part, tint, loaded.texture);
    return;
  }
  Rect filled = FilledPart(area, part, fillFrom);
  if (loaded.texture && loaded.border == 0) {  // skips the empty margins, which some sprites have
    const Rect visible = Sprites::VisibleAreaOf(sprite);
    filled = Overlap(filled, {area.x + visible.x * area.width, area.y + visible.y * area.height,
                                 visible.width * area.width, visible.height * area.height});
  }
  DrawStretched(painter, loaded, area, filled, tint);
}

// ---- labels ----

void Label::ApplyDefaultLook(const std::string& field_name) { text = field_name; }

static TextStyle StyleOf(const Label& label, const Rect& area) {
  return {.size = label.fontSize,
      .bold = label.bold,
      .rich = label.rich,
      .wraps = label.wrap,
      .shrinks_to_fit = label.fit,
      .area = {label.wrap || label.fit ? area.width : 0, label.fit ? area.height : 0},
      .balances_lines = label.wrap};
}

static const TextLayout& LayoutOf(
    const std::string& text, const TextStyle& style, std::shared_ptr<TextLayout>& layout) {
  if (!layout) layout = std::make_shared<TextLayout>();
  layout->Set(text, style);
  return *layout;
}

const TextLayout& Label::Layout(const Rect& area) const { return LayoutOf(*text, StyleOf(*this, area), layout_); }

Vector2 Label::TextSize() const { return Layout(AreaOf(object())).size(); }

Vector2 Label::TextSize(float width) const {
  static TextLayout& measured = *new TextLayout;
  measured.Set(*text, {.size = fontSize, .bold = bold, .rich = rich, .wraps = width > 0, .area = {width, 0}});
  return measured.size();
}

// Returns the top left corner of a line.
static Vector2 TopLeftOf(const TextLayout& layout, const TextLayout::Line& line, const Rect& area, Align align) {
  const auto index = static_cast<int>(align);  // Align lists the nine positions row by row, from the top left
  const float from_left = static_cast<float>(index % 3) / 2, from_top = static_cast<float>(index / 3) / 2;
  return {area.x + (area.width - line.width) * from_left,
      area.y + area.height - (area.height - layout.size().y) * from_top - line.top};
}

Vector2 Label::LetterPosition(size_t byte_index) const {
  const Rect area = AreaOf(object());
  const TextLayout& layout = Layout(area);
  const auto [x, line_index] = layout.LetterPosition(byte_index);
  const TextLayout::Line& line = layout.lines()[line_index];
  return TopLeftOf(layout, line, area, align) + Vector2{x, -line.height / 2};
}

static Color Faded(const Color& color, float factor) { return {color.r, color.g, color.b, color.a * factor}; }

void Label::OnDraw(Painter& painter) {
  const Rect& area = painter.look().area;
  // An upper limit of how far the text extends beyond its area. It is only valid without tags, which can enlarge
  // letters.
  const float reach = (static_cast<float>(text->size()) + 1) * 1.5f * fontSize;
  if (text->find('<') == text->npos &&
      !painter.MayBeVisible({area.x - reach, area.y - reach, area.width + 2 * reach, area.height + 2 * reach}))
    return;
  // `typed` is null unless the text appears letter by letter.
  const TypedText* typed = painter.look().effects.typed;
  // While a text appears letter by letter, Motion::TypeText sets the label's text to `typed->part`. If the label has a
  // different text, other code has set it, and this text is shown completely.
  if (typed && typed->part != *text) typed = nullptr;
  const TextLayout& layout = typed ? LayoutOf(typed->whole, StyleOf(*this, area), layout_) : Layout(area);
  // Index of the byte after the last letter that is shown.
  const size_t visible_end = typed ? typed->end : layout.text().size();
  const auto write = [&](float outline_width) {
    size_t first_run = 0;  // of the line
    for (const TextLayout::Line& line : layout.lines()) {
      const Vector2 start = TopLeftOf(layout, line, area, align) - Vector2{0, line.baseline - line.top};
      for (const TextLayout::Run& run : std::span(layout.runs()).subspan(first_run, line.run_count)) {
        if (run.begin >= visible_end) continue;
        Color run_color = run.color ? Faded(*run.color, color->a) : *color;
        if (outline_width > 0) run_color = Faded(outline, run_color.a);
        painter.Write(std::string_view(layout.text()).substr(run.begin, std::min(run.end, visible_end) - run.begin),
            start, run.x, {run.size, run.bold, outline_width * run.size}, run_color);
      }
      first_run += line.run_count;
    }
  };
  constexpr float OutlineWidth = 0.07f;  // as a fraction of the font's size
  if (outline->a > 0) write(OutlineWidth);
  write(0);
}

// ---- components that change how their object looks ----

void Clip::AdjustLook(Look& look) {
  if (enabled()) look.ClipToArea();
}
void Fade::AdjustLook(Look& look) {
  if (enabled()) {
    look.alpha *= alpha;
    look.touchable = look.touchable && touchable;
  }
}
void Shadow::AdjustLook(Look& look) {
  if (enabled()) look.effects.shadow = this;
}
void Dissolve::AdjustLook(Look& look) {
  if (enabled()) look.effects.dissolved = factor;
}
void Canvas::AdjustLook(Look& look) {
  look.visible = look.visible && enabled();
  look.touchable = look.touchable && touchable;
}

}  // namespace engine
