#include "engine/window.h"

#include <array>
#include <stdexcept>

#include <SDL.h>
#include <SDL_image.h>

#include "engine/audio.h"
#include "engine/device.h"
#include "engine/draw.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/memory.h"
#include "engine/smooth_drawing.h"

namespace engine {

static SDL_Window* window = nullptr;
static SDL_Renderer* renderer = nullptr;
static SDL_Surface* picture = nullptr;  // after OpenInMemory, the game draws to this picture instead of a window
static int generation = 0;              // increases when all textures are lost
static bool needs_present = false;      // something was drawn that the window doesn't show yet
static bool is_software = false;        // the renderer works without a graphics card
static bool wants_red_first = false;    // textures hold 0xAABBGGRR (red first in memory) instead of 0xAARRGGBB
static SDL_Texture* target = nullptr;   // the texture for which the game is drawing; null: the window
static SDL_Rect game_area{};            // the part of the window that the game fills, in pixels
static bool is_composing = false;       // whether the input method shows an unfinished text, such as a Hangul syllable
// The unfinished text that the game has inserted itself. If the input method later sends the same text, this repetition
// is ignored.
static std::string inserted_text;

// Fits the game into the middle of the window. The ratio of the game's height to its width is at least 4:3, as on
// tablets, and at most 7:3, as on the longest phones. The rest of the window stays black.
static void UpdateSize() {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer, &width, &height);
  game_area = {0, 0, width, height};
  if (window) {
    game_area.w = std::clamp(width, 1, std::max(height * 3 / 4, 1));
    game_area.h = std::clamp(height, 1, game_area.w * 7 / 3);
    game_area.x = (width - game_area.w) / 2;
    game_area.y = (height - game_area.h) / 2;
    SDL_RenderSetViewport(renderer, &game_area);
  }
  const Vector2 size{static_cast<float>(game_area.w), static_cast<float>(game_area.h)};
  if (size == Device::screen) return;
  Device::SetScreen(size);
  RequestRedraw();
}

static void SetUpRenderer() {
  SDL_RendererInfo info;
  SDL_GetRendererInfo(renderer, &info);
  is_software = info.flags & SDL_RENDERER_SOFTWARE;
  target = nullptr;
  const std::span formats(info.texture_formats, info.num_texture_formats);
  wants_red_first = !is_software && std::ranges::count(formats, SDL_PIXELFORMAT_ABGR8888);
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
  ++generation;
  UpdateSize();
  RequestRedraw();
}

bool Window::Open(const std::string& title, Vector2 size) {
  Close();
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");  // shows suggestions while the player composes text, for example in Chinese
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // otherwise SDL would split long text that is being composed
  if (SDL_InitSubSystem(SDL_INIT_VIDEO)) {
    LogError(std::string("no display: ") + SDL_GetError());
    return false;
  }
  // If there is no display, SDL chooses the driver "offscreen", whose windows are invisible. Only tests want such
  // windows, and they set SDL_VIDEODRIVER.
  const bool is_invisible = SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
  if (is_invisible && !SDL_getenv("SDL_VIDEODRIVER")) {
    LogError("no display");
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
  }
  SDL_Rect bounds{0, 0, 1080, 1920};
  SDL_GetDisplayUsableBounds(0, &bounds);
  const float scale =
      std::min({1.f, static_cast<float>(bounds.w) / size.x, static_cast<float>(bounds.h) * 0.9f / size.y});
  window =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, static_cast<int>(size.x * scale),
          static_cast<int>(size.y * scale), SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (window) renderer = SDL_CreateRenderer(window, -1, Device::vertical_sync > 0 ? SDL_RENDERER_PRESENTVSYNC : 0u);
  if (!renderer) {
    LogError(std::string("no window: ") + SDL_GetError());
    Close();
    return false;
  }
  SDL_StartTextInput();
  static bool memory_reserved = false;
  if (!std::exchange(memory_reserved, true)) ReserveMemory();
  SetUpRenderer();
  return true;
}

