#pragma once
// Turned pictures without a graphics card: SDL's own renderer takes the nearest pixel, and edges look like stairs.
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

// The colour is that of the first corner. Triangles that share an edge leave no gap and cover nothing twice.
void DrawSmoothly(const PixelView& to, const PixelView& texture, std::span<const Vertex, 3> corners, bool adds);

}  // namespace engine
