/*
 * Puts lower limits on the settings and turns them into the numbers a card is drawn from. Line
 * width, grid step and arrow sizes are limited first and then multiplied by the pixel scale, while
 * the card's own size and the skipping of circles stay unscaled.
 */
#include "rules/test_card/card_params.h"

#include <algorithm>

namespace halvo {

TestPatternCardParams DeriveCardParams(const TestPatternSettings& settings) {
  const double scale = PixelScale(settings);
  TestPatternCardParams params;
  params.width = std::max(settings.disp_w, 1);
  params.height = std::max(settings.disp_h, 1);
  // The limit holds before scaling: a width of 0.1 at scale 2 becomes 0.25 * 2 = 0.5.
  params.line_width = std::max(settings.line_width, 0.25) * scale;
  params.grid_step = std::max(settings.grid_step, 4) * scale;
  params.circle_skip = std::max(settings.circle_skip, 0);
  params.arrow_height = std::max(settings.arrow_height, 4) * scale;
  params.arrow_border = std::max(settings.arrow_border, 0.0) * scale;
  // The order must follow the Element enum, which indexes this array.
  params.shows = {settings.show_frame,       settings.show_axes,        settings.show_axis_arrows,
                  settings.show_grid,        settings.show_grid_arrows, settings.show_diagonals,
                  settings.show_diag_arrows, settings.show_circles};
  const auto& circles = settings.circle_colors;
  // The order must follow the Paint enum; the three circle colours come last, from kFirstCircle
  // on.
  params.colors = {settings.bg,
                   settings.frame,
                   settings.axes,
                   settings.grid,
                   settings.arrow_fill,
                   settings.arrow_border_color,
                   settings.grid_arrow_fill,
                   settings.diag,
                   circles[0],
                   circles[1],
                   circles[2]};
  return params;
}

TestPatternCardParams BakeCardParams(TestPatternCardParams params) {
  // Works on the scaled width, so 0.25 at scale 4 is already 1 and stays.
  params.line_width = std::max(params.line_width, 1.0);
  return params;
}

double ClampSampleFilter(double width) {
  return std::clamp(width, 0.75, 8.0);
}

std::int32_t PixelScale(const TestPatternSettings& settings) {
  return std::clamp(settings.pixel_scale, 1, 4);
}

}  // namespace halvo
