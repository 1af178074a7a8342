#pragma once
// Pictures of drawn texts, which are cached in one texture.
#include <string_view>

#include "engine/draw.h"

namespace engine {

struct Lettering {
  SDL_Texture* texture = nullptr;
  TextureArea source;
  float pixels = 0;  // the font size in which it was drawn
  Vector2 size;      // in pixels
  Vector2 corner;    // its top left corner, from the start of the baseline; y points up

  // `texture` is null when there is nothing to see. When the cache is full, it is emptied; before that, `flush` is
  // called and must draw everything that still uses the old contents.
  static const Lettering& Of(std::string_view text, float pixels, bool bold, float outline, Callback<> flush);
};

}  // namespace engine
