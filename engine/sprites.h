#pragma once
// Textures of the content's pictures.
#include <string>

#include "engine/values.h"

struct SDL_Texture;

namespace engine {

class Sprites {
 public:
  static Vector2 SizeOf(const std::string& path);      // in pixels, 0 when there is none
  static float BorderOf(const std::string& path);      // pixels at each side that keep their size when it is stretched
  static Rect VisibleAreaOf(const std::string& path);  // the part that isn't empty, in fractions from the lower left
  // Returns the texture for drawing the picture at this scale; null when there is no such picture.
  static SDL_Texture* Find(const std::string& path, float scale);
  // Fills the textures that Find has created. Until then, other threads decode their pictures.
  static void FillTextures();

  static std::string Capture();                 // see CaptureScreen
  static void Forget(const std::string& path);  // frees the picture; an asset is read again when needed
  static void Trim();                           // frees textures that weren't drawn lately, if all take too much memory
};

}  // namespace engine
