#pragma once
#include <string>

#include "engine/values.h"

struct SDL_Texture;

namespace engine {

// The textures of all pictures. `path` is the path of the picture's asset or, for a picture of the screen, the path
// that Capture has returned.
class Sprites {
 public:
  static Vector2 SizeOf(const std::string& path);  // in pixels; 0 if there is no such picture
  static float BorderOf(const std::string& path);  // pixels at each side that aren't stretched with the picture
  // The part that isn't transparent, in fractions of the picture's size, counted from the lower left corner.
  static Rect VisibleAreaOf(const std::string& path);
  // Returns the texture for drawing the picture at this scale, or null if there is none. The texture can be empty until
  // FillTextures is called.
  static SDL_Texture* Find(const std::string& path, float scale);
  static void FillTextures();  // completes all textures that Find has returned

  static std::string Capture();                 // makes a picture of the whole screen, and returns its path
  static void Forget(const std::string& path);  // frees the picture; if it is an asset, Find can load it again
  // Called each time the screen has been drawn. If the textures take too much memory, frees those that weren't drawn.
  static void FinishDrawing();
};

}  // namespace engine