void Window::OpenInMemory(int width, int height) {
  Close();
  picture = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_ARGB8888);
  renderer = picture ? SDL_CreateSoftwareRenderer(picture) : nullptr;
  if (!renderer) throw std::runtime_error(std::string("no picture: ") + SDL_GetError());
  SetUpRenderer();
}

void Window::Close() {
  if (renderer) {  // destroying it also destroys its textures
    SDL_DestroyRenderer(renderer);
    ++generation;
  }
  if (window) SDL_DestroyWindow(window);
  SDL_FreeSurface(picture);
  renderer = nullptr;
  window = nullptr;
  picture = nullptr;
}

bool Window::IsOpen() { return renderer; }
bool Window::DrawsToWindow() { return window; }
int Window::texture_generation() { return generation; }

// ---- input ----

static Key KeyOf(SDL_Keycode code) {
  switch (code) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: return Key::Escape;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return Key::Enter;
    case SDLK_BACKSPACE: return Key::Backspace;
    case SDLK_DELETE: return Key::Delete;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    case SDLK_SPACE: return Key::Space;
    case SDLK_TAB: return Key::Tab;
    default: return Key::None;
  }
}

// Converts the position of a mouse event to pixels from the bottom left of the game's area. SDL measures it from the
// top left of the window, on some displays in units that are larger than pixels.
static Vector2 ToScreen(int x, int y) {
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  // The window's size in pixels, calculated from the game's area and its margins. Opposite margins are equally wide,
  // except for rounding.
  const int width_in_pixels = game_area.w + 2 * game_area.x, height_in_pixels = game_area.h + 2 * game_area.y;
  const Vector2 pixels_per_unit{static_cast<float>(width_in_pixels) / static_cast<float>(std::max(width, 1)),
      static_cast<float>(height_in_pixels) / static_cast<float>(std::max(height, 1))};
  return {static_cast<float>(x) * pixels_per_unit.x - static_cast<float>(game_area.x),
      Device::screen.y - static_cast<float>(y) * pixels_per_unit.y + static_cast<float>(game_area.y)};
}

void Window::ResetComposition(const std::string& inserted) {
  if (!window) return;
  SDL_StopTextInput();  // resets the input method
  SDL_StartTextInput();
  inserted_text = inserted;
  is_composing = false;
}

// After ResetComposition, the input method may send the inserted text again. Returns true if `text` is such a
// repetition, which must be ignored.
static bool SkipRepeatedText(std::string_view text) {
  if (!inserted_text.starts_with(text)) {
    inserted_text.clear();
    return false;
  }
  inserted_text.erase(0, text.size());  // SDL splits long texts, so the next event may repeat the rest
  return true;
}

static void Compose(const char* unfinished_text) {
  is_composing = *unfinished_text != 0;
  if (is_composing) inserted_text.clear();
  Input::Compose(unfinished_text);
}

