// What a projector does optically: image width, distance, throw ratio, pixel size and illuminance from
// whichever of them the user gives.
//
// Lengths are in the state's own unit (the host's centimetres at a length scale of 100 units per metre; a
// scale of 0 or below means metres). Pixel sizes are millimetres, illuminances lux, light output lumens.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/lens/lens_throw_windows.h"

namespace halvo {

struct OpticsState {
  LensThrowList relations;  // of the projector; keep it between solves, it holds the parsed formulas
  std::int32_t projector_id = 0;
  bool database_mode = false;   // a catalogue model, not a custom projector
  bool database_ready = false;  // and its record was found
  std::int32_t spec_lens_id = 0;
  std::int32_t node_lens_id = 0;  // the lens that the user chose
  bool lens_locked = false;
  bool use_formula_range = false;
  double custom_minimum = 0.01;
  double custom_maximum = 1.5;
  std::int32_t matrix_h = 1920;
  std::int32_t matrix_v = 1080;
  std::int32_t pixel_factor = 1;
  double lumens = 0;
  bool apply_light_loss = false;
  // A lens's window can move with the image's width. Follow it until both rest; else for two steps.
  bool follow_window = false;
  bool keep_lens = false;  // the width gives way to the chosen lens, even if another one makes it
  double length_scale = 100;
};

struct OpticsRequest {
  std::int32_t mode = kWidthMode;
  bool hold =
      false;  // outside distance mode: the ratio isn't clamped to the lens, no request width is reported
  double width = 0;
  double remembered_width = 0;  // as last typed; counts in width mode
  double distance = 0;
  double pixel_target = 0;
  double illuminance_target = 0;
  double ratio = 0;
  double measured_distance = 0;   // to the target in the scene; 0 without one
  std::int32_t lens_mounted = 0;  // stands for the cover count when none is counted
};

struct OpticsSolution {
  double width = 0;
  double distance = 0;
  double ratio = 0;
  double pixel_size = 0;
  double illuminance = 0;  // the target when the projector has no lumens
  double image_height = 0;
  double working_width = 0;     // that the request asked for
  double working_distance = 0;  // the distance, clamped to what the lens allows at the working width
  double pixel_target = 0;
  double illuminance_target = 0;
  bool request_width_set = false;
  double request_width = 0;
  ThrowRatioRange range;
  double distance_minimum = 0;
  double distance_maximum = 0;
  double lumens_after_loss = 0;
  double light_loss = 0;          // percent
  std::int32_t cover_count = -1;  // -1: not counted
  OpticsStatus status = kFeasible;
  std::int32_t pixels_across = 0;
  std::int32_t pixels_down = 0;
  std::vector<LensThrowWindow> windows;
  std::int32_t node_lens_index = -1;  // in windows
};

OpticsSolution SolveOptics(const OpticsState& state, const OpticsRequest& request);

// The throw ratios that the projector may use at a width.
ThrowRatioRange ResolveThrowWindow(const OpticsState& state, std::int32_t mode, double width,
                                   double formula_distance);

// Moves a width whose ratio lies between the windows of all lenses to the nearest window.
double ReselectLensForRatio(const OpticsState& state, std::int32_t mode, double formula_distance,
                            double width, double distance);

// The nearest width that the lens can make at a distance.
double ClampWidthToLensWindow(const OpticsState& state, std::int32_t mode, double formula_distance,
                              double width, double distance);

struct ScreenWidthInput {
  bool ok = false;
  double typed_width = 0;
  double width = 0;
  double ratio = 0;
};

ScreenWidthInput ScreenWidthInputCore(const OpticsState& state, std::int32_t mode, double formula_distance,
                                      double typed_width, double current_width, double current_ratio,
                                      double measured_distance);

// 1 or 0 for a locked lens of the catalogue, -1 for everything else.
std::int32_t LensWindowHoldsRatio(const OpticsState& state, std::int32_t mode, double width,
                                  double formula_distance, double ratio);

struct RatioOfWidth {
  double ratio = 0;
  bool ok = false;
};

RatioOfWidth ThrowRatioOfWidth(const OpticsState& state, double width, double distance);

// What a projector would show at another distance, for the mode that the user works in.
struct DistanceReadout {
  double width = 0;
  double ratio = 0;
  double distance = 0;
  bool has_pixel_size = false;
  double pixel_size = 0;
  bool has_illuminance = false;
  double illuminance = 0;
  bool valid = false;
};

DistanceReadout OpticsReadout(const OpticsState& state, const OpticsRequest& request, double distance);

}  // namespace halvo
