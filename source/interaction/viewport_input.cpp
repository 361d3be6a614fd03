#include "interaction/viewport_input.h"

#include <utility>

#include "host/application.h"
#include "host/clock.h"
#include "interaction/projector_hits.h"
#include "interaction/viewport_drags.h"

namespace halvo {
namespace {

void TakeDiagram(DiagramClick& last_click, host::Document& document, host::View& view,
                 const host::InputEvent& press, host::Object& projector) {
  constexpr double kDoubleClickMs = 400;
  const DiagramClick before = std::exchange(last_click, {});
  const bool again =
      before.projector == projector.Id() && host::Milliseconds() - before.time < kDoubleClickMs;
  if (press.double_click || again) {
    ResetLensShift(document, projector);
  } else if (!LensShiftDrag(document, view, press, projector)) {
    last_click = {projector.Id(), host::Milliseconds()};
  }
}

}  // namespace

bool ProjectorsTakeInput(DiagramClick& last_click, host::Document& document, host::View& view,
                         const host::InputEvent& event) {
  if (!event.IsPress()) return false;
  if (event.qualifiers & host::kCtrl) {
    if (const auto part = HudHitTest(document, view, event.x, event.y)) {
      return HudPlacementDrag(view, event, *part,
                              {PrefProjectorHudPlacement, StoreProjectorHudPlacement, LayoutSingleHudCard});
    }
  } else if (host::Object* projector = FindLensShiftDiagramAt(document, view, event.x, event.y)) {
    TakeDiagram(last_click, document, view, event, *projector);
    return true;
  }

  const bool moves_projectors =
      host::ActiveTool() == host::tool::kMove && (event.qualifiers & (host::kShift | host::kCtrl)) != 0;
  host::Object* projector = moves_projectors ? PickProjectorAt(view, event.x, event.y) : nullptr;
  if (projector) ProjectorMoveDrag(document, view, event, *projector);
  return projector != nullptr;
}

std::optional<host::Cursor> ProjectorCursorAt(const host::Document& document, host::View& view, int x,
                                              int y) {
  if (host::ReadQualifiers().value_or(0) & host::kCtrl) {
    if (const auto part = HudHitTest(document, view, x, y)) {
      return part == PanelPart::kGrip ? host::Cursor::kResize : host::Cursor::kMove;
    }
  }
  if (FindLensShiftDiagramAt(document, view, x, y)) return host::Cursor::kMove;
  return std::nullopt;
}

}  // namespace halvo
