#include "engine/draw.h"

#include <numbers>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/font.h"
#include "engine/phases.h"
#include "engine/sprites.h"
#include "engine/text_picture.h"
#include "engine/window.h"

COMPONENT(engine::Backdrop, Component) {}
COMPONENT(engine::ListEntry, Component) {}

namespace engine {

// ---- looks ----

Rect Overlap(const Rect& a, const Rect& b) {
  const float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
  return {left, bottom, std::max(std::min(a.x + a.width, b.x + b.width) - left, 0.f),
      std::max(std::min(a.y + a.height, b.y + b.height) - bottom, 0.f)};
}

Look Look::ForChild(const SceneObject& child) const {
  Look look = *this;
  look.effects = effects_below;
  const Ref rectangle = child.rectangle();
  look.projection =
      projection.ForChild(rectangle ? rectangle->LocalPosition(area) : *child.position, child.rotation, child.scale);
  look.area = rectangle ? rectangle->rect(area) : Rect();
  return look;
}

static std::array<Vector2, 4> Corners(const Projection& projection, const Rect& area) {
  const auto& [x, y, width, height] = area;
  return {projection.Point({x, y, 0}), projection.Point({x, y + height, 0}),
      projection.Point({x + width, y + height, 0}), projection.Point({x + width, y, 0})};
}

void Look::ClipToArea() {
  const auto corners = Corners(projection, area);
  const auto [left, right] = std::ranges::minmax(corners, {}, &Vector2::x);
  const auto [bottom, top] = std::ranges::minmax(corners, {}, &Vector2::y);
  clip = Overlap(clip, {left.x, bottom.y, right.x - left.x, top.y - bottom.y});
}

bool Look::Covers(Vector2 pixel) const {
  const std::optional<Vector2> local = clip.Contains(pixel) ? projection.ToLocal(pixel) : std::nullopt;
  return local && area.Contains(*local);
}

void ListEntry::AdjustLook(Look& look) {
  static constexpr float Overhang = 40;  // how far the entry's content may extend beyond its area
  const auto& [x, y, width, height] = look.area;
  Look extended = look;
  extended.area = {x - Overhang, y - Overhang, width + 2 * Overhang, height + 2 * Overhang};
  extended.ClipToArea();
  look.visible = look.visible && extended.clip.width > 0 && extended.clip.height > 0;
}

// Returns an object's look, which is derived from its parent's look. The root of the scene has no parent, so its look
// is derived from `outermost`.
static Look DeriveLook(const SceneObject& object, const Look& outermost) {
  return object.parent() ? DeriveLook(*object.parent(), outermost).ForChild(object) : outermost.ForChild(object);
}

Look UnadjustedLook(const SceneObject& object) {
  Ref<Canvas> outermost_canvas;
  for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->parent())
    if (const Ref found = ancestor->Get<Canvas>()) outermost_canvas = found;
  const Camera* camera = outermost_canvas ? outermost_canvas->EffectiveCamera() : nullptr;
  Look outermost;
  if (camera) outermost.projection = camera->View();
  outermost.clip = camera ? camera->ScreenArea() : Rect{0, 0, Device::screen.x, Device::screen.y};
  return DeriveLook(object, outermost);
}

static void Visit(const SceneObject& object, Look look, Callback<Component&, const Look&>& handle_component) {
  for (const auto& component : object.components()) component->AdjustLook(look);
  if (!look.visible || look.clip.width <= 0 || look.clip.height <= 0) return;
  for (const auto& component : object.components())
    if (component->shown()) handle_component(*component, look);
  for (const SceneObject* child : object.children())
    if (child->active()) Visit(*child, look.ForChild(*child), handle_component);
}

void VisitVisibleComponents(const Canvas& canvas, Callback<Component&, const Look&> visit) {
  Visit(canvas.object(), UnadjustedLook(canvas.object()), visit);
}

// ---- triangles ----

// Collects triangles until Flush draws them. The delay is for texts: the pictures of all texts are in one texture, and
// writing a new picture to this texture between two draw calls is slow. Because of the delay, all new pictures are
// written before the first draw call.
struct Batch {
  struct Run {  // successive triangles with the same `texture` and `is_additive`
    SDL_Texture* texture = nullptr;
    bool is_additive = false;
    std::vector<Vertex> vertices;
    std::vector<int> triangles;
  };
  std::vector<Run> runs;  // the first `count` are in use, the others are kept to reuse their memory
  size_t count = 0;

