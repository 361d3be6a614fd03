/*
 * Decides who gets a mouse press in the view. With Ctrl the panels come first, without it the
 * lens-shift diagram; what neither takes can move a projector while the move tool is active and
 * Shift or Ctrl is held. Take returns false to leave the event to the host. ViewportCursorAt finds
 * panels through the same PanelAt, so the cursor agrees with what a Ctrl press would grab.
 */
#include "interaction/viewport_input.h"

#include <utility>

#include "host/application.h"
#include "host/clock.h"
#include "illumination/luma/luma_legend.h"
#include "interaction/projector_hits.h"
#include "interaction/viewport_drags.h"

namespace halvo {
namespace {

std::optional<PanelPlace> LegendPlace(const host::View& view, const HudPlacement& placement) {
  const LumaLegendPlace legend = LumaLegendLayout(view, placement);
  return PanelPlace{{legend.x, legend.y}, legend.range};
}

struct TakenPanel {
  HudPanel panel;
  PanelPart part;
};

// The legend lies over the cards.
std::optional<TakenPanel> PanelAt(const host::Document& document, const host::View& view, int x, int y,
                                  bool legend_shown) {
  // The legend is tested in the active view alone; HudHitTest makes the same check for the cards.
  const LumaLegendHit on_legend =
      legend_shown && &document.ActiveView() == &view ? LumaLegendHitTest(view, x, y) : LumaLegendHit::kNone;
  if (on_legend != LumaLegendHit::kNone) {
    return TakenPanel{{PrefLumaHudPlacement, StoreLumaHudPlacement, LegendPlace},
                      on_legend == LumaLegendHit::kResize ? PanelPart::kGrip : PanelPart::kFace};
  }
  if (const auto part = HudHitTest(document, view, x, y)) {
    return TakenPanel{{PrefProjectorHudPlacement, StoreProjectorHudPlacement, LayoutSingleHudCard}, *part};
  }
  return std::nullopt;
}

}  // namespace

void ViewportInput::TakeDiagram(host::Document& document, host::View& view, const host::InputEvent& press,
                                host::Object& projector) {
  constexpr double kDoubleClickMs = 400;
  // Emptied at every press and filled again only by a click without a move. So a drag, or the
  // reset itself, can't serve as the first half of a double click.
  const Click before = std::exchange(last_click_, {});
  const bool again =
      before.projector == projector.Id() && host::Milliseconds() - before.time < kDoubleClickMs;
  // The time runs from the end of the first click: 300 ms later on the same projector resets the
  // shift, 400 ms later starts a new drag.
  if (press.double_click || again) {
    ResetLensShift(document, projector);
  } else if (!LensShiftDrag(document, view, press, projector)) {
    last_click_ = {projector.Id(), host::Milliseconds()};
  }
}

bool ViewportInput::Take(host::Document& document, host::View& view, const host::InputEvent& event,
                         bool legend_shown) {
  if (!event.IsPress()) return false;
  if (event.qualifiers & host::kCtrl) {
    if (const auto taken = PanelAt(document, view, event.x, event.y, legend_shown)) {
      // When the panel can't be moved the press goes to the host, not to a projector behind the
      // panel.
      return HudPlacementDrag(view, event, taken->part, taken->panel);
    }
  } else if (host::Object* projector = FindLensShiftDiagramAt(document, view, event.x, event.y)) {
    TakeDiagram(document, view, event, *projector);
    return true;
  }

  const bool moves_projectors =
      host::ActiveTool() == host::tool::kMove && (event.qualifiers & (host::kShift | host::kCtrl)) != 0;
  host::Object* projector = moves_projectors ? PickProjectorAt(view, event.x, event.y) : nullptr;
  if (projector) ProjectorMoveDrag(document, view, event, *projector);
  return projector != nullptr;
}

std::optional<host::Cursor> ViewportCursorAt(const host::Document& document, host::View& view, int x, int y,
                                             bool legend_shown) {
  // Qualifiers that can't be read count as no Ctrl.
  if (host::ReadQualifiers().value_or(0) & host::kCtrl) {
    if (const auto taken = PanelAt(document, view, x, y, legend_shown)) {
      return taken->part == PanelPart::kGrip ? host::Cursor::kResize : host::Cursor::kMove;
    }
  }
  if (FindLensShiftDiagramAt(document, view, x, y)) return host::Cursor::kMove;
  return std::nullopt;
}

}  // namespace halvo
