#pragma once
// The game's window, with its mouse and keyboard. The game can also draw to a picture in memory, as in tests.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/values.h"

struct SDL_Texture;

namespace engine {

// The pixels of a picture, row by row from the top. Each pixel is 0xAARRGGBB, unless `red_first` is true.
struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> colors;
  bool red_first = false;  // true: each pixel is 0xAABBGGRR (red first in memory), which some graphics cards prefer

  void SetRedFirst(bool with_red_first);  // converts the pixels if necessary
};

// A corner of a triangle.
struct Vertex {
  Vector2 position;  // in pixels from the top left of the screen
  std::uint8_t r = 255, g = 255, b = 255, a = 255;
  Vector2 texture_position;  // as fractions from the top left of the texture
};

class Window {
 public:
  // Opens a window, and sets Device::screen. The window is smaller than `size` if the display is too small for it. If
  // no window can be opened, logs the reason and returns false.
  static bool Open(const std::string& title, Vector2 size = {1080, 1920});
  static void OpenInMemory(int width, int height);  // also sets Device::screen
  static void Close();
  static bool IsOpen();
  static bool DrawsToWindow();  // false if the game draws to a picture in memory
  // Changes when all textures are lost, for example because another window is opened. Code that keeps textures must
  // then make them again.
  static int texture_generation();

  static void ReadInput();  // passes the window's events to Input and Device
  // Makes the input method forget its unfinished text, such as an incomplete Hangul syllable. Must be called after the
  // game itself has inserted this text. Otherwise, the input method would insert the text again.
  static void ResetComposition(const std::string& inserted);
  static void Present();                      // shows what was drawn since the last call
  static Pixels Capture();                    // draws everything, and returns the picture
  static bool Save(const std::string& file);  // draws everything, and saves the picture as PNG; false if this fails

  // ---- for code that draws ----
  // `is_target` must be true if the texture will be passed to SetTarget.
  static SDL_Texture* MakeTexture(int width, int height, bool is_target = false);
  static void Write(SDL_Texture* texture, int x, int y, Pixels pixels);
  static bool prefers_red_first();  // true: Write is faster for Pixels with `red_first`
  static void Free(SDL_Texture* texture);
  // After this call, the functions below draw to `texture`, or to the window if it is null. Returns the previous
  // target.
  static SDL_Texture* SetTarget(SDL_Texture* texture);
  static void Fill(const Rect& area, const Color& color);
  // Draws the texture over the whole target. Nothing that was drawn before shows through, even where the texture is
  // transparent.
  static void CoverWith(SDL_Texture* texture);
  // Draws triangles. `triangles` contains three numbers for each triangle: the indices of its corners in `vertices`. If
  // `additive` is true, the colours are added to those that were drawn before. Without a graphics card, this function
  // changes `vertices`: it rounds the positions to whole pixels, so that SDL leaves no gaps between rectangles.
  static void Draw(
      SDL_Texture* texture, std::vector<Vertex>& vertices, const std::vector<int>& triangles, bool additive);
};

Pixels ReadPicture(std::string_view bytes);  // reads a picture file, such as a PNG; throws if this fails
// Saves a PNG file. If this fails, logs the reason and returns false.
bool SavePicture(Pixels pixels, const std::string& file);

}  // namespace engine
