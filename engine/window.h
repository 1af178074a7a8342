#pragma once
// What frames are drawn on: a window with the player's mouse and keys, or a picture in memory.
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
  bool red_first = false;  // 0xAABBGGRR instead, which graphics cards take as it is

  void Arrange(bool with_red_first);
};

// One corner of a triangle: its place in pixels from the top left, and in fractions of the texture.
struct Vertex {
  Vector2 at;
  std::uint8_t r = 255, g = 255, b = 255, a = 255;
  Vector2 from;
};

class Window {
 public:
  // Either sets Device::screen. A window is smaller where the display is. False, with the reason in the log, when there
  // is no display.
  static bool Open(const std::string& title, Vector2 size = {1080, 1920});
  static void OpenInMemory(int width, int height);
  static void Close();
  static bool IsOpen();
  static bool IsSeen();  // a real window
  static int opened();   // how often; textures of an earlier time are gone

  static void ReadInput();                    // hands it on to Input and Device
  static void Show();                         // what was drawn since the last time
  static Pixels Read();                       // what is drawn so far
  static bool Save(const std::string& file);  // as PNG

  // ---- for the painter ----
  static SDL_Texture* MakeTexture(int width, int height, bool drawn_on = false);
  static void Write(SDL_Texture* texture, int x, int y, Pixels pixels);
  static bool takes_red_first();  // pixels that are arranged so before are written at once
  static void Free(SDL_Texture* texture);
  static SDL_Texture* DrawOn(SDL_Texture* texture);  // null: the window; returns what was drawn on before
  static void Fill(const Rect& area, const Color& color);
  static void Cover(SDL_Texture* texture);  // everything, also where the texture is empty
  // Rounds places if the renderer would leave gaps between fractions of pixels.
  static void Draw(SDL_Texture* texture, std::vector<Vertex>& vertices, const std::vector<int>& triangles, bool adds);
};

Pixels ReadPicture(std::string_view bytes);  // in PNG; throws when it is none
bool SavePicture(Pixels pixels, const std::string& file);

}  // namespace engine
