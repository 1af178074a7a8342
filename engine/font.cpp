#include "engine/font.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <stdexcept>
#include <tuple>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace engine {

static constexpr int ShapeSize = 256;        // the font size at which the shapes of letters are cached, in pixels
static constexpr float BoldGrowth = 0.018f;  // bold letters grow at each edge by this fraction of the font's size
static const std::string Folder = "/usr/share/fonts/truetype/nanum/";  // from the package fonts-nanum

static FT_Library Library() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

const Font& Font::Of(bool bold) {
  static const Font &regular = *new Font(false), &bold_font = *new Font(true);
  return bold ? bold_font : regular;
}

Font::Font(bool bold) : bold_(bold) {
  // The second font is for letters that the first one lacks.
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

static std::pair<FT_Face, FT_UInt> FindGlyph(const std::vector<void*>& faces, char32_t letter) {
  for (void* face : faces)
    if (const FT_UInt glyph = FT_Get_Char_Index(static_cast<FT_Face>(face), letter))
      return {static_cast<FT_Face>(face), glyph};
  return {static_cast<FT_Face>(faces[0]), 0};  // glyph 0 is an empty box
}

std::uint16_t Font::Measure(char32_t letter) const {
  const auto [face, glyph] = FindGlyph(faces_, letter);
  float advance = 0;
  if (letter >= ' ' && !FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE))
    advance = static_cast<float>(face->glyph->metrics.horiAdvance) / face->units_per_EM;
  // At least 1, since 0 in advances_ means that the letter wasn't measured yet.
  const auto measured = static_cast<std::uint16_t>(std::clamp(advance * UnitsPerSize, 1.f, 65535.f));
  if (letter < std::size(advances_)) advances_[letter] = measured;
  return measured;
}

static auto& shapes = *new std::map<std::tuple<FT_Face, FT_UInt, int>, FT_Glyph>;
static constexpr size_t MaxShapes = 4096;

// Returns the shape of a glyph at the font size ShapeSize, thickened at each edge by `growth`, in 1/64 pixels. The
// cache owns the shape, and may free it in the next call.
static FT_Glyph Shape(FT_Face face, FT_UInt glyph, int growth) {
  const std::tuple key(face, glyph, growth);
  if (const auto found = shapes.find(key); found != shapes.end()) return found->second;
  FT_Set_Char_Size(face, 0, ShapeSize * 64, 0, 0);
  FT_Glyph shape = nullptr;
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || FT_Get_Glyph(face->glyph, &shape))
    return nullptr;
  if (growth > 0) {  // this is slow, so the shapes are cached
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(Library(), &stroker);
    FT_Stroker_Set(stroker, growth, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&shape, stroker, /*inside=*/false, /*destroy=*/true);
    FT_Stroker_Done(stroker);
  }
  if (shapes.size() >= MaxShapes) {
    for (const auto& [_, old] : shapes) FT_Done_Glyph(old);
    shapes.clear();
  }
  return shapes[key] = shape;
}

// ---- preparing letters before they are needed ----

struct OutlineStyle {
  bool bold;
  int growth;       // by how much the letters are thickened at each edge, in 1/64 pixels at the font size ShapeSize
  size_t next = 0;  // the next letter to prepare, as an index in letters_to_preload
};
static auto& styles_to_preload = *new std::vector<OutlineStyle>;
static auto& letters_to_preload = *new std::u32string;

void Font::SetLettersToPreload(std::u32string letters) {
  letters_to_preload = std::move(letters);
  for (OutlineStyle& style : styles_to_preload) style.next = 0;
}

void Font::ContinuePreloading() {
  constexpr int LettersPerFrame = 4;
  // Stops when the cache is half full, to leave room for other letters. If the cache became full, Shape would empty it,
  // and the prepared shapes would be lost.
  for (int count = 0; count < LettersPerFrame && shapes.size() < MaxShapes / 2; ++count) {
    const auto style = std::ranges::min_element(styles_to_preload, {}, &OutlineStyle::next);
    if (style == styles_to_preload.end() || style->next == letters_to_preload.size()) return;
    const auto [face, glyph] = FindGlyph(Of(style->bold).faces_, letters_to_preload[style->next++]);
    Shape(face, glyph, style->growth);
  }
}

// ---- drawing a line of text ----

struct DrawnLetter {
  FT_Glyph glyph;
  int left, top, width, height;  // in pixels; `left` from the start of the line, `top` from the baseline up
};

// Returns an empty line that is large enough for the letters, with additional rows below them.
static DrawnLine MakeLine(const std::vector<DrawnLetter>& letters, int extra_rows) {
  if (letters.empty()) return {};
  DrawnLine line;
  line.left = letters[0].left;
  line.top = letters[0].top;
  int right = 0, bottom = line.top;
  for (const DrawnLetter& letter : letters) {
    line.left = std::min(line.left, letter.left);
    line.top = std::max(line.top, letter.top);
    right = std::max(right, letter.left + letter.width);
    bottom = std::min(bottom, letter.top - letter.height);
  }
  line.width = right - line.left;
  line.height = line.top - bottom + extra_rows;
  line.pixels.resize(static_cast<size_t>(line.width) * static_cast<size_t>(line.height));
  return line;
}

