// The report's texts, measured as the PDF reader will set them: in Helvetica, whose widths every reader has.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace halvo {

// With exactly that many decimals and never "-0.00".
std::string RbFixed(double value, int decimals);

// The single bytes that stand for a UTF-8 text in the fonts of a PDF file. Characters that these fonts lack
// become their nearest ASCII form or "?"; line feeds are dropped.
std::string WinAnsiFromUtf8(std::string_view text);

// In points.
double MeasureTextWidth(std::string_view text, bool bold, double size);

// A piece of a text, in bytes.
struct TextSpan {
  std::size_t begin = 0;
  std::size_t length = 0;
};

// Breaks a text into lines that are no wider than `width` points. Every line feed ends a line. A word that is
// too wide for a line is broken between its characters. The blank at which a line breaks belongs to no line.
std::vector<TextSpan> WrapTextSpans(std::string_view text, bool bold, double size, double width);
std::vector<std::string> RbWrap(std::string_view text, bool bold, double size, double width);

// Shortened with an ellipsis where it is wider than `width`.
std::string FitText(std::string_view text, bool bold, double size, double width);

}  // namespace halvo
