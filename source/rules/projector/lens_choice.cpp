/*
 * Keeps a projector's lens and throw ratio in step and tells how far the ratio can go.
 * SettleNodeLensChoice takes both from the catalogue, SyncLensSelection looks for a lens that
 * suits a given ratio, and LensReachOf changes nothing in the projector. The latter two judge
 * lenses by the throw windows for the picture's matrix and width.
 */
#include "rules/projector/lens_choice.h"

#include <algorithm>

#include "engine/lens/accessory_choice.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/projector/picture_matrix.h"

namespace halvo {

bool SettleNodeLensChoice(ProjectorParameters& p, const quern::ProjectorDatabase* catalogue, bool reset) {
  quern::ResolvedLensRatio resolved;
  if (catalogue && !IsCustom(p)) {
    resolved = quern::ResolveLensThrowRatio(*catalogue, p.projector_id, p.lens_id, 0);
  }
  // The reset happens even if no lens is found and the result is false.
  if (reset) {
    if (DecodeAccessoryChoice(p.frame_choice) > 0) p.frame_choice = 0;
    p.accessory_choice = 0;
    p.quad_pixel_drive = false;
  }
  if (!resolved.lens_found) return false;
  p.throw_ratio = resolved.throw_ratio;
  p.lens_id = resolved.lens_id;
  return true;
}

bool SyncLensSelection(ProjectorParameters& p, const ProjectorSources& sources) {
  if (IsCustom(p) || p.lens_lock || !(p.throw_ratio > kNoRatio) || p.projector_id < 1) return false;
  const PictureMatrix matrix = PictureMatrixOf(p, sources.spec);
  const std::vector<LensThrowWindow> windows =
      NodeLensThrowWindows(p, sources.relations, matrix.h, matrix.v, PositiveWidth(p));
  if (windows.empty()) return false;
  // While nobody has chosen a lens, it is the model's usual one.
  const std::int32_t present = p.lens_id > 0 || !sources.spec ? p.lens_id : sources.spec->lens_id;
  const LensChoice choice = ChooseLensForThrowRatio(windows, present, p.throw_ratio);
  // Stored before the test, so the parameters can change although the result is false.
  p.built_lens = std::to_string(choice.cover_count);
  if (!choice.changed) return false;
  p.lens_id = choice.lens_id;
  return true;
}

LensReach LensReachOf(const ProjectorParameters& p, const ProjectorSources& sources, double width) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  LensReach reach;
  if (IsCustom(p)) {
    reach.tr_min = std::max(0.01, p.throw_ratio_min);
    reach.tr_max = std::max(0.01, p.throw_ratio_max);
  } else if (spec) {
    reach.tr_min = spec->tr_min;
    reach.tr_max = spec->tr_max;
  }
  // Each source overrides the one before: the model's or the user's limits, then a valid optics
  // range, then the chosen lens's window.
  const auto range = ResolveOpticsRange(p, sources, width);
  if (range.valid) {
    reach.tr_min = range.minimum;
    reach.tr_max = range.maximum;
  }
  if (IsCustom(p) || p.lens_lock) return reach;

  const PictureMatrix matrix = PictureMatrixOf(p, spec);
  reach.windows = NodeLensThrowWindows(p, sources.relations, matrix.h, matrix.v, width);
  const LensThrowWindow* lens = FindLensWindow(reach.windows, p.lens_id);
  if (!lens) return reach;
  reach.lens = *lens;
  if (lens->minimum > 0 && lens->maximum > 0) {
    reach.tr_min = lens->minimum;
    // Keeps the range from turning round: a window of 1.2 to 1.0 becomes 1.2 to 1.2.
    reach.tr_max = std::max(lens->minimum, lens->maximum);
  }
  return reach;
}

}  // namespace halvo
