/*
 * Works out how many pictures a block has, which camera each looks through, where each stands and
 * what its label says. FrameSourceKey is the base of the rest: the shape taken from a camera, the
 * test pattern, the solo view and the label go by the key it finds for a frame number. The layout
 * is reckoned in page units and turned into points at the very end.
 */
#include "rules/report/render_frames.h"

#include <algorithm>

namespace halvo {
namespace {

constexpr double kGap = 10;
constexpr double kWidth = 480;
// Six columns with five gaps fill the width, so each is (480 - 50) / 6 = 71.67. Columns includes
// the gaps between its columns: Columns(3) is 235, and two of those with a gap make 480 again.
constexpr double kColumn = (kWidth - 5 * kGap) / 6;
constexpr double kMaxHeight = 600;  // leaves room for a title and a caption on the page

double Columns(int count) {
  return count * kColumn + (count - 1) * kGap;
}

double FrameAspect(const ReportBlock& block, const ReportScene& scene, std::int32_t frames) {
  switch (block.ratio) {
    case FrameRatio::k16To9:
      return 16.0 / 9;
    case FrameRatio::k4To3:
      return 4.0 / 3;
    case FrameRatio::kPanoramic:
      return 3;
    case FrameRatio::kFromProjector:
      break;
  }
  // A layout with fewer frames keeps the other sources, and with them the shape of the block.
  const std::int32_t sources = std::max(frames, static_cast<std::int32_t>(block.source_keys.size()));
  for (std::int32_t frame = 0; frame < sources; ++frame) {
    // The first source with a usable resolution gives the shape for all frames; a missing camera
    // or a zero size is passed over.
    const ReportCameraChoice* camera = FindCamera(scene, FrameSourceKey(block, scene, frame));
    if (camera && camera->resolution_x > 0 && camera->resolution_y > 0) {
      return static_cast<double>(camera->resolution_x) / camera->resolution_y;
    }
  }
  return 1.6;
}

bool Bit(const std::vector<bool>& bits, std::int32_t frame) {
  return frame >= 0 && static_cast<std::size_t>(frame) < bits.size() && bits[static_cast<std::size_t>(frame)];
}

bool IsProjectorFrame(const ReportBlock& block, const ReportScene& scene, std::int32_t frame) {
  return frame >= 0 && frame < BlockFrameCount(block, scene) &&
         IsProjectorKey(FrameSourceKey(block, scene, frame));
}

}  // namespace

std::int32_t BlockFrameCount(const ReportBlock& block, const ReportScene& scene) {
  if (block.kind == BlockKind::kAllProjectors) return static_cast<std::int32_t>(scene.projectors.size());
  return block.kind == BlockKind::kFrames ? std::clamp(block.layout, 0, kFrameLayouts - 1) + 1 : 0;
}

std::string FrameSourceKey(const ReportBlock& block, const ReportScene& scene, std::int32_t frame) {
  const auto index = static_cast<std::size_t>(std::max(frame, 0));
  if (block.kind == BlockKind::kAllProjectors) {
    return index < scene.projectors.size() ? scene.projectors[index].key : std::string();
  }
  if (index < block.source_keys.size()) return block.source_keys[index];
  std::size_t beyond = index - block.source_keys.size();
  for (const ReportProjectorRow& row : scene.projectors) {
    const bool is_shown =
        std::find(block.source_keys.begin(), block.source_keys.end(), row.key) != block.source_keys.end();
    // Only projectors that aren't shown count down. With the key P1, the projectors P1, P2 and P3
    // and frame 2, beyond starts at 1: P1 is skipped, P2 brings it to 0 and P3 is returned.
    if (!is_shown && beyond-- == 0) return row.key;
  }
  return std::string(kTopViewKey);
}

std::vector<FrameRectangle> LayoutRenderFrames(const ReportBlock& block, const ReportScene& scene) {
  const std::int32_t count = BlockFrameCount(block, scene);
  const double aspect = FrameAspect(block, scene, count);
  std::vector<FrameRectangle> frames;
  if (block.kind == BlockKind::kAllProjectors) {
    const int columns = std::clamp(block.vpcols, 1, 3);
    // Each picture gets 6, 3 or 2 of the six grid columns. An upright one is narrowed until its
    // height is 600: with one column and an aspect of 0.5 it is 300 wide and indented by 90.
    const double room = Columns(6 / columns), width = std::min(room, kMaxHeight * aspect);
    const double indent = (room - width) / 2;
    for (std::int32_t i = 0; i < count; ++i) {
      frames.push_back({indent + i % columns * (room + kGap), i / columns * (width / aspect + kGap), width,
                        width / aspect});
    }
  } else if (count == 1) {
    frames = {{0, 0, kWidth, kWidth / aspect}};
  } else if (count == 2) {
    const double width = Columns(3);
    frames = {{0, 0, width, width / aspect}, {width + kGap, 0, width, width / aspect}};
  } else if (count == 3) {
    // The two small ones and the gap between them add up to the height of the large one, so their
    // shape differs a little from the aspect.
    const double large = Columns(4), height = large / aspect, small = (height - kGap) / 2;
    frames = {{0, 0, large, height},
              {large + kGap, 0, Columns(2), small},
              {large + kGap, small + kGap, Columns(2), small}};
  }
  // Upright pictures are made smaller, in the middle of the page.
  double scale = 1;
  // A block of this kind has at least one frame, so frames[0] exists, and no other reaches lower.
  // A single picture with an aspect of 0.5 is 960 high; the scale 0.625 makes it 300 by 600 and
  // moves it in by 90.
  if (block.kind == BlockKind::kFrames && frames[0].height > kMaxHeight)
    scale = kMaxHeight / frames[0].height;
  for (FrameRectangle& frame : frames) {
    frame = {frame.x * scale + kWidth * (1 - scale) / 2, frame.y * scale, frame.width * scale,
             frame.height * scale};
    for (double* const length : {&frame.x, &frame.y, &frame.width, &frame.height}) *length *= kPointsPerUnit;
  }
  return frames;
}

bool FrameShowsTestPattern(const ReportBlock& block, const ReportScene& scene, std::int32_t frame) {
  if (!IsProjectorFrame(block, scene, frame)) return false;
  return block.kind == BlockKind::kAllProjectors ? block.allpattern : Bit(block.pattern_bits, frame);
}

bool FrameIsSolo(const ReportBlock& block, const ReportScene& scene, std::int32_t frame) {
  if (!IsProjectorFrame(block, scene, frame)) return false;
  return block.kind == BlockKind::kAllProjectors ? block.allsolo : Bit(block.solo_bits, frame);
}

std::string FrameLabel(const ReportBlock& block, const ReportScene& scene, std::int32_t frame) {
  const std::string key = FrameSourceKey(block, scene, frame);
  const ReportCameraChoice* const camera = FindCamera(scene, key);
  if (!camera) return "This camera is gone";
  const bool alone = FrameIsSolo(block, scene, frame);
  const ReportProjectorRow* const row = FindProjectorRow(scene, key);
  // For a projector shown alone its lamp decides, otherwise emits does. One that is off gets no
  // word of its pattern or of being alone. Views without a projector have no row and go on.
  if (row && !(row->active && (alone ? row->lamp : row->emits))) return camera->short_label + " (off)";
  return camera->short_label + (FrameShowsTestPattern(block, scene, frame) ? ", test pattern" : "") +
         (alone ? ", alone" : "");
}

}  // namespace halvo
