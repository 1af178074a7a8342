#pragma once
// Draws rotated pictures without a graphics card. SDL's software renderer takes the nearest pixel, which looks jagged.
#include <cstdint>
#include <span>

#include "engine/window.h"

namespace engine {

// Rows from the top, each pixel as 0xAARRGGBB.
struct PixelView {
  std::uint32_t* colors = nullptr;
  int width = 0, height = 0;
  int row = 0;  // pixels from one row to the next
};

// Draws a triangle of the texture, tinted with the colour of its first corner. Triangles that share an edge neither
// leave a gap nor overlap.
void DrawSmoothly(const PixelView& to, const PixelView& texture, std::span<const Vertex, 3> corners, bool adds);

}  // namespace engine
