// The pictures of a block: how many there are, how they share the width of the page, and what each shows.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"

namespace halvo {

// The page is laid out on a grid of 560 by 792 units. Rectangles and texts are in points.
inline constexpr double kPageWidth = 595.276;
inline constexpr double kPageHeight = 841.89;
inline constexpr double kPointsPerUnit = 1.062992857142857;
inline constexpr double kPageMargin = 40 * kPointsPerUnit;
inline constexpr double kContentWidth = 480 * kPointsPerUnit;

struct FrameRectangle {
  double x = 0;
  double y = 0;
  double width = 0;
  double height = 0;
};

// In points from the block's corner. None for a block without pictures.
std::vector<FrameRectangle> LayoutRenderFrames(const ReportBlock& block, const ReportScene& scene);
std::int32_t BlockFrameCount(const ReportBlock& block, const ReportScene& scene);

// The key of the camera that a frame looks through. Frames without one of their own take the next projector
// that the block doesn't show yet, else the view from the top.
std::string FrameSourceKey(const ReportBlock& block, const ReportScene& scene, std::int32_t frame);

// Only a projector's frame can show its test pattern, or its projector alone.
bool FrameShowsTestPattern(const ReportBlock& block, const ReportScene& scene, std::int32_t frame);
bool FrameIsSolo(const ReportBlock& block, const ReportScene& scene, std::int32_t frame);
// "From P1, test pattern". A projector that throws nothing there is named as off.
std::string FrameLabel(const ReportBlock& block, const ReportScene& scene, std::int32_t frame);

}  // namespace halvo
