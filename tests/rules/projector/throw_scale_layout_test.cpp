/*
 * Tests where the throw ratio scale and its parts lie in the view, in pixels. The Layout helper
 * feeds lens windows, a view, a ratio and a style into LayoutThrowRatioScale with a fixed text
 * measure, so the expected positions can be worked out by hand without a real font. The shared
 * lenses span ratios 0.8 to 2.4, and lens 2 has a single fixed ratio.
 */
#include "rules/projector/throw_scale_layout.h"

#include <gtest/gtest.h>

#include <cmath>

namespace halvo {
namespace {

constexpr PixelRect kView{0, 0, 1000, 600};

LensThrowWindow Lens(std::int32_t id, double minimum, double maximum) {
  LensThrowWindow window;
  window.lens_id = id;
  window.minimum = minimum;
  window.maximum = maximum;
  return window;
}

const std::vector kLenses{Lens(1, 0.8, 1.2), Lens(2, 1.2, 1.2), Lens(3, 1.2, 2.4)};

// Every character is 7 pixels wide, and a line 13 high.
ThrowRatioScaleLayout Layout(const ThrowRatioScaleStyle& style, double ratio = 1.2,
                             const std::vector<LensThrowWindow>& lenses = kLenses,
                             const PixelRect& view = kView, double held_minimum = 0,
                             double held_maximum = 0) {
  const TextMeasure text{13, [](std::string_view characters) { return 7.0 * characters.size(); }};
  return LayoutThrowRatioScale(lenses, true, view, ratio, held_minimum, held_maximum, style, text);
}

// Across the track: 4, 1 between, a disc of radius 5 with 3 on both sides, 1 between, 4.
constexpr double kAcross = 4 + 1 + 16 + 1 + 4;

TEST(ThrowScaleLayout, LiesAtTheBottomOrStandsAtTheRight) {
  const ThrowRatioScaleLayout flat = Layout({});
  ASSERT_TRUE(flat.valid);
  // The track takes 0.9 of the view's 1000 pixels. The whole is 932 wide and centred, which puts
  // its left edge at (1000 - 932) / 2 = 34; its bottom stays 12 above the edge of the view.
  const double width = 900 + 14 + 18;
  const double height = kAcross + 13 + 16;
  EXPECT_EQ(flat.rectangle, (PixelRect{34, 588 - height, 34 + width, 588}));
  const double top = 588 - height + 3;
  EXPECT_EQ(flat.track, (PixelRect{34 + 3 + 14 + 12, top, 34 + 3 + 14 + 12 + 900, top + kAcross}));
  EXPECT_EQ(flat.label_offset, top + kAcross + 10);

  const ThrowRatioScaleLayout upright = Layout({.horizontal = false});
  const double label = 4 * 7;
  EXPECT_EQ(upright.rectangle.right, 988);
  EXPECT_EQ(upright.rectangle.Width(), label + 16 + kAcross);
  EXPECT_EQ(upright.rectangle.Height(), 540 + 13 + 12);
  EXPECT_EQ(upright.track.left, upright.rectangle.left + 3 + label + 10);
  // Pixel rows count downwards, so the smaller ratio has the larger position when the scale stands
  // upright.
  EXPECT_GT(ThrowRatioAxisPos(upright, 0.8), ThrowRatioAxisPos(upright, 2.4)) << "upwards";
}

TEST(ThrowScaleLayout, RatiosStandOnALogarithmicAxis) {
  // A ratio of 5 lies beyond the largest lens ratio, so the marker stops at the end of the track.
  const ThrowRatioScaleLayout scale = Layout({}, 5);
  EXPECT_EQ(scale.marker, scale.track.right);
  ASSERT_EQ(scale.windows.size(), 3u);
  // The fixed lens and the one that begins with it sort by their priority and maximum.
  const ThrowRatioScaleBand& fixed = scale.windows[1];
  EXPECT_EQ(fixed.lens_id, 2);
  EXPECT_TRUE(fixed.fixed);
  // Ratio 1.2 lies at log(1.2 / 0.8) / log(2.4 / 0.8) = 0.369 of the track, about 332 pixels in; a
  // linear axis would give 225. A fixed lens has no extent, so it gets a band 3 pixels wide around
  // that point.
  const double middle = scale.track.left + 900 * std::log(1.5) / std::log(3);
  EXPECT_NEAR(fixed.rectangle.left, middle - 1.5, 1e-9);
  EXPECT_NEAR(fixed.rectangle.right, middle + 1.5, 1e-9);
  EXPECT_EQ(fixed.rectangle.top, scale.track.top + 5);
  EXPECT_EQ(fixed.rectangle.bottom, scale.track.top + 21);
  EXPECT_EQ(scale.windows[0].rectangle.left, scale.track.left);
  EXPECT_NEAR(scale.windows[2].rectangle.right, scale.track.right, 1e-9);
}

TEST(ThrowScaleLayout, StaysInTheViewWhereverItIsPut) {
  const ThrowRatioScaleLayout scale = Layout({.length = 0.5, .place = Point2{0.1, 0.2}});
  EXPECT_EQ(scale.rectangle.left, 100);
  EXPECT_EQ(scale.rectangle.top, 120);
  // The place is a fraction of the view. At {1, 1} the scale would start at the far corner, so it
  // is pushed back until 2 pixels remain at the right and bottom.
  const ThrowRatioScaleLayout beyond = Layout({.length = 0.5, .place = Point2{1, 1}});
  EXPECT_EQ(beyond.rectangle.right, 998);
  EXPECT_EQ(beyond.rectangle.bottom, 598);
}

TEST(ThrowScaleLayout, KeepsItsRangeWhileTheMarkerIsDragged) {
  const ThrowRatioScaleLayout scale = Layout({}, 1.2, kLenses, kView, 0.5, 8);
  EXPECT_EQ(scale.minimum, 0.5);
  EXPECT_EQ(scale.maximum, 8);
  // Held bounds in the wrong order are ignored, and the range of the lenses applies again.
  EXPECT_EQ(Layout({}, 1.2, kLenses, kView, 8, 0.5).maximum, 2.4);
}

// Equal ratios would leave the axis without a span, and a logarithm needs ratios above zero. A
// view 120 pixels on both sides is still enough; 119 in width is too little however high it is.
TEST(ThrowScaleLayout, NeedsTwoLensesTwoRatiosAndRoom) {
  EXPECT_FALSE(Layout({}, 1, {Lens(1, 0.8, 1.2)}).valid);
  EXPECT_FALSE(Layout({}, 1, {Lens(1, 1, 1), Lens(2, 1, 1)}).valid);
  EXPECT_FALSE(Layout({}, 1, {Lens(1, 0, 0), Lens(2, 0, 0)}).valid);
  EXPECT_TRUE(Layout({}, 1, kLenses, {0, 0, 120, 120}).valid);
  EXPECT_FALSE(Layout({}, 1, kLenses, {0, 0, 119, 500}).valid);
}

}  // namespace
}  // namespace halvo
