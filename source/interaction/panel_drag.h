// Panels over the viewport that the user moves by their face and resizes by their corner.
#pragma once

#include <functional>
#include <optional>

#include "engine/geometry/point2.h"
#include "host/viewport.h"
#include "shell/projector_prefs.h"

namespace halvo {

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
