#include "engine/letters.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Letters, TextsConvertAndWhatIsBrokenIsMarked) {
  const std::string text = "aé한😀";
  EXPECT_EQ(Letters(text), U"aé한😀");
  EXPECT_EQ(FromLetters(U"aé한😀"), text);
  EXPECT_EQ(ToUtf16(text), u"aé한😀");
  EXPECT_EQ(FromUtf16(u"aé한😀"), text);
  EXPECT_EQ(FromUtf16(std::u16string{'a', 0xd83d, 'b', 0xde00}), "a\ufffdb\ufffd");
  EXPECT_EQ(Letters("a\xff\xed"), U"a\ufffd\ufffd");
}

TEST(Letters, KindsOfLetters) {
  EXPECT_EQ(ToLower("ABC ÀÉ ПРИ ΣΑ 가"), "abc àé при σα 가");
  for (const char32_t letter : U"가漢あא") EXPECT_EQ(IsOtherLetter(letter), letter != 0);
  for (const char32_t letter : U"aÀ1 _😀") EXPECT_FALSE(IsOtherLetter(letter));
  for (const char32_t letter : {U' ', U'\t', U'\u00a0', U'\u3000', U'\u2003'}) EXPECT_TRUE(IsBlank(letter));
  for (const char32_t letter : {U'a', U'\0', U'\u200b', U'가'}) EXPECT_FALSE(IsBlank(letter));
  EXPECT_EQ(EscapeUri("a b&c=가\n~"), "a%20b%26c%3D%EA%B0%80%0A~");
}
