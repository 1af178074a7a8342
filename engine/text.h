#pragma once
// Computes the layout of a text: reads tags such as <b>, breaks the text into lines, and places its parts.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/values.h"

namespace engine {

struct TextStyle {
  float size = 36;  // font size
  bool bold = false;
  bool rich = true;             // false: tags are shown as plain text
  bool wraps = false;           // wraps at the area's width; false: lines end only at line breaks
  bool shrinks_to_fit = false;  // shrinks the text until it fits the area, but not below font size 10
  Vector2 area{};
  bool balances_lines = false;  // wrapped lines get about the same length, so that the last line isn't a single word
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

class TextLayout {
 public:
  // A part of a line in which all letters have the same style. It is drawn as one picture.
  struct Run {
    size_t begin, end;  // byte indices in the text
    float x, width;
    float size;
    bool bold;
    std::optional<Color> color;  // the colour that a tag has set; empty if there is none
  };
  struct Line {
    size_t begin = 0;  // byte index in the text
    float width = 0;
    float top = 0, baseline = 0;  // distances from the top of the text
    float height = 0;
    size_t run_count = 0;
  };

  // Lays out the text. Does nothing if text and style are the same as in the last call.
  void Set(std::string_view text, const TextStyle& style);

  const std::string& text() const { return text_; }
  const std::vector<Line>& lines() const { return lines_; }
  const std::vector<Run>& runs() const { return runs_; }
  Vector2 size() const { return size_; }
  // Returns the position of the letter that begins at `byte_index` in the text: its distance from the start of the
  // line, and the index of the line.
  std::pair<float, size_t> LetterPosition(size_t byte_index) const;

 private:
  struct LetterStyle {
    float size;
    bool bold;
    std::optional<Color> color;
  };
  struct Letter {
    std::uint32_t begin, end;  // byte indices in the text
    std::uint32_t style;       // index in styles_
    float advance;             // distance from this letter to the next one
    bool is_blank;
    bool can_wrap_after;
    bool ends_line;  // the letter is a line break
  };
  void ReadLetters(const TextStyle& style);
  void AddLine(size_t begin, size_t end, float scale);
  bool BreakLines(const TextStyle& style, float scale);
  static size_t CountLines(size_t paragraph_start, float width);
  static float BalancedWidth(size_t paragraph_start, float max_width);

  std::string text_;
  std::optional<TextStyle> style_;
  std::vector<Line> lines_;
  std::vector<Run> runs_;
  Vector2 size_;
  // Temporary data of Set. The lists are static, so that their memory is allocated only once for all layouts.
  static std::vector<Letter>& letters_;
  static std::vector<LetterStyle>& styles_;
};

// Reads "#RRGGBB", "#RRGGBBAA" or the name of a colour. Returns nothing for other texts.
std::optional<Color> ReadColor(std::string_view text);

}  // namespace engine
