#include "engine/text.h"

#include <fmt/format.h>

#include "engine/graphics.h"
#include "tests/support.h"

using engine::TextLayout, engine::TextStyle;

// Lays out the text, and returns its lines, separated by /. A line consists of one or more runs, separated by |. A run
// is a part of the text that is drawn as one picture. The run "b30#ff0000:text" is bold, of size 30 and red.
static std::string Lines(std::string_view text, const TextStyle& style) {
  TextLayout layout;
  layout.Set(text, style);
  std::string all;
  size_t run = 0;
  for (const TextLayout::Line& line : layout.lines()) {
    if (!all.empty()) all += '/';
    for (const size_t end = run + line.run_count; run < end; ++run) {
      const TextLayout::Run& text_run = layout.runs()[run];
      std::string style_name = text_run.bold ? "b" : "";
      if (text_run.size != style.size) style_name += fmt::format("{}", text_run.size);
      if (text_run.color)
        style_name += fmt::format("#{:02x}{:02x}{:02x}", static_cast<int>(text_run.color->r * 255),
            static_cast<int>(text_run.color->g * 255), static_cast<int>(text_run.color->b * 255));
      if (!style_name.empty()) all += style_name + ':';
      all += text.substr(text_run.begin, text_run.end - text_run.begin);
      if (run + 1 < end) all += '|';
    }
  }
  return all;
}

static float WidthOf(std::string_view text) {
  TextLayout layout;
  layout.Set(text, {});
  return layout.size().x;
}

TEST(Text, EachLetterOfALongLineHasItsOwnPosition) {
  TextLayout layout;
  layout.Set("one two three four five six seven eight nine ten eleven twelve", {});
  ASSERT_GT(layout.runs().size(), 1u);
  for (size_t i = 1; i < layout.text().size(); ++i)
    EXPECT_GT(layout.LetterPosition(i).first, layout.LetterPosition(i - 1).first) << i;
}

TEST(Text, TagsChangeTheStyleOfTheTextBetweenThem) {
  const std::pair<const char*, const char*> cases[] = {
      {"골드 <color=#FFC600>1,200</color>개", "골드 |#ffc600:1,200|개"},
      {"<color=red>a<size=50>b<b>c</b></size>d</color>e", "#ff0000:a|50#ff0000:b|b50#ff0000:c|#ff0000:d|e"},
      {"<color=red><color=white>a</color>b</color>", "#ffffff:a|#ff0000:b"},
      {"<b>never closed", "b:never closed"},
      {"<color={R}>a</color>", "<color={R}>a</color>"},
      {"a < b <i>c</i></b>", "a < b <i>c</i></b>"},
      {"<size=-3>a<size=1e9>", "<size=-3>a<size=1e9>"},
      {"<color=#12345>a", "<color=#12345>a"},
      {"a\n\nb", "a//b"},
      {"<", "<"},
      {"", ""},
  };
  for (const auto& [text, lines] : cases) EXPECT_EQ(Lines(text, {}), lines) << text;
  EXPECT_EQ(Lines("<b>a</b>", {.rich = false}), "<b>a</b>");
}

TEST(Text, ALongLineIsDrawnInPiecesThatEndBetweenWordsIfPossible) {
  EXPECT_EQ(Lines("A new season has begun in Quillmarch", {}), "A new season has |begun in Quillmarch");
  EXPECT_EQ(Lines("A new season overwhelmingly begins", {}), "A new season |overwhelmingly begins");
  EXPECT_EQ(Lines("Quillmarchquillmarchquillmarch", {}), "Quillmarchquillmarchq|uillmarch");
}

TEST(Text, LinesBreakAtSpacesAndIdeographsAndInsideLongWords) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      // a text that just fits into a line, the text to wrap, and the resulting lines
      {"카드를 뽑아", "카드를 뽑아 싸우세요", "카드를 뽑아/싸우세요"},
      {"카드를 뽑", "카드를 뽑아 싸우세요", "카드를/뽑아/싸우세요"},
      {"abcd", "abcdefgh ij", "abcd/efgh/ij"},
      {"abc", "abc   \ndef", "abc/def"},
      {"抽取卡", "抽取卡牌", "抽取卡/牌"},
      {"one two", "<b></b>one <color=red>two three</color>", "one |#ff0000:two/#ff0000:three"},
  };
  for (const auto& [fitting_text, text, lines] : cases)
    EXPECT_EQ(Lines(text, {.wraps = true, .area = {WidthOf(fitting_text) + 0.1f, 0}}), lines) << text;
}

TEST(Text, BalancedLinesLeaveNoWordAlone) {
  const TextStyle style{.wraps = true, .area = {WidthOf("one two three four") + 0.1f, 0}, .balances_lines = true};
  EXPECT_EQ(Lines("one two three four\none two three four five", style), "one two three four/one two three/four five");
}

TEST(Text, LabelsWrapEvenlyWithEveryAlignment) {
  const tests::Scene scene(
      R"({"name": "text", "components": {"Rectangle": {}, "Label": {"text": "one two three four five"}}})");
  const Ref<Label> label = scene->Get<Label>();
  scene->rectangle()->SetSize({WidthOf("one two three four") + 0.1f, 100});
  for (const engine::Align align : {engine::Align::Left, engine::Align::Center, engine::Align::Right}) {
    label->align = align;
    EXPECT_FLOAT_EQ(label->TextSize().x, WidthOf("one two three"));
  }
}

TEST(Text, TextThatMustFitShrinksToItsArea) {
  TextLayout layout;
  const Vector2 areas[] = {{300, 40}, {110, 200}, {300, 90}};
  for (const Vector2& area : areas)
    for (const bool wraps : {false, true}) {
      layout.Set("길고 긴 이름을 가진 카드", {.size = 60, .wraps = wraps, .shrinks_to_fit = true, .area = area});
      EXPECT_LE(layout.size().x, area.x + 1);
      EXPECT_LE(layout.size().y, area.y + 1);
      EXPECT_GT(layout.size().x, area.x * 0.5f);
    }
  layout.Set("짧다", {.size = 60, .shrinks_to_fit = true, .area = {300, 90}});
  EXPECT_EQ(layout.runs()[0].size, 60);
}

TEST(Text, InvalidUtf8CanBeShown) {
  for (const char* text : {"\xff\xfe", "\xea\xb0", "a\x80z", "\xed\xa0\x80", "\xf4\x90\x80\x80", "<color=\xff>"}) {
    TextLayout layout;
    layout.Set(text, {.wraps = true, .area = {10, 10}});
    EXPECT_GT(layout.size().x, 0) << text;
  }
}
