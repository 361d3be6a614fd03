/*
 * Finds the colour of a test card at one point by painting over the colour of its pattern: first
 * the texts below the pictures, then the pictures, the remaining texts and the frame, and last the
 * grey and inverted switches. Pictures and text coverage are both read through Texels.
 * SupersampleCanvas takes one such colour for a small footprint and averages a grid of them for a
 * large one. No state is kept between calls.
 */
#include "rules/test_card/canvas_compositor.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace halvo {
namespace {

// The four texels around a point, with their weights. Texels beyond the picture have none.
struct Texels {
  std::array<std::size_t, 4> index{};
  std::array<double, 4> weight{};
  int count = 0;

  // x and y count from the centre of the first texel, so callers take off 0.5. At (2.25, 5)
  // columns 2 and 3 of row 5 weigh 0.75 and 0.25, and row 6 drops out with weight 0.
  Texels(std::int32_t width, std::int32_t height, double x, double y) {
    const double column = std::floor(x);
    const double row = std::floor(y);
    // The negated test also refuses NaN, and it keeps the casts below in range. -1 is let in
    // because its right or lower neighbour is still inside.
    if (!(column >= -1 && column < width && row >= -1 && row < height)) return;
    const auto c = static_cast<std::int32_t>(column);
    const auto r = static_cast<std::int32_t>(row);
    const double fx = x - column;
    const double fy = y - row;
    Add(width, height, c, r, (1 - fx) * (1 - fy));
    Add(width, height, c + 1, r, fx * (1 - fy));
    Add(width, height, c, r + 1, (1 - fx) * fy);
    Add(width, height, c + 1, r + 1, fx * fy);
  }

 private:
  // Weights left out are not made up for, so the sum falls below 1 at the rim and the edge fades.
  void Add(std::int32_t width, std::int32_t height, std::int32_t column, std::int32_t row, double w) {
    if (w == 0 || column < 0 || column >= width || row < 0 || row >= height) return;
    index[count] = static_cast<std::size_t>(row) * width + column;
    weight[count++] = w;
  }
};

void PaintPicture(const TestPatternImageLayer& layer, bool linear, double x, double y, Colour& colour) {
  const double gx = x - layer.left;
  const double gy = y - layer.top;
  if (!(gx >= -1 && gy >= -1 && gx <= layer.width + 1 && gy <= layer.height + 1)) return;
  const TestPatternPicture& picture = *layer.picture;
  // A picture 400 wide on a layer 200 wide turns gx = 50 into 50 * 2 - 0.5 = 99.5, halfway between
  // texels 99 and 100.
  const Texels texels(picture.width, picture.height, gx * (picture.width / layer.width) - 0.5,
                      gy * (picture.height / layer.height) - 0.5);
  std::array<double, 4> sum{};  // the colour is multiplied by its alpha
  for (int i = 0; i < texels.count; ++i) {
    const std::uint8_t* const texel = &picture.pixels[texels.index[i] * 4];
    for (int c = 0; c < 4; ++c) sum[c] += texels.weight[i] * texel[c];
  }
  // Nothing to paint, and the division below needs an alpha above 0.
  if (!(sum[3] > 0)) return;
  Colour straight;
  for (int c = 0; c < 3; ++c) {
    // Both sums are on the scale to 255, so 64 over 128 gives 0.5. The curve to linear light
    // bends, so it may only be applied after this division.
    straight[c] = sum[c] / sum[3];
    if (linear) straight[c] = SRGBToLinear(straight[c]);
  }
  Paint(colour, straight, std::clamp(sum[3] * layer.opacity / 255, 0.0, 1.0));
}

void PaintText(const TestPatternTextImage& text, double x, double y, Colour& colour) {
  const TextRaster& raster = *text.raster;
  const double dx = x - raster.x;
  const double dy = y - raster.y;
  // ink.right is the last inked pixel and ends at right + 1, so 2 leaves the same margin of one
  // pixel as on the left.
  if (!(dx >= text.ink.left - 1 && dx <= text.ink.right + 2 && dy >= text.ink.top - 1 &&
        dy <= text.ink.bottom + 2)) {
    return;
  }
  const double fill = SampleCoverage(raster.fill, raster.width, raster.height, dx, dy);
  if (!raster.outline.empty() && fill < 1) {
    const double outline = SampleCoverage(raster.outline, raster.width, raster.height, dx, dy);
    // Weighted by what the fill leaves free: with a fill of 0.25, a full outline counts 0.75.
    Paint(colour, text.outline_colour, std::clamp(outline * (1 - fill) * text.outline_opacity, 0.0, 1.0));
  }
  if (fill > 0) Paint(colour, text.fill_colour, std::clamp(fill * text.fill_opacity, 0.0, 1.0));
}

}  // namespace

