#pragma once
// Draws rotated pictures if there is no graphics card. SDL's software renderer would make them jagged.
#include <cstdint>
#include <span>

#include "engine/window.h"

namespace engine {

// The pixels of a picture, row by row from the top. Another object owns them. Each pixel is 0xAARRGGBB.
struct PixelView {
  std::uint32_t* colors = nullptr;
  int width = 0, height = 0;
  int stride = 0;  // number of pixels from the start of a row to the start of the next one
};

// Draws a triangle that shows a part of the texture. The texture's colours are multiplied by the colour of the corners.
// This colour must be the same at all three corners, except for its alpha. With `additive`, the triangle's colours are
// added to those of the target instead of covering them.
void DrawInterpolatedTriangle(
    const PixelView& target, const PixelView& texture, std::span<const Vertex, 3> corners, bool additive);

}  // namespace engine
