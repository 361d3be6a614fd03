// Everything that a projector's test card is drawn from, as the user set it. Limits apply where values are
// used.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "rules/pictures/colour.h"

namespace halvo {

// Places are fractions of the free room: 0 is left or top, 1 is right or bottom. Sizes are fractions of the
// card.
struct CustomTextSlot {
  bool show = true;
  std::string text;
  double x = 0.04;
  double y = 0.78;
  double size = 0.035;
  double alpha = 1;
};

struct ImageSlot {
  bool show = true;
  double x = 0.96;
  double y = 0.06;
  double size = 0.12;
  double alpha = 1;
};

struct TestPatternSettings {
  std::int32_t disp_w = 1920;
  std::int32_t disp_h = 1080;
  std::int32_t ratio_w = 0;  // 0: by the size of the card
  std::int32_t ratio_h = 0;
  std::int32_t pixel_scale = 1;  // of all lengths in pixels

  double line_width = 1;
  std::int32_t grid_step = 100;
  std::int32_t circle_skip = 1;  // grid steps without a circle between two circles
  std::int32_t arrow_height = 60;
  double arrow_border = 1;

  bool show_frame = true;
  bool show_axes = true;
  bool show_axis_arrows = true;
  bool show_grid = true;
  bool show_grid_arrows = true;
  bool show_diagonals = true;
  bool show_diag_arrows = true;
  bool show_circles = true;
  bool monochrome = false;
  bool invert = false;

  Colour bg{0.25, 0.25, 0.25};
  Colour frame{1, 0, 1};
  Colour axes{1, 0, 1};
  Colour grid{1, 1, 1};
  Colour arrow_fill{0, 0, 1};
  Colour arrow_border_color{1, 1, 1};
  Colour grid_arrow_fill{1, 0, 1};
  Colour diag{0, 0, 1};
  std::array<Colour, 3> circle_colors{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

  bool tint = true;  // legible black on white, whatever the colours below
  Colour text_color{1, 1, 1};
  double text_alpha = 1;
  double text_border = 2;
  Colour text_border_color{0, 0, 0};
  double text_scale = 0.7;  // of the name

  bool show_name = true;
  std::string name = "Projector 01";
  double name_x = 0.5;
  double name_y = 0.5;
  double name_height = 0.7;
  double name_alpha = 1;

  bool show_model = true;
  std::string model;
  double model_x = 0.5;
  double model_y = 0.5;
  double model_size = 0.08;
  double model_alpha = 0.5;

  bool show_lens = true;
  std::string lens;
  double lens_x = 0.5;
  double lens_y = 0.96;
  double lens_size = 0.035;
  double lens_alpha = 0.6;

  bool show_res = true;
  double res_x = 0.04;
  double res_y = 0.96;
  double res_size = 0.05;

  bool show_ratio = true;
  double ratio_x = 0.96;
  double ratio_y = 0.95;
  double ratio_size = 0.05;

  std::array<CustomTextSlot, 3> custom_texts{
      {{.text = "", .y = 0.78}, {.text = "", .y = 0.78 + 0.06}, {.text = "", .y = 0.9}}};
  std::array<ImageSlot, 3> images{{{.x = 0.04}, {}, {.y = 0.82}}};
};

}  // namespace halvo