double SampleCoverage(std::span<const std::uint8_t> plane, std::int32_t width, std::int32_t height, double x,
                      double y) {
  const Texels texels(width, height, x - 0.5, y - 0.5);
  double sum = 0;
  for (int i = 0; i < texels.count; ++i) sum += texels.weight[i] * plane[texels.index[i]];
  return sum / 255;
}

void CompositeLayers(const TestPatternCanvas& canvas, const CardPattern& pattern, double x, double y,
                     Colour& colour) {
  const std::span texts(canvas.text_images);
  // The limit keeps first() and subspan() inside the list.
  const std::size_t below = std::min(canvas.picture_position, texts.size());
  for (const TestPatternTextImage& text : texts.first(below)) {
    if (text.enabled) PaintText(text, x, y, colour);
  }
  for (const TestPatternImageLayer& layer : canvas.image_layers) {
    if (layer.enabled) PaintPicture(layer, canvas.linear_pictures, x, y, colour);
  }
  for (const TestPatternTextImage& text : texts.subspan(below)) {
    if (text.enabled) PaintText(text, x, y, colour);
  }
  // Painted after the layers, so texts and pictures do not cover it.
  pattern.PaintFrame(colour, x, y);
  // The weights add up to 1, so greys and white keep their level.
  if (canvas.monochrome) colour.fill(0.2126 * colour[0] + 0.7152 * colour[1] + 0.0722 * colour[2]);
  if (canvas.invert) {
    for (double& channel : colour) channel = 1 - channel;
  }
}

Colour CompositeCanvasLayers(const TestPatternCanvas& canvas, const TestPatternCardParams& base, double x,
                             double y, double filter) {
  const CardPattern pattern(base, filter);
  Colour colour = pattern.ColourAt(pattern.Column(x), pattern.Row(y));
  CompositeLayers(canvas, pattern, x, y, colour);
  return colour;
}

Colour SupersampleCanvas(const TestPatternCanvas& canvas, double x, double y, double footprint) {
  constexpr double kWidestFilter = 8;
  if (!(footprint > kWidestFilter)) return CompositeCanvasLayers(canvas, canvas.params, x, y, footprint);
  // A footprint of 20 gives n = 3 and 9 samples, 6.67 apart. The cap of 4 holds the cost at 16
  // samples, and is applied before the cast so that a huge footprint still fits an int.
  const int n = static_cast<int>(std::min(std::ceil(footprint / kWidestFilter), 4.0));
  const double step = footprint / n;
  Colour sum{};
  for (int i = 0; i < n; ++i) {
    for (int j = 0; j < n; ++j) {
      const Colour sample =
          CompositeCanvasLayers(canvas, canvas.params, x - footprint / 2 + (i + 0.5) * step,
                                y - footprint / 2 + (j + 0.5) * step, std::min(step, kWidestFilter));
      for (int c = 0; c < 3; ++c) sum[c] += sample[c];
    }
  }
  for (double& channel : sum) channel /= n * n;
  return sum;
}

}  // namespace halvo
