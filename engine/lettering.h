#pragma once
// Pieces of text as pictures: one texture holds them all, as long as there is room.
#include <string_view>

#include "engine/draw.h"

namespace engine {

struct Lettering {
  SDL_Texture* texture = nullptr;
  Cut cut;
  float pixels = 0;  // the font size that it was made in
  Vector2 size;      // in pixels
  Vector2 corner;    // of its top left, from the start of the baseline, upwards

  // Empty when there is nothing to see. `flush` is called before the texture is filled anew: it draws what still
  // waits for the old one.
  static const Lettering& Of(std::string_view text, float pixels, bool bold, float outline, Callback<> flush);
};

}  // namespace engine
