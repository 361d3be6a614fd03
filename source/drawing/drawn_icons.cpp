/*
 * Draws icons as lists of simple shapes on a large canvas and shrinks them, which smooths their
 * edges. Every shape goes onto two canvases, its colour onto one and its opacity as grey onto the
 * other. ReduceIcon then averages both over small blocks and joins them into one bitmap with
 * alpha. When the host refuses a canvas or a bitmap on the way, the result is null.
 */
#include "drawing/drawn_icons.h"

#include <algorithm>
#include <vector>

#include "host/canvas.h"

namespace halvo {
namespace {

// The coordinates in ShapesOf are pixels of this canvas. With the reduction below, 128 / 4 gives
// icons of 32 pixels.
constexpr int kCanvasSize = 128;
constexpr int kReduction = 4;

// Coverage 255 is opaque. A colour with less must already be darkened by it, as if painted over
// black, because ReduceIcon brightens it again.
struct Paint {
  host::Rgb8 colour;
  std::uint8_t coverage;
};
constexpr Paint kLight{{169, 174, 214}, 255};
constexpr Paint kMid{{127, 134, 200}, 255};
constexpr Paint kDark{{84, 90, 153}, 255};
constexpr Paint kInk{{30, 28, 46}, 255};
constexpr Paint kGold{{240, 208, 140}, 255};
// This is kGold times its coverage: 240 * 170 / 255 = 160. ReduceIcon gets back 160 * 255 / 170 =
// 240. Whoever changes the coverage must scale the colour anew; the same goes for kRay.
constexpr Paint kBeam{{160, 139, 93}, 170};
constexpr Paint kRay{{188, 163, 110}, 200};
constexpr Paint kClear{{0, 0, 0}, 0};

enum Kind { kRectangle, kEllipse, kPolygon };

// Rectangles and ellipses need at least two points, since Fill reads the first two without
// checking the count.
struct Shape {
  Paint paint;
  Kind kind;
  std::vector<host::Canvas::Point> points;  // two opposite corners, or those of the polygon
};

// In drawing order. Clear paint cuts a hole.
std::vector<Shape> ShapesOf(CommandIconId icon) {
  switch (icon) {
    case CommandIconId::ic_catalog:
      return {
          {kLight, kRectangle, {{12, 24}, {43, 59}}}, {kMid, kRectangle, {{50, 24}, {81, 59}}},
          {kMid, kRectangle, {{88, 24}, {119, 59}}},  {kMid, kRectangle, {{12, 68}, {43, 103}}},
          {kMid, kRectangle, {{50, 68}, {81, 103}}},  {kMid, kRectangle, {{88, 68}, {119, 103}}},
          {kInk, kEllipse, {{20, 34}, {35, 49}}},
      };
    // The disc covers the inner end of the handle, and the clear ellipse, painted last, leaves a
    // ring of it that is 13 pixels wide (16 to 29).
    case CommandIconId::ic_search:
      return {
          {kDark, kPolygon, {{69, 83}, {103, 117}, {117, 103}, {83, 69}}},
          {kMid, kEllipse, {{16, 16}, {91, 91}}},
          {kClear, kEllipse, {{29, 29}, {78, 78}}},
      };
    case CommandIconId::ic_db_update:
      return {
          {kDark, kEllipse, {{22, 92}, {105, 119}}}, {kDark, kRectangle, {{22, 72}, {105, 105}}},
          {kMid, kEllipse, {{22, 58}, {105, 85}}},   {kMid, kRectangle, {{22, 87}, {105, 89}}},
          {kLight, kRectangle, {{56, 8}, {71, 35}}}, {kLight, kPolygon, {{40, 34}, {88, 34}, {64, 64}}},
      };
    case CommandIconId::ic_configure:
      return {
          {kDark, kRectangle, {{16, 27}, {111, 36}}},  {kDark, kRectangle, {{16, 59}, {111, 68}}},
          {kDark, kRectangle, {{16, 91}, {111, 100}}}, {kLight, kEllipse, {{68, 16}, {99, 47}}},
          {kMid, kEllipse, {{78, 26}, {89, 37}}},      {kLight, kEllipse, {{28, 48}, {59, 79}}},
          {kMid, kEllipse, {{38, 58}, {49, 69}}},      {kLight, kEllipse, {{76, 80}, {107, 111}}},
          {kMid, kEllipse, {{86, 90}, {97, 101}}},
      };
    case CommandIconId::ic_manager:
      return {
          {kDark, kRectangle, {{12, 19}, {37, 44}}},
          {kMid, kRectangle, {{46, 27}, {89, 36}}},
          {kDark, kRectangle, {{12, 51}, {37, 76}}},
          {kMid, kRectangle, {{46, 59}, {89, 68}}},
          {kDark, kRectangle, {{12, 83}, {37, 108}}},
          {kMid, kRectangle, {{46, 91}, {89, 100}}},
          {kGold, kPolygon, {{98, 35}, {105, 43}, {111, 37}, {103, 30}}},
          {kGold, kPolygon, {{111, 42}, {123, 25}, {117, 20}, {105, 38}}},
          {kLight, kEllipse, {{103, 56}, {117, 71}}},
          {kLight, kEllipse, {{103, 88}, {117, 103}}},
      };
    // The beam comes first, so that the opaque lens, which reaches to x = 86, hides its tip at x =
    // 76.
    case CommandIconId::ic_generator:
      return {
          {kBeam, kPolygon, {{76, 72}, {124, 36}, {124, 108}}},
          {kMid, kRectangle, {{12, 48}, {67, 95}}},
          {kDark, kRectangle, {{20, 36}, {43, 47}}},
          {kLight, kEllipse, {{49, 53}, {86, 90}}},
          {kInk, kEllipse, {{58, 62}, {77, 81}}},
      };
    case CommandIconId::ic_sonde:
      return {
          {kRay, kPolygon, {{22, 15}, {48, 39}, {52, 33}, {26, 9}}},
          {kRay, kPolygon, {{102, 9}, {76, 33}, {80, 39}, {106, 15}}},
          {kRay, kPolygon, {{60, 6}, {60, 28}, {68, 28}, {68, 6}}},
          {kDark, kEllipse, {{36, 99}, {91, 116}}},
          {kMid, kRectangle, {{58, 52}, {69, 107}}},
          {kLight, kEllipse, {{46, 30}, {81, 65}}},
          {kDark, kEllipse, {{56, 40}, {71, 55}}},
      };
    case CommandIconId::ic_lux_meter:
      return {
          {kRay, kPolygon, {{25, 15}, {47, 37}, {53, 31}, {31, 9}}},
          {kRay, kPolygon, {{97, 9}, {75, 31}, {81, 37}, {103, 15}}},
          {kRay, kPolygon, {{60, 6}, {60, 26}, {68, 26}, {68, 6}}},
          {kLight, kEllipse, {{47, 32}, {80, 55}}},
          {kMid, kRectangle, {{32, 48}, {95, 111}}},
          {kInk, kRectangle, {{40, 60}, {87, 89}}},
          {kLight, kRectangle, {{46, 70}, {61, 75}}},
          {kLight, kRectangle, {{66, 70}, {81, 75}}},
      };
    // The empty list makes DrawCommandIcon return null. ic_report and ic_stack end here, for
    // example, and so does a new enumerator that gets no case.
    default:
      return {};
  }
}

// Uses the colour that was last set on the canvas, so SetColour has to come first.
void Fill(host::Canvas& canvas, const Shape& shape) {
  switch (shape.kind) {
    case kRectangle:
      return canvas.FillRectangle(shape.points[0], shape.points[1]);
    case kEllipse:
      return canvas.FillEllipse(shape.points[0], shape.points[1]);
    case kPolygon:
      return canvas.FillPolygon(shape.points);
  }
}

}  // namespace

std::unique_ptr<host::Bitmap> DrawCommandIcon(CommandIconId icon) {
  const std::vector<Shape> shapes = ShapesOf(icon);
  if (shapes.empty()) return nullptr;
  const auto colours = host::Canvas::Create(kCanvasSize, kCanvasSize);
  const auto coverage = host::Canvas::Create(kCanvasSize, kCanvasSize);
  if (!colours || !coverage) return nullptr;
  // Both canvases get the same shapes in the same order, so that the colour and the coverage of a
  // pixel come from the same topmost shape. A later shape replaces the coverage below it, which is
  // how clear paint cuts its hole.
  for (const Shape& shape : shapes) {
    const std::uint8_t grey = shape.paint.coverage;
    colours->SetColour(shape.paint.colour);
    // ReduceIcon reads the coverage from the red channel alone.
    coverage->SetColour({grey, grey, grey});
    Fill(*colours, shape);
    Fill(*coverage, shape);
  }
  const auto colour_picture = colours->ToBitmap();
  const auto coverage_picture = coverage->ToBitmap();
  if (!colour_picture || !coverage_picture) return nullptr;
  return ReduceIcon(*colour_picture, *coverage_picture);
}

// Both pictures must have the same size, as the places are worked out from that of colours.
// Columns and rows beyond a multiple of 4 are dropped by the whole-number division.
std::unique_ptr<host::Bitmap> ReduceIcon(const host::Bitmap& colours, const host::Bitmap& coverage) {
  constexpr int kPixels = kReduction * kReduction;
  auto icon = host::Bitmap::Create(colours.Width() / kReduction, colours.Height() / kReduction);
  if (!icon || !icon->AddAlpha()) return nullptr;
  for (int y = 0; y < icon->Height(); ++y) {
    for (int x = 0; x < icon->Width(); ++x) {
      int r = 0, g = 0, b = 0, covered = 0;
      for (int i = 0; i < kPixels; ++i) {
        // Goes through the block row by row: for x = 2, y = 1 and i = 6 this is pixel (10, 5).
        const int from_x = kReduction * x + i % kReduction, from_y = kReduction * y + i / kReduction;
        const host::Rgb8 colour = colours.Pixel(from_x, from_y);
        r += colour.r;
        g += colour.g;
        b += colour.b;
        covered += coverage.Pixel(from_x, from_y).r;
      }
      const int alpha = covered / kPixels;
      // An alpha of 0 would be a division by zero in restore.
      if (alpha == 0) continue;
      // What lies over black has lost as much brightness as it leaves uncovered.
      const auto restore = [alpha](int sum) {
        // If half of a block is covered by an opaque red of 127, the sum is 1016, its mean 63 and
        // the alpha 127; 63 * 255 / 127 gives 126, nearly the full red again. The limit catches
        // colours brighter than their coverage allows, which would wrap in the cast.
        return static_cast<std::uint8_t>(std::min(sum / kPixels * 255 / alpha, 255));
      };
      icon->SetPixel(x, y, {restore(r), restore(g), restore(b)});
      icon->SetAlpha(x, y, static_cast<std::uint8_t>(alpha));
    }
  }
  return icon;
}

}  // namespace halvo
