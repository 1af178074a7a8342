#pragma once
// Reads texts with tags, and breaks them into lines. Draws nothing.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/values.h"

namespace engine {

struct TextStyle {
  float size = 36;
  bool bold = false;
  bool rich = true;    // false: tags are shown as plain text
  bool wraps = false;  // wraps at the area's width; false: lines end only at line breaks
  bool fits = false;   // shrinks until it fits the area
  Vector2 area{};
  bool even = false;  // wrapped lines get about the same length, so that no single word is left over
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

class TextLayout {
 public:
  // A part of a line that has the same style throughout.
  struct Run {
    size_t begin, end;  // bytes of the text
    float x, width;
    float size;
    bool bold;
    std::optional<Color> color;  // none: the label's own
  };
  struct Line {
    size_t begin = 0;  // byte of the text
    float width = 0;
    float top = 0, baseline = 0;  // from the top of the text downwards
    float height = 0;
    size_t runs = 0;  // number of runs in this line
  };

  // Does nothing when text and style haven't changed.
  void Set(std::string_view text, const TextStyle& style);

  const std::string& text() const { return text_; }
  const std::vector<Line>& lines() const { return lines_; }
  const std::vector<Run>& runs() const { return runs_; }
  Vector2 size() const { return size_; }
  // Returns the distance of a letter from the start of its line, and the line's index. `at` is a byte of the text.
  std::pair<float, size_t> LetterPosition(size_t at) const;

 private:
  struct LetterStyle {
    float size;
    bool bold;
    std::optional<Color> color;
  };
  struct Letter {
    std::uint32_t begin, end, style;
    float advance;
    bool blank, breaks_after, ends_line;
  };
  void ReadTags(const TextStyle& style);
  void AddLine(size_t from, size_t to, float scale);
  bool BreakLines(const TextStyle& style, float scale);  // false when it doesn't fit
  static size_t LinesAt(float limit, size_t paragraph);
  static float EvenLimit(float limit, size_t paragraph);

  std::string text_;
  std::optional<TextStyle> style_;
  std::vector<Line> lines_;
  std::vector<Run> runs_;
  Vector2 size_;
  // Only used within Set, so all layouts share them.
  static std::vector<Letter>& letters_;
  static std::vector<LetterStyle>& styles_;
};

// "#RRGGBB", "#RRGGBBAA" or the name of a colour.
std::optional<Color> ReadColor(std::string_view text);

}  // namespace engine
