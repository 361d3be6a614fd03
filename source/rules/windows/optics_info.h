// Brings everything that follows from a projector's optics up to date.
#pragma once

#include <string_view>
#include <vector>

#include "rules/projector/gadget_values.h"
#include "rules/projector/optics_input.h"

namespace halvo {

// Ends the texts of a catalogue model whose record is missing: its numbers are those of a stand-in.
inline constexpr std::string_view kWithoutRecord = " (DB fallback)";

// What to store beside the parameters.
struct OpticsInfo {
  std::vector<ParameterText> texts;
  CalcBlockData calc_block;
  TrScaleData throw_scale;
  InfoSheetData info_sheet;
};

// Solves the optics and changes the parameters accordingly. While the record of a catalogue model is missing,
// the image width, distance and throw ratio stay as they are: the catalogue may come back. Hold as in
// BuildOpticsRequest.
OpticsInfo SolveOpticsInfo(ProjectorParameters& p, const ProjectorSources& sources,
                           const quern::ProjectorDatabase* catalogue, bool hold = false);

// The scale of throw ratios with a bar for each lens; its editable flag and lens name are left to the caller.
// The range is what a custom projector may use, or what the lens does. On request also lists the window of
// each bar. A bar count outside 1 to kMostScaleBands means that many.
TrScaleData BuildThrowScale(const ProjectorParameters& p, const std::vector<LensThrowWindow>& windows,
                            double ratio, double range_min, double range_max,
                            std::int32_t bar_count = kMostScaleBands,
                            std::vector<std::int32_t>* window_indexes = nullptr);

}  // namespace halvo
