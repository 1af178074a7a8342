#include "engine/text.h"

#include <charconv>

#include "engine/font.h"
#include "engine/parse_number.h"

namespace engine {

std::vector<TextLayout::Letter>& TextLayout::letters_ = *new std::vector<Letter>;
std::vector<TextLayout::LetterStyle>& TextLayout::styles_ = *new std::vector<LetterStyle>;

std::optional<Color> ReadColor(std::string_view text) {
  static constexpr std::pair<std::string_view, unsigned> Names[] = {{"aqua", 0x00FFFF}, {"black", 0x000000},
      {"blue", 0x0000FF}, {"brown", 0xA52A2A}, {"cyan", 0x00FFFF}, {"darkblue", 0x0000A0}, {"fuchsia", 0xFF00FF},
      {"green", 0x008000}, {"grey", 0x808080}, {"gray", 0x808080}, {"lightblue", 0xADD8E6}, {"lime", 0x00FF00},
      {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"navy", 0x000080}, {"olive", 0x808000}, {"orange", 0xFFA500},
      {"purple", 0x800080}, {"red", 0xFF0000}, {"silver", 0xC0C0C0}, {"teal", 0x008080}, {"white", 0xFFFFFF},
      {"yellow", 0xFFFF00}};
  unsigned value = 0;
  if (text.starts_with('#')) {
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 7 && text.size() != 9)) return {};
    if (text.size() == 7) value = value << 8 | 0xFF;
  } else {
    const auto found = std::ranges::find(Names, text, &std::pair<std::string_view, unsigned>::first);
    if (found == std::end(Names)) return {};
    value = found->second << 8 | 0xFF;
  }
  const auto part = [value](int shift) { return static_cast<float>(value >> shift & 0xFF) / 255; };
  return Color{part(24), part(16), part(8), part(0)};
}

std::pair<float, size_t> TextLayout::LetterPosition(size_t byte_index) const {
  size_t line = lines_.size() - 1;
  while (line > 0 && lines_[line].begin > byte_index) --line;
  size_t first_run = 0;  // the line's first run in runs_
  for (size_t i = 0; i < line; ++i) first_run += lines_[i].run_count;
  float x = 0;
  size_t next = lines_[line].begin;  // byte index of the letter at x; NextLetter increases this index
  const auto add_widths_until = [&](size_t end, float size, bool bold) {
    while (next < std::min(end, byte_index)) x += Font::Of(bold).Advance(NextLetter(text_, next)) * size;
  };
  for (size_t run = first_run; run < first_run + lines_[line].run_count; ++run) {
    const Run& current = runs_[run];
    if (run > first_run && current.begin > byte_index) break;
    next = std::max(next, current.begin);
    x = current.x;
    add_widths_until(current.end, current.size, current.bold);
  }
  // Adds the widths of the blanks at the end of the line. They belong to no run, since they are not drawn.
  add_widths_until(byte_index, style_->size, style_->bold);
  return {x, line};
}

// The current value of a property that tags change, such as the size. A closing tag restores the previous value.
template <class T>
struct TagStack {
  T current;
  std::vector<T> previous{};
  void Open(T value) { previous.push_back(std::exchange(current, std::move(value))); }
  bool Close() {
    if (previous.empty()) return false;
    current = std::move(previous.back());
    previous.pop_back();
    return true;
  }
};

// The style of the letter that is being read. The tags before this letter determine it.
struct TaggedStyle {
  TagStack<float> size;
  TagStack<bool> bold;
  TagStack<std::optional<Color>> color{};

  // Returns false if `tag` isn't valid. The caller then shows it as text.
  bool ApplyTag(std::string_view tag);
};

bool TaggedStyle::ApplyTag(std::string_view tag) {
  if (tag == "b") {
    bold.Open(true);
    return true;
  }
  if (tag == "/b") return bold.Close();
  if (tag == "/size") return size.Close();
  if (tag == "/color") return color.Close();
  const size_t equals = tag.find('=');
  if (equals == tag.npos) return false;
  const std::string_view name = tag.substr(0, equals);
  std::string_view value = tag.substr(equals + 1);
  if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
  if (name == "size") {
    const float number = ParseNumber<float>(value).value_or(0);
    if (!(number > 0 && number < 1000)) return false;
    size.Open(number);
    return true;
  }
  const std::optional<Color> read = name == "color" ? ReadColor(value) : std::nullopt;
  if (read) color.Open(read);
  return read.has_value();
}

