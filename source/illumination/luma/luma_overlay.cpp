/*
 * Draws the luma map and its legend over a view, and recomputes only what has changed. Each
 * drawing walks the document and hashes all that the light depends on. A new hash rebuilds depth
 * maps, samples and corners and then the colours; a new settings version alone only recolours. The
 * results stay in the LumaMapOverlay between drawings, which is why colours and corners are kept
 * apart but must run in the same order.
 */
#include "illumination/luma/luma_overlay.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <tuple>
#include <utility>

#include "engine/geometry/clamped.h"
#include "engine/geometry/parallel.h"
#include "engine/texts/color_scales.h"
#include "host/clock.h"
#include "host/console.h"
#include "illumination/luma/luma_legend.h"
#include "illumination/luma/luma_light.h"
#include "scene/convert.h"

namespace halvo {
namespace {

// Milliseconds since it was last asked.
class StopWatch {
 public:
  double Lap() {
    const double now = host::Milliseconds();
    // The exchange reads the old start and sets the new one in one step, so laps follow each other
    // without a gap: started at 100 and asked at 130 and 150, it gives 30 and 20.
    return now - std::exchange(start_, now);
  }

 private:
  double start_ = host::Milliseconds();
};

// Drops every cached result but keeps the warning flag and the count of rebuilds, so hiding and
// showing the map does not repeat the message.
void ResetLumaOverlay(LumaMapOverlay& overlay) {
  const bool warned = overlay.warned;
  const int rebuilds = overlay.statistics.rebuilds;
  overlay = {};
  overlay.warned = warned;
  overlay.statistics.rebuilds = rebuilds;
}

// The hash comes by value, already holding the geometry, and is extended here. Ramp, opacity and
// lux range are left out on purpose: they reach the colours through the settings version. A
// setting that alters the samples has to be added here, or the old light would stay.
std::uint64_t LightHash(const LumaSettings& settings, const LumaBeams& beams, WordHash hash) {
  hash.Add(settings.occlusion);
  hash.Add(settings.detail.show_unlit);
  hash.Add(static_cast<std::uint64_t>(settings.detail.refinement));
  hash.AddReal(settings.detail.cell_size);
  for (std::size_t i = 0; i < beams.keys.size(); ++i) {
    hash.Add(beams.keys[i]);
    hash.Add(FrustumHash(beams.set.frustums[i]));
  }
  return hash.Value();
}

void WarnOnce(LumaMapOverlay& overlay) {
  // The order matters: a complete map returns before the exchange, so it does not use up the one
  // warning.
  if (!overlay.map.partial || std::exchange(overlay.warned, true)) return;
  host::WriteConsole(
      "LumaMap",
      "[LumaMap] overlay budget reached: the map is coarser than asked. Raise \"Detail (cell "
      "size)\", lower \"Edge Refinement\", or hide geometry. (The rendered map is per-pixel and "
      "unaffected.)");
}

// Calls the body for every tile, on all cores, with the place of its first corner among all corners.
template <class Body>
void ForTiles(const LumaMap& map, const Body& body) {
  // Tiles of 3 and 5 cells start at corners 0 and 12. As each tile writes only its own stretch,
  // the threads need no lock.
  std::vector<std::size_t> first_corners;
  std::size_t corners = 0;
  for (const auto& tile : map.tiles) {
    first_corners.push_back(corners);
    corners += tile->cells.size() * 4;
  }
  ForStretches(map.tiles.size(), 16, [&](std::size_t begin, std::size_t end) {
    for (std::size_t i = begin; i < end; ++i) body(*map.tiles[i], first_corners[i]);
  });
}

std::shared_ptr<const std::vector<host::Vector>> CornersOf(const LumaMap& map) {
  // The size relies on map.cells being the sum of the cells of all tiles; a smaller number would
  // let the tiles write past the end.
  auto corners = std::make_shared<std::vector<host::Vector>>(map.cells * 4);
  ForTiles(map, [&](const LumaTileResult& tile, std::size_t next) {
    for (const LumaCell& cell : tile.cells) {
      for (const LumaSample& corner : cell) (*corners)[next++] = ToHost(corner.place);
    }
  });
  return corners;
}

void BuildLumaOverlay(LumaMapOverlay& overlay, const LumaSettings& settings, LumaBeams& beams,
                      const std::vector<LumaReceiverRecord>& receivers) {
  LumaStatistics& statistics = overlay.statistics;
  StopWatch watch;

  // A beam's light changes with the beam, and with what stands in it.
  std::vector<std::uint64_t> generations(beams.keys.size());
  if (settings.occlusion) {
    generations = UpdateOcclusionDepthMaps(overlay.scene, beams.set, beams.keys);
  } else {
    overlay.scene.occlusion_maps.clear();
    overlay.scene.dirty_boxes.clear();
    overlay.scene.maps_rebuilt = 0;
  }
  statistics.maps_ms = watch.Lap();

  std::vector<std::uint64_t> beam_hashes;
  for (std::size_t i = 0; i < beams.keys.size(); ++i) {
    WordHash hash(FrustumHash(beams.set.frustums[i]));
    hash.Add(generations[i]);
    beam_hashes.push_back(hash.Value());
  }
  const bool anything = !beams.keys.empty();
  // Without beams the map is built from no polygons, since nothing could light them.
  BuildLumaMap(overlay.map, anything ? LumaPolygonsOf(receivers) : std::vector<LumaPolygon>(), beams.set,
               beam_hashes, settings.detail);
  // Kept in the overlay so that a change of colours alone can use the same corners again.
  overlay.corners = CornersOf(overlay.map);
  WarnOnce(overlay);

  statistics.sample_ms = watch.Lap();
  statistics.beams = static_cast<int>(beams.keys.size());
  statistics.receivers = static_cast<int>(receivers.size());
  statistics.tiles = static_cast<int>(overlay.map.tiles.size());
  statistics.samples = overlay.map.samples;
  statistics.cells = static_cast<int>(overlay.map.cells);
}

void ColourLumaCells(LumaMapOverlay& overlay, const LumaSettings& settings) {
  // An empty map leaves the peak at 0, for which LuxScaleRange takes the set maximum even with
  // automatic range.
  double peak = 0;
  for (const auto& tile : overlay.map.tiles) peak = std::max(peak, tile->peak);
  std::tie(overlay.minimum_lux, overlay.maximum_lux) =
      LuxScaleRange(settings.auto_range, peak, settings.minimum_lux, settings.maximum_lux);

  // More colours than a picture can show.
  constexpr int kColours = 4096;
  // One table for all corners spares each of them the ramp and the power function.
  std::vector<host::ColouredQuads::Light> colours;
  for (int i = 0; i < kColours; ++i) colours.push_back(LumaLight(settings.ramp, i / (kColours - 1.0)));

  auto quads = std::make_shared<host::ColouredQuads>();
  quads->one_sided = true;
  quads->corners = overlay.corners;
  quads->colours.resize(overlay.map.cells * 4);
  // LuxScaleRange puts the maximum above the minimum, so the divisor is not 0.
  const double scale = (kColours - 1) / (overlay.maximum_lux - overlay.minimum_lux);
  ForTiles(overlay.map, [&](const LumaTileResult& tile, std::size_t next) {
    for (const LumaCell& cell : tile.cells) {
      for (const LumaSample& corner : cell) {
        // The half makes the cast round to the nearest entry, and the clamp keeps the index within
        // the table. From 0 to 1000 lux the scale is 4.095, so 500 lux gives 2047.5 + 0.5 and
        // takes entry 2048.
        const double place = Clamped((corner.lux - overlay.minimum_lux) * scale + 0.5, 0, kColours - 1);
        quads->colours[next++] = colours[static_cast<std::size_t>(place)];
      }
    }
  });
  overlay.cells = std::move(quads);
}

void DrawLumaCells(const LumaMapOverlay& overlay, const LumaSettings& settings, host::View& view) {
  if (!overlay.cells || overlay.cells->colours.empty() || settings.opacity <= 0) return;
  constexpr int kOverTheSurfaces = 6;
  view.DrawInSpace({}, kOverTheSurfaces);
  // An opacity of 0.75 gives -63. Transparency and drawing space are set back afterwards, so that
  // later drawing does not inherit them.
  view.SetTransparency(-static_cast<int>((1 - settings.opacity) * 255));
  view.Quads(overlay.cells);
  view.SetTransparency(0);
  view.DrawInWorld();
}

// Where a developer wants a line for each drawing; empty: nowhere.
const std::string& LumaStatsFilePath() {
  // Read once, at the first call; a later change of the variable has no effect in this process.
  static const std::string path = [] {
    const char* value = std::getenv("HALVO_LUMA_STATS_FILE");
    return std::string(value ? value : "");
  }();
  return path;
}

void WriteStatistics(const LumaStatistics& s) {
  if (LumaStatsFilePath().empty()) return;
  // Appends and closes for every line. If the file cannot be opened, the line is dropped and
  // drawing goes on.
  std::FILE* file = std::fopen(LumaStatsFilePath().c_str(), "a");
  if (!file) return;
  std::fprintf(file,
               "rebuilds=%d beams=%d maps_rebuilt=%d receivers=%d tasks=%d measured=%d samples=%lld cells=%d "
               "gather_ms=%.3f walk_ms=%.3f maps_ms=%.3f sample_ms=%.3f draw_ms=%.3f\n",
               s.rebuilds, s.beams, s.maps_rebuilt, s.receivers, s.tiles, s.measured_tiles,
               static_cast<long long>(s.samples), s.cells, s.gather_ms, s.walk_ms, s.maps_ms, s.sample_ms,
               s.draw_ms);
  std::fclose(file);
}

}  // namespace

void DrawLumaMapOverlay(LumaMapOverlay& overlay, const host::Document* document, host::View* view) {
  std::optional<LumaSettings> settings;
  if (document && view && view->Data().GetBool(kShowLumaMap)) settings = FindLumaSettings(*document);
  // A missing document or view, a view with the map switched off, or a document without settings
  // frees the cached map.
  if (!settings) return ResetLumaOverlay(overlay);
  // The cached results belong to one document, so another one starts afresh.
  if (overlay.document != document->Id()) {
    ResetLumaOverlay(overlay);
    overlay.document = document->Id();
  }

  StopWatch watch;
  LumaStatistics& statistics = overlay.statistics;
  WordHash hash;
  LumaBeams beams = CollectLumaBeams(*document);
  // This fills the hash as it goes, so it has to run before LightHash takes its copy.
  const std::vector<LumaReceiverRecord> receivers = RefreshLumaReceivers(overlay.scene, *document, hash);
  statistics.walk_ms = watch.Lap();

  // New colours need no new light.
  const std::uint64_t light = LightHash(*settings, beams, hash);
  const bool new_light = light != overlay.light_hash;
  // Missing cells force the colours even when both stored values happen to match.
  if (new_light || settings->version != overlay.settings_version || !overlay.cells) {
    // A drawing that only recolours reports 0 for both.
    statistics.maps_rebuilt = 0;
    statistics.measured_tiles = 0;
    if (new_light) {
      BuildLumaOverlay(overlay, *settings, beams, receivers);
      statistics.maps_rebuilt = overlay.scene.maps_rebuilt;
      statistics.measured_tiles = static_cast<int>(overlay.map.measured_tiles);
    }
    ColourLumaCells(overlay, *settings);
    overlay.light_hash = light;
    overlay.settings_version = settings->version;
    // Keeps the walk time of the latest rebuild, while walk_ms is renewed at every drawing.
    statistics.gather_ms = statistics.walk_ms;
    ++statistics.rebuilds;
    // The result is dropped on purpose: it ends the time spent on rebuilding, so that draw_ms
    // covers the drawing alone.
    watch.Lap();
  }

  if (settings->opacity > 0) view->HideThrownTextures();  // they would shine where no light comes
  DrawLumaCells(overlay, *settings, *view);
  overlay.legend_shown = settings->show_legend;
  if (settings->show_legend) {
    DrawLumaLegend(*view, settings->ramp, overlay.minimum_lux, overlay.maximum_lux, overlay.map.partial);
  }
  statistics.draw_ms = watch.Lap();
  WriteStatistics(statistics);
}

}  // namespace halvo
