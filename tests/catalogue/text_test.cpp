/*
 * Checks the text helpers on input that is easy to get wrong: numbers with other text behind them
 * or beyond the range of a double, and strings whose characters take several bytes.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "text/numbers.h"
#include "text/utf8.h"

namespace quern {
namespace {

TEST(Numbers, ReadTheLeadingPartOfAText) {
  constexpr double kInfinity = std::numeric_limits<double>::infinity();
  const struct {
    const char* text;
    double value;
    // Includes skipped blanks: in "  +2e1x" two blanks and four characters make 6.
    std::size_t length;
  } cases[] = {{"1.5", 1.5, 3},         {"  +2e1x", 20, 6},        {"1,5", 1, 1},   {"-.5 m", -0.5, 3},
               {"1e999", kInfinity, 5}, {"-1e999", -kInfinity, 6}, {"1e-999", 0, 6}};
  for (const auto& c : cases) {
    const auto number = ReadLeadingNumber(c.text);
    ASSERT_TRUE(number) << c.text;
    EXPECT_EQ(number->value, c.value) << c.text;
    EXPECT_EQ(number->length, c.length) << c.text;
  }
  for (const char* text : {"", " ", "+", "+-1", "x1", "."}) EXPECT_FALSE(ReadLeadingNumber(text)) << text;
}

TEST(Numbers, PrintLikeTheCLocale) {
  // 2.5 is an exact tie, which goes to the even digit.
  EXPECT_EQ(FixedText(2.5, 0), "2");
  EXPECT_EQ(FixedText(-0.04, 1), "-0.0");
  // 309 digits, the point and 2 decimals.
  EXPECT_EQ(FixedText(std::numeric_limits<double>::max(), 2).size(), 312u);
  EXPECT_EQ(GeneralText(1234567, 6), "1.23457e+06");
}

TEST(Utf8, ACutFallsBetweenCharacters) {
  // The accented letter fills the fourth and fifth bytes, so a limit of 4 can keep only 3.
  EXPECT_EQ(Utf8Prefix("caf\xC3\xA9s", 4), "caf");
  EXPECT_EQ(Utf8Prefix("caf\xC3\xA9s", 5), "caf\xC3\xA9");
  EXPECT_EQ(Trimmed("\t a b \r"), "a b");
}

TEST(Utf8, ReadsCharactersAndRefusesTheRest) {
  const std::string_view text = "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80\xC3z\x80\xE2\x82";
  std::vector<char32_t> read;
  // ReadCharacter moves the offset itself, on bad input too, or this loop would not end. The
  // cut-off character at the end gives one kNoCharacter for each of its two bytes.
  for (std::size_t at = 0; at < text.size();) read.push_back(ReadCharacter(text, at));
  EXPECT_EQ(read, (std::vector<char32_t>{'a', 0xE9, 0x20AC, 0x1F600, kNoCharacter, 'z', kNoCharacter,
                                         kNoCharacter, kNoCharacter}));
}

TEST(Utf8, AReplacementIsNotSearchedAgain) {
  EXPECT_EQ(ReplaceAll("aXaX", "a", "aa"), "aaXaaX");
  EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
}

}  // namespace
}  // namespace quern