// Fills letters_ and styles_ from text_.
void TextLayout::ReadLetters(const TextStyle& style) {
  letters_.clear();
  styles_.clear();
  TaggedStyle tagged{.size = {style.size}, .bold = {style.bold}};
  const Font* font = nullptr;
  bool style_changed = true;
  for (size_t index = 0; index < text_.size();) {
    if (text_[index] == '<' && style.rich) {
      const size_t end = text_.find('>', index);
      if (end != text_.npos && tagged.ApplyTag(std::string_view(text_).substr(index + 1, end - index - 1))) {
        index = end + 1;
        style_changed = true;
        continue;
      }
    }
    if (std::exchange(style_changed, false)) {
      styles_.push_back({tagged.size.current, tagged.bold.current, tagged.color.current});
      font = &Font::Of(tagged.bold.current);
    }
    const size_t begin = index;
    const char32_t letter = NextLetter(text_, index);
    const bool is_blank = letter == ' ' || letter == '\t' || letter == '\n' || letter == 0x3000;
    const bool is_chinese_or_japanese = (letter >= 0x3041 && letter < 0x3100) || (letter >= 0x4E00 && letter < 0xA000);
    letters_.push_back({.begin = static_cast<std::uint32_t>(begin),
        .end = static_cast<std::uint32_t>(index),
        .style = static_cast<std::uint32_t>(styles_.size() - 1),
        .advance = letter == '\n' ? 0 : font->Advance(letter) * tagged.size.current,
        .is_blank = is_blank,
        .can_wrap_after = is_blank || is_chinese_or_japanese,
        .ends_line = letter == '\n'});
  }
  if (styles_.empty()) styles_.push_back({tagged.size.current, tagged.bold.current, {}});
}

// Returns how many lines of at most this width a paragraph takes, or 0 if a word would have to be divided.
size_t TextLayout::CountLines(size_t paragraph_start, float width) {
  size_t line_count = 1;
  float line_width = 0;  // of the current line so far
  float word_width = 0;  // of the current word so far
  for (size_t i = paragraph_start; i < letters_.size() && !letters_[i].ends_line; ++i) {
    const Letter& letter = letters_[i];
    if (!letter.is_blank && line_width + letter.advance > width) {
      if (word_width == line_width) return 0;  // the word is wider than a line, so it would have to be divided
      ++line_count;
      line_width = word_width;
    }
    line_width += letter.advance;
    word_width += letter.advance;
    if (letter.can_wrap_after) word_width = 0;
  }
  return line_count;
}

// Returns the width at which all lines of the paragraph have about the same length. This is about the smallest width
// that needs no more lines than `max_width`. Returns `max_width` if there is only one line, or if a word would have to
// be divided.
float TextLayout::BalancedWidth(size_t paragraph_start, float max_width) {
  const size_t line_count = CountLines(paragraph_start, max_width);
  if (line_count < 2) return max_width;
  float enough = max_width, too_narrow = max_width / 2;
  for (int i = 0; i < 5; ++i) {
    const float middle = (enough + too_narrow) / 2;
    if (CountLines(paragraph_start, middle) == line_count)
      enough = middle;
    else
      too_narrow = middle;
  }
  return enough;
}

