// The legend of the luma map: a bar of its colours with the illuminance at both ends.
#pragma once

#include "host/viewport.h"
#include "rules/light/luma_shading.h"
#include "shell/projector_prefs.h"

namespace halvo {

// Pixels of the view.
struct LumaLegendPlace {
  HudFreeRange range;  // of the corner
  double x = 0;        // the top left corner
  double y = 0;
  double width = 0;
  double height = 0;
};
// It gives way to the projectors' cards.
LumaLegendPlace LumaLegendLayout(const host::View& view, const HudPlacement& placement);

// At the user's place. Partial: the map is coarser than asked.
void DrawLumaLegend(host::View& view, const LumaRamp& ramp, double minimum_lux, double maximum_lux,
                    bool partial);

// What a drag that begins there does. Only ask while the legend is shown.
enum class LumaLegendHit { kNone = 0, kMove = 1, kResize = 2 };
LumaLegendHit LumaLegendHitTest(const host::View& view, int x, int y);

// A colour of the ramp as the light that the view's quadrilaterals take.
host::ColouredQuads::Light LumaLight(const LumaRamp& ramp, double t);

}  // namespace halvo
