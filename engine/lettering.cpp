#include "engine/lettering.h"

#include <unordered_map>

#include "engine/font.h"
#include "engine/window.h"

namespace engine {

static constexpr int Side = 2048;

// A row of the texture, in which pictures of similar height stand side by side.
struct Row {
  int top, height, used;
};

struct Sheet {
  SDL_Texture* texture = nullptr;
  int generation = -1;  // Window::texture_generation() when the texture was made
  std::vector<Row> rows;
  std::unordered_map<std::string, Lettering> known;

  Row* RoomFor(int width, int height) {
    for (Row& row : rows)
      if (height <= row.height && row.height <= height + height / 4 + 2 && row.used + width <= Side) return &row;
    const int top = rows.empty() ? 0 : rows.back().top + rows.back().height;
    return top + height <= Side ? &rows.emplace_back(Row{top, height, 0}) : nullptr;
  }
};

const Lettering& Lettering::Of(std::string_view text, float pixels, bool bold, float outline, Callback<> flush) {
  static Sheet& sheet = *new Sheet;
  static std::string& key = *new std::string;
  if (sheet.generation != Window::texture_generation())
    sheet = {Window::MakeTexture(Side, Side), Window::texture_generation(), {}, {}};
  constexpr float Largest = 160;  // font size in pixels; larger texts are drawn in this size and scaled up
  if (pixels > Largest) {
    outline *= Largest / pixels;
    pixels = Largest;
  }
  pixels = std::round(pixels * 4) / 4;
  outline = std::round(outline * 4) / 4;
  const auto note = [](float value) { return static_cast<char16_t>(value * 4); };
  const char16_t look[] = {note(pixels), note(outline), bold};
  key.assign(text).append(reinterpret_cast<const char*>(look), sizeof look);
  if (const auto found = sheet.known.find(key); found != sheet.known.end()) return found->second;

  const Coverage coverage = Font::Of(bold).Draw(text, pixels, outline);
  Lettering made;
  constexpr int Gap = 1;  // transparent pixels around each picture, since neighbours would blend in when it is scaled
  const int width = coverage.width + 2 * Gap, height = coverage.height + 2 * Gap;
  if (coverage.width > 0 && width <= Side && height <= Side) {
    Row* row = sheet.RoomFor(width, height);
    if (!row) {
      flush();
      sheet.rows.clear();
      sheet.known.clear();
      row = sheet.RoomFor(width, height);
    }
    Pixels picture{width, height,
        std::vector<std::uint32_t>(static_cast<size_t>(width) * static_cast<size_t>(height), 0x00FFFFFF),
        Window::prefers_red_first()};  // white is the same in both orders
    for (int y = 0; y < coverage.height; ++y)
      for (int x = 0; x < coverage.width; ++x)
        picture.colors[(y + Gap) * width + x + Gap] |=
            static_cast<std::uint32_t>(coverage.pixels[y * coverage.width + x]) << 24;
    Window::Write(sheet.texture, row->used, row->top, std::move(picture));
    const auto part = [](int at) { return static_cast<float>(at) / Side; };
    made = {sheet.texture, {part(row->used), part(row->top), part(row->used + width), part(row->top + height)}, pixels,
        {static_cast<float>(width), static_cast<float>(height)},
        {static_cast<float>(coverage.left - Gap), static_cast<float>(coverage.top + Gap)}};
    row->used += width;
  }
  return sheet.known.emplace(key, made).first->second;
}

}  // namespace engine
