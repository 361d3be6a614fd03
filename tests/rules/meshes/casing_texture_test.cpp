/*
 * Paints the casing's texture in several variants and checks single pixels or the area in which
 * two pictures differ. Comparing pictures isolates one feature, such as the lens or the wordmark,
 * without knowing the rest of the drawing. The last test checks the letters from which the
 * wordmark is drawn.
 */
#include "rules/meshes/casing_texture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <set>

#include "rules/meshes/casing_mesh.h"
#include "rules/meshes/stroke_font.h"

namespace halvo {
namespace {

constexpr BodyShape kBody{.lens_offset_x = 0.1, .lens_offset_y = 0.02};
constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();

// The part of the texture, in centimetres, in which two pictures differ.
AtlasRect Difference(const GreyImage& a, const GreyImage& b, const CasingAtlas& atlas) {
  // The box starts inside out, so equal pictures leave x0 above x1. Both pictures must have the
  // same size, as one index serves both.
  AtlasRect found{1e9, 1e9, -1e9, -1e9};
  for (std::int32_t y = 0; y < a.height; ++y) {
    for (std::int32_t x = 0; x < a.width; ++x) {
      if (a.pixels[y * a.width + x] == b.pixels[y * a.width + x]) continue;
      const double cm_x = (x + 0.5) * atlas.width / a.width;
      const double cm_y = (y + 0.5) * atlas.height / a.height;
      found = {std::min(found.x0, cm_x), std::min(found.y0, cm_y), std::max(found.x1, cm_x),
               std::max(found.y1, cm_y)};
    }
  }
  return found;
}

void ExpectWithin(const AtlasRect& inner, const AtlasRect& outer) {
  // Fails for the inside-out box too, so two equal pictures can't pass as being within the area.
  EXPECT_LT(inner.x0, inner.x1);
  EXPECT_GE(inner.x0, outer.x0);
  EXPECT_GE(inner.y0, outer.y0);
  EXPECT_LE(inner.x1, outer.x1);
  EXPECT_LE(inner.y1, outer.y1);
}

TEST(PaintCasingTexture, ThePictureHasTheShapeOfTheAtlas) {
  const GreyImage large = PaintCasingTexture(kBody, 2048, false, 0.12);
  // The longer side gets the 2048 pixels, the other follows the atlas: 2048 * 196 / 198 = 2027.
  EXPECT_EQ(large.width, 2027);
  EXPECT_EQ(large.height, 2048);
  EXPECT_EQ(large.pixels.size(), 2027u * 2048);

  const GreyImage small = PaintCasingTexture({0.12, 0.08, 0.1}, 2048, false, 0.02);
  // The atlas is 30 by 34 cm here. 2048 pixels would be 60 a centimetre, so the limit applies: 30
  // * 40 = 1200.
  EXPECT_EQ(small.width, 1200);  // at most 40 pixels a centimetre
  EXPECT_EQ(small.height, 1360);
}

TEST(PaintCasingTexture, RefusesWhatCannotBePainted) {
  EXPECT_TRUE(PaintCasingTexture(kBody, 15, false, 0.12).pixels.empty());
  EXPECT_FALSE(PaintCasingTexture(kBody, 16, false, 0.12).pixels.empty());
  EXPECT_TRUE(PaintCasingTexture({.width = 0}, 2048, false, 0.12).pixels.empty());
  EXPECT_TRUE(PaintCasingTexture({.height = kNoNumber}, 2048, false, 0.12).pixels.empty());
  // This depth is finite in metres but overflows to infinity as centimetres.
  EXPECT_TRUE(PaintCasingTexture({.depth = 1e307}, 2048, false, 0.12).pixels.empty());
  EXPECT_TRUE(PaintCasingTexture({100, 100, 100}, 1'000'000, false, 0.12).pixels.empty());  // 600 GB
}

TEST(PaintCasingTexture, TheFrontShowsTheLensWhereItIs) {
  const CasingAtlas atlas(kBody);
  const GreyImage image = PaintCasingTexture(kBody, 2048, false, 0.12);
  // Takes centimetres from the front's upper left corner, with y downwards. The lens is at (50,
  // 18): 10 right of the middle of the 80 by 40 front and 2 above it.
  const auto at = [&](double x, double y) {
    const auto column = static_cast<std::int32_t>((atlas.front.x0 + x) * image.width / atlas.width);
    const auto row = static_cast<std::int32_t>((atlas.front.y0 + y) * image.height / atlas.height);
    return image.pixels[row * image.width + column];
  };
  EXPECT_EQ(at(50, 18), 255);
  EXPECT_LT(at(50, 18 - 6.95), 128);  // the outer ring
  EXPECT_LT(at(41.2, 18), 128);       // the left edge of the plate
  EXPECT_EQ(at(40.5, 18), 255);       // between the plate and the grille

  // The screw in the plate's upper left corner: its middle, and its ring at the right.
  EXPECT_LT(at(42.045, 10.045), 128);
  // There are about 10.3 pixels to a centimetre, so these 0.4 cm are four pixels.
  EXPECT_LT(at(42.445, 10.045), 200);
}

TEST(PaintCasingTexture, ALensThatIsNoneLeavesOneGrille) {
  // A diameter of 0 and one that is NaN must give the very same picture.
  const GreyImage none = PaintCasingTexture(kBody, 512, false, 0);
  EXPECT_EQ(PaintCasingTexture(kBody, 512, false, kNoNumber), none);
  EXPECT_NE(PaintCasingTexture(kBody, 512, false, 0.12), none);
}

TEST(PaintCasingTexture, ALensBeyondTheEdgeStaysOnTheFront) {
  const CasingAtlas atlas(kBody);
  BodyShape body = kBody;
  // Half the front is 0.4 wide and 0.2 high, so the lens's middle is past the right edge and on
  // the lower one.
  body.lens_offset_x = 0.41;
  body.lens_offset_y = -0.2;
  const GreyImage inside = PaintCasingTexture(kBody, 1024, false, 0.12);
  AtlasRect front = atlas.front;
  // At 1024 pixels for 198 cm a pixel is 0.19 cm wide, and one on the border may reach over it.
  front.x1 += 0.2;  // a pixel
  front.y1 += 0.2;
  ExpectWithin(Difference(inside, PaintCasingTexture(body, 1024, false, 0.12), atlas), front);
}

TEST(PaintCasingTexture, TheWordmarkFillsItsBadge) {
  const CasingAtlas atlas(kBody);
  const AtlasRect letters = Difference(PaintCasingTexture(kBody, 2048, false, 0.12),
                                       PaintCasingTexture(kBody, 2048, true, 0.12), atlas);
  const double middle = atlas.top.y0 + 55;
  // The badge is 24 by 8 cm around the middle of the 80 by 110 top. The letters must stay inside
  // it and take more than 19.2 cm of its width.
  ExpectWithin(letters, {atlas.top.x0 + 28, middle - 4, atlas.top.x0 + 52, middle + 4});
  EXPECT_GT(letters.Width(), 0.8 * 24);
}

TEST(StrokeFont, HasTheLettersOfTheWordmarkOnly) {
  const std::set<char> letters(kWordmark.begin(), kWordmark.end());
  // Runs through all 256 values of a char, including those that are negative where char is signed.
  for (int c = 0; c < 256; ++c) {
    const Glyph& glyph = StrokeGlyph(static_cast<char>(c));
    EXPECT_EQ(glyph.strokes.empty(), !letters.contains(static_cast<char>(c))) << c;
    for (const auto& stroke : glyph.strokes) {
      for (const GlyphPoint& p : stroke) {
        EXPECT_TRUE(p.x >= 0 && p.x <= glyph.advance && p.y >= 0 && p.y <= 1.35) << static_cast<char>(c);
      }
    }
  }
  // A character without strokes still moves the pen on.
  EXPECT_EQ(StrokeGlyph('x').advance, 0.3);
}

}  // namespace
}  // namespace halvo
