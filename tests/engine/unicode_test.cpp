#include "engine/unicode.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Unicode, TextsAreConvertedAndInvalidBytesReplaced) {
  const std::string text = "aé한😀";
  EXPECT_EQ(ToUtf32(text), U"aé한😀");
  EXPECT_EQ(FromUtf32(U"aé한😀"), text);
  EXPECT_EQ(ToUtf16(text), u"aé한😀");
  EXPECT_EQ(FromUtf16(u"aé한😀"), text);
  EXPECT_EQ(FromUtf16(std::u16string{'a', 0xd83d, 'b', 0xde00}), "a\ufffdb\ufffd");
  EXPECT_EQ(ToUtf32("a\xff\xed"), U"a\ufffd\ufffd");
}

TEST(Unicode, CharactersAreClassified) {
  for (const char32_t character : {U'가', U'漢', U'あ', U'א'}) EXPECT_TRUE(IsCaselessLetter(character));
  for (const char32_t character : {U'a', U'À', U'1', U' ', U'_', U'😀', U'\0'})
    EXPECT_FALSE(IsCaselessLetter(character));
  for (const char32_t character : {U' ', U'\t', U'\u00a0', U'\u3000', U'\u2003'}) EXPECT_TRUE(IsBlank(character));
  for (const char32_t character : {U'a', U'\0', U'\u200b', U'가'}) EXPECT_FALSE(IsBlank(character));
  for (const char32_t character : {U'\t', U'\u007f', U'\u00ad', U'\u034f', U'\u115f', U'\u1160', U'\u200b', U'\u200d',
           U'\u202e', U'\u2800', U'\u3164', U'\ufe0f', U'\ufeff', U'\uffa0', U'\U000e0041'})
    EXPECT_TRUE(IsInvisible(character)) << std::hex << static_cast<int>(character);
  for (const char32_t character : {U'a', U' ', U'가', U'ㅎ', U'漢', U'\u0301', U'😀'})
    EXPECT_FALSE(IsInvisible(character)) << std::hex << static_cast<int>(character);
  EXPECT_TRUE(IsCombining(U'\u0301'));
  EXPECT_FALSE(IsCombining(U'é'));
}

TEST(Unicode, TextsAreChangedToLowerCaseComposedAndEscaped) {
  EXPECT_EQ(ToLower("ABC ÀÉ ПРИ ΣΑ 가"), "abc àé при σα 가");
  EXPECT_EQ(Composed("\u1112\u1161\u11ab e\u0301 ab\u0301"), "한 é ab\u0301");
  EXPECT_EQ(EscapeUri("a b&c=가\n~"), "a%20b%26c%3D%EA%B0%80%0A~");
}