static void AddLetter(DrawnLine& line, const DrawnLetter& letter) {
  const FT_Bitmap& bitmap = reinterpret_cast<FT_BitmapGlyph>(letter.glyph)->bitmap;
  for (int row = 0; row < letter.height; ++row) {
    const std::uint8_t* from = bitmap.buffer + row * bitmap.pitch;
    std::uint8_t* to = &line.pixels[(line.top - letter.top + row) * line.width + letter.left - line.left];
    for (int column = 0; column < letter.width; ++column) to[column] = std::max(to[column], from[column]);
  }
}

// Scales a cached shape, and draws it at `x` pixels from the start of the line. Returns nothing if this fails.
static std::optional<DrawnLetter> DrawLetter(FT_Glyph shape, float scale, float x) {
  FT_Matrix scaling{};
  scaling.xx = scaling.yy = static_cast<FT_Fixed>(scale * 0x10000);
  FT_Vector start{static_cast<FT_Pos>(x * 64), 0};
  FT_Glyph glyph = nullptr;
  if (FT_Glyph_Copy(shape, &glyph)) return std::nullopt;
  if (FT_Glyph_Transform(glyph, &scaling, &start)) return std::nullopt;
  if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, /*destroy=*/true)) return std::nullopt;
  const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(glyph);
  return DrawnLetter{
      glyph, bitmap->left, bitmap->top, static_cast<int>(bitmap->bitmap.width), static_cast<int>(bitmap->bitmap.rows)};
}

// Thickens the letters downwards by `rows` pixels.
static void GrowDownwards(DrawnLine& line, int rows) {
  const auto width = static_cast<size_t>(line.width);
  for (int step = 0; step < rows; ++step)
    for (size_t i = line.pixels.size(); i-- > width;) line.pixels[i] = std::max(line.pixels[i], line.pixels[i - width]);
}

DrawnLine Font::Draw(std::string_view text, float size, float outline, float x) const {
  // The growth is rounded to a multiple of this step, in 1/64 pixels at the font size ShapeSize. So texts of similar
  // sizes can use the same cached shapes.
  constexpr int GrowthStep = 64;
  const float relative_growth = outline / size + (bold_ ? BoldGrowth : 0);
  const int growth = GrowthStep * static_cast<int>(std::round(relative_growth * ShapeSize * 64 / GrowthStep));
  const auto has_style = [&](const OutlineStyle& style) { return style.bold == bold_ && style.growth == growth; };
  if (growth > 0 && std::ranges::none_of(styles_to_preload, has_style)) styles_to_preload.push_back({bold_, growth});

  std::vector<DrawnLetter> letters;
  for (size_t position = 0; position < text.size();) {
    const char32_t letter = NextLetter(text, position);
    const auto [face, glyph] = FindGlyph(faces_, letter);
    const FT_Glyph shape = letter > ' ' ? Shape(face, glyph, growth) : nullptr;
    if (const auto drawn = shape ? DrawLetter(shape, size / ShapeSize, x) : std::nullopt) letters.push_back(*drawn);
    x += Advance(letter) * size;
  }
  const int extra_rows = static_cast<int>(std::round(outline * 0.75f));  // outlines are thicker below the letters
  DrawnLine line = MakeLine(letters, extra_rows);
  for (const DrawnLetter& letter : letters) {
    AddLetter(line, letter);
    FT_Done_Glyph(letter.glyph);
  }
  GrowDownwards(line, extra_rows);
  return line;
}

// ---- reading UTF-8 ----

// Returns how many bytes follow the first byte of a letter, or -1 if no letter begins with this byte.
static int FollowingBytes(unsigned first) {
  if (first < 0x80) return 0;
  if (first >= 0xC2 && first < 0xE0) return 1;
  if (first >= 0xE0 && first < 0xF0) return 2;
  if (first >= 0xF0 && first < 0xF5) return 3;
  return -1;
}

// Returns whether `letter` is a valid code point that needs `following` bytes after the first one. UTF-8 forbids longer
// encodings than necessary.
static bool IsValid(char32_t letter, int following) {
  constexpr char32_t Smallest[] = {0, 0x80, 0x800, 0x10000};
  const bool is_surrogate = letter >= 0xD800 && letter < 0xE000;  // half of a letter in UTF-16
  return letter >= Smallest[following] && letter <= 0x10FFFF && !is_surrogate;
}

char32_t NextLetter(std::string_view text, size_t& position) {
  const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const auto skip_invalid_byte = [&] {
    ++position;
    return U'\uFFFD';
  };
  const unsigned first = byte(position);
  const int following = FollowingBytes(first);
  if (following < 0) return skip_invalid_byte();
  if (following == 0) {
    ++position;
    return first;
  }
  char32_t letter = first & (0x3Fu >> following);
  for (int i = 1; i <= following; ++i) {
    const unsigned next = byte(position + static_cast<size_t>(i));
    if ((next & 0xC0) != 0x80) return skip_invalid_byte();
    letter = letter << 6 | (next & 0x3F);
  }
  if (!IsValid(letter, following)) return skip_invalid_byte();
  position += static_cast<size_t>(following) + 1;
  return letter;
}

}  // namespace engine
