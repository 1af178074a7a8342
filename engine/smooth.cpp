#include "engine/smooth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace engine {

// Blue, green, red and alpha, each up to 255.
using Tint = float __attribute__((vector_size(16)));

static Tint Unpack(std::uint32_t color) {
  using Bytes = std::uint8_t __attribute__((vector_size(4)));
  Bytes bytes;
  std::memcpy(&bytes, &color, sizeof bytes);
  return __builtin_convertvector(bytes, Tint);
}

static std::uint32_t Pack(Tint tint) {
  const auto part = [](float value) { return static_cast<std::uint32_t>(std::min(value + 0.5f, 255.f)); };
  return part(tint[0]) | part(tint[1]) << 8 | part(tint[2]) << 16 | part(tint[3]) << 24;
}

// A value that changes evenly over a triangle.
struct Slope {
  float x, y, start;  // change per pixel to the right and per pixel down, and the value at the picture's top left
  float At(float column, float line) const { return start + x * column + y * line; }
};

static Slope SlopeOf(std::span<const Vertex, 3> corners, const std::array<float, 3>& values) {
  const Vector2 a = corners[0].position, b = corners[1].position - a, c = corners[2].position - a;
  const float twice = b.x * c.y - c.x * b.y, to_b = values[1] - values[0], to_c = values[2] - values[0];
  const float x = (to_b * c.y - to_c * b.y) / twice, y = (to_c * b.x - to_b * c.x) / twice;
  return {x, y, values[0] - x * a.x - y * a.y};
}

// The x at which an edge crosses a row of pixels. It is exactly the same for both triangles that share the edge.
static float Crossing(Vector2 a, Vector2 b, float line) {
  if (a.y > b.y) std::swap(a, b);
  return a.x + (b.x - a.x) * ((line - a.y) / (b.y - a.y));
}

// The colour between four pixels, multiplied by its alpha.
static Tint Sample(const PixelView& texture, float x, float y) {
  x = std::clamp(x, 0.f, static_cast<float>(texture.width - 1));
  y = std::clamp(y, 0.f, static_cast<float>(texture.height - 1));
  const int column = static_cast<int>(x), line = static_cast<int>(y);
  const float right = x - static_cast<float>(column), below = y - static_cast<float>(line);
  const int next = column + 1 < texture.width, under = line + 1 < texture.height ? texture.row : 0;
  const std::uint32_t* pixel = texture.colors + line * texture.row + column;
  const std::uint32_t a = pixel[0], b = pixel[next], c = pixel[under], d = pixel[under + next];
  if ((a | b | c | d) >> 24 == 0) return Tint{};
  const auto part = [](std::uint32_t color, float share) {
    return Unpack(color | 0xFF000000) * (share * static_cast<float>(color >> 24) * (1 / 255.f));
  };
  if (a == b && a == c && a == d) return part(a, 1);
  return part(a, (1 - right) * (1 - below)) + part(b, right * (1 - below)) + part(c, (1 - right) * below) +
         part(d, right * below);
}

void DrawSmoothly(const PixelView& to, const PixelView& texture, std::span<const Vertex, 3> corners, bool adds) {
  const auto [top, bottom] = std::ranges::minmax({corners[0].position.y, corners[1].position.y, corners[2].position.y});
  const Vector2 b = corners[1].position - corners[0].position, c = corners[2].position - corners[0].position;
  if (std::abs(b.x * c.y - c.x * b.y) < 1e-3f) return;
  const auto slope = [&](auto value) {
    return SlopeOf(corners, {value(corners[0]), value(corners[1]), value(corners[2])});
  };
  const auto width = static_cast<float>(texture.width), height = static_cast<float>(texture.height);
  const Slope u = slope([&](const Vertex& corner) { return corner.texture_position.x * width - 0.5f; }),
              v = slope([&](const Vertex& corner) { return corner.texture_position.y * height - 0.5f; }),
              alpha = slope([](const Vertex& corner) { return static_cast<float>(corner.a) * (1 / 255.f); });
  const Vertex& first = corners[0];
  const Tint color =
      Tint{static_cast<float>(first.b), static_cast<float>(first.g), static_cast<float>(first.r), 255} * (1 / 255.f);
  // A pixel belongs to the triangle in which its centre lies.
  const auto pixel = [](float place, int end) {
    return static_cast<int>(std::clamp(std::ceil(place - 0.5f), 0.f, static_cast<float>(end)));
  };
  for (int row = pixel(top, to.height), last = pixel(bottom, to.height); row < last; ++row) {
    const float line = static_cast<float>(row) + 0.5f;
    float left = INFINITY, right = -INFINITY;
    for (int i = 0; i < 3; ++i) {
      const Vector2 start = corners[i].position, end = corners[(i + 1) % 3].position;
      if ((start.y <= line) == (end.y <= line)) continue;
      const float x = Crossing(start, end, line);
      left = std::min(left, x);
      right = std::max(right, x);
    }
    if (left >= right) continue;
    std::uint32_t* const pixels = to.colors + row * to.row;
    for (int column = pixel(left, to.width), end = pixel(right, to.width); column < end; ++column) {
      const float x = static_cast<float>(column) + 0.5f;
      Tint over = Sample(texture, u.At(x, line), v.At(x, line));
      if (over[3] <= 0) continue;
      over *= color * std::clamp(alpha.At(x, line), 0.f, 1.f);
      const Tint under = Unpack(pixels[column]);
      if (adds) over[3] = 0;
      pixels[column] = Pack(over + under * (1 - over[3] * (1 / 255.f)));
    }
  }
}

}  // namespace engine
