/*
 * Solves image width, distance, ratio, light and pixel figures for one request against a
 * projector's state. SolveOptics builds a Solve whose steps run in a fixed order: the request
 * gives a working width, the lens limits width and ratio, the distance follows, and the report
 * steps derive the remaining figures. The steps hand width, ratio and distance on through shared
 * members, so each depends on those before it. The smaller functions below answer single questions
 * without a full solve; some share Projector, which floors the state's figures and looks up the
 * built lens.
 */
#include "engine/lens/optics.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/clamped.h"
#include "engine/lens/lens_range.h"
#include "engine/lens/optics_lengths.h"
#include "projectordatabase/catalogue/queries.h"

namespace halvo {
namespace {

constexpr double kSmallestPixel = 0.001;      // millimetres
constexpr double kSmallestIlluminance = 0.1;  // lux
// Bounds the search for a width, should width and light loss keep moving each other.
constexpr int kIlluminancePasses = 8;

// What every calculation of a state needs, put in order once.
struct Projector {
  // Floors of 1 keep later divisions by the matrix and pixel counts away from zero. The lens
  // points into the state's relation list and the state is held by reference, so the state must
  // outlive this object.
  explicit Projector(const OpticsState& s)
      : state(s),
        lengths(s.length_scale),
        h(std::max(1, s.matrix_h)),
        v(std::max(1, s.matrix_v)),
        pixel_factor(std::max(1, s.pixel_factor)) {
    if (s.database_mode && s.database_ready && s.spec_lens_id > 0) {
      lens = s.relations.Find(s.projector_id, s.spec_lens_id);
    }
  }

  // A custom projector, a locked lens or a missing projector id rules out a change.
  bool MayChangeLens() const { return state.database_mode && !state.lens_locked && state.projector_id > 0; }

  // Without a catalogue record, a found lens or the wish to apply losses, the loss is 0 and the
  // full output counts.
  double LightLossAt(double ratio) const {
    if (!state.database_ready || !state.apply_light_loss || !lens) return 0;
    return LensLightLossPercent(lens->loss_wide, lens->loss_tele, lens->commercial_minimum,
                                lens->commercial_maximum, ratio)
        .percent;
  }

  // The loss is a percentage capped at 100, so the output can't turn negative: 5000 lumens at 20
  // percent leave 4000. A loss of 0 or below changes nothing.
  double LumensAfter(double loss) const {
    if (!(state.lumens > 0)) return 0;
    return loss > 0 ? state.lumens * (1 - std::min(100.0, loss) / 100) : state.lumens;
  }

  const OpticsState& state;
  OpticsLengths lengths;
  double h;
  double v;
  double pixel_factor;
  const LensThrow* lens = nullptr;  // the built one, when the catalogue has it
};

// Illuminance is lumens over image area, and the area is width squared times v / h, which is
// solved here for the width. For 10000 lumens, 100 lux and 1920 x 1080, lux_by_shape is 56.25 and
// the width is sqrt(177.8), about 13.33 m.
double WidthForLux(const Projector& projector, double measured_distance, double ratio, double illuminance) {
  const OpticsLengths& lengths = projector.lengths;
  const double lux_by_shape = illuminance * projector.v / projector.h;
  const auto width_for = [&](double lumens) {
    return std::max(lengths.width_floor, lengths.per_metre * std::sqrt(lumens / lux_by_shape));
  };
  double width = width_for(projector.state.lumens);
  if (!projector.state.database_ready) return width;

  // The light loss depends on the ratio, and the ratio on the width.
  for (int pass = 0; pass < kIlluminancePasses; ++pass) {
    // With a target the distance is fixed, so a new width means a new ratio and perhaps another
    // loss. Without one the ratio stays, and the loss with it.
    if (measured_distance > lengths.minimum) ratio = measured_distance / width;
    const double previous = width;
    width = width_for(projector.LumensAfter(projector.LightLossAt(ratio)));
    if (std::abs(width - previous) < lengths.illuminance_tolerance) break;
  }
  return width;
}

// The ratio that the built lens has at a distance, by its formulas; the given one when they have no value.
double RatioByDistance(const Projector& projector, double ratio, double distance) {
  if (!projector.lens || !projector.lens->has_formulas || !projector.state.use_formula_range) return ratio;
  // The variables take the distance in metres, so the state's unit is divided out first; the width
  // is passed as 0.
  const FormulaVariables variables(static_cast<std::int32_t>(projector.h),
                                   static_cast<std::int32_t>(projector.v), 0,
                                   distance / projector.lengths.per_metre);
  const double wide = projector.lens->wide_by_distance.Evaluate(variables).value;
  const double tele = projector.lens->tele_by_distance.Evaluate(variables).value;
  if (wide > 0 && tele > 0) return Clamped(ratio, std::min(wide, tele), std::max(wide, tele));
  return wide > 0 ? wide : tele > 0 ? tele : ratio;
}

// The steps of a solve share these figures.
class Solve {
 public:
  // Members are initialised in the order of their declaration: lengths_ refers into projector_,
  // and follows_target_ reads lengths_, so projector_ has to stay first.
  Solve(const OpticsState& state, const OpticsRequest& request)
      : projector_(state),
        lengths_(projector_.lengths),
        request_(request),
        by_distance_(request.mode == kDistanceMode),
        follows_target_(request.measured_distance > lengths_.minimum),
        lenses_(state, request.mode, std::max(0.0, request.distance)) {}