static void HandleEvent(const SDL_Event& event) {
  const bool is_left_button = event.button.button == SDL_BUTTON_LEFT;  // only meaningful for events of mouse buttons
  switch (event.type) {
    case SDL_QUIT: Device::Quit(); break;
    case SDL_MOUSEMOTION: Input::Move(ToScreen(event.motion.x, event.motion.y)); break;
    case SDL_MOUSEBUTTONDOWN:
      if (is_left_button) Input::Press(ToScreen(event.button.x, event.button.y));
      break;
    case SDL_MOUSEBUTTONUP:
      if (is_left_button) Input::Release(ToScreen(event.button.x, event.button.y));
      break;
    case SDL_KEYDOWN:
      inserted_text.clear();  // text that follows a key press is new, not a repetition
      if (event.key.keysym.sym == SDLK_v && event.key.keysym.mod & KMOD_CTRL) Input::Text(Device::Clipboard());
      if (const Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::KeyDown(key);
      break;
    case SDL_KEYUP:
      if (const Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::KeyUp(key);
      break;
    case SDL_TEXTINPUT:
      Compose("");
      if (!SkipRepeatedText(event.text.text)) Input::Text(event.text.text);
      break;
    case SDL_TEXTEDITING: Compose(event.edit.text); break;
    case SDL_TEXTEDITING_EXT:
      Compose(event.editExt.text);
      SDL_free(event.editExt.text);
      break;
    case SDL_AUDIODEVICEREMOVED:
      if (event.adevice.which) Audio::ReplaceDevice();  // `which` is 0 if the game didn't use the removed device
      break;
    case SDL_WINDOWEVENT:
      UpdateSize();
      RequestRedraw();  // even if the size is the same, since other windows may have covered this one
      break;
    case SDL_RENDER_TARGETS_RESET:
    case SDL_RENDER_DEVICE_RESET:
      ++generation;
      RequestRedraw();
      break;
    default: break;
  }
}

void Window::ReadInput() {
  if (!window) return;
  // Keys that are pressed during a composition are handled after all other events. Otherwise, a key that finishes a
  // syllable would take effect before the syllable is inserted, since SDL reports the key first.
  std::vector<SDL_Event> delayed_keys;
  for (SDL_Event event; SDL_PollEvent(&event);) {
    const bool is_key = event.type == SDL_KEYDOWN || event.type == SDL_KEYUP;
    if (is_key && (is_composing || !delayed_keys.empty())) {
      delayed_keys.push_back(event);
    } else {
      HandleEvent(event);
    }
  }
  for (const SDL_Event& event : delayed_keys) HandleEvent(event);
}

// Paints the margins around the game black. Because of rounding, the right margin can be one pixel wider than the left
// one, and the lower margin one pixel wider than the upper one. So the right and the lower rectangle are always one
// pixel wider, even if this pixel lies outside the window.
static void DrawMargins() {
  SDL_RenderSetViewport(renderer, nullptr);
  SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_NONE);
  SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
  const int right = game_area.x + game_area.w, bottom = game_area.y + game_area.h;
  const SDL_Rect margins[] = {{0, 0, game_area.x, bottom}, {right, 0, game_area.x + 1, bottom},
      {0, 0, right, game_area.y}, {0, bottom, right, game_area.y + 1}};
  // Skips empty margins, since SDL may draw a line for them.
  for (const SDL_Rect& margin : margins)
    if (!SDL_RectEmpty(&margin)) SDL_RenderFillRect(renderer, &margin);
  SDL_RenderSetViewport(renderer, &game_area);
}

void Window::Present() {
  if (!std::exchange(needs_present, false)) return;
  if (window) {
    DrawMargins();
    SDL_RenderPresent(renderer);
  } else {
    SDL_RenderFlush(renderer);
  }
}

// ---- pictures ----

void Pixels::SetRedFirst(bool with_red_first) {
  if (std::exchange(red_first, with_red_first) == with_red_first) return;
  for (std::uint32_t& color : colors) color = (color & 0xFF00FF00) | (color >> 16 & 0xFF) | (color & 0xFF) << 16;
}

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

Pixels Window::Capture() {
  DrawAll();
  Pixels read{static_cast<int>(Device::screen.x), static_cast<int>(Device::screen.y), {}};
  read.colors.resize(static_cast<size_t>(read.width) * static_cast<size_t>(read.height));
  SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, read.colors.data(), read.width * 4);
  return read;
}

bool Window::Save(const std::string& file) { return SavePicture(Capture(), file); }

bool SavePicture(Pixels pixels, const std::string& file) {
  const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(pixels.colors.data(), pixels.width, pixels.height, 32,
                            pixels.width * 4, SDL_PIXELFORMAT_ARGB8888),
      SDL_FreeSurface);
  if (surface && !IMG_SavePNG(surface.get(), file.c_str())) return true;
  LogError("no picture " + file + ": " + SDL_GetError());
  return false;
}

Pixels ReadPicture(std::string_view bytes) {
  Surface read(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1), SDL_FreeSurface);
  if (read) read.reset(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_ARGB8888, 0));
  if (!read) throw std::runtime_error(std::string("no picture: ") + SDL_GetError());
  Pixels pixels{read->w, read->h, {}};
  for (int y = 0; y < read->h; ++y) {
    const auto* row = reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(read->pixels) + y * read->pitch);
    pixels.colors.insert(pixels.colors.end(), row, row + read->w);
  }
  return pixels;
}