  void Flush() {
    Sprites::FillTextures();
    for (Run& run : std::span(runs).first(std::exchange(count, 0)))
      Window::Draw(run.texture, run.vertices, run.triangles, run.is_additive);
  }
  void Add(std::span<const Vertex> corners, SDL_Texture* texture, bool is_additive) {
    if (count == 0 || runs[count - 1].texture != texture || runs[count - 1].is_additive != is_additive) {
      if (count == runs.size()) runs.emplace_back();
      Run& next = runs[count++];
      next.texture = texture;
      next.is_additive = is_additive;
      next.vertices.clear();
      next.triangles.clear();
    }
    std::vector<Vertex>& vertices = runs[count - 1].vertices;
    std::vector<int>& triangles = runs[count - 1].triangles;
    const int first = static_cast<int>(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    for (int i = 2; i < static_cast<int>(corners.size()); ++i)
      triangles.insert(triangles.end(), {first, first + i - 1, first + i});
  }
};
static Batch& batch = *new Batch;

// Cuts off the part of a shape where the coordinate `axis` is less than `limit`. If `sign` is -1, cuts off the part
// where the coordinate is greater than `limit`.
static void ClipEdge(std::vector<Vertex>& corners, float Vector2::* axis, float limit, float sign) {
  static std::vector<Vertex>& remaining = *new std::vector<Vertex>;
  remaining.clear();
  for (size_t i = 0; i < corners.size(); ++i) {
    const Vertex &a = corners[i], &b = corners[(i + 1) % corners.size()];
    const float distance_a = (a.position.*axis - limit) * sign, distance_b = (b.position.*axis - limit) * sign;
    if (distance_a >= 0) remaining.push_back(a);
    if ((distance_a >= 0) == (distance_b >= 0)) continue;
    const float t = distance_a / (distance_a - distance_b);
    Vertex cut = a;  // copies the colour, which is the same at all corners
    cut.position = Lerp(a.position, b.position, t);
    cut.texture_position = Lerp(a.texture_position, b.texture_position, t);
    cut.a = static_cast<std::uint8_t>(std::lerp(static_cast<float>(a.a), static_cast<float>(b.a), t));
    remaining.push_back(cut);
  }
  std::swap(corners, remaining);
}

// Clips a rectangle that isn't rotated. Keeps its edges exactly horizontal and vertical, since renderers draw such
// rectangles much faster. Returns false without clipping if the shape isn't a rectangle, is rotated or mirrored, or has
// corners with different alpha.
static bool ClipUnrotated(std::vector<Vertex>& corners, const Rect& clip) {
  if (corners.size() != 4) return false;
  Vertex &top_left = corners[0], &top_right = corners[1], &bottom_right = corners[2], &bottom_left = corners[3];
  // Returns whether two coordinates are equal, apart from rounding errors. If so, makes them exactly equal.
  const auto align_if_equal = [](float reference, float& adjusted) {
    const bool equal = std::abs(reference - adjusted) < 0.01f;
    if (equal) adjusted = reference;
    return equal;
  };
  const bool is_unrotated = align_if_equal(top_left.position.y, top_right.position.y) &&
                            align_if_equal(top_right.position.x, bottom_right.position.x) &&
                            align_if_equal(bottom_right.position.y, bottom_left.position.y) &&
                            align_if_equal(top_left.position.x, bottom_left.position.x);
  const bool is_mirrored = top_left.position.x >= top_right.position.x || bottom_left.position.y >= top_left.position.y;
  const bool has_one_alpha =
      top_left.a == top_right.a && top_right.a == bottom_right.a && bottom_right.a == bottom_left.a;
  if (!is_unrotated || is_mirrored || !has_one_alpha) return false;
  const Vertex low = bottom_left, high = top_right;  // copies, since move_edge changes the corners
  const auto move_edge = [&](float Vector2::* axis, float limit, Vertex& edge_start, Vertex& edge_end) {
    const float t = (limit - low.position.*axis) / (high.position.*axis - low.position.*axis);
    edge_start.position.*axis = edge_end.position.*axis = limit;
    const float texture_limit = std::lerp(low.texture_position.*axis, high.texture_position.*axis, t);
    edge_start.texture_position.*axis = edge_end.texture_position.*axis = texture_limit;
  };
  const float clip_right = clip.x + clip.width, clip_top = clip.y + clip.height;
  if (low.position.x < clip.x) move_edge(&Vector2::x, clip.x, top_left, bottom_left);
  if (high.position.x > clip_right) move_edge(&Vector2::x, clip_right, top_right, bottom_right);
  if (low.position.y < clip.y) move_edge(&Vector2::y, clip.y, bottom_right, bottom_left);
  if (high.position.y > clip_top) move_edge(&Vector2::y, clip_top, top_left, top_right);
  return true;
}

// Reduces a shape to the part within the clip.
static void ClipShape(std::vector<Vertex>& corners, const Rect& clip) {
  const auto [left, right] = std::ranges::minmax(corners, {}, [](const Vertex& corner) { return corner.position.x; });
  const auto [bottom, top] = std::ranges::minmax(corners, {}, [](const Vertex& corner) { return corner.position.y; });
  const float clip_right = clip.x + clip.width, clip_top = clip.y + clip.height;
  if (right.position.x <= clip.x || left.position.x >= clip_right || top.position.y <= clip.y ||
      bottom.position.y >= clip_top) {
    corners.clear();
    return;
  }
  if (ClipUnrotated(corners, clip)) return;
  if (left.position.x < clip.x) ClipEdge(corners, &Vector2::x, clip.x, 1);
  if (right.position.x > clip_right) ClipEdge(corners, &Vector2::x, clip_right, -1);
  if (bottom.position.y < clip.y) ClipEdge(corners, &Vector2::y, clip.y, 1);
  if (top.position.y > clip_top) ClipEdge(corners, &Vector2::y, clip_top, -1);
}

// ---- the painter ----

float Painter::scale() const {
  const Projection& projection = look_.projection;
  const float depth = std::max(projection.origin.z, 1e-6f);
  const float pivot_x = projection.origin.x / depth, pivot_y = projection.origin.y / depth;
  // Returns how many screen pixels one unit along the axis covers at the object's pivot.
  const auto length = [&](const Vector3& axis) {
    return std::hypot(axis.x - pivot_x * axis.z, axis.y - pivot_y * axis.z) / depth;
  };
  return std::max(length(projection.x_axis), length(projection.y_axis));
}

bool Painter::MayBeVisible(const Rect& area) const {
  if (!look_.projection.IsAffine() || look_.effects.tear > 0) return true;
  const auto corners = Corners(look_.projection, area);
  const auto [left, right] = std::ranges::minmax(corners, {}, &Vector2::x);
  const auto [bottom, top] = std::ranges::minmax(corners, {}, &Vector2::y);
  const Rect& clip = look_.clip;
  return right.x > clip.x && left.x < clip.x + clip.width && top.y > clip.y && bottom.y < clip.y + clip.height;
}

void Painter::Draw(std::span<const Corner> corners, const Color& color, SDL_Texture* texture, const Vector3& origin) {
  const auto byte = [](float part) { return static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); };
  static std::vector<Vertex>& projected = *new std::vector<Vertex>;
  projected.clear();
  const Color& used_color = shadow_color_ ? *shadow_color_ : color;
  float alpha = look_.alpha * used_color.a;
  if (shadow_color_) alpha *= color.a;  // a half transparent object has a half transparent shadow
  if (glow_strength_ > 0) alpha *= std::min(glow_strength_, 1.f);
  for (const Corner& corner : corners) {
    const Vector3 point =
        look_.projection * Vector3{origin.x + corner.position.x, origin.y + corner.position.y, origin.z};
    if (point.z <= 0) return;  // skips the whole shape if one of its corners is behind the camera
    projected.push_back({{point.x / point.z, point.y / point.z}, byte(used_color.r * look_.brightness),
        byte(used_color.g * look_.brightness), byte(used_color.b * look_.brightness), byte(alpha * corner.alpha),
        corner.texture_position});
  }
  ClipShape(projected, look_.clip);
  if (projected.empty()) return;
  for (Vertex& corner : projected) corner.position.y = Device::screen.y - corner.position.y;
  batch.Add(projected, texture, glow_strength_ > 0);
}

