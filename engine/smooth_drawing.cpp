#include "engine/smooth_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace engine {

// Four numbers: the blue, green, red and alpha of a colour, from 0 to 255, or a factor for each of them.
using Bgra = float __attribute__((vector_size(16)));

static Bgra Unpack(std::uint32_t color) {
  using Bytes = std::uint8_t __attribute__((vector_size(4)));
  Bytes bytes;
  std::memcpy(&bytes, &color, sizeof bytes);
  return __builtin_convertvector(bytes, Bgra);
}

static std::uint32_t Pack(Bgra color) {
  const auto part = [](float value) { return static_cast<std::uint32_t>(std::min(value + 0.5f, 255.f)); };
  return part(color[0]) | part(color[1]) << 8 | part(color[2]) << 16 | part(color[3]) << 24;
}

// A value that changes linearly with the position, such as the alpha between the corners of a triangle.
struct Gradient {
  float per_column;  // change from a pixel to the next one on the right
  float per_row;     // change from a pixel to the next one below
  float origin;      // value at (0, 0)
  float ValueAt(float x, float y) const { return origin + per_column * x + per_row * y; }
};

// Returns the gradient that has the given values at the corners of a triangle.
static Gradient GradientOf(std::span<const Vertex, 3> corners, const std::array<float, 3>& values) {
  const Vector2 a = corners[0].position, to_b = corners[1].position - a, to_c = corners[2].position - a;
  const float doubled_area = to_b.x * to_c.y - to_c.x * to_b.y;
  const float change_to_b = values[1] - values[0], change_to_c = values[2] - values[0];
  const float per_column = (change_to_b * to_c.y - change_to_c * to_b.y) / doubled_area;
  const float per_row = (change_to_c * to_b.x - change_to_b * to_c.x) / doubled_area;
  return {per_column, per_row, values[0] - per_column * a.x - per_row * a.y};
}

// Returns the x at which the edge from a to b has this y.
static float XOnEdge(float y, Vector2 a, Vector2 b) {
  // Always calculates from the upper end of the edge. Otherwise, rounding errors could leave a gap between two
  // triangles that share the edge.
  if (a.y > b.y) std::swap(a, b);
  return a.x + (b.x - a.x) * ((y - a.y) / (b.y - a.y));
}

// The part of a row that lies within a triangle. It is empty if `left` is not less than `right`.
struct RowPart {
  float left = INFINITY, right = -INFINITY;
};

static RowPart RowWithin(std::span<const Vertex, 3> corners, float y) {
  RowPart part;
  for (int i = 0; i < 3; ++i) {
    const Vector2 start = corners[i].position, end = corners[(i + 1) % 3].position;
    const bool crosses_row = (start.y <= y) != (end.y <= y);
    if (!crosses_row) continue;
    const float x = XOnEdge(y, start, end);
    part.left = std::min(part.left, x);
    part.right = std::max(part.right, x);
  }
  return part;
}

// Returns the texture's colour at a point: a blend of the four pixels around it, with blue, green and red multiplied by
// alpha. The centre of the first pixel is at (0, 0).
static Bgra Sample(const PixelView& texture, float x, float y) {
  x = std::clamp(x, 0.f, static_cast<float>(texture.width - 1));
  y = std::clamp(y, 0.f, static_cast<float>(texture.height - 1));
  const int column = static_cast<int>(x), row = static_cast<int>(y);
  const float right_share = x - static_cast<float>(column), below_share = y - static_cast<float>(row);
  const int to_right = column + 1 < texture.width, to_below = row + 1 < texture.height ? texture.stride : 0;
  const std::uint32_t* pixel = texture.colors + row * texture.stride + column;
  const std::uint32_t a = pixel[0], b = pixel[to_right], c = pixel[to_below], d = pixel[to_below + to_right];
  if ((a | b | c | d) >> 24 == 0) return Bgra{};
  // Multiplies blue, green and red by alpha, and all four numbers by `weight`. The factor below contains alpha / 255,
  // so the colour's own alpha is first replaced by 255. The product is then alpha again.
  const auto weighted = [](std::uint32_t color, float weight) {
    return Unpack(color | 0xFF000000) * (weight * static_cast<float>(color >> 24) * (1 / 255.f));
  };
  if (a == b && a == c && a == d) return weighted(a, 1);
  return weighted(a, (1 - right_share) * (1 - below_share)) + weighted(b, right_share * (1 - below_share)) +
         weighted(c, (1 - right_share) * below_share) + weighted(d, right_share * below_share);
}

void DrawInterpolatedTriangle(
    const PixelView& target, const PixelView& texture, std::span<const Vertex, 3> corners, bool additive) {
  const auto [top, bottom] = std::ranges::minmax({corners[0].position.y, corners[1].position.y, corners[2].position.y});
  const Vector2 to_b = corners[1].position - corners[0].position, to_c = corners[2].position - corners[0].position;
  const float doubled_area = to_b.x * to_c.y - to_c.x * to_b.y;
  if (std::abs(doubled_area) < 1e-3f) return;
  const auto gradient = [&](auto value) {
    return GradientOf(corners, {value(corners[0]), value(corners[1]), value(corners[2])});
  };
  const auto width = static_cast<float>(texture.width), height = static_cast<float>(texture.height);
  const Gradient u = gradient([&](const Vertex& corner) { return corner.texture_position.x * width - 0.5f; }),
                 v = gradient([&](const Vertex& corner) { return corner.texture_position.y * height - 0.5f; }),
                 alpha = gradient([](const Vertex& corner) { return static_cast<float>(corner.a) * (1 / 255.f); });
  const Vertex& first = corners[0];  // all corners have the same colour; only alpha can differ
  const Bgra factors =
      Bgra{static_cast<float>(first.b), static_cast<float>(first.g), static_cast<float>(first.r), 255} * (1 / 255.f);
  // Returns the index of the first pixel whose centre is at or after `position`. The same rule decides where a triangle
  // begins and where it ends. So at the common edge of two triangles, each pixel is drawn by exactly one of them.
  const auto first_pixel = [](float position, int pixel_count) {
    return static_cast<int>(std::clamp(std::ceil(position - 0.5f), 0.f, static_cast<float>(pixel_count)));
  };
  for (int row = first_pixel(top, target.height), end_row = first_pixel(bottom, target.height); row < end_row; ++row) {
    const float y = static_cast<float>(row) + 0.5f;
    const auto [left, right] = RowWithin(corners, y);
    if (left >= right) continue;
    std::uint32_t* const pixels = target.colors + row * target.stride;
    for (int column = first_pixel(left, target.width), end = first_pixel(right, target.width); column < end; ++column) {
      const float x = static_cast<float>(column) + 0.5f;
      Bgra over = Sample(texture, u.ValueAt(x, y), v.ValueAt(x, y));
      if (over[3] <= 0) continue;
      over *= factors * std::clamp(alpha.ValueAt(x, y), 0.f, 1.f);
      const Bgra under = Unpack(pixels[column]);
      if (additive) over[3] = 0;  // so that the next line adds `over` to `under` without darkening `under`
      pixels[column] = Pack(over + under * (1 - over[3] * (1 / 255.f)));
    }
  }
}

}  // namespace engine
