/*
 * Turns UTF-8 text into Windows-1252 bytes and measures, wraps and shortens it by width tables for
 * those bytes. Measuring goes through WinAnsiFromUtf8, so a character is as wide here as the bytes
 * that replace it. Wrapping and shortening walk the UTF-8 text character by character and never
 * cut inside one; the spans count bytes of the text that was passed in. The functions share only
 * constant tables, so they need no order of calls.
 */
#include "rules/report/report_text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdint>
#include <iterator>

#include "text/utf8.h"

namespace halvo {
namespace {

// Windows-1252 from 0x80 on; 0 where it has no character.
constexpr std::array<char32_t, 32> kWindowsCharacters = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0,      0x017D, 0,      0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178};

// Each byte appended here is 0x20 or above, which MeasureTextWidth relies on when it takes off
// 0x20 for its table index. Control characters other than the tab add nothing.
void AppendWinAnsi(std::string& bytes, char32_t character) {
  switch (character) {
    case '\t':
    case 0x2002:
    case 0x2003:
    case 0x2007:
    case 0x2009:
    case 0x200A:
    case 0x202F:
      bytes += ' ';
      return;
    case 0x2010:
    case 0x2011:
    case 0x2212:
      bytes += '-';
      return;
    case 0x2190:
      bytes += "<-";
      return;
    case 0x2192:
      bytes += "->";
      return;
    case 0x2248:
      bytes += '~';
      return;
    case 0x2264:
      bytes += "<=";
      return;
    case 0x2265:
      bytes += ">=";
      return;
    default:
      break;
  }
  // From 0x7F to 0x9F Unicode has control characters where Windows-1252 has mostly printed ones.
  // Let through, 0x80 would show up as a euro sign.
  if (character < 0x20 || (character >= 0x7F && character < 0xA0)) return;
  if (character < 0x100) {
    bytes += static_cast<char>(character);
    return;
  }
  // The place in the table gives the byte: the ellipsis 0x2026 stands at index 5 and becomes 0x85.
  // The zeros never match, since only characters from 0x100 on get here.
  const auto* const found = std::find(kWindowsCharacters.begin(), kWindowsCharacters.end(), character);
  bytes += found == kWindowsCharacters.end()
               ? '?'
               : static_cast<char>(0x80 + std::distance(kWindowsCharacters.begin(), found));
}

// Thousandths of an em from the blank on, as the metrics of the PDF core fonts give them.
using Widths = std::array<std::uint16_t, 224>;
// clang-format off
constexpr Widths kPlainWidths = {
    278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278,
    556, 556, 556, 556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556,
    1015, 667, 667, 722, 722, 667, 611, 778, 722, 278, 500, 667, 556, 833, 722, 778,
    667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469, 556,
    333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556,
    556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584, 0,
    556, 0, 222, 556, 333, 1000, 556, 556, 333, 1000, 667, 333, 1000, 0, 611, 0,
    0, 222, 222, 333, 333, 350, 556, 1000, 333, 1000, 500, 333, 944, 0, 500, 667,
    278, 333, 556, 556, 556, 556, 260, 556, 333, 737, 370, 556, 584, 333, 737, 333,
    400, 584, 333, 333, 333, 556, 537, 278, 333, 333, 365, 556, 834, 834, 834, 611,
    667, 667, 667, 667, 667, 667, 1000, 722, 667, 667, 667, 667, 278, 278, 278, 278,
    722, 722, 778, 778, 778, 778, 778, 584, 778, 722, 722, 722, 722, 667, 667, 611,
    556, 556, 556, 556, 556, 556, 889, 500, 556, 556, 556, 556, 222, 222, 222, 222,
    556, 556, 556, 556, 556, 556, 556, 584, 611, 556, 556, 556, 556, 500, 556, 500};
// Digits, comma and blank are as wide here as in the plain table, so bold figures line up with
// plain ones when both are set to the right.
constexpr Widths kBoldWidths = {
    278, 333, 474, 556, 556, 889, 722, 238, 333, 333, 389, 584, 278, 333, 278, 278,
    556, 556, 556, 556, 556, 556, 556, 556, 556, 556, 333, 333, 584, 584, 584, 611,
    975, 722, 722, 722, 722, 667, 611, 778, 722, 278, 556, 722, 611, 833, 722, 778,
    667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 333, 278, 333, 584, 556,
    333, 556, 611, 556, 611, 556, 333, 611, 611, 278, 278, 556, 278, 889, 611, 611,
    611, 611, 389, 556, 333, 611, 556, 778, 556, 556, 500, 389, 280, 389, 584, 0,
    556, 0, 278, 556, 500, 1000, 556, 556, 333, 1000, 667, 333, 1000, 0, 611, 0,
    0, 278, 278, 500, 500, 350, 556, 1000, 333, 1000, 556, 333, 944, 0, 500, 667,
    278, 333, 556, 556, 556, 556, 280, 556, 333, 737, 370, 556, 584, 333, 737, 333,
    400, 584, 333, 333, 333, 611, 556, 278, 333, 333, 365, 556, 834, 834, 834, 611,
    722, 722, 722, 722, 722, 722, 1000, 722, 667, 667, 667, 667, 278, 278, 278, 278,
    722, 722, 778, 778, 778, 778, 778, 584, 778, 722, 722, 722, 722, 667, 667, 611,
    556, 556, 556, 556, 556, 556, 889, 556, 556, 556, 556, 556, 278, 278, 278, 278,
    611, 611, 611, 611, 611, 611, 611, 584, 611, 611, 611, 611, 611, 556, 611, 556};
// clang-format on

// The lines of one paragraph, which holds no line feed.
void WrapParagraph(std::string_view text, TextSpan paragraph, bool bold, double size, double width,
                   std::vector<TextSpan>& lines) {
  const std::size_t end = paragraph.begin + paragraph.length;
  std::size_t line = paragraph.begin;
  std::size_t last_blank = std::string_view::npos;
  double filled = 0;
  for (std::size_t at = line; at < end;) {
    const std::size_t next = quern::NextCharacter(text, at);
    filled += MeasureTextWidth(text.substr(at, next - at), bold, size);
    if (text[at] == ' ') last_blank = at;
    // A blank may hang over: it is where the line breaks. A line holds one character at least.
    if (filled > width && at > line && text[at] != ' ') {
      // When the d of "ab cd" runs over, the line becomes "ab" and the next one starts at c.
      // Without a blank the cut falls right before the character that ran over.
      const bool at_blank = last_blank != std::string_view::npos;
      const std::size_t stop = at_blank ? last_blank : at;
      lines.push_back({line, stop - line});
      line = at_blank ? last_blank + 1 : at;
      last_blank = std::string_view::npos;
      filled = 0;
      // What follows the blank was counted for the old line, so the scan goes back to the start of
      // the new one and measures it again.
      at = line;
      continue;
    }
    at = next;
  }
  // Blanks that hang over the end are left out.
  std::size_t length = end - line;
  while (length > 0 && text[line + length - 1] == ' ' &&
         MeasureTextWidth(text.substr(line, length), bold, size) > width) {
    --length;
  }
  // Reached for an empty paragraph too, which therefore gives one empty line.
  lines.push_back({line, length});
}

}  // namespace