void Painter::Draw(const Rect& area, const Color& color, SDL_Texture* texture, const TextureArea& source) {
  if (look_.effects.dissolved > 0 || look_.effects.tear > 0 || (texture && !look_.projection.IsUnrotated())) {
    DrawInCells(area, color, texture, source);
    return;
  }
  const float right = area.x + area.width, top = area.y + area.height;
  const Corner corners[] = {{{area.x, top}, {source.left, source.top}}, {{right, top}, {source.right, source.top}},
      {{right, area.y}, {source.right, source.bottom}}, {{area.x, area.y}, {source.left, source.bottom}}};
  Draw(corners, color, texture);
}

// Returns a number from 0 to 1 that looks random, but is always the same for the same x and y.
static float Noise(int x, int y) {
  auto mixed = static_cast<std::uint32_t>(x) * 0x9E3779B1u ^ static_cast<std::uint32_t>(y) * 0x85EBCA77u;
  mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
  mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
  return static_cast<float>((mixed ^ mixed >> 15) & 0xFFFF) / 0xFFFF;
}

static float SmoothNoise(float x, float y) {
  const float floor_x = std::floor(x), floor_y = std::floor(y);
  const int cell_x = static_cast<int>(floor_x), cell_y = static_cast<int>(floor_y);
  return std::lerp(std::lerp(Noise(cell_x, cell_y), Noise(cell_x + 1, cell_y), x - floor_x),
      std::lerp(Noise(cell_x, cell_y + 1), Noise(cell_x + 1, cell_y + 1), x - floor_x), y - floor_y);
}

