#include "engine/sprites.h"

#include <map>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/draw.h"
#include "engine/picture_file.h"
#include "engine/window.h"
#include "engine/workers.h"

namespace engine {

namespace {

// A picture, with a texture for each size in which it was drawn.
struct Entry {
  AssetRef asset;                   // empty for a capture of the screen
  unsigned asset_version = 0;       // value of asset_change_count when the asset was last searched for
  std::optional<PictureFile> file;  // empty for damaged files and captures
  Vector2 size;
  // The value of Window::texture_generation() when the textures were made. If the function returns another value now,
  // the textures no longer exist.
  int generation = 0;
  unsigned last_drawn = 0;  // value of drawing_count when the picture was last drawn
  struct SizedTexture {
    SDL_Texture* texture;
    size_t bytes;
  };
  // By size exponent: 0 is the full size, -1 half of it, and so on. A capture only has the full size.
  std::map<int, SizedTexture> textures;

  bool IsCapture() const { return !asset; }
};

}  // namespace

static std::map<std::string, Entry, std::less<>>& entries = *new std::map<std::string, Entry, std::less<>>;
static size_t bytes_used = 0;
static unsigned drawing_count = 0;

// Some rows of a picture, which another thread decodes. FillTextures then writes them to the texture.
struct PendingStrip {
  SDL_Texture* texture;
  int top;  // the strip's first row in the texture
  std::future<Pixels> pixels;
};
static std::vector<PendingStrip>& pending_strips = *new std::vector<PendingStrip>;

static void FreeTextures(Entry& entry) {
  for (const auto& [_, sized] : entry.textures) {
    std::erase_if(pending_strips, [&](PendingStrip& strip) {
      if (strip.texture != sized.texture) return false;
      strip.pixels.wait();  // the other thread reads entry.file, which the caller may free
      return true;
    });
    if (entry.generation == Window::texture_generation()) Window::Free(sized.texture);
    bytes_used -= sized.bytes;
  }
  entry.textures.clear();
}

// Finds the picture of an asset or of a capture. Returns null if there is none.
static Entry* FindEntry(const std::string& path) {
  const auto cached = entries.find(path);
  const bool is_cached = cached != entries.end();
  if (is_cached && (cached->second.IsCapture() || cached->second.asset_version == asset_change_count))
    return &cached->second;
  // Searches for the asset also if the picture is cached, since another asset may have replaced the old one.
  AssetRef asset = FindAsset(path, AssetKind::Sprite);
  if (!asset) asset = FindAsset(path, AssetKind::Texture);
  if (is_cached) {
    cached->second.asset_version = asset_change_count;
    if (cached->second.asset == asset) return &cached->second;
    FreeTextures(cached->second);
    entries.erase(cached);
  }
  if (!asset) return nullptr;
  Entry& entry = entries[path];
  entry.asset = asset;
  entry.asset_version = asset_change_count;
  Guarded([&] { entry.size = entry.file.emplace(asset->bytes).size(); });
  return &entry;
}

Vector2 Sprites::SizeOf(const std::string& path) {
  const Entry* entry = FindEntry(path);
  return entry ? entry->size : Vector2();
}

float Sprites::BorderOf(const std::string& path) {
  const Entry* entry = FindEntry(path);
  return entry && entry->file ? entry->file->border() : 0;
}

Rect Sprites::VisibleAreaOf(const std::string& path) {
  const Entry* entry = FindEntry(path);
  return entry && entry->file ? entry->file->visible_area() : Rect{0, 0, 1, 1};
}

// Makes a texture for one size of the picture: `size_exponent` is 0 for the full size, -1 for half of it, and so on.
// The texture is empty until FillTextures is called.
static Entry::SizedTexture MakeTexture(const PictureFile& file, int size_exponent) {
  const auto [width, height] = file.SizeAt(size_exponent);
  SDL_Texture* texture = Window::MakeTexture(width, height);
  for (int strip = 0; strip < file.StripCount(size_exponent); ++strip)
    pending_strips.push_back({texture, strip * PictureFile::StripHeight,
        RunInBackground([file = &file, size_exponent, strip, red_first = Window::prefers_red_first()] {
      Pixels pixels = file->ReadStrip(size_exponent, strip);
      pixels.SetRedFirst(red_first);
      return pixels;
    })});
  return {texture, static_cast<size_t>(width) * static_cast<size_t>(height) * 4};
}

SDL_Texture* Sprites::Find(const std::string& path, float scale) {
  Entry* entry = FindEntry(path);
  if (!entry || entry->size.x == 0) return nullptr;
  if (entry->generation != Window::texture_generation()) {
    FreeTextures(*entry);
    entry->generation = Window::texture_generation();
  }
  entry->last_drawn = drawing_count;
  if (entry->IsCapture()) return entry->textures.empty() ? nullptr : entry->textures.begin()->second.texture;
  const int size_exponent = entry->file->SizeExponentFor(scale);
  if (const auto found = entry->textures.find(size_exponent); found != entry->textures.end())
    return found->second.texture;
  const Entry::SizedTexture made = MakeTexture(*entry->file, size_exponent);
  bytes_used += made.bytes;
  entry->textures.emplace(size_exponent, made);
  return made.texture;
}

void Sprites::FillTextures() {
  for (PendingStrip& strip : std::exchange(pending_strips, {}))
    Guarded([&] { Window::Write(strip.texture, 0, strip.top, strip.pixels.get()); });
}

struct CaptureTexture {
  SDL_Texture* texture = nullptr;
  Vector2 size;
  int generation = 0;

