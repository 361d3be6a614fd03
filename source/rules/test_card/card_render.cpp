/*
 * Turns a canvas into bytes by mapping each pixel's centre through the window onto the card and
 * asking the pattern and the compositor for its colour. What depends on the column alone is worked
 * out once per call and reused for every row. RenderCard divides the picture into stretches of
 * rows that run in parallel, each writing to its own part of one buffer.
 */
#include "rules/test_card/card_render.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/geometry/parallel.h"
#include "rules/test_card/canvas_compositor.h"

namespace halvo {
namespace {

double FilterOf(const TestPatternCardParams& params, const CardRenderRequest& request) {
  const CardWindow& window = request.window;
  // Card pixels per output pixel, in the coarser direction: a card 1920 wide, shown from 0 to 1 in
  // 480 pixels, gives 4. The absolute values allow for a mirrored window.
  const double footprint = std::max(params.width * std::abs(window.u_max - window.u_min) / request.width,
                                    params.height * std::abs(window.v_max - window.v_min) / request.height);
  // Baked cards get a wider minimum, and so softer lines, than the 0.75 of ClampSampleFilter.
  if (request.bake) return std::min(std::max(footprint, 2.5), 8.0);
  return ClampSampleFilter(footprint);
}

std::uint8_t PlainByte(double channel) {
  // Written so that NaN fails the comparison and becomes 0. Adding 0.5 rounds: 0.5 gives 128.
  return static_cast<std::uint8_t>((channel > 0 ? std::min(channel, 1.0) : 0) * 255 + 0.5);
}

}  // namespace

void RenderCardRows(const TestPatternCanvas& canvas, const CardRenderRequest& request, std::int32_t first,
                    std::int32_t end, std::uint8_t* output) {
  if (request.width <= 0 || request.height <= 0 || !output) return;
  // A named local, because the pattern refers to it for the whole call.
  const TestPatternCardParams base = request.bake ? BakeCardParams(canvas.params) : canvas.params;
  const CardPattern pattern(base, FilterOf(base, request));
  const CardWindow& window = request.window;
  const bool whole_card = request.bake && window == CardWindow();

  // Where a pixel's centre lies on the card, as a fraction.
  const auto fraction = [whole_card](std::int32_t pixel, std::int32_t size, double low, double high) {
    // With a window from 0.5 to 1 and 4 pixels, pixel 0 lies at 0.5 * 0.5 / 4 + 0.5 = 0.5625.
    return whole_card ? (pixel + 0.5) / size : (pixel + 0.5) * (high - low) / size + low;
  };
  const auto on_card = [](double f) { return f >= 0 && f <= 1; };
  std::vector<CardPattern::Line> columns;
  std::int32_t first_column = 0;
  for (std::int32_t column = 0; column < request.width; ++column) {
    const double u = fraction(column, request.width, window.u_min, window.u_max);
    if (on_card(u)) {
      columns.push_back(pattern.Column(u * base.width));
    } else if (columns.empty()) {
      // Fractions run in one direction, so the columns on the card are contiguous and the count of
      // those before them is enough to place them.
      ++first_column;
    }
  }

  const std::size_t bytes = request.channels == 3 ? 3 : 4;
  for (std::int32_t row = std::max(first, 0); row < std::min(end, request.height); ++row) {
    // Counted from the `first` passed in, even if it is negative and the loop starts at 0.
    std::uint8_t* const line = output + static_cast<std::size_t>(row - first) * request.RowBytes();
    // Clearing comes before the test of v, so that rows and columns outside of the card stay
    // black.
    std::fill_n(line, request.RowBytes(), 0);
    if (bytes == 4) {
      for (std::int32_t column = 0; column < request.width; ++column) line[column * 4 + 3] = 255;
    }
    const double v = fraction(row, request.height, window.v_min, window.v_max);
    if (!on_card(v)) continue;
    const CardPattern::Line across = pattern.Row(v * base.height);
    std::uint8_t* pixel = line + first_column * bytes;
    for (const CardPattern::Line& down : columns) {
      Colour colour = pattern.ColourAt(down, across);
      CompositeLayers(canvas, pattern, down.at, across.at, colour);
      for (int c = 0; c < 3; ++c)
        pixel[c] = request.encode ? LinearToSRGBByte(colour[c]) : PlainByte(colour[c]);
      pixel += bytes;
    }
  }
}

std::optional<std::vector<std::uint8_t>> RenderCard(const TestPatternCanvas& canvas,
                                                    const CardRenderRequest& request,
                                                    const std::function<bool()>& cancelled) {
  constexpr std::int32_t kRowsOfATask = 16;
  const std::int32_t height = std::max(request.height, 0);
  // The width is tested first, as a negative one would turn into a huge size in RowBytes.
  std::vector<std::uint8_t> picture(request.width > 0 ? request.RowBytes() * height : 0);
  std::atomic<bool> stop = false;
  const auto render = [&](std::size_t begin, std::size_t end) {
    for (std::size_t task = begin; task < end; ++task) {
      // Asked between tasks only: one that has begun finishes its rows. The shared flag makes the
      // other threads stop as well.
      if (stop || (cancelled && cancelled())) {
        stop = true;
        return;
      }
      const std::int32_t first = static_cast<std::int32_t>(task) * kRowsOfATask;
      RenderCardRows(canvas, request, first, std::min(first + kRowsOfATask, height),
                     picture.data() + request.RowBytes() * first);
    }
  };
  // Rounded up: 1080 rows make 68 tasks, the last with 8 rows.
  if (!picture.empty()) ForStretches((height + kRowsOfATask - 1) / kRowsOfATask, 1, render);
  // Cancelling gives no value, whereas a request without any area gives an empty picture.
  if (stop) return {};
  return picture;
}

}  // namespace halvo
