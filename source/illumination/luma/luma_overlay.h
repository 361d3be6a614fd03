// The luma map in the viewport: every lit surface in false colours, and a legend. It is shown where the
// view's setting kShowLumaMap is on and the render settings have a "Luma Map".
//
// The scene hook keeps one overlay for its document. An unchanged scene is drawn from what the overlay holds;
// after a change only what lies in another light is measured.
#pragma once

#include <cstdint>
#include <memory>

#include "host/document.h"
#include "host/viewport.h"
#include "rules/light/luma_scene.h"
#include "rules/light/luma_tiles.h"
#include "scene/luma_settings.h"

namespace halvo {

// Of the last change, but for the two times that every drawing takes. Milliseconds.
struct LumaStatistics {
  int rebuilds = 0;  // since the overlay was made
  int beams = 0;
  int maps_rebuilt = 0;
  int receivers = 0;
  int tiles = 0;
  int measured_tiles = 0;
  std::int64_t samples = 0;
  int cells = 0;
  double gather_ms = 0;
  double walk_ms = 0;  // of this drawing
  double maps_ms = 0;
  double sample_ms = 0;
  double draw_ms = 0;  // of this drawing
};

struct LumaMapOverlay {
  std::uint64_t document = 0;    // its number
  std::uint64_t light_hash = 0;  // of everything that the map depends on
  std::uint64_t settings_version = 0;
  LumaScene scene;
  LumaMap map;
  std::shared_ptr<const std::vector<host::Vector>> corners;  // of the map's cells
  std::shared_ptr<const host::ColouredQuads> cells;          // those, coloured
  double minimum_lux = 0;                                    // of the colours
  double maximum_lux = 0;
  bool legend_shown = false;
  bool warned = false;  // that the map is coarser than asked
  LumaStatistics statistics;
};

// Without a document or a view, and where the map isn't shown, the overlay is emptied.
void DrawLumaMapOverlay(LumaMapOverlay& overlay, const host::Document* document, host::View* view);

}  // namespace halvo
