/*
 * Shows the light under the mouse and sets a probe on a click. CursorAt picks the surface point,
 * measures it into the readout and asks for a redraw; Draw then paints what CursorAt left behind.
 * MouseInput picks again at the place of the click and doesn't use the hovered point.
 */
#include <memory>
#include <optional>
#include <utility>

#include "drawing/command_icons.h"
#include "host/application.h"
#include "host/document.h"
#include "host/registration.h"
#include "illumination/meter/lux_readout.h"
#include "illumination/meter/meter.h"
#include "illumination/scene_surfaces.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

namespace meter_param {
constexpr std::int32_t kShowLux = 1002;
constexpr std::int32_t kShowDistance = 1003;
constexpr std::int32_t kShowPixelSize = 1004;
}  // namespace meter_param

class LuxMeter : public host::ToolPlugin {
 public:
  void InitSettings(host::Document&, host::Container& settings) override {
    for (const std::int32_t id :
         {meter_param::kShowLux, meter_param::kShowDistance, meter_param::kShowPixelSize}) {
      settings.Set(id, true);
    }
  }

  std::optional<host::Cursor> CursorAt(host::Document& document, host::Container&, host::View& view, int x,
                                       int y) override {
    const auto surface = PickSurfacePoint(view, x, y);
    // Taken before the point is replaced. When the mouse leaves a surface, one more redraw wipes
    // the old cross; from empty space to empty space there is none.
    const bool was_shown = point_.has_value();
    point_ = surface ? std::optional(surface->point) : std::nullopt;
    document_ = document.Id();
    // Shadows are always counted here, while a Sonde has a setting for them.
    if (point_) EvaluateLuxAtPoint(readout_.evaluator, document, *point_, true);
    if (point_ || was_shown) {
      host::RedrawViews(host::redraw_flag::kActiveViewOnly | host::redraw_flag::kNoThread |
                        host::redraw_flag::kNoAnimation);
    }
    return host::Cursor::kMeasure;
  }

  void Draw(host::Document& document, host::Container& settings, host::View& view, int flags) override {
    // One tool object serves all documents, so a point that was hovered in one must not be drawn
    // in another.
    if (flags != 0 || !point_ || document.Id() != document_) return;
    readout_.Draw(view, *point_,
                  {.lux = settings.GetBool(meter_param::kShowLux, true),
                   .distance = settings.GetBool(meter_param::kShowDistance, true),
                   .pixel_size = settings.GetBool(meter_param::kShowPixelSize, true)},
                  nullptr);
  }

  // A click leaves a probe where it was.
  bool MouseInput(host::Document& document, host::Container& settings, host::View& view,
                  const host::InputEvent& event) override {
    if (!event.IsPress()) return ToolPlugin::MouseInput(document, settings, view, event);
    const auto surface = PickSurfacePoint(view, event.x, event.y);
    // A press beside all surfaces is used up without effect; it doesn't reach the base class.
    if (!surface) return true;
    auto sonde = host::NewObject(kSondeType);
    if (!sonde) return false;

    sonde->SetPosition(surface->point);
    // The position is set before this, since the move hands the object to the document and leaves
    // the pointer empty.
    InsertSelected(document, std::move(sonde));
    host::PostChangeEvent();
    return true;
  }

 private:
  LuxReadout readout_;
  std::optional<host::Vector> point_;  // under the mouse
  std::uint64_t document_ = 0;         // where it is
};

}  // namespace

bool RegisterLuxMeter() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_lux_meter);
  // The tool is handed over as one finished object, where a generator registers a function that
  // makes them. Its readout and hovered point thus last from one use to the next.
  return host::RegisterTool(
      {.id = 1069640,
       .name = "Lux Meter",
       .description = "toolluxmeter",
       .help = "Hover a surface to list the projectors lighting that point; left-click to add a Sonde there",
       .icon = icon.get()},
      std::make_unique<LuxMeter>());
}

}  // namespace halvo