  // Moves the result out at the end, so an object serves for one run.
  OpticsSolution Run() {
    Start();
    ChooseWorkingWidth();
    FitWidthToLens();
    FitRatioToLens();
    ResolveDistance();
    ReportLenses();
    ReportLight();
    ReportImage();
    return std::move(result_);
  }

 private:
  // Fills gaps in the request: a missing ratio becomes the lower commercial bound of the built
  // lens, or 1 without a lens, and a missing distance follows from ratio and width. The floor
  // under the illuminance target also keeps WidthForLux from dividing by zero.
  void Start() {
    ratio_ = 1;
    if (request_.ratio > 0) {
      ratio_ = request_.ratio;
    } else if (const LensThrow* lens = projector_.lens) {
      ratio_ = quern::OrderedThrowWindow(lens->commercial_minimum, lens->commercial_maximum).low;
    }
    width_ = request_.width > 0 ? request_.width : lengths_.default_width;
    distance_ = request_.distance > 0 ? request_.distance : ratio_ * width_;
    result_.pixel_target = std::max(kSmallestPixel, request_.pixel_target);
    result_.illuminance_target = std::max(kSmallestIlluminance, request_.illuminance_target);
  }

  // The width that the request asks for, whatever the lens says.
  void ChooseWorkingWidth() {
    switch (request_.mode) {
      case kWidthMode:
        if (request_.remembered_width > lengths_.minimum) width_ = request_.remembered_width;
        break;
      case kDistanceMode:
        ratio_ = RatioByDistance(projector_, ratio_, distance_);
        width_ = std::max(lengths_.width_floor, distance_ / ratio_);
        break;
      case kPixelSizeMode:
        // Pixel size times the pixels across gives the width in millimetres, then converted to the
        // state's unit. Pixels of 1 mm on a matrix 1920 wide make 1.92 m, or 3.84 m at a pixel
        // factor of 2.
        width_ = std::max(lengths_.width_floor, result_.pixel_target * projector_.h *
                                                    projector_.pixel_factor / lengths_.millimetres);
        break;
      case kIlluminanceMode:
        // Without lumens no width can be derived from the illuminance, so the one from Start
        // stays.
        if (projector_.state.lumens > 0) {
          width_ = WidthForLux(projector_, request_.measured_distance, ratio_, result_.illuminance_target);
        }
        break;
      default:
        break;
    }
    // Kept before the lens has its say, because ReportLenses needs the wish as well as the
    // outcome.
    result_.working_width = width_;
    working_range_ = lenses_.RangeAt(width_);  // here, while the windows for this width are needed anyway
  }

  // Only a target fixes the distance and so forces the width to give way. Without one the distance
  // can still follow the width, and in distance mode the width is itself derived later.
  void FitWidthToLens() {
    if (by_distance_) return;
    if (follows_target_) width_ = lenses_.ClampWidth(width_, request_.measured_distance);
    width_ = std::max(lengths_.width_floor, width_);
  }

