#pragma once
// Pictures of drawn texts, which are cached in one texture.
#include <string_view>

#include "engine/draw.h"

namespace engine {

struct TextPicture {
  SDL_Texture* texture = nullptr;  // null when there is nothing to see
  TextureArea source;
  float font_size = 0;  // the size in which it was drawn, in pixels
  Vector2 size;         // in pixels
  Vector2 top_left;     // from the start of the baseline; y points up

  // Returns the picture from the cache, or draws it. The style is in pixels. When the cache is full, it is emptied;
  // before that, `flush` is called and must draw everything that still uses the old contents.
  static const TextPicture& Get(std::string_view text, FontStyle style, Callback<> flush);
};

}  // namespace engine
