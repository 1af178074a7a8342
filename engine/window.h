#pragma once
// The window, with its mouse and keys, or a picture in memory in its place.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/values.h"

struct SDL_Texture;

namespace engine {

// Rows from the top, each pixel as 0xAARRGGBB.
struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> colors;
  bool red_first = false;  // true: 0xAABBGGRR, which graphics cards need no conversion for

  void SetRedFirst(bool with_red_first);
};

// One corner of a triangle. Its position is in pixels from the top left, that in the texture in fractions.
struct Vertex {
  Vector2 position;
  std::uint8_t r = 255, g = 255, b = 255, a = 255;
  Vector2 texture_position;
};

class Window {
 public:
  // Open and OpenInMemory set Device::screen. The window is smaller than `size` if the display is. Open returns false,
  // and logs the reason, when there is no display.
  static bool Open(const std::string& title, Vector2 size = {1080, 1920});
  static void OpenInMemory(int width, int height);
  static void Close();
  static bool IsOpen();
  static bool IsVisible();          // false for a picture in memory
  static int texture_generation();  // changes whenever all textures are lost, as when another window is opened

  static void ReadInput();                    // passes events of the window to Input and Device
  static void Present();                      // shows what was drawn since the last call
  static Pixels Capture();                    // draws everything, and returns the picture
  static bool Save(const std::string& file);  // saves the picture as PNG

  // ---- for the painter ----
  static SDL_Texture* MakeTexture(int width, int height, bool is_target = false);
  static void Write(SDL_Texture* texture, int x, int y, Pixels pixels);
  static bool prefers_red_first();  // pixels that are in this order already are written faster
  static void Free(SDL_Texture* texture);
  static SDL_Texture* SetTarget(SDL_Texture* texture);  // null: the window; returns the previous target
  static void Fill(const Rect& area, const Color& color);
  static void ReplaceAll(SDL_Texture* texture);  // replaces the whole picture, also where the texture is transparent
  // Rounds the positions in `vertices` if the renderer would otherwise leave gaps.
  static void Draw(SDL_Texture* texture, std::vector<Vertex>& vertices, const std::vector<int>& triangles, bool adds);
};

Pixels ReadPicture(std::string_view bytes);  // reads a PNG; throws when it is none
bool SavePicture(Pixels pixels, const std::string& file);

}  // namespace engine
