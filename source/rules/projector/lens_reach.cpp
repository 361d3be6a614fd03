/*
 * Narrows the throw ratio range in steps, each later source replacing the earlier: typed values or
 * the record, then the range resolved at this width, then the window of the chosen lens.
 */
#include "rules/projector/lens_reach.h"

#include <algorithm>

#include "rules/projector/picture_matrix.h"

namespace halvo {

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
  const auto range = ResolveOpticsRange(p, sources, width);
  if (range.valid) {
    reach.tr_min = range.minimum;
    reach.tr_max = range.maximum;
  }
  // Here windows and lens stay empty, so callers must not expect a chosen lens.
  if (IsCustom(p) || p.lens_lock) return reach;

  const PictureMatrix matrix = PictureMatrixOf(p, spec);
  reach.windows = NodeLensThrowWindows(p, sources.relations, matrix.h, matrix.v, width);
  const LensThrowWindow* lens = FindLensWindow(reach.windows, p.lens_id);
  if (!lens) return reach;
  reach.lens = *lens;
  if (lens->minimum > 0 && lens->maximum > 0) {
    reach.tr_min = lens->minimum;
    // A window of 1.5 to 1.2 becomes 1.5 to 1.5, not a reversed range.
    reach.tr_max = std::max(lens->minimum, lens->maximum);
  }
  return reach;
}

}  // namespace halvo