// ---- without a graphics card ----

// Returns the pixels of a texture. Works only with the software renderer, which keeps them in memory.
static PixelView ViewOf(SDL_Texture* texture) {
  void* pixels = nullptr;
  int bytes_per_row = 0;
  PixelView view;
  SDL_QueryTexture(texture, nullptr, nullptr, &view.width, &view.height);
  SDL_LockTexture(texture, nullptr, &pixels, &bytes_per_row);
  SDL_UnlockTexture(texture);  // the pointer stays valid, since the software renderer doesn't move the pixels
  view.colors = static_cast<std::uint32_t*>(pixels);
  view.stride = bytes_per_row / 4;
  return view;
}

// Completes everything that was drawn so far, and returns the pixels to which the software renderer draws. Returns an
// empty view if the pixels are not 0xAARRGGBB.
static PixelView ScreenPixels() {
  SDL_RenderFlush(renderer);
  const SDL_Surface* surface = window ? SDL_GetWindowSurface(window) : picture;
  if (!surface || surface->format->BytesPerPixel != 4 || surface->format->Rmask != 0xFF0000) return {};
  const int stride = surface->pitch / 4;
  return {static_cast<std::uint32_t*>(surface->pixels) + game_area.y * stride + game_area.x, game_area.w, game_area.h,
      stride};
}

// Whether the first two triangles form a rectangle that isn't rotated. SDL's software renderer draws such rectangles
// quickly, and without making their textures jagged.
static bool BeginsWithUnrotatedRectangle(const std::vector<Vertex>& vertices, std::span<const int> triangles) {
  if (triangles.size() < 6 || triangles[0] != triangles[3] || triangles[2] != triangles[4]) return false;
  const auto corner = [&](size_t i) { return vertices[triangles[i]].position; };
  const Vector2 a = corner(0), b = corner(1), c = corner(2), d = corner(5);
  return a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x && a.x < b.x && a.y < d.y;
}

// ---- drawing ----

SDL_Texture* Window::MakeTexture(int width, int height, bool is_target) {
  int access = is_target ? SDL_TEXTUREACCESS_TARGET : SDL_TEXTUREACCESS_STATIC;
  if (is_software) access = SDL_TEXTUREACCESS_STREAMING;  // ViewOf can only access the pixels of streaming textures
  const auto format = prefers_red_first() ? SDL_PIXELFORMAT_ABGR8888 : SDL_PIXELFORMAT_ARGB8888;
  SDL_Texture* made = SDL_CreateTexture(renderer, format, access, width, height);
  if (!made) throw std::runtime_error(std::string("no texture: ") + SDL_GetError());
  SDL_SetTextureBlendMode(made, SDL_BLENDMODE_BLEND);
  return made;
}

bool Window::prefers_red_first() { return wants_red_first; }

void Window::Write(SDL_Texture* texture, int x, int y, Pixels pixels) {
  pixels.SetRedFirst(prefers_red_first());
  const SDL_Rect area{x, y, pixels.width, pixels.height};
  SDL_UpdateTexture(texture, &area, pixels.colors.data(), pixels.width * 4);
}

void Window::Free(SDL_Texture* texture) { SDL_DestroyTexture(texture); }

SDL_Texture* Window::SetTarget(SDL_Texture* texture) {
  if (!is_software) {
    SDL_SetRenderTarget(renderer, texture);
  } else if (target) {
    // SDL can't draw to the textures that MakeTexture makes for the software renderer. So everything for `target` was
    // drawn to the window, and is now copied from there to `target`.
    const PixelView view = ViewOf(target);
    SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, view.colors, view.stride * 4);
  }
  return std::exchange(target, texture);
}