  void FitRatioToLens() {
    // Asked anew, since FitWidthToLens may have moved the width. It comes before the return for
    // hold, so that the range is reported in that case too.
    result_.range = lenses_.RangeAt(width_);
    if (request_.hold && !by_distance_) return;
    ratio_ = Clamped(ratio_, result_.range.minimum, result_.range.maximum);
    if (!projector_.MayChangeLens()) return;
    // The projector's range can be wider than the window of the lens the user chose, so the ratio
    // is clamped a second time. A lens without a window, or without known bounds, leaves it as it
    // is.
    if (const auto* window = FindLensWindow(lenses_.WindowsAt(width_), projector_.state.node_lens_id)) {
      const RatioBounds bounds = ThrowWindowBounds(*window);
      if (bounds.ok) ratio_ = Clamped(ratio_, bounds.low, bounds.high);
    }
  }

  void ResolveDistance() {
    if (by_distance_) {
      // FitRatioToLens may have changed the ratio since the width was derived. At a distance of
      // 600, a ratio clamped from 2 to 1.5 widens the image from 300 to 400.
      width_ = std::max(lengths_.width_floor, distance_ / ratio_);
      result_.working_width = width_;
    }
    if (follows_target_) {
      distance_ = request_.measured_distance;
      // The real distance wins over the clamped ratio, so ratio, width and distance agree again.
      if (!by_distance_) ratio_ = std::max(kNoRatio, distance_ / width_);
    } else {
      distance_ = std::max(lengths_.width_floor, ratio_ * width_);
    }
    result_.width = width_;
    result_.distance = distance_;
    result_.ratio = ratio_;
  }

  void ReportLenses() {
    const OpticsState& state = projector_.state;
    result_.windows = lenses_.WindowsAt(width_);
    if (const auto* window = FindLensWindow(result_.windows, state.node_lens_id)) {
      // The index is a pointer difference, so the window must be found in result_.windows itself
      // and not in another list.
      result_.node_lens_index = static_cast<std::int32_t>(window - result_.windows.data());
    }
    if (projector_.MayChangeLens()) result_.cover_count = CountLensesCovering(result_.windows, ratio_);
    // A count of 0 is a real answer and is used; only a negative one, meaning not counted, falls
    // back to the request's lens_mounted.
    result_.status =
        StatusFromCoverCount(result_.cover_count >= 0 ? result_.cover_count : request_.lens_mounted,
                             !state.database_mode, state.projector_id > 0);

    result_.working_distance = distance_;
    if (!(result_.working_width > lengths_.minimum)) return;
    if (working_range_.valid) {
      // The range belongs to the working width, not the final one. For a width of 400 and ratios
      // from 1.2 to 1.8, a distance of 800 becomes 720.
      result_.working_distance = Clamped(distance_, working_range_.minimum * result_.working_width,
                                         working_range_.maximum * result_.working_width);
    }
  }

  // Runs after ResolveDistance because the loss depends on the final ratio. The area is in square
  // metres: 9000 lumens on a 4 m wide 16:9 image, 9 square metres, give 1000 lux.
  void ReportLight() {
    result_.light_loss = projector_.LightLossAt(ratio_);
    result_.lumens_after_loss = projector_.LumensAfter(result_.light_loss);
    const double width_m = width_ / lengths_.per_metre;
    result_.illuminance =
        projector_.state.lumens > 0
            ? result_.lumens_after_loss / (projector_.v / projector_.h * (width_m * width_m))
            : result_.illuminance_target;
  }

  void ReportImage() {
    const double pixels = projector_.h * projector_.pixel_factor;
    result_.pixel_size = lengths_.millimetres * width_ / pixels;
    result_.image_height = std::max(0.0, projector_.v / projector_.h * width_);
    result_.distance_minimum = std::max(0.0, result_.range.minimum * width_);
    result_.distance_maximum = std::max(0.0, result_.range.maximum * width_);
    result_.pixels_across = WholePart(pixels);
    result_.pixels_down = WholePart(projector_.v * projector_.pixel_factor);
    result_.request_width_set = by_distance_ || !request_.hold;
    if (result_.request_width_set) result_.request_width = result_.working_width;
  }

