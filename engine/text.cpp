#include "engine/text.h"

#include <charconv>

#include "engine/font.h"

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

std::pair<float, size_t> TextLayout::LetterPosition(size_t at) const {
  size_t line = lines_.size() - 1, run = 0;
  while (line > 0 && lines_[line].begin > at) --line;
  for (size_t i = 0; i < line; ++i) run += lines_[i].runs;
  float x = 0;
  size_t from = lines_[line].begin;
  const auto add = [&](size_t to, float size, bool bold) {
    while (from < std::min(to, at)) x += Font::Of(bold).Advance(NextLetter(text_, from)) * size;
  };
  for (const size_t last = run + lines_[line].runs; run < last; ++run) {
    const Run& current = runs_[run];
    from = std::max(from, current.begin);
    x = current.x;
    add(current.end, current.size, current.bold);
  }
  add(at, style_->size, style_->bold);  // blanks at the end of the line are in no run
  return {x, line};
}

// The current value of a style, and those that it had before each open tag. Closing a tag restores the value before it.
template <class T>
struct TagStack {
  T now;
  std::vector<T> outer{};
  void Open(T value) { outer.push_back(std::exchange(now, std::move(value))); }
  bool Close() {
    if (outer.empty()) return false;
    now = std::move(outer.back());
    outer.pop_back();
    return true;
  }
};

void TextLayout::ReadTags(const TextStyle& style) {
  letters_.clear();
  styles_.clear();
  TagStack<float> size{style.size};
  TagStack<bool> bold{style.bold};
  TagStack<std::optional<Color>> color{{}};
  const auto tag = [&](std::string_view name) {
    const size_t equals = name.find('=');
    std::string_view value = equals == name.npos ? "" : name.substr(equals + 1);
    if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    if (name == "b") {
      bold.Open(true);
      return true;
    }
    if (name == "/b") return bold.Close();
    if (name == "/size") return size.Close();
    if (name == "/color") return color.Close();
    if (name.starts_with("size=")) {
      float number = 0;
      const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
      if (error != std::errc() || end != value.data() + value.size() || !(number > 0 && number < 1000)) return false;
      size.Open(number);
      return true;
    }
    if (!name.starts_with("color=")) return false;
    const std::optional<Color> read = ReadColor(value);
    if (read) color.Open(read);
    return read.has_value();
  };

  const Font* font = nullptr;
  bool changed = true;
  for (size_t at = 0; at < text_.size();) {
    if (text_[at] == '<' && style.rich) {
      const size_t end = text_.find('>', at);
      if (end != text_.npos && tag(std::string_view(text_).substr(at + 1, end - at - 1))) {
        at = end + 1;
        changed = true;
        continue;
      }
    }
    if (std::exchange(changed, false)) {
      styles_.push_back({size.now, bold.now, color.now});
      font = &Font::Of(bold.now);
    }
    const size_t begin = at;
    const char32_t letter = NextLetter(text_, at);
    const bool blank = letter == ' ' || letter == '\t' || letter == '\n' || letter == 0x3000;
    const bool ideograph = (letter >= 0x3041 && letter < 0x3100) || (letter >= 0x4E00 && letter < 0xA000);
    letters_.push_back({.begin = static_cast<std::uint32_t>(begin),
        .end = static_cast<std::uint32_t>(at),
        .style = static_cast<std::uint32_t>(styles_.size() - 1),
        .advance = letter == '\n' ? 0 : font->Advance(letter) * size.now,
        .blank = blank,
        .breaks_after = blank || ideograph,
        .ends_line = letter == '\n'});
  }
  if (styles_.empty()) styles_.push_back({size.now, bold.now, {}});
}