void Window::Fill(const Rect& area, const Color& color) {
  const auto byte = [](float part) { return static_cast<Uint8>(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); };
  const SDL_FRect rectangle{area.x, area.y, area.width, area.height};
  SDL_SetRenderDrawBlendMode(renderer, color.a < 1 ? SDL_BLENDMODE_BLEND : SDL_BLENDMODE_NONE);
  SDL_SetRenderDrawColor(renderer, byte(color.r), byte(color.g), byte(color.b), byte(color.a));
  SDL_RenderFillRectF(renderer, &rectangle);
  needs_present = true;
}

void Window::CoverWith(SDL_Texture* texture) {
  SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_NONE);
  SDL_SetTextureScaleMode(texture, SDL_ScaleModeNearest);
  SDL_RenderCopy(renderer, texture, nullptr, nullptr);
  needs_present = true;
}

static void DrawTriangles(SDL_Texture* texture, std::span<const Vertex> vertices, std::span<const int> triangles) {
  static_assert(sizeof(Vertex) == sizeof(SDL_Vertex) && offsetof(Vertex, r) == offsetof(SDL_Vertex, color) &&
                offsetof(Vertex, texture_position) == offsetof(SDL_Vertex, tex_coord));
  if (triangles.empty()) return;
  SDL_RenderGeometry(renderer, texture, reinterpret_cast<const SDL_Vertex*>(vertices.data()),
      static_cast<int>(vertices.size()), triangles.data(), static_cast<int>(triangles.size()));
}

// SDL's software renderer makes textures jagged, except in unrotated rectangles. So DrawInterpolatedTriangle draws all
// other triangles that have a texture. If ScreenPixels returns an empty view, SDL draws everything.
static void DrawInSoftware(
    SDL_Texture* texture, std::vector<Vertex>& vertices, std::span<const int> triangles, bool additive) {
  const PixelView screen = texture ? ScreenPixels() : PixelView();
  const std::vector<Vertex> exact_vertices = vertices;
  // Moves all corners to whole pixels. Otherwise, SDL would leave gaps between neighbouring rectangles.
  for (Vertex& vertex : vertices) vertex.position = {std::round(vertex.position.x), std::round(vertex.position.y)};
  if (!screen.colors) {  // there is no texture, or the screen's pixels can't be accessed
    // SDL ignores SDL_BLENDMODE_ADD if two triangles without a texture form a rectangle. So such triangles are drawn
    // one at a time.
    const size_t step = additive && !texture ? 3 : std::max<size_t>(triangles.size(), 1);
    for (size_t i = 0; i < triangles.size(); i += step) DrawTriangles(texture, vertices, triangles.subspan(i, step));
    return;
  }
  const PixelView texture_pixels = ViewOf(texture);
  size_t first_undrawn = 0;
  for (size_t next = 0; next < triangles.size();) {
    if (BeginsWithUnrotatedRectangle(exact_vertices, triangles.subspan(next))) {
      next += 6;
      continue;
    }
    if (first_undrawn < next) {
      DrawTriangles(texture, vertices, triangles.subspan(first_undrawn, next - first_undrawn));
      SDL_RenderFlush(renderer);
    }
    const auto corner = [&](size_t i) { return exact_vertices[triangles[next + i]]; };
    DrawInterpolatedTriangle(screen, texture_pixels, std::array{corner(0), corner(1), corner(2)}, additive);
    next += 3;
    first_undrawn = next;
  }
  DrawTriangles(texture, vertices, triangles.subspan(first_undrawn));
}

void Window::Draw(
    SDL_Texture* texture, std::vector<Vertex>& vertices, const std::vector<int>& triangles, bool additive) {
  const SDL_BlendMode mode = additive ? SDL_BLENDMODE_ADD : SDL_BLENDMODE_BLEND;
  if (texture) {
    SDL_SetTextureBlendMode(texture, mode);
  } else {
    SDL_SetRenderDrawBlendMode(renderer, mode);
  }
  if (is_software) {
    DrawInSoftware(texture, vertices, triangles, additive);
  } else {
    DrawTriangles(texture, vertices, triangles);
  }
  needs_present = true;
}

}  // namespace engine
