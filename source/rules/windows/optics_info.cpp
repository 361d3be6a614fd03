/*
 * Solves a projector's optics, writes the results back into its parameters and collects the texts
 * and drawing data that show them. SolveOpticsInfo runs the steps in a fixed order: stack layout,
 * optics, stored results, gap limit, stack origin, and then the texts. Later steps read what
 * earlier ones stored in the parameters, so moving one can mix old and new values. The throw scale
 * is built from the same solution, but BuildThrowScale can also be called alone, as it changes no
 * parameters.
 */
#include "rules/windows/optics_info.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "engine/lens/throw_ratio_scale.h"
#include "engine/texts/color_scales.h"
#include "engine/texts/number_texts.h"
#include "projectordatabase/catalogue/lookups.h"
#include "rules/projector/stack_rules.h"
#include "rules/projector/stack_summary.h"
#include "rules/windows/spec_texts.h"
#include "text/numbers.h"
#include "text/utf8.h"

namespace halvo {
namespace {

using quern::FixedText;

void StoreSolution(ProjectorParameters& p, const OpticsSolution& solution) {
  // A negative count leaves the built lens as it was.
  if (solution.cover_count >= 0) p.built_lens = std::to_string(solution.cover_count);
  const std::int32_t mode = EngineMode(p.optics_mode);
  // In pixel size and illuminance mode the quantity that the mode is named for keeps its stored
  // value. Writing the solved value over it would replace the user's target with the result.
  if (mode != kPixelSizeMode) p.pixel_size = solution.pixel_size;
  if (mode != kIlluminanceMode) p.lux = solution.illuminance;
  if (solution.request_width_set) p.asked_width = solution.request_width;
  p.used_matrix_h = solution.pixels_across;
  p.used_matrix_v = solution.pixels_down;
  p.distance_min = solution.distance_minimum;
  p.distance_max = solution.distance_maximum;
  p.solved_width = solution.width;
  p.solved_height = solution.image_height;
}

void StoreOpticalCentre(ProjectorParameters& p, const ProjectorSpec* spec) {
  // A custom projector brings its own optical centre. A catalogue model takes it from the record,
  // or zero on both axes while there is none.
  if (IsCustom(p)) {
    p.centre_offset_h = p.optical_centre_x;
    p.centre_offset_v = p.optical_centre_y;
  } else {
    p.centre_offset_h = spec ? spec->center_lens_x : 0;
    p.centre_offset_v = spec ? spec->center_lens_y : 0;
  }
}

void AddInfoTexts(std::vector<ParameterText>& texts, const ProjectorParameters& p, bool missing,
                  const OpticsState& state, const OpticsSolution& solution) {
  const std::string fallback = missing ? std::string(kWithoutRecord) : "";
  const auto ratio = [](double value) {
    return FormatAdaptiveDecimals(number_style::kField, 0, false, value);
  };
  const std::string window = ratio(solution.range.minimum) + " - " + ratio(solution.range.maximum);
  const std::string ids =
      "Projector #" + std::to_string(p.projector_id) + " / Lens #" + std::to_string(p.lens_id);
  texts.push_back({param::kMatrixText,
                   std::to_string(state.matrix_h) + " x " + std::to_string(state.matrix_v) + fallback});
  texts.push_back({param::kLumensText, FixedText(state.lumens, 0) + " lumens" + fallback});
  // With the record missing, the window would describe substitute numbers, so the ids are shown
  // instead and tell the user which record to look for.
  texts.push_back({param::kThrowWindowText, missing ? ids : window});
  texts.push_back({param::kBuiltLensWindowText, IsCustom(p) ? "N/A (Custom)" : missing ? "-" : window});
}

void AddOpticsTexts(std::vector<ParameterText>& texts, const OpticsSolution& solution) {
  // Lengths arrive in centimetres and are shown in metres: 250 becomes "2.50 m".
  texts.push_back({param::kWidthText, FixedText(solution.width / 100, 2) + " m"});
  texts.push_back({param::kDistanceText, FixedText(solution.distance / 100, 2) + " m"});
  texts.push_back({param::kPixelSizeText, FixedText(solution.pixel_size, 2) + " mm"});
  texts.push_back({param::kLuxText, FixedText(solution.illuminance, 0) + " lux"});
  const char* feasibility = solution.status == kFeasible     ? "Feasible"
                            : solution.status == kOutOfRange ? "Out of range"
                                                             : "Unknown";
  texts.push_back({param::kFeasibilityText, feasibility});
}

CalcBlockData CalcBlockOf(std::int32_t mode, const OpticsSolution& s) {
  return {.mode = mode,
          .sw_cm = s.width,
          .reach_cm = s.working_distance,
          .pixel_mm = s.pixel_size,
          .lux = s.illuminance,
          .sw_in_cm = s.working_width,
          .pixel_in_mm = s.pixel_target,
          .lux_in = s.illuminance_target,
          .l_cm = s.distance,
          .sh_cm = s.image_height};
}

std::string LensNameOnScale(const quern::ProjectorDatabase* catalogue, quern::RowId lens) {
  const quern::LensRow* row = catalogue && lens > 0 ? quern::FindLens(*catalogue, lens) : nullptr;
  if (!row) return "";
  // The first name that isn't empty wins: Ref, then Model3DName, then Label. If all three are
  // empty, so is the result.
  const std::string& name = !row->Ref.empty()           ? row->Ref
                            : !row->Model3DName.empty() ? row->Model3DName
                                                        : row->Label;
  constexpr std::size_t kLongestName = 63;
  return std::string(quern::Utf8Prefix(name, kLongestName));
}

TrScaleData ThrowScaleOf(const ProjectorParameters& p, const ProjectorSources& sources,
                         const quern::ProjectorDatabase* catalogue, const OpticsState& state,
                         const OpticsSolution& solution) {
  TrScaleData scale;
  if (IsCustom(p)) {
    // No lens windows are passed for a custom projector; its scale rests on the throw range in its
    // own parameters. The lens name is left unset.
    scale = BuildThrowScale(p, {}, solution.ratio, p.throw_ratio_min, p.throw_ratio_max);
  } else {
    const std::vector<LensThrowWindow> windows =
        NodeLensThrowWindows(p, sources.relations, state.matrix_h, state.matrix_v, solution.width);
    const ThrowRatioRange range = ResolveOpticsRange(p, sources, solution.width);
    // An invalid range is passed on as 0 to 0, so its unusable ends don't reach the scale.
    scale = BuildThrowScale(p, windows, solution.ratio, range.valid ? range.minimum : 0,
                            range.valid ? range.maximum : 0);
    scale.lens_name = LensNameOnScale(catalogue, p.lens_id);
  }
  scale.editable = EngineMode(p.optics_mode) == kDistanceMode;
  return scale;
}

}  // namespace

TrScaleData BuildThrowScale(const ProjectorParameters& p, const std::vector<LensThrowWindow>& windows,
                            double ratio, double range_min, double range_max, std::int32_t bar_count,
                            std::vector<std::int32_t>* window_indexes) {
  // Out of range means the full number, not the nearest limit: both 0 and a count that is too
  // large give kMostScaleBands.
  if (bar_count < 1 || bar_count > kMostScaleBands) bar_count = kMostScaleBands;
  const ThrowScale bars = ThrowScaleBars(windows, p.lens_id, p.lens_lock, IsCustom(p), bar_count, ratio,
                                         range_min, range_max, p.locked_lens_option);
  TrScaleData scale;
  scale.ratio = bars.ratio;
  scale.scale_min = bars.minimum;
  scale.scale_max = bars.maximum;
  for (const ThrowScaleBar& bar : bars.bars) {
    // The colour follows the middle of the bar's window, so it doesn't change with the current
    // ratio.
    const double middle = LensWindowMidTr(bar.minimum, bar.maximum);
    scale.bands.push_back({bar.minimum, bar.maximum, ThrowRatioSpectralColor(middle), bar.current});
    // Indexes are appended without clearing the list first. The caller must pass an empty one if
    // entry i is to belong to band i.
    if (window_indexes) window_indexes->push_back(bar.window_index);
  }
  return scale;
}

OpticsInfo SolveOpticsInfo(ProjectorParameters& p, const ProjectorSources& sources,
                           const quern::ProjectorDatabase* catalogue, bool hold) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  // A custom projector needs no record, so it doesn't count as missing when there is no spec.
  const bool missing = !IsCustom(p) && !spec;
  // The layout comes before the solving because its lumens factor goes into the optics state.
  StackLayout stack = StackLayoutOf(p, spec);

