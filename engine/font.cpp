#include "engine/font.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>
#include <tuple>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace engine {

static constexpr int ShapeSize = 256;    // font size of the cached shapes, in pixels
static constexpr float Weight = 0.018f;  // by which bold letters grow at each edge, as a fraction of the font's size
static const std::string Folder = "/usr/share/fonts/truetype/nanum/";  // of the package fonts-nanum

static FT_Library Library() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

const Font& Font::Of(bool bold) {
  static const Font &regular = *new Font(false), &strong = *new Font(true);
  return bold ? strong : regular;
}

Font::Font(bool bold) : bold_(bold) {
  // The second file has the letters of more languages.
  for (const char* name :
      {bold ? "NanumSquareRoundB.ttf" : "NanumSquareRoundR.ttf", bold ? "NanumGothicBold.ttf" : "NanumGothic.ttf"}) {
    FT_Face face = nullptr;
    if (FT_New_Face(Library(), (Folder + name).c_str(), 0, &face)) throw std::runtime_error("no font " + Folder + name);
    faces_.push_back(face);
  }
  const auto* first = static_cast<FT_Face>(faces_[0]);
  ascent_ = static_cast<float>(first->ascender) / first->units_per_EM;
  height_ = static_cast<float>(first->height) / first->units_per_EM;
}

static std::pair<FT_Face, FT_UInt> Find(const std::vector<void*>& faces, char32_t letter) {
  for (void* face : faces)
    if (const FT_UInt glyph = FT_Get_Char_Index(static_cast<FT_Face>(face), letter))
      return {static_cast<FT_Face>(face), glyph};
  return {static_cast<FT_Face>(faces[0]), 0};  // draws an empty box
}

std::uint16_t Font::Measure(char32_t letter) const {
  const auto [face, glyph] = Find(faces_, letter);
  float advance = 0;
  if (letter >= ' ' && !FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE))
    advance = static_cast<float>(face->glyph->metrics.horiAdvance) / face->units_per_EM;
  const auto known = static_cast<std::uint16_t>(std::clamp(advance * Unit, 1.f, 65535.f));
  if (letter < std::size(advances_)) advances_[letter] = known;
  return known;
}

static auto& shapes = *new std::map<std::tuple<FT_Face, FT_UInt, int>, FT_Glyph>;
static constexpr size_t MostShapes = 4096;

