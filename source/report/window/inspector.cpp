/*
 * Draws the card with the options of one block, choosing the controls by the block's kind.
 * DrawInspector runs the same DrawOptions twice: first through Measure to learn the height, then
 * again on top of the finished card. A running y moves down past each control and is returned at
 * the end, so every branch has to advance it by what it drew. Each control's region carries the
 * places of section and block, which tells a click what to act on.
 */
#include "report/window/inspector.h"

#include <array>

#include "rules/report/render_frames.h"
#include "rules/report/report_tables.h"

namespace halvo {
namespace {

using namespace editor_look;
using enum EditorAction;

class Inspector {
 public:
  // Section and block are places in the report, not ids, so the regions made from them fit only
  // the order in which the report was drawn.
  Inspector(EditorPen& pen, const ReportScene& scene, std::size_t section, std::size_t block)
      : pen_(pen), scene_(scene), section_(section), block_(block) {}

  // Returns where the options end.
  double DrawOptions(const ReportBlock& block, double x, double y) {
    constexpr double kStep = kBarHeight + 4;
    // Holds y by reference and moves it on, so whatever follows starts below the heading.
    const auto heading = [&](const std::string& text) {
      pen_.Text(x, y + 12, text, kInk, CanvasFont::kInterfaceBold);
      y += 22;
    };
    // Texts and tables return early; everything after them deals with blocks that show frames.
    if (block.kind == BlockKind::kText) {
      heading("Text");
      pen_.Text(x, y + 12, "Click into the text to write.", kQuiet);
      return y + 22;
    }
    if (block.kind == BlockKind::kTable) {
      heading("Table");
      y = Menu(x, y, "", TableSourceName(block.table_source), Option(kTableSource));
      if (block.table_source == TableSource::kPlacement || block.table_source == TableSource::kRigs) {
        pen_.Checkbox(x, y, "One line per machine of a rig", block.expandstacks, Option(kExpandStacks));
        pen_.Checkbox(x, y + kStep, "Flag shifts out of lens range", block.flagrange, Option(kFlagRange));
        y += 2 * kStep;
      }
      return y;
    }

    const bool shows_all = block.kind == BlockKind::kAllProjectors;
    heading(shows_all ? "All VPs view" : "Frames");
    // Takes off the card's padding of 14 on both sides and two gaps of 6: (320 - 28 - 12) / 3 is
    // about 93.3, and three of these with their gaps fill the 292 inside.
    constexpr double kThird = (kInspectorWidth - 28 - 12) / 3;
    constexpr std::array<const char*, kFrameLayouts> kLayouts = {"1", "2", "1 + 2"};
    constexpr std::array<const char*, 3> kColumnNames = {"1 column", "2 columns", "3 columns"};
    for (std::int32_t i = 0; i < 3; ++i) {
      // Columns count from 1 and layouts from 0. With vpcols at 2 the button at i = 1 is chosen,
      // and its region carries the argument 2.
      const bool is_chosen = i == (shows_all ? block.vpcols - 1 : block.layout);
      // Both arrays need the same type to stand in one conditional, so this compiles only while
      // kFrameLayouts is 3.
      const char* const name = (shows_all ? kColumnNames : kLayouts)[static_cast<std::size_t>(i)];
      pen_.Button(x + i * (kThird + 6), y, name, shows_all ? Option(kColumns, i + 1) : Option(kLayout, i),
                  is_chosen ? EditorPen::kChosen : EditorPen::kPlain, kThird);
    }
    y += kBarHeight + 8;
    constexpr std::array<const char*, 4> kRatios = {"From projector", "16:9", "4:3", "Panoramic"};
    // The ratio is used directly as an index, so the names have to follow the order of its values,
    // 0 to 3.
    y = Menu(x, y, "Ratio", kRatios[static_cast<std::size_t>(block.ratio)], Option(kRatio));
    y = Menu(x, y, "Quality", block.quality == kRealisticQuality ? "Realistic" : "Viewport",
             Option(kQuality));
    if (shows_all) {
      pen_.Checkbox(x, y, "Show test pattern", block.allpattern, Option(kAllPattern));
      pen_.Checkbox(x, y + kStep, "Only this projector", block.allsolo, Option(kAllSolo));
      y += 2 * kStep;
    }
    // A block with all projectors skips this loop, as its two switches above hold for the whole
    // view.
    for (std::int32_t frame = 0; !shows_all && frame < BlockFrameCount(block, scene_); ++frame) {
      const std::string key = FrameSourceKey(block, scene_, frame);
      // A frame whose key matches no camera of the scene keeps its menu, so another source can
      // still be picked.
      const ReportCameraChoice* const camera = FindCamera(scene_, key);
      y = Menu(x, y + 4, "Frame " + std::to_string(frame + 1),
               camera ? camera->short_label : "Missing camera", Option(kSource, frame));
      // Test pattern and solo apply to projectors alone; other cameras get no row for them and y
      // stays where the menu left it.
      if (!IsProjectorKey(key)) continue;
      pen_.Checkbox(x, y - 2, "Show test pattern", FrameShowsTestPattern(block, scene_, frame),
                    Option(kPattern, frame));
      pen_.Checkbox(x + 150, y - 2, "Only this projector", FrameIsSolo(block, scene_, frame),
                    Option(kSolo, frame));
      y += kStep;
    }
    pen_.Button(x, y + 6, "Create render", Option(kRenderBlock), EditorPen::kChosen, kInspectorWidth - 28);
    return y + kBarHeight + 12;
  }

 private:
  HitRegion Option(EditorAction action, std::int32_t argument = 0) const {
    return {.action = action, .argument = argument, .section = section_, .block = block_};
  }

  // A menu that shows what is chosen.
  double Menu(double x, double y, const std::string& label, const std::string& chosen,
              const HitRegion& region) {
    // Without a label the button takes the full 292; with one it starts 64 further right and is
    // 228 wide, so both end at the same edge.
    const double indent = label.empty() ? 0 : 64;
    pen_.Text(x, y + 15.5, label, kQuiet);
    pen_.Button(x + indent, y, chosen + "  \u25be", region, EditorPen::kPlain, kInspectorWidth - 28 - indent);
    return y + kBarHeight + 6;
  }

  EditorPen& pen_;
  const ReportScene& scene_;
  const std::size_t section_, block_;
};

}  // namespace

// Section and block must be valid places in the document, since they index its vectors unchecked.
// Returns the card's lower edge.
double DrawInspector(EditorPen& pen, const ReportEditorView& view, std::size_t section, std::size_t block,
                     double x, double top) {
  constexpr double kPadding = 14;
  Inspector inspector(pen, *view.scene, section, block);
  const auto draw = [&] {
    return inspector.DrawOptions(view.document->sections[section].blocks[block], x + kPadding, top + 12);
  };
  // The card's height is only known after its contents.
  const EditorBox card{x, top, x + kInspectorWidth, pen.Measure(draw) + 8};
  // The card has to be filled before the options are drawn, or it would cover them.
  pen.Fill(card, kPaper, 5);
  pen.Outline(card, kAccent, 1.5, 5);
  // This second run is the one that leaves regions behind; Measure dropped those of the first.
  draw();
  return card.bottom;
}

}  // namespace halvo