std::string RbFixed(double value, int decimals) {
  // Room for the longest finite result: a sign, 309 digits, the point and 100 decimals make 411
  // characters.
  std::array<char, 512> buffer;
  const auto [end, error] = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value,
                                          std::chars_format::fixed, std::clamp(decimals, 0, 100));
  std::string text(buffer.data(), end);
  // -0.04 with one decimal comes out as "-0.0". It has no digit but zeros, so the sign goes.
  if (text.starts_with('-') && text.find_first_not_of("-0.") == std::string::npos) text.erase(0, 1);
  return text;
}

std::string WinAnsiFromUtf8(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size());
  for (std::size_t at = 0; at < text.size();) AppendWinAnsi(bytes, quern::ReadCharacter(text, at));
  return bytes;
}

double MeasureTextWidth(std::string_view text, bool bold, double size) {
  const Widths& widths = bold ? kBoldWidths : kPlainWidths;
  int sum = 0;
  for (const char byte : WinAnsiFromUtf8(text)) sum += widths[static_cast<unsigned char>(byte) - 0x20u];
  // "10" in plain type of 7.5 points: 556 + 556 = 1112 thousandths of an em, which make 8.34
  // points.
  return sum * size / 1000;
}

std::vector<TextSpan> WrapTextSpans(std::string_view text, bool bold, double size, double width) {
  std::vector<TextSpan> lines;
  // `begin` may equal the size, so an empty text gives one empty line and a closing line feed adds
  // an empty last one.
  for (std::size_t begin = 0; begin <= text.size();) {
    const std::size_t end = std::min(text.find('\n', begin), text.size());
    WrapParagraph(text, {begin, end - begin}, bold, size, width, lines);
    begin = end + 1;
  }
  return lines;
}

std::vector<std::string> RbWrap(std::string_view text, bool bold, double size, double width) {
  std::vector<std::string> lines;
  for (const TextSpan span : WrapTextSpans(text, bold, size, width)) {
    lines.emplace_back(text.substr(span.begin, span.length));
  }
  return lines;
}

std::string FitText(std::string_view text, bool bold, double size, double width) {
  if (MeasureTextWidth(text, bold, size) <= width) return std::string(text);
  constexpr std::string_view kEllipsis = "\u2026";
  // The ellipsis is a full em wide: at 7 points and a width of 30 the text keeps 23. When this is
  // negative, no character is taken and the ellipsis comes back alone, even if it is wider than
  // `width`.
  const double room = width - MeasureTextWidth(kEllipsis, bold, size);
  double filled = 0;
  std::size_t at = 0;
  while (at < text.size()) {
    const std::size_t next = quern::NextCharacter(text, at);
    filled += MeasureTextWidth(text.substr(at, next - at), bold, size);
    if (filled > room) break;
    at = next;
  }
  return std::string(text.substr(0, at)) + std::string(kEllipsis);
}

}  // namespace halvo
