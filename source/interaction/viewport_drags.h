// Drags that the scene hook takes before the host's own tools. Escape leaves nothing behind. A drag of a
// projector is one step to undo.
#pragma once

#include <functional>
#include <optional>

#include "engine/geometry/point2.h"
#include "host/document.h"
#include "host/viewport.h"
#include "shell/projector_prefs.h"

namespace halvo {

// On the diagram of the projector's card. False for a click without a move.
bool LensShiftDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                   host::Object& projector);
void ResetLensShift(host::Document& document, host::Object& projector);

// The machine, or the point between it and its screen when that was taken last. With Ctrl a copy stays, and a
// click without a move deselects the projector.
void ProjectorMoveDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                       host::Object& projector);

// Panels over the viewport: the user moves them by their face and resizes them by their corner.
enum class PanelPart { kFace, kGrip };

struct PanelPlace {
  Point2 origin;      // in pixels of the view
  HudFreeRange room;  // for it
};

struct HudPanel {
  HudPlacement (*placement)();
  void (*store)(const HudPlacement&);
  // Nothing when the panel isn't shown.
  std::function<std::optional<PanelPlace>(const host::View&, const HudPlacement&)> layout;
};

// Escape brings back the place from before. False, with nothing done, when the panel can't be moved.
bool HudPlacementDrag(host::View& view, const host::InputEvent& press, PanelPart part, const HudPanel& panel);

}  // namespace halvo