// Returns the alpha of a point in an area that disappears spot by spot. `dissolved` goes from 0 (intact) to 1 (gone).
// The spots are about four times as large as `detail_size`.
static float DissolvingAlpha(Vector2 position, float detail_size, float dissolved) {
  constexpr float Softness = 0.15f;  // soft edges: alpha rises from 0 to 1 while `noise` rises by this much
  const float mixed = 0.75f * SmoothNoise(position.x / detail_size / 4, position.y / detail_size / 4) +
                      0.25f * SmoothNoise(position.x / detail_size, position.y / detail_size);
  // `mixed` is rarely near 0 or 1, so its usual range is stretched to 0 ... 1. Otherwise, the area would look intact
  // for a while after the start.
  const float noise = std::clamp((mixed - 0.18f) / 0.64f, 0.f, 1.f);
  // Near the end, all remaining spots fade out together. If they stayed opaque, they would look like stains.
  const float last_spots_alpha = std::min((1 - dissolved) * 5, 1.f);
  return std::clamp((noise + Softness - dissolved * (1 + Softness)) / Softness, 0.f, 1.f) * last_spots_alpha;
}

// Returns the size of the cells that DrawInCells draws, in pixels.
static float CellPixels(const Look& look) {
  if (look.effects.dissolved > 0) return 16;  // small, since a spot can't show details finer than a cell
  if (look.projection.IsAffine()) return 240;
  return 60;  // smaller, since the texture within a cell is drawn without perspective
}

