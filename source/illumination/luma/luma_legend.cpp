#include "illumination/luma/luma_legend.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "drawing/hud_panel.h"
#include "engine/texts/number_texts.h"

namespace halvo {
namespace {

constexpr double kTitleHeight = 24;
constexpr double kBelowTheBar = 8;
constexpr double kBarWidth = 14;  // times the scale

}  // namespace

LumaLegendPlace LumaLegendLayout(const host::View& view, const HudPlacement& placement) {
  const host::View::Frame& frame = view.frame;
  LumaLegendPlace place;
  place.width = std::max(112.0, kBarWidth * placement.scale + 70);
  place.height = std::clamp(0.35 * (frame.bottom - frame.top), 60.0, 160.0) * placement.scale + kTitleHeight +
                 kBelowTheBar;
  HudFreeRange& range = place.range;
  range.lowest_x = frame.left + 18;
  range.lowest_y = frame.top + 12;
  range.highest_x = std::max(frame.right - 18 - place.width, range.lowest_x);
  range.highest_y = std::max(frame.bottom - 20 - place.height, range.lowest_y);
  place.x = range.lowest_x + (range.highest_x - range.lowest_x) * placement.x;
  place.y = range.lowest_y + (range.highest_y - range.lowest_y) * placement.y;
  return place;
}

void DrawLumaLegend(host::View& view, const LumaRamp& ramp, double minimum_lux, double maximum_lux,
                    bool partial) {
  const HudPlacement placement = PrefLumaHudPlacement();
  const LumaLegendPlace place = LumaLegendLayout(view, placement);
  const double top = place.y + kTitleHeight;
  const double bottom = place.y + place.height - kBelowTheBar;
  const double right = place.x + kBarWidth * placement.scale;

  view.DrawOnScreen();
  view.SetTransparency(0);
  constexpr int kBands = 32;
  auto bar = std::make_shared<host::ColouredQuads>();
  std::vector<host::Vector> corners;
  for (int band = 0; band < kBands; ++band) {
    const double low = static_cast<double>(band) / kBands;
    const double high = static_cast<double>(band + 1) / kBands;
    const double y_low = bottom - (bottom - top) * low;
    const double y_high = bottom - (bottom - top) * high;
    const auto dark = LumaLight(ramp, low);
    const auto bright = LumaLight(ramp, high);
    corners.insert(corners.end(),
                   {{place.x, y_low, 0}, {right, y_low, 0}, {right, y_high, 0}, {place.x, y_high, 0}});
    bar->colours.insert(bar->colours.end(), {dark, dark, bright, bright});
  }
  bar->corners = std::make_shared<const std::vector<host::Vector>>(std::move(corners));
  view.Quads(std::move(bar));

  view.SetPen(host::Vector(1));
  const int label_x = static_cast<int>(right + 6);
  view.Text(label_x, static_cast<int>(top) - 7, FormatLuxText(maximum_lux));
  view.Text(label_x, static_cast<int>(bottom) - 7, FormatLuxText(minimum_lux));
  view.Text(static_cast<int>(place.x), static_cast<int>(top) - 24,
            partial ? "Luma Map (partial)" : "Luma Map");
  DrawResizeGrip(view, place.x + place.width, place.y + place.height);
}

LumaLegendHit LumaLegendHitTest(const host::View& view, int x, int y) {
  const LumaLegendPlace place = LumaLegendLayout(view, PrefLumaHudPlacement());
  const double right = place.x + place.width;
  const double bottom = place.y + place.height;
  if (x >= right - 10 && x <= right + 2 && y >= bottom - 10 && y <= bottom + 2) return LumaLegendHit::kResize;
  const bool inside = x >= place.x && x <= right && y >= place.y && y <= bottom;
  return inside ? LumaLegendHit::kMove : LumaLegendHit::kNone;
}

host::ColouredQuads::Light LumaLight(const LumaRamp& ramp, double t) {
  const LumaColour colour = SampleLumaRamp(ramp, t);
  const auto light = [](double part) { return part > 0 ? static_cast<float>(std::pow(part, 2.2)) : 0; };
  return {light(colour[0]), light(colour[1]), light(colour[2])};
}

}  // namespace halvo
