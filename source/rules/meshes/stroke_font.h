// The letters of the wordmark, as lines.
#pragma once

#include <string_view>
#include <vector>

namespace halvo {

struct GlyphPoint {
  double x;  // from the letter's left edge
  double y;  // downwards: 0 is the top of a capital, 1 the baseline
};

struct Glyph {
  double advance = 0;
  std::vector<std::vector<GlyphPoint>> strokes;
};

constexpr std::string_view kWordmark = "HalvoEngine";
constexpr double kLetterGap = 0.22;

// A letter that the wordmark doesn't have is a blank.
const Glyph& StrokeGlyph(char letter);

double WordmarkWidth();

}  // namespace halvo
