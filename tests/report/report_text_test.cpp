/*
 * Pins down how report text is folded from UTF-8 into single bytes, wrapped into lines and
 * shortened to a width. Wrapping and shortening return UTF-8.
 */
#include "rules/report/report_text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace halvo {
namespace {

using testing::ElementsAre;

TEST(ReportText, FoldsWhatPdfFontsLackIntoSingleBytes) {
  // Tabs and narrow spaces become a space, while line feeds and DEL vanish. A whole character
  // without a counterpart gives one question mark, but malformed input gives one for each bad
  // byte.
  const std::pair<const char*, const char*> cases[] = {
      {"plain", "plain"},
      {"\u20ac \u201equote\u201c \u2026", "\x80 \x84quote\x93 \x85"},
      {"\u00b0\u00ff", "\xB0\xFF"},
      {"\u2190a\u2192 \u2264\u2265 \u2248", "<-a-> <=>= ~"},
      {"a\tb\u202fc\nd\x7f", "a b cd"},
      {"\u4e2d\U0001F600", "??"},
      {"a\xC3", "a?"},          // cut inside a character
      {"\xFF\xC0\xAF", "???"},  // no UTF-8, and an overlong form
      {"\xED\xA0\x80", "???"},  // half a surrogate pair
  };
  for (const auto& [text, bytes] : cases) EXPECT_EQ(WinAnsiFromUtf8(text), bytes) << text;
}

TEST(ReportText, BreaksLines) {
  struct Case {
    const char* text;
    double width;
    std::vector<std::string> lines;
  };
  // Three m take 25 of the 26 available and a fourth would need 33.3. Empty lines survive, even
  // after a final line feed.
  const Case cases[] = {
      {"", 50, {""}},
      {"one two", 100, {"one two"}},
      {"one two", 25, {"one", "two"}},
      {"a\n\nb\n", 50, {"a", "", "b", ""}},
      {"mmmmmm", 26, {"mmm", "mmm"}},  // wider than a line: 8.33 each
      {"\u00e9\u00e9\u00e9\u00e9", 12, {"\u00e9\u00e9", "\u00e9\u00e9"}},
      {"ab", 0.1, {"a", "b"}},  // never stuck
  };
  for (const Case& c : cases) EXPECT_EQ(RbWrap(c.text, false, 10, c.width), c.lines) << c.text;
}

TEST(ReportText, ShortensToTheWidth) {
  EXPECT_EQ(FitText("Projector", false, 10, 100), "Projector");
  const std::string fitted = FitText("Projector on the left", false, 10, 50);
  EXPECT_TRUE(fitted.ends_with("\u2026"));
  // The ellipsis counts towards the width too.
  EXPECT_LE(MeasureTextWidth(fitted, false, 10), 50);
}

}  // namespace
}  // namespace halvo