// The shape of a letter, thickened by `grown`. Thickening is slow, so the shapes are cached, and used for all sizes.
static FT_Glyph Shape(FT_Face face, FT_UInt letter, int grown) {
  const std::tuple key(face, letter, grown);
  if (const auto found = shapes.find(key); found != shapes.end()) return found->second;
  FT_Set_Char_Size(face, 0, ShapeSize * 64, 0, 0);
  FT_Glyph shape = nullptr;
  if (FT_Load_Glyph(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || FT_Get_Glyph(face->glyph, &shape))
    return nullptr;
  if (grown > 0) {
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(Library(), &stroker);
    FT_Stroker_Set(stroker, grown, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&shape, stroker, false, true);
    FT_Stroker_Done(stroker);
  }
  if (shapes.size() >= MostShapes) {
    for (const auto& [_, old] : shapes) FT_Done_Glyph(old);
    shapes.clear();
  }
  return shapes[key] = shape;
}

// ---- preparing letters before they are needed ----

struct GrownLook {
  bool bold;
  int grown;
  size_t next = 0;  // index of the next expected letter to prepare
};
static auto& looks = *new std::vector<GrownLook>;
static auto& expected = *new std::u32string;

void Font::Expect(std::u32string letters) {
  expected = std::move(letters);
  for (GrownLook& look : looks) look.next = 0;
}

void Font::MakeReady() {
  constexpr int EachFrame = 4;
  for (int count = 0; count < EachFrame && shapes.size() < MostShapes / 2; ++count) {
    const auto look = std::ranges::min_element(looks, {}, &GrownLook::next);
    if (look == looks.end() || look->next == expected.size()) return;
    const auto [face, letter] = Find(Of(look->bold).faces_, expected[look->next++]);
    Shape(face, letter, look->grown);
  }
}

// ---- a line ----

Coverage Font::Draw(std::string_view line, float pixels, float outline) const {
  struct Drawn {
    FT_Glyph glyph;
    int left, top, width, height;
  };
  std::vector<Drawn> letters;
  constexpr int Step = 64;  // a difference that can't be seen: rounding to it lets texts of similar sizes share shapes
  const int grown =
      Step * static_cast<int>(std::round((outline / pixels + (bold_ ? Weight : 0)) * ShapeSize * 64 / Step));
  const auto has_look = [&](const GrownLook& look) { return look.bold == bold_ && look.grown == grown; };
  if (grown > 0 && std::ranges::none_of(looks, has_look)) looks.push_back({bold_, grown});
  FT_Matrix smaller{};
  smaller.xx = smaller.yy = static_cast<FT_Fixed>(pixels / ShapeSize * 0x10000);
  float x = 0;
  int left = 0, right = 0, top = 0, bottom = 0;
  for (size_t at = 0; at < line.size();) {
    const char32_t letter = NextLetter(line, at);
    const auto [face, index] = Find(faces_, letter);
    const FT_Glyph shape = letter > ' ' ? Shape(face, index, grown) : nullptr;
    FT_Vector from{static_cast<FT_Pos>(x * 64), 0};
    FT_Glyph glyph = nullptr;
    if (shape && !FT_Glyph_Copy(shape, &glyph) && !FT_Glyph_Transform(glyph, &smaller, &from) &&
        !FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
      const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(glyph);
      const Drawn& one = letters.emplace_back(Drawn{glyph, bitmap->left, bitmap->top,
          static_cast<int>(bitmap->bitmap.width), static_cast<int>(bitmap->bitmap.rows)});
      if (letters.size() == 1) {
        left = one.left;
        top = one.top;
        bottom = one.top - one.height;
      }
      left = std::min(left, one.left);
      right = std::max(right, one.left + one.width);
      top = std::max(top, one.top);
      bottom = std::min(bottom, one.top - one.height);
    }
    x += Advance(letter) * pixels;
  }
  const int depth = static_cast<int>(std::round(outline * 0.75f));  // an outline is thicker below
  Coverage drawn{right - left, letters.empty() ? 0 : top - bottom + depth, left, top, {}};
  drawn.pixels.resize(static_cast<size_t>(drawn.width) * static_cast<size_t>(drawn.height));
  for (const Drawn& one : letters) {
    const FT_Bitmap& bitmap = reinterpret_cast<FT_BitmapGlyph>(one.glyph)->bitmap;
    for (int row = 0; row < one.height; ++row) {
      const std::uint8_t* from = bitmap.buffer + row * bitmap.pitch;
      std::uint8_t* to = &drawn.pixels[(top - one.top + row) * drawn.width + one.left - left];
      for (int column = 0; column < one.width; ++column) to[column] = std::max(to[column], from[column]);
    }
    FT_Done_Glyph(one.glyph);
  }
  const auto width = static_cast<size_t>(drawn.width);
  for (int step = 0; step < depth; ++step)
    for (size_t at = drawn.pixels.size(); at-- > width;)
      drawn.pixels[at] = std::max(drawn.pixels[at], drawn.pixels[at - width]);
  return drawn;
}

char32_t NextLetter(std::string_view text, size_t& at) {
  const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const unsigned first = byte(at);
  const int more = first < 0x80                    ? 0
                   : first >= 0xC2 && first < 0xE0 ? 1
                   : first >= 0xE0 && first < 0xF0 ? 2
                   : first >= 0xF0 && first < 0xF5 ? 3
                                                   : -1;
  if (more <= 0) return ++at, more ? U'\uFFFD' : first;
  char32_t letter = first & (0x3Fu >> more);
  for (int i = 1; i <= more; ++i) {
    const unsigned next = byte(at + static_cast<size_t>(i));
    if ((next & 0xC0) != 0x80) return ++at, U'\uFFFD';
    letter = letter << 6 | (next & 0x3F);
  }
  at += static_cast<size_t>(more) + 1;
  return letter;
}

}  // namespace engine
