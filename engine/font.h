#pragma once
// Fonts: measure letters and draw lines of text.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A drawn line of text: how much of each pixel it covers, in rows from the top.
struct Coverage {
  int width = 0, height = 0;
  int left = 0, top = 0;  // the top left pixel, from the start of the line and upwards from the baseline
  std::vector<std::uint8_t> pixels;
};

// How a text is drawn. `size` and `outline` have the same unit; the outline is the width by which letters grow at each
// edge.
struct FontStyle {
  float size = 0;
  bool bold = false;
  float outline = 0;
};

// All lengths are fractions of the font's size.
class Font {
 public:
  static const Font& Of(bool bold);

  float ascent() const { return ascent_; }  // from the baseline up to the top of a line
  float height() const { return height_; }  // from one line to the next
  float Advance(char32_t letter) const {
    const std::uint16_t measured = letter < std::size(advances_) ? advances_[letter] : 0;
    return static_cast<float>(measured ? measured : Measure(letter)) * (1 / Unit);
  }
  // Draws one line of text, without tags. `outline` is the number of pixels by which letters grow at each edge.
  Coverage Draw(std::string_view text, float pixels, float outline) const;

  // Takes the letters that texts are likely to need, the most frequent first. ContinuePreloading prepares a few in each
  // frame, in all bold and outlined styles that were used so far, so that opening a page needn't wait for them.
  static void Preload(std::u32string letters);
  static void ContinuePreloading();

 private:
  static constexpr float Unit = 16384;
  explicit Font(bool bold);
  std::uint16_t Measure(char32_t letter) const;

  const bool bold_;
  std::vector<void*> faces_;  // a letter is drawn with the first font file that has it
  float ascent_ = 0.8f, height_ = 1.2f;
  mutable std::uint16_t advances_[65536] = {};  // 0: not measured yet
};

// Returns the letter at `at` in a UTF-8 text, and moves `at` past it. Invalid bytes give U+FFFD each.
char32_t NextLetter(std::string_view text, size_t& at);

}  // namespace engine
