#pragma once
// Measuring letters, drawing lines of text, and reading UTF-8.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A line of text, drawn into a rectangle of pixels.
struct DrawnLine {
  int width = 0, height = 0;
  int left = 0;                      // pixels from the start of the line to the left edge of the rectangle
  int top = 0;                       // pixels from the baseline up to the top edge of the rectangle
  std::vector<std::uint8_t> pixels;  // how much of each pixel the letters cover, 0 ... 255, in rows from the top
};

struct FontStyle {
  float size = 0;
  bool bold = false;
  float outline = 0;  // by how much the letters grow at each edge, in the same unit as `size`
};

class Font {
 public:
  static const Font& Of(bool bold);

  // The next three functions return distances as multiples of the font's size.
  float ascent() const { return ascent_; }  // from the baseline up to the top of a line
  float height() const { return height_; }  // from one baseline to the next
  // The distance from the start of this letter to the start of the next one.
  float Advance(char32_t letter) const {
    const std::uint16_t measured = letter < std::size(advances_) ? advances_[letter] : 0;
    return static_cast<float>(measured ? measured : Measure(letter)) * (1 / UnitsPerSize);
  }
  // Draws one line of text. Tags such as <b> are drawn as plain text. `size` is the font's size, `outline` is the width
  // by which the letters grow at each edge, and `x` is where the first letter begins. All are in pixels.
  DrawnLine Draw(std::string_view text, float size, float outline, float x = 0) const;

  // Sets the letters whose shapes ContinuePreloading prepares, the most frequent first. Bold and outlined letters take
  // long to draw if their shapes aren't prepared.
  static void SetLettersToPreload(std::u32string letters);
  // Prepares a few of the letters that were passed to SetLettersToPreload. Called in each frame.
  static void ContinuePreloading();

 private:
  static constexpr float UnitsPerSize = 16384;
  explicit Font(bool bold);
  std::uint16_t Measure(char32_t letter) const;

  const bool bold_;
  std::vector<void*> faces_;  // one FT_Face per font file; a letter is drawn with the first face that has it
  float ascent_ = 0.8f, height_ = 1.2f;
  mutable std::uint16_t advances_[65536] = {};  // in 1/UnitsPerSize of the font's size; 0: not measured yet
};

// Returns the letter that begins at byte `position` of a UTF-8 text, and moves `position` to the next letter. Each
// invalid byte gives U+FFFD.
char32_t NextLetter(std::string_view text, size_t& position);

}  // namespace engine
