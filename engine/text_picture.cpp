#include "engine/text_picture.h"

#include <unordered_map>

#include "engine/window.h"

namespace engine {
namespace {

constexpr int TextureSize = 2048;
constexpr int Gap = 1;     // transparent pixels around the letters of each picture, so that its edges are smooth
constexpr int Margin = 1;  // transparent pixels around each picture, so that scaling it doesn't blend in its neighbours
// Font sizes are rounded to 1/SizeSteps pixels, so that a text needs only one picture for almost equal sizes. Coarser
// steps would make a long text too long or too short. The gap between this text and the next part of its line would
// then be too narrow or too wide.
constexpr int SizeSteps = 32;

// A row of the texture, in which pictures of similar height lie side by side.
struct Row {
  int top, height, used_width;
};

struct Cache {
  SDL_Texture* texture = nullptr;
  // The result of Window::texture_generation() when the texture was made. If this function now returns another number,
  // the texture no longer exists.
  int generation = -1;
  std::vector<Row> rows;
  std::unordered_map<std::string, TextPicture> pictures;  // the keys are made by KeyOf

  // Returns a row with room for a picture of this size, and adds the row if necessary. Returns null if the texture is
  // full.
  Row* FindOrAddRow(int width, int height) {
    for (Row& row : rows) {
      const bool has_similar_height = height <= row.height && row.height <= height + height / 4 + 2;
      if (has_similar_height && row.used_width + width <= TextureSize) return &row;
    }
    const int top = rows.empty() ? 0 : rows.back().top + rows.back().height;
    return top + height <= TextureSize ? &rows.emplace_back(Row{top, height, 0}) : nullptr;
  }
  void Clear() {
    rows.clear();
    pictures.clear();
  }
};

// Limits the font size to MaxSize, and rounds the sizes.
FontStyle Rounded(FontStyle style) {
  constexpr float MaxSize = 160;  // in pixels; for larger letters, a picture with this size is enlarged
  if (style.size > MaxSize) {
    style.outline *= MaxSize / style.size;
    style.size = MaxSize;
  }
  style.size = std::round(style.size * SizeSteps) / SizeSteps;
  style.outline = std::round(style.outline * 4) / 4;
  return style;
}

// The returned key is valid until the next call. All calls use the same memory, since allocating it for each text that
// is drawn would take time.
const std::string& KeyOf(std::string_view text, const FontStyle& style, float x) {
  static std::string& key = *new std::string;
  const auto steps = [](float pixels) { return static_cast<char16_t>(pixels * SizeSteps); };
  const char16_t suffix[] = {steps(style.size), steps(style.outline), steps(x), style.bold};
  return key.assign(text).append(reinterpret_cast<const char*>(suffix), sizeof suffix);
}

// Makes white letters on a transparent background, with a gap and a margin at each side.
Pixels ToPixels(const DrawnLine& coverage) {
  constexpr int Border = Gap + Margin;
  const int width = coverage.width + 2 * Border, height = coverage.height + 2 * Border;
  // Declares that the colours have the byte order that Window::Write needs, which saves a conversion. This is correct,
  // since white is the same in both orders.
  Pixels pixels{width, height,
      std::vector<std::uint32_t>(static_cast<size_t>(width) * static_cast<size_t>(height), 0x00FFFFFF),
      Window::prefers_red_first()};
  for (int y = 0; y < coverage.height; ++y)
    for (int x = 0; x < coverage.width; ++x)
      pixels.colors[(y + Border) * width + x + Border] |=
          static_cast<std::uint32_t>(coverage.pixels[y * coverage.width + x]) << 24;
  return pixels;
}

TextPicture Draw(std::string_view text, const FontStyle& style, float x, Cache& cache, Callback<> flush) {
  const DrawnLine coverage = Font::Of(style.bold).Draw(text, style.size, style.outline, x);
  const int width = coverage.width + 2 * Gap, height = coverage.height + 2 * Gap;
  const int needed_width = width + 2 * Margin, needed_height = height + 2 * Margin;
  if (coverage.width <= 0 || needed_width > TextureSize || needed_height > TextureSize) return {};
  Row* row = cache.FindOrAddRow(needed_width, needed_height);
  if (!row) {
    // The texture is full, and its pictures will be overwritten. So `flush` first draws the texts that need them.
    flush();
    cache.Clear();
    row = cache.FindOrAddRow(needed_width, needed_height);
  }
  const int left = row->used_width + Margin, top = row->top + Margin;
  row->used_width += needed_width;
  Window::Write(cache.texture, left - Margin, top - Margin, ToPixels(coverage));
  const auto fraction = [](int pixels) { return static_cast<float>(pixels) / TextureSize; };
  return {.texture = cache.texture,
      .source = {fraction(left), fraction(top), fraction(left + width), fraction(top + height)},
      .font_size = style.size,
      .size = {static_cast<float>(width), static_cast<float>(height)},
      .top_left = {static_cast<float>(coverage.left - Gap), static_cast<float>(coverage.top + Gap)}};
}

}  // namespace

const TextPicture& TextPicture::Get(std::string_view text, FontStyle style, float x, Callback<> flush) {
  static Cache& cache = *new Cache;
  if (cache.generation != Window::texture_generation())
    cache = {Window::MakeTexture(TextureSize, TextureSize), Window::texture_generation(), {}, {}};
  style = Rounded(style);
  const std::string& key = KeyOf(text, style, x);
  if (const auto found = cache.pictures.find(key); found != cache.pictures.end()) return found->second;
  const TextPicture drawn = Draw(text, style, x, cache, flush);
  return cache.pictures.emplace(key, drawn).first->second;
}

}  // namespace engine
