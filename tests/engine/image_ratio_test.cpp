/*
 * Checks the choice of an aspect ratio text from a given width and height or, failing that, from
 * the pixel matrix.
 */
#include "engine/texts/image_ratio.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

TEST(ImageRatio, PrefersTheGivenRatioToTheMatrix) {
  // Both given sides must be positive, so -4 by -3 falls back to the matrix. 4.4 by 3.2 is 1.375
  // and still reads as 4:3.
  const struct {
    std::int32_t matrix_width;
    std::int32_t matrix_height;
    bool as_16_10;
    double width;
    double height;
    const char* text;
  } cases[] = {
      {1920, 1080, true, 0, 0, "16:9"}, {1920, 1200, true, 0, 0, "16:10"},
      {1920, 1200, false, 0, 0, "8:5"}, {1920, 1080, true, 4.4, 3.2, "4:3"},
      {1920, 1080, true, 4, 0, "16:9"}, {0, 1080, true, 0, 0, ""},
      {0, 0, true, 4, 0.4, ""},         {1920, 1080, true, -4, -3, "16:9"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ImageRatioText(c.matrix_width, c.matrix_height, c.as_16_10, c.width, c.height), c.text);
  }
}

}  // namespace
}  // namespace halvo