// Returns how many lines the paragraph that begins with this letter takes at the width `limit`, or 0 when a word would
// have to be broken.
size_t TextLayout::LinesAt(float limit, size_t paragraph) {
  size_t lines = 1;
  float width = 0, word = 0;  // widths of the line, and of the word at its end
  for (size_t i = paragraph; i < letters_.size() && !letters_[i].ends_line; ++i) {
    const Letter& letter = letters_[i];
    if (!letter.blank && width + letter.advance > limit) {
      if (word == width) return 0;
      ++lines;
      width = word;
    }
    width += letter.advance;
    word += letter.advance;
    if (letter.breaks_after) word = 0;
  }
  return lines;
}

// Returns about the smallest width at which the paragraph takes no more lines than at `limit`.
float TextLayout::EvenLimit(float limit, size_t paragraph) {
  const size_t lines = LinesAt(limit, paragraph);
  if (lines < 2) return limit;
  float enough = limit, too_narrow = limit / 2;
  for (int i = 0; i < 5; ++i) {
    const float middle = (enough + too_narrow) / 2;
    (LinesAt(middle, paragraph) == lines ? enough : too_narrow) = middle;
  }
  return enough;
}

// Adds a line with the letters from `from` up to `to`.
void TextLayout::AddLine(size_t from, size_t to, float scale) {
  // A run is drawn as one picture, which must not get too wide. Each picture is aligned to whole pixels, which would be
  // visible within a word. So only words that are wider than a run are divided.
  constexpr float WidestRun = 11;  // in font sizes
  Line line{from < letters_.size() ? letters_[from].begin : text_.size()};
  const size_t first_run = runs_.size();
  float tallest = 0, x = 0;
  while (to > from && letters_[to - 1].blank) --to;  // blanks at the end take no room
  const auto word_width = [&](size_t at) {
    float width = 0;
    for (; at < to && !letters_[at].blank; ++at) width += letters_[at].advance;
    return width;
  };
  for (size_t i = from; i < to; ++i) {
    const Letter& letter = letters_[i];
    const LetterStyle& style = styles_[letter.style];
    const float next = i > from && letters_[i - 1].blank ? word_width(i) : letter.advance;
    if (i == from || letter.style != letters_[i - 1].style ||
        runs_.back().width + next * scale > WidestRun * style.size * scale)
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
    tallest = std::max(tallest, style.size);
  }
  if (tallest == 0) tallest = from < letters_.size() ? styles_[letters_[from].style].size : styles_.back().size;
  const Font& font = Font::Of(false);
  line.width = x * scale;
  line.top = size_.y;
  line.baseline = line.top + font.ascent() * tallest * scale;
  line.runs = runs_.size() - first_run;
  line.height = font.height() * tallest * scale;
  size_ = {std::max(size_.x, line.width), size_.y + line.height};
  lines_.push_back(line);
}

bool TextLayout::BreakLines(const TextStyle& style, float scale) {
  lines_.clear();
  runs_.clear();
  size_ = {};
  bool words_intact = true;  // no word was broken
  const float widest = style.wraps && style.area.x > 0 ? style.area.x / scale + 0.01f : 1e9f;
  const auto limit_of = [&](size_t paragraph) { return style.even ? EvenLimit(widest, paragraph) : widest; };
  size_t start = 0, break_index = 0;  // start of the line, and the last place where it can be broken
  float width = 0, width_to_break = 0, limit = limit_of(0);
  for (size_t i = 0; i < letters_.size(); ++i) {
    const Letter& letter = letters_[i];
    if (!letter.blank && width + letter.advance > limit && i > start) {
      const bool breaks_word = break_index <= start;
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
      limit = limit_of(start);
    }
    if (letter.breaks_after) {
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
  ReadTags(style);
  if (BreakLines(style, 1) || !style.fits) return;
  constexpr float Smallest = 10;
  float fits = std::min(Smallest / style.size, 1.f), too_big = 1;
  for (int i = 0; i < 6; ++i) {
    const float middle = (fits + too_big) / 2;
    (BreakLines(style, middle) ? fits : too_big) = middle;
  }
  BreakLines(style, fits);
}

}  // namespace engine