  Projector projector_;
  const OpticsLengths& lengths_;
  const OpticsRequest& request_;
  bool by_distance_;
  bool follows_target_;
  LensRange lenses_;
  double ratio_ = 0;
  double width_ = 0;
  double distance_ = 0;
  ThrowRatioRange working_range_;
  OpticsSolution result_;
};

}  // namespace

OpticsSolution SolveOptics(const OpticsState& state, const OpticsRequest& request) {
  return Solve(state, request).Run();
}

// Without a measured distance, the current width and ratio supply one: 400 at 1.5 gives 600, so a
// typed width of 300 that the lens can make has a ratio of 2. The typed value is returned beside
// the clamped one, and ok stays false when width or distance is too short.
ScreenWidthInput ScreenWidthInputCore(const OpticsState& state, std::int32_t mode, double formula_distance,
                                      double typed_width, double current_width, double current_ratio,
                                      double measured_distance) {
  const double shortest = OpticsLengths(state.length_scale).minimum;
  const double distance = measured_distance > shortest
                              ? measured_distance
                              : std::max(shortest, current_width) * std::max(kNoRatio, current_ratio);
  const double typed = std::max(0.0, typed_width);
  const double width = ClampWidthToLensWindow(state, mode, formula_distance, typed, distance);
  if (!(width > shortest) || !(distance > shortest)) return {};
  return {true, typed, width, distance / width};
}

std::int32_t LensWindowHoldsRatio(const OpticsState& state, std::int32_t mode, double width,
                                  double formula_distance, double ratio) {
  const Projector projector(state);
  if (!projector.lens || !state.lens_locked) return -1;
  ThrowRatioRange range =
      ResolveThrowWindow(state, mode, std::max(projector.lengths.minimum, width), formula_distance);
  // Without a valid range at this width, the published commercial bounds decide.
  if (!range.valid) {
    const quern::ThrowWindow published =
        quern::OrderedThrowWindow(projector.lens->commercial_minimum, projector.lens->commercial_maximum);
    range.minimum = published.low;
    range.maximum = published.high;
  }
  // The margin of 0.01 percent absorbs rounding at the ends: a window from 1.2 to 1.8 accepts
  // 1.19988 to 1.80018.
  return range.minimum * 0.9999 <= ratio && ratio <= range.maximum * 1.0001 ? 1 : 0;
}

RatioOfWidth ThrowRatioOfWidth(const OpticsState& state, double width, double distance) {
  const OpticsLengths lengths(state.length_scale);
  if (!state.database_mode || state.lens_locked) return {};
  if (!(distance > lengths.minimum) || !(width > lengths.width_floor)) return {};
  return {distance / width, true};
}

DistanceReadout OpticsReadout(const OpticsState& state, const OpticsRequest& request, double distance) {
  const Projector projector(state);
  const OpticsLengths& lengths = projector.lengths;
  // Written as a negation so that a distance that isn't a number is turned away too.
  if (request.mode == kDistanceMode || !(distance >= lengths.minimum)) return {};

  // The same preference as in Solve::ChooseWorkingWidth: a typed width counts in width mode only.
  const bool remembered = request.mode == kWidthMode && request.remembered_width > lengths.minimum;
  const double wanted = std::max(lengths.minimum, remembered ? request.remembered_width : request.width);
  DistanceReadout readout;
  readout.valid = true;
  readout.distance = distance;
  readout.width = std::max(lengths.minimum,
                           ClampWidthToLensWindow(state, request.mode, request.distance, wanted, distance));
  readout.ratio = distance / readout.width;
  if (!state.database_mode || !state.database_ready) return readout;

  if (request.mode == kPixelSizeMode) {
    readout.has_pixel_size = true;
    readout.pixel_size = lengths.millimetres * readout.width / (projector.pixel_factor * projector.h);
  } else if (request.mode == kIlluminanceMode && state.lumens > 0) {
    const double width_m = readout.width / lengths.per_metre;
    readout.has_illuminance = true;
    // The loss is taken at the readout's own ratio, not at that of the last solve.
    readout.illuminance = projector.LumensAfter(projector.LightLossAt(readout.ratio)) /
                          (width_m * width_m * projector.v / projector.h);
  }
  return readout;
}

}  // namespace halvo
