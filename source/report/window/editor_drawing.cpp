// Draws the editor and finds where everything in it can be clicked.
#include <algorithm>

#include "report/window/page_view.h"

namespace halvo {
namespace {

using namespace editor_look;
using enum EditorAction;

// The command buttons are laid out first, from the right edge, because the width they return
// decides whether the title still has room. The mode buttons then follow the title, or start at
// the margin without it.
void DrawBand(EditorPen& pen, EditorMode shown) {
  pen.Fill({0, 0, pen.Width(), kBandHeight}, kBand);
  const auto command = [](EditorCommand which) {
    return HitRegion{.action = kCommand, .argument = static_cast<std::int32_t>(which)};
  };
  const auto mode = [&](EditorMode which) {
    return shown == which ? EditorPen::kChosen : EditorPen::kOnBand;
  };
  const double commands = pen.ButtonsToRight(pen.Width() - kMargin, 11,
                                             {{"Demo content", command(EditorCommand::kDemoContent)},
                                              {"Reload scene", command(EditorCommand::kReload)},
                                              {"Create all renders", command(EditorCommand::kRenderAll)},
                                              {"Export PDF\u2026", command(EditorCommand::kExportPdf)}},
                                             EditorPen::kOnBand);
  // A narrow window has its name in its frame alone.
  constexpr double kModeWidth = 64;
  const std::string title = "Installation Report";
  const double title_width = pen.TextWidth(title, CanvasFont::kInterfaceBold) + 28;
  double x = kMargin;
  // Room is counted for both mode buttons even though they are drawn later. A title_width of 150
  // needs 24 + 150 + 128 + 12 = 314 pixels left of the commands and their margin.
  if (x + title_width + 2 * kModeWidth + 12 <= pen.Width() - kMargin - commands) {
    pen.Text(x, 27, title, kPaper, CanvasFont::kInterfaceBold);
    x += title_width;
  }
  x +=
      pen.Button(x, 11, "Edit", {.action = kSetMode, .argument = 0}, mode(EditorMode::kEdit), kModeWidth) + 2;
  pen.Button(x, 11, "Pages", {.action = kSetMode, .argument = 1}, mode(EditorMode::kPages), kModeWidth);
}

}  // namespace

void ComposeReportEditor(ReportEditorView& view) {
  // Pages and flow are composed from the same states, so both views agree on which frames are
  // ready.
  const FrameStateLookup states = StatesOf(*view.queue);
  view.pages = ComposeReportPages(*view.document, *view.scene, states);
  view.flow = LayoutReportFlow(*view.document, *view.scene, states);
  // Drops the scaled copies whose frame order is no longer among the rendered ones; otherwise they
  // would pile up as frames are replaced.
  std::erase_if(view.scaled_pictures, [&](const auto& scaled) {
    return std::ranges::none_of(
        view.queue->rendered, [&](const RenderedFrame& frame) { return frame.shown.order == scaled.first; });
  });
}

void DrawReportEditor(ReportEditorView& view, PageCanvas& canvas, int width, int height, double scale) {
  // The pen only appends regions, so those of the last drawing have to go first.
  view.regions.clear();
  EditorPen pen(canvas, view.regions, width, height, scale);
  pen.SetClip({0, 0, pen.Width(), pen.Height()});
  pen.Fill(pen.Clip(), kDesk);
  // Each region keeps the clip under which it was added. This one starts below the band, so
  // scrolled content neither paints over the band nor has its visible part there.
  pen.SetClip({0, kBandHeight, pen.Width(), pen.Height()});
  DrawPageView(pen, view);
  pen.SetClip({0, 0, pen.Width(), kBandHeight});
  DrawBand(pen, view.mode);
  canvas.Pen().ClearClip();
}

}  // namespace halvo