  static CaptureTexture Make() {
    constexpr bool IsTarget = true;
    const Vector2 size = Device::screen;
    return {Window::MakeTexture(static_cast<int>(size.x), static_cast<int>(size.y), IsTarget), size,
        Window::texture_generation()};
  }
  void Free() {
    if (texture && generation == Window::texture_generation()) Window::Free(texture);
    texture = nullptr;
  }
  SDL_Texture* Take() {
    if (!texture || generation != Window::texture_generation() || size != Device::screen) {
      Free();
      *this = Make();
    }
    return std::exchange(texture, nullptr);
  }
};

// A texture that is kept ready for the next capture, since the renderer takes long to make one.
static CaptureTexture& next_capture = *new CaptureTexture;

// Frees all pictures that the last drawing of the screen didn't use. Keeps all captures.
static void FreeUnused() {
  for (auto position = entries.begin(); position != entries.end();) {
    Entry& entry = position->second;
    // FinishDrawing increases drawing_count after each drawing. So last_drawn is lower by 1 if the last drawing needed
    // the picture.
    const bool needed = entry.IsCapture() || entry.last_drawn + 1 == drawing_count;
    if (!needed) FreeTextures(entry);
    position = needed ? std::next(position) : entries.erase(position);
  }
}

void Sprites::FinishDrawing() {
  static bool registered = false;
  if (!std::exchange(registered, true)) Resources::unloading_unused.Add({FreeUnused});
  if (next_capture.generation != Window::texture_generation()) next_capture = CaptureTexture::Make();
  constexpr size_t MaxBytes = 256 << 20;
  ++drawing_count;
  if (bytes_used > MaxBytes) FreeUnused();
}

std::string Sprites::Capture() {
  static int capture_count = 0;
  const std::string path = "screen " + std::to_string(++capture_count);
  Entry& entry = entries[path];
  entry.size = Device::screen;
  entry.generation = Window::texture_generation();
  if (!Window::IsOpen()) return path;
  SDL_Texture* texture = next_capture.Take();
  const auto bytes = static_cast<size_t>(entry.size.x * entry.size.y) * 4;
  bytes_used += bytes;
  entry.textures[0] = {texture, bytes};
  Window::SetTarget(texture);
  DrawAll();
  Window::SetTarget(nullptr);
  return path;
}

void Sprites::Forget(const std::string& path) {
  const auto found = entries.find(path);
  if (found == entries.end()) return;
  Entry& entry = found->second;
  if (entry.IsCapture() && !entry.textures.empty() && entry.generation == Window::texture_generation()) {
    // Keeps the texture for the next capture.
    next_capture.Free();
    next_capture = {entry.textures[0].texture, entry.size, entry.generation};
    bytes_used -= entry.textures[0].bytes;
    entry.textures.clear();
  }
  FreeTextures(entry);
  entries.erase(found);
}

std::string CaptureScreen() { return Sprites::Capture(); }
void ForgetSprite(const std::string& path) { Sprites::Forget(path); }

}  // namespace engine