  const OpticsState state = BuildOpticsState(p, sources, stack.lumens_factor);
  const bool keep_image = LacksRecord(p, sources);
  // Without the record the request is made from the stored image instead of the user's inputs, so
  // there is still a solution to show.
  const OpticsSolution solution =
      SolveOptics(state, keep_image ? RequestStoredImage(p) : BuildOpticsRequest(p, hold));
  // The solution rests on substitute numbers while the record is missing. Storing these three
  // would lose the image that the user had set up.
  if (!keep_image) {
    p.throw_ratio = solution.ratio;
    p.screen_width = solution.width;
    p.distance = solution.distance;
  }
  StoreSolution(p, solution);
  StoreOpticalCentre(p, spec);

  // The image's width decides how far the lens shift reaches.
  if (ClampExtraCrossGap(p, spec, stack, solution.width)) stack = StackLayoutOf(p, spec);
  StoreStackOrigin(p, spec, stack, solution.width);

  OpticsInfo info;
  AddInfoTexts(info.texts, p, missing, state, solution);
  AddOpticsTexts(info.texts, solution);
  info.calc_block = CalcBlockOf(p.optics_mode, solution);
  info.throw_scale = ThrowScaleOf(p, sources, catalogue, state, solution);
  // Where the lens is left to the model's record, the user reads which one that is.
  ProjectorParameters described = p;
  // The lens is filled in on the copy. In the parameters it must stay 0, which means that the
  // model's record chooses it.
  if (p.lens_id == 0 && spec) described.lens_id = spec->lens_id;
  info.info_sheet = InfoSheetOf(described);
  const auto add_texts = [&](std::vector<ParameterText> texts) {
    std::ranges::move(texts, std::back_inserter(info.texts));
  };
  add_texts(FormatSpecValues(described, catalogue));
  add_texts(FormatStackingSummary(p, sources));
  return info;
}

}  // namespace halvo
