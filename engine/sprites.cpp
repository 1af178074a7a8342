#include "engine/sprites.h"

#include <charconv>
#include <map>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/draw.h"
#include "engine/window.h"

namespace engine {

namespace {

// A picture in the sizes in which it was drawn: each is half as large as the next, so that none is shrunk much.
struct Entry {
  AssetRef asset;         // none: a capture of the screen
  unsigned found_at = 0;  // when its path was last looked up
  Vector2 size;
  float border = 0;
  Rect ink{0, 0, 1, 1};
  bool drawing = false;  // with no pixels of its own
  int opened = 0;        // the window that the textures belong to
  unsigned drawn = 0;
  struct Size {
    SDL_Texture* texture;
    size_t bytes;
  };
  std::map<int, Size> textures;  // by the power of 2
};

}  // namespace

static std::map<std::string, Entry, std::less<>>& entries = *new std::map<std::string, Entry, std::less<>>;
static size_t bytes_used = 0;
static unsigned times_drawn = 0;

static void Free(Entry& entry) {
  for (const auto& [_, one] : entry.textures) {
    if (entry.opened == Window::opened()) Window::Free(one.texture);
    bytes_used -= one.bytes;
  }
  entry.textures.clear();
}

// A PNG file says it in a text of its own.
static float ReadBorder(std::string_view png) {
  using namespace std::string_view_literals;
  constexpr std::string_view Key = "tEXtBorder\0"sv;
  const size_t at = png.substr(0, 100).find(Key);
  int border = 0;
  if (at != png.npos) std::from_chars(png.data() + at + Key.size(), png.data() + png.size(), border);
  return static_cast<float>(std::max(border, 0));
}

// With a little around it, which smaller sizes blend in.
static Rect InkIn(const Pixels& pixels) {
  constexpr float Around = 0.02f;
  int left = pixels.width, right = 0, top = pixels.height, bottom = 0;
  for (int y = 0; y < pixels.height; ++y)
    for (int x = 0; x < pixels.width; ++x)
      if (pixels.colors[static_cast<size_t>(y * pixels.width + x)] >> 24)
        left = std::min(left, x), right = std::max(right, x + 1), top = std::min(top, y), bottom = y + 1;
  const auto share = [](int part, int all, float more) {
    return std::clamp(static_cast<float>(part) / static_cast<float>(all) + more, 0.f, 1.f);
  };
  const float x = share(left, pixels.width, -Around), y = share(pixels.height - bottom, pixels.height, -Around);
  return {x, y, std::max(share(right, pixels.width, Around) - x, 0.f),
      std::max(share(pixels.height - top, pixels.height, Around) - y, 0.f)};
}

static Entry* Find(const std::string& path) {
  const auto known = entries.find(path);
  if (known != entries.end() && (!known->second.asset || known->second.found_at == asset_changes))
    return &known->second;
  AssetRef asset = FindAsset(path, AssetKind::Sprite);
  if (!asset) asset = FindAsset(path, AssetKind::Texture);
  if (known != entries.end()) {
    known->second.found_at = asset_changes;
    if (known->second.asset == asset) return &known->second;
    Free(known->second), entries.erase(known);
  }
  if (!asset) return nullptr;
  Entry& entry = entries[path];
  entry.asset = asset, entry.found_at = asset_changes;
  Guarded([&] {
    const Pixels pixels = ReadPicture(asset->bytes);
    entry.size = {static_cast<float>(pixels.width), static_cast<float>(pixels.height)},
    entry.drawing = IsDrawing(asset->bytes), entry.border = ReadBorder(asset->bytes);
    entry.ink = InkIn(pixels);
  });
  return &entry;
}

Vector2 Sprites::SizeOf(const std::string& path) {
  const Entry* entry = engine::Find(path);
  return entry ? entry->size : Vector2();
}

float Sprites::BorderOf(const std::string& path) {
  const Entry* entry = engine::Find(path);
  return entry ? entry->border : 0;
}

Rect Sprites::InkOf(const std::string& path) {
  const Entry* entry = engine::Find(path);
  return entry ? entry->ink : Rect{0, 0, 1, 1};
}

static Pixels Halved(const Pixels& from) {
  Pixels to{std::max(from.width / 2, 1), std::max(from.height / 2, 1), {}};
  for (int y = 0; y < to.height; ++y)
    for (int x = 0; x < to.width; ++x) {
      std::uint32_t sums[4] = {}, alpha = 0;  // colours weigh as much as they cover
      for (const auto& [dx, dy] : {std::pair(0, 0), {1, 0}, {0, 1}, {1, 1}}) {
        const int px = std::min(2 * x + dx, from.width - 1), py = std::min(2 * y + dy, from.height - 1);
        const std::uint32_t color = from.colors[static_cast<size_t>(py * from.width + px)];
        alpha += color >> 24;
        for (int part = 0; part < 3; ++part) sums[part] += (color >> part * 8 & 0xFF) * (color >> 24);
      }
      std::uint32_t mixed = (alpha + 2) / 4 << 24;
      for (int part = 0; part < 3 && alpha; ++part) mixed |= (sums[part] + alpha / 2) / alpha << part * 8;
      to.colors.push_back(mixed);
    }
  return to;
}

SDL_Texture* Sprites::Find(const std::string& path, float scale) {
  Entry* entry = engine::Find(path);
  if (!entry || entry->size.x == 0) return nullptr;
  if (entry->opened != Window::opened()) Free(*entry), entry->opened = Window::opened();
  entry->drawn = times_drawn;
  if (!entry->asset) return entry->textures.empty() ? nullptr : entry->textures.begin()->second.texture;
  const int power =
      std::clamp(static_cast<int>(std::ceil(std::log2(std::max(scale, 0.01f)) - 0.2f)), -5, entry->drawing ? 2 : 0);
  auto found = entry->textures.find(power);
  if (found == entry->textures.end()) {
    Pixels pixels = ReadPicture(entry->asset->bytes, entry->drawing ? std::exp2(static_cast<float>(power)) : 1);
    for (int i = power; i < 0 && !entry->drawing; ++i) pixels = Halved(pixels);
    SDL_Texture* texture = Window::MakeTexture(pixels.width, pixels.height);
    Window::Write(texture, 0, 0, pixels);
    bytes_used += pixels.colors.size() * 4;
    found = entry->textures.emplace(power, Entry::Size{texture, pixels.colors.size() * 4}).first;
  }
  return found->second.texture;
}

// Those that the last picture had no use for.
static void FreeUnused() {
  for (auto at = entries.begin(); at != entries.end();) {
    Entry& entry = at->second;
    const bool needed = !entry.asset || entry.drawn + 1 == times_drawn;
    if (!needed) Free(entry);
    at = needed ? std::next(at) : entries.erase(at);
  }
}

void Sprites::Trim() {
  static const bool told = (Resources::unloading_unused.Add({FreeUnused}), true);
  (void)told;
  constexpr size_t Room = 256 << 20;
  ++times_drawn;
  if (bytes_used > Room) FreeUnused();
}

std::string Sprites::Capture() {
  static int count = 0;
  const std::string path = "screen " + std::to_string(++count);
  Entry& entry = entries[path];
  entry.size = Device::screen, entry.opened = Window::opened();
  if (!Window::IsOpen()) return path;
  SDL_Texture* texture = Window::MakeTexture(static_cast<int>(entry.size.x), static_cast<int>(entry.size.y), true);
  const auto bytes = static_cast<size_t>(entry.size.x * entry.size.y) * 4;
  bytes_used += bytes, entry.textures[0] = {texture, bytes};
  Window::DrawOn(texture);
  DrawAll();
  Window::DrawOn(nullptr);
  return path;
}

void Sprites::Forget(const std::string& path) {
  if (const auto found = entries.find(path); found != entries.end()) Free(found->second), entries.erase(found);
}

std::string CaptureScreen() { return Sprites::Capture(); }
void ForgetSprite(const std::string& path) { Sprites::Forget(path); }

}  // namespace engine