// Draws the area as a grid of cells, so that it can dissolve in spots, tear into strips, and show its texture in
// perspective. Rotated pictures are also drawn in cells, since SDL's software renderer misplaces the texture in large
// triangles.
void Painter::DrawInCells(const Rect& area, const Color& color, SDL_Texture* texture, const TextureArea& source) {
  const float dissolved = look_.effects.dissolved, tear = look_.effects.tear;
  const float cell_size = CellPixels(look_) / scale();
  const auto count_cells = [&](float length) { return static_cast<int>(std::clamp(length / cell_size, 1.f, 128.f)); };
  const int columns = count_cells(area.width), rows = count_cells(area.height);
  const auto corner_at = [&](int column, int row) {
    const float x = static_cast<float>(column) / static_cast<float>(columns),
                y = static_cast<float>(row) / static_cast<float>(rows);
    const Vector2 position{area.x + area.width * x, area.y + area.height * (1 - y)};
    const float alpha = dissolved > 0 ? DissolvingAlpha(position, cell_size, dissolved) : 1;
    return Corner{position, {std::lerp(source.left, source.right, x), std::lerp(source.top, source.bottom, y)}, alpha};
  };
  // While an unrotated area dissolves, adjacent opaque cells of a row are drawn as one rectangle, which is faster.
  const bool merges_cells = dissolved > 0 && look_.projection.IsUnrotated();
  std::vector<Corner> above, below;  // the corners along the upper and the lower edge of a row of cells
  const auto fill_below = [&](int row) {
    below.clear();
    for (int column = 0; column <= columns; ++column) below.push_back(corner_at(column, row));
  };
  fill_below(0);
  for (int row = 0; row < rows; ++row) {
    std::swap(above, below);
    fill_below(row + 1);
    // When torn, each row is a strip with its own random shift, which changes whenever `tear` does.
    const float shift = tear > 0 ? (Noise(row, static_cast<int>(tear * 1e4f)) - 0.5f) * 2 * tear * area.width : 0;
    const auto are_corners_opaque = [&](int column) { return above[column].alpha == 1 && below[column].alpha == 1; };
    for (int left = 0, right = 0; left < columns; left = right) {
      right = left + 1;
      if (merges_cells && are_corners_opaque(left) && are_corners_opaque(right))
        while (right < columns && are_corners_opaque(right + 1)) ++right;
      Corner corners[] = {above[left], above[right], below[right], below[left]};
      for (Corner& corner : corners) corner.position.x += shift;
      if (std::ranges::any_of(corners, [](const Corner& corner) { return corner.alpha > 0; }))
        Draw(corners, color, texture);
    }
  }
}

void Painter::Write(std::string_view text, Vector2 line_start, float x, const FontStyle& style, const Color& color) {
  const Projection& projection = look_.projection;
  const float zoom = scale(), pixels = style.size * zoom;
  if (pixels < 1) return;
  const Vector2 baseline = projection.Point({line_start.x, line_start.y, 0});
  const float bottom = look_.clip.y, top = look_.clip.y + look_.clip.height;
  if (projection.IsUnrotated() && (baseline.y + 1.5f * pixels < bottom || baseline.y - pixels > top)) return;
  const float distance = std::round(x * zoom * 4) / 4;  // rounded, so that a text needs at most four pictures per size
  const float fraction = distance - std::floor(distance);
  const TextPicture& picture =
      TextPicture::Get(text, {pixels, style.bold, style.outline * zoom}, fraction, /*flush=*/[] { batch.Flush(); });
  if (!picture.texture) return;
  float unit = style.size / picture.font_size;  // the object's units per pixel of the picture
  if (projection.IsUnrotated() && std::abs(picture.font_size - pixels) < 0.2f) {
    // Aligns the picture with the screen's pixels, so that the letters are sharp.
    line_start = *projection.ToLocal({std::round(baseline.x), std::round(baseline.y)});
    unit = 1 / zoom;
  }
  const Vector2 corner = line_start + Vector2{distance / zoom - fraction * unit, 0} + picture.top_left * unit;
  const Vector2 size = picture.size * unit;
  Draw({corner.x, corner.y - size.y, size.x, size.y}, color, picture.texture, picture.source);
}

// ---- canvases and cameras ----

void DrawComponent(Component& component, const Look& unpressed_look) {
  if (unpressed_look.alpha <= 0) return;
  Look look = unpressed_look;
  look.projection.origin = look.projection.origin + look.press_offset;
  if (const Shadow* shadow = look.effects.shadow) {
    Look shadow_look = look;
    shadow_look.projection.origin = look.projection * Vector3{shadow->offset->x, shadow->offset->y, 0};
    Painter shadow_painter(shadow_look);
    shadow_painter.shadow_color_ = &*shadow->color;
    Guarded([&] { component.OnDraw(shadow_painter); });
  }
  Painter painter(look);
  Guarded([&] { component.OnDraw(painter); });
  if (look.effects.glow <= 0) return;
  painter.glow_strength_ = look.effects.glow;
  Guarded([&] { component.OnDraw(painter); });
}

static void Draw(std::span<Canvas* const> canvases) {
  for (const Canvas* canvas : canvases)
    VisitVisibleComponents(*canvas, [](Component& component, const Look& look) { DrawComponent(component, look); });
  batch.Flush();
}

static void FillBackground(const Camera& camera) {
  const Rect area = camera.ScreenArea();
  if (camera.background->a > 0)
    Window::Fill({area.x, Device::screen.y - area.y - area.height, area.width, area.height}, camera.background);
}

