#pragma once
// The pictures of the content, ready to be drawn.
#include <string>

#include "engine/values.h"

struct SDL_Texture;

namespace engine {

class Sprites {
 public:
  static Vector2 SizeOf(const std::string& path);  // in pixels, 0 when there is none
  static float BorderOf(const std::string& path);  // pixels at each side that keep their size when it is stretched
  static Rect InkOf(const std::string& path);      // the part that isn't empty, in fractions from the lower left
  // For drawing it so many times its size. Null when there is none.
  static SDL_Texture* Find(const std::string& path, float scale);
  // Fills the textures that were found for the first time; their pictures are unpacked meanwhile.
  static void Read();

  static std::string Capture();                 // see CaptureScreen
  static void Forget(const std::string& path);  // read again when it is next asked for
  static void Trim();                           // frees what has not been drawn lately, when all take much room
};

}  // namespace engine
