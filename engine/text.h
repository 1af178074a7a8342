#pragma once
// Texts with tags, broken into lines. Nothing here draws.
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
  bool rich = true;    // else tags are shown as they are written
  bool wraps = false;  // at the area's width; else lines end only where the text says so
  bool fits = false;   // gets smaller until it lies within the area
  Vector2 area{};
  bool even = false;  // wrapped lines are about as long as each other, so that no word is left alone
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

class TextLayout {
 public:
  // A piece of one line that looks the same throughout.
  struct Run {
    size_t begin, end;  // in the text
    float x, width;
    float size;
    bool bold;
    std::optional<Color> color;  // none: the label's own
  };
  struct Line {
    size_t begin = 0;  // in the text
    float width = 0;
    float top = 0, baseline = 0;  // from the top of the text downwards
    float height = 0;
    size_t runs = 0;  // how many of them, in order
  };

  // Does nothing when it was the same last time.
  void Set(std::string_view text, const TextStyle& style);

  const std::string& text() const { return text_; }
  const std::vector<Line>& lines() const { return lines_; }
  const std::vector<Run>& runs() const { return runs_; }
  Vector2 size() const { return size_; }
  // How far from the start of its line a byte of the text stands, and the line.
  std::pair<float, size_t> Place(size_t at) const;

 private:
  struct Look {
    float size;
    bool bold;
    std::optional<Color> color;
  };
  struct Letter {
    std::uint32_t begin, end, look;
    float advance;
    bool blank, breaks_after, ends_line;
  };
  void Read(const TextStyle& style);
  bool Break(const TextStyle& style, float scale);  // false when it doesn't fit
  static size_t LinesAt(float limit, size_t paragraph);
  static float EvenLimit(float limit, size_t paragraph);

  std::string text_;
  std::optional<TextStyle> style_;
  std::vector<Line> lines_;
  std::vector<Run> runs_;
  Vector2 size_;
  // Shared by all, since they are needed only within a call.
  static std::vector<Letter>& letters_;
  static std::vector<Look>& looks_;
};

// "#RRGGBB", "#RRGGBBAA" or the name of a colour.
std::optional<Color> ReadColor(std::string_view text);

}  // namespace engine
