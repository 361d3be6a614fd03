// What a page of the report is drawn from. Lengths are points, y grows downwards.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace halvo {

struct PageColour {
  double red = 0;
  double green = 0;
  double blue = 0;
};

namespace page_colour {
inline constexpr PageColour kInk{0.11, 0.13, 0.16};
inline constexpr PageColour kQuiet{0.40, 0.43, 0.48};
inline constexpr PageColour kHairline{0.83, 0.85, 0.87};
inline constexpr PageColour kTint{0.945, 0.952, 0.96};
inline constexpr PageColour kAccent{0.0, 0.42, 0.53};
inline constexpr PageColour kAlert{0.80, 0.10, 0.10};  // nothing else on a page is red
inline constexpr PageColour kPaper{1, 1, 1};
}  // namespace page_colour

struct PageItem {
  enum Kind { kFilled = 0, kOutline = 1, kLine = 2, kText = 3, kPicture = 4 };

  Kind kind = kFilled;
  double x = 0;
  double y = 0;      // of a text: its base line
  double width = 0;  // of a line: to its other end
  double height = 0;
  PageColour colour = {};
  double line_width = 0.5;
  bool dashed = false;
  std::string text = {};  // UTF-8
  double size = 0;
  bool bold = false;
  std::int32_t block = -1;  // a picture's
  std::int32_t frame = 0;
};

// Draws into a list of items.
class PagePen {
 public:
  struct Style {
    double size = 9;
    bool bold = false;
    PageColour colour = page_colour::kInk;
  };

  explicit PagePen(std::vector<PageItem>& items) : items_(items) {}

  void Fill(double x, double y, double width, double height, PageColour colour);
  void Outline(double x, double y, double width, double height, PageColour colour, bool dashed = false);
  void Line(double x, double y, double width, PageColour colour, double line_width = 0.5);
  void Text(double x, double base_line, std::string text, const Style& style);
  void TextToRight(double right, double base_line, std::string text, const Style& style);
  void Picture(double x, double y, double width, double height, std::int32_t block, std::int32_t frame);

 private:
  std::vector<PageItem>& items_;
};

}  // namespace halvo
