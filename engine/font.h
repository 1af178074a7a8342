#pragma once
// The typefaces that texts are set in.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// How much of each pixel a line of text covers, in rows from the top.
struct Coverage {
  int width = 0, height = 0;
  int left = 0, top = 0;  // its first pixel, from the start of the line and from the baseline upwards
  std::vector<std::uint8_t> pixels;
};

// All lengths are fractions of the font's size, whatever size it is drawn in.
class Font {
 public:
  static const Font& Of(bool bold);

  float ascent() const { return ascent_; }  // from the baseline up to the top of a line
  float height() const { return height_; }  // from one line to the next
  float Advance(char32_t letter) const {
    const std::uint16_t known = letter < std::size(advances_) ? advances_[letter] : 0;
    return static_cast<float>(known ? known : Measure(letter)) * (1 / Unit);
  }
  // Of one line without tags. An outline of some pixels' width covers what lies inside it too.
  Coverage Draw(std::string_view line, float pixels, float outline) const;

  // Letters that texts to come will need, the most frequent first. Some are made ready in each frame, in all the looks
  // that were seen so far, so that a page that opens needn't wait for them.
  static void Expect(std::u32string letters);
  static void MakeReady();

 private:
  static constexpr float Unit = 16384;
  explicit Font(bool bold);
  std::uint16_t Measure(char32_t letter) const;

  const bool bold_;
  std::vector<void*> faces_;  // the first one that has a letter draws it
  float ascent_ = 0.8f, height_ = 1.2f;
  mutable std::uint16_t advances_[65536] = {};  // 0: not measured yet
};

// The next letter of a UTF-8 text, which it moves past; U+FFFD for each byte that belongs to none.
char32_t NextLetter(std::string_view text, size_t& at);

}  // namespace engine
