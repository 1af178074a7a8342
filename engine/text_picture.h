#pragma once
#include <string_view>

#include "engine/draw.h"

namespace engine {

// A picture of a drawn text. All these pictures are cached in one texture.
struct TextPicture {
  SDL_Texture* texture = nullptr;  // null if the text shows nothing
  TextureArea source;
  // The font size of this picture in pixels. It can differ from the requested size, above all for very large letters.
  // The caller must then scale the picture.
  float font_size = 0;
  Vector2 size;      // in pixels
  Vector2 top_left;  // relative to the start of the baseline; y points up

  // Returns the picture from the cache, or draws it. Sizes in `style` are in pixels. The first letter begins `x` pixels
  // after the start of the baseline; this must be 0, 0.25, 0.5 or 0.75. If the cache is full, calls `flush` and then
  // empties the cache. So `flush` must draw everything that still needs the cached pictures.
  static const TextPicture& Get(std::string_view text, FontStyle style, float x, Callback<> flush);
};

}  // namespace engine