// Keeps a picture of the canvases that have a Backdrop component, so that these canvases needn't be drawn in each
// frame. DrawBackdrop only uses the picture while the canvases, their places on the screen and the assets stay the
// same. After a change, it draws the canvases themselves.
struct BackdropCache {
  std::vector<std::pair<Ref<Canvas>, std::array<Vector3, 4>>> canvases;  // each with its projection to the screen
  SDL_Texture* picture = nullptr;
  // The value of Window::texture_generation() when the canvases were drawn. If the window's value has changed since
  // then, `picture` is no longer valid.
  int generation = 0;
  // The value of asset_change_count when the canvases were drawn. If the counter has another value now, the canvases
  // may look different.
  unsigned asset_version = 0;

  void Free() {
    if (picture && generation == Window::texture_generation()) Window::Free(picture);
    picture = nullptr;
  }
};
static BackdropCache& backdrop = *new BackdropCache;

static void DrawBackdrop(const Camera& camera, std::span<Canvas* const> canvases) {
  decltype(backdrop.canvases) current;
  for (Canvas* canvas : canvases) {
    const Projection projection = UnadjustedLook(canvas->object()).projection;
    current.emplace_back(
        canvas, std::array{projection.x_axis, projection.y_axis, projection.z_axis, projection.origin});
  }
  const auto [width, height] = Device::screen;
  const bool unchanged = current == backdrop.canvases && backdrop.generation == Window::texture_generation() &&
                         backdrop.asset_version == asset_change_count;
  if (!unchanged || camera.ScreenArea() != Rect{0, 0, width, height}) {
    backdrop.Free();
    backdrop.canvases = std::move(current);
    backdrop.generation = Window::texture_generation();
    backdrop.asset_version = asset_change_count;
    FillBackground(camera);
    Draw(canvases);
    return;
  }
  if (!backdrop.picture) {
    backdrop.picture = Window::MakeTexture(static_cast<int>(width), static_cast<int>(height), /*is_target=*/true);
    SDL_Texture* const previous_target = Window::SetTarget(backdrop.picture);
    Window::Fill({0, 0, width, height}, camera.background);
    Draw(canvases);
    Window::SetTarget(previous_target);
  }
  Window::CoverWith(backdrop.picture);
}

void DrawAll() {
  // Frees the backdrop's picture if its canvases were destroyed. If no other canvas has a Backdrop, DrawBackdrop isn't
  // called, and can't free the picture.
  if (!backdrop.canvases.empty() && !backdrop.canvases.front().first) backdrop.Free();
  const Rect screen{0, 0, Device::screen.x, Device::screen.y};
  const auto fills_screen = [&](const Camera* camera) {
    return camera->background->a >= 1 && camera->ScreenArea() == screen;
  };
  if (std::ranges::none_of(Camera::All(), fills_screen)) Window::Fill(screen, {0, 0, 0, 1});
  const auto canvases_of = [](const Camera* camera) {
    std::vector<Canvas*> canvases;
    std::ranges::copy_if(Canvas::InOrder(), std::back_inserter(canvases),
        [camera](const Canvas* canvas) { return canvas->EffectiveCamera() == camera; });
    return canvases;
  };
  for (const Camera* camera : Camera::All()) {
    const std::vector<Canvas*> canvases = canvases_of(camera);
    const auto backdrops_end =
        std::ranges::find_if(canvases, [](const Canvas* canvas) { return !canvas->object().Get<Backdrop>(); });
    if (backdrops_end == canvases.begin()) {
      FillBackground(*camera);
    } else {
      DrawBackdrop(*camera, {canvases.begin(), backdrops_end});
    }
    Draw({backdrops_end, canvases.end()});
  }
  Draw(canvases_of(nullptr));  // canvases without a camera lie over all others
}

void RunDrawing() {
  static std::optional<unsigned> drawn_change_count;  // empty until the first frame is drawn
  if (!Window::DrawsToWindow()) return;
  Font::ContinuePreloading();
  if (drawn_change_count == visible_change_count) return;
  drawn_change_count = visible_change_count;
  DrawAll();
  Sprites::FinishDrawing();
}

}  // namespace engine