// Adds a line with the letters from `begin` up to, but not including, `end`.
void TextLayout::AddLine(size_t begin, size_t end, float scale) {
  // A run is drawn as one picture, which must fit into a texture. So a long line has several runs. It is divided
  // between words: within a word, a tiny error in the distance between two pictures would be visible.
  constexpr float MaxRunWidth = 11;  // in multiples of the font size; only a word that is wider than this is divided
  Line line{begin < letters_.size() ? letters_[begin].begin : text_.size()};
  const size_t first_run = runs_.size();
  float largest_size = 0, x = 0;
  while (end > begin && letters_[end - 1].is_blank) --end;  // blanks at the end take no room
  const auto word_width = [&](size_t first_letter) {
    float width = 0;
    for (size_t i = first_letter; i < end && !letters_[i].is_blank; ++i) width += letters_[i].advance;
    return width;
  };
  for (size_t i = begin; i < end; ++i) {
    const Letter& letter = letters_[i];
    const LetterStyle& style = styles_[letter.style];
    const bool begins_word = i > begin && letters_[i - 1].is_blank;
    const float needed_width = begins_word ? word_width(i) : letter.advance;
    const bool changes_style = i == begin || letter.style != letters_[i - 1].style;
    if (changes_style || runs_.back().width + needed_width * scale > MaxRunWidth * style.size * scale)
      runs_.push_back({.begin = letter.begin,
          .end = letter.end,
          .x = x * scale,
          .width = 0,
          .size = style.size * scale,
          .bold = style.bold,
          .color = style.color});
    runs_.back().end = letter.end;
    runs_.back().width += letter.advance * scale;
    x += letter.advance;
    largest_size = std::max(largest_size, style.size);
  }
  // A line without visible letters is as high as the blank or line break with which it begins.
  if (largest_size == 0)
    largest_size = begin < letters_.size() ? styles_[letters_[begin].style].size : styles_.back().size;
  const Font& font = Font::Of(false);
  line.width = x * scale;
  line.top = size_.y;
  line.baseline = line.top + font.ascent() * largest_size * scale;
  line.run_count = runs_.size() - first_run;
  line.height = font.height() * largest_size * scale;
  size_ = {std::max(size_.x, line.width), size_.y + line.height};
  lines_.push_back(line);
}

// Divides the letters into lines, with all sizes multiplied by `scale`. Returns true if the text fits the area and no
// word had to be divided.
bool TextLayout::BreakLines(const TextStyle& style, float scale) {
  lines_.clear();
  runs_.clear();
  size_ = {};
  bool words_intact = true;
  const float max_width = style.wraps && style.area.x > 0 ? style.area.x / scale + 0.01f : 1e9f;
  const auto wrap_width = [&](size_t paragraph_start) {
    return style.balances_lines ? BalancedWidth(paragraph_start, max_width) : max_width;
  };
  size_t start = 0;          // the first letter of the current line
  float width = 0;           // of the current line
  size_t break_index = 0;    // the last letter so far with which a new line can begin
  float width_to_break = 0;  // width of the current line up to break_index
  float limit = wrap_width(0);
  for (size_t i = 0; i < letters_.size(); ++i) {
    const Letter& letter = letters_[i];
    if (!letter.is_blank && width + letter.advance > limit && i > start) {
      const bool breaks_word = break_index <= start;  // the line contains no place to wrap
      if (breaks_word) {
        break_index = i;
        width_to_break = width;
        words_intact = false;
      }
      AddLine(start, break_index, scale);
      start = break_index;
      width -= width_to_break;
    }
    width += letter.advance;
    if (letter.ends_line) {
      AddLine(start, i, scale);
      start = i + 1;
      width = 0;
      limit = wrap_width(start);
    }
    if (letter.can_wrap_after) {
      break_index = i + 1;
      width_to_break = width;
    }
  }
  AddLine(start, letters_.size(), scale);
  return words_intact && size_.x <= style.area.x + 0.5f && size_.y <= style.area.y + 0.5f;
}

void TextLayout::Set(std::string_view text, const TextStyle& style) {
  if (style_ == style && text_ == text) return;
  text_ = text;
  style_ = style;
  ReadLetters(style);
  if (BreakLines(style, 1) || !style.shrinks_to_fit) return;
  constexpr float MinFontSize = 10;
  float fitting_scale = std::min(MinFontSize / style.size, 1.f), too_large_scale = 1;
  for (int i = 0; i < 6; ++i) {
    const float middle = (fitting_scale + too_large_scale) / 2;
    if (BreakLines(style, middle))
      fitting_scale = middle;
    else
      too_large_scale = middle;
  }
  BreakLines(style, fitting_scale);
}

}  // namespace engine
