#pragma once
#include <string>

#include "engine/values.h"

struct SDL_Texture;

namespace engine {

// Loads and keeps the textures of all pictures. `path` is the path of the picture's asset or, for a screenshot,
// the path that Capture has returned.
class Sprites {
 public:
  static Vector2 SizeOf(const std::string& path);  // in pixels; 0 if there is no such picture
  // Returns how many pixels at each edge keep their size when the picture is stretched.
  static float BorderOf(const std::string& path);
  // The part that isn't transparent, in fractions of the picture's size, counted from the lower left corner.
  static Rect VisibleAreaOf(const std::string& path);
  // Returns the texture for drawing the picture at this scale, or null if there is none. The texture can be empty until
  // FillTextures is called.
  static SDL_Texture* Find(const std::string& path, float scale);
  // Writes the pictures to the textures that Find has returned. Must be called before these textures are drawn.
  static void FillTextures();

  static std::string Capture();                 // makes a picture of the whole screen, and returns its path
  static void Forget(const std::string& path);  // frees the picture; if it is an asset, Find can load it again
  // Must be called after each drawing of the screen. If the textures take too much memory, frees all textures that were
  // not used in the last drawing.
  static void FinishDrawing();
};

}  // namespace engine
