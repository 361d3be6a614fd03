/*
 * Places, draws and hit-tests the legend of the luma map. Drawing and hit-testing both take their
 * rectangle from LumaLegendLayout with the stored placement, so the area that answers the mouse is
 * the one on screen. The layout sizes the legend, finds the range its corner may take, places it
 * there and lets it step aside for the projectors' cards. LumaLight supplies the colours of the
 * bar, and also those of the map itself.
 */
#include "illumination/luma/luma_legend.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "drawing/hud_panel.h"
#include "engine/texts/number_texts.h"
#include "projector/view/shift_card.h"

namespace halvo {
namespace {

// The title is drawn 24 pixels above the bar, so the two figures have to agree.
constexpr double kTitleHeight = 24;
constexpr double kBelowTheBar = 8;
constexpr double kBarWidth = 14;  // times the scale

// Where it would cover the projectors' cards, the legend stands above them, or below, or beside. Where there
// is no room for that either, it stays.
void StepAside(const host::View& view, LumaLegendPlace& legend) {
  constexpr double kGap = 8;
  const std::size_t count = CollectHudProjectors(view.GetDocument()).size();
  if (count == 0) return;
  const HudCardGrid grid = LayoutHudCards(view, count);
  const Point2 first = grid.Centre(0);
  // Starting from a card's centre keeps the union tight; a rectangle at 0, 0 would stretch it to
  // that point.
  PixelRect cards{first.x, first.y, first.x, first.y};
  for (int i = 0; i < grid.count; ++i) {
    const PixelRect card = LayoutHudButtonRow(true, grid.Centre(i), grid.half_width).frame;
    cards = {std::min(cards.left, card.left), std::min(cards.top, card.top),
             std::max(cards.right, card.right), std::max(cards.bottom, card.bottom)};
  }
  // The comparisons are strict, so touching edges count as covering.
  const bool apart = legend.x > cards.right || legend.x + legend.width < cards.left ||
                     legend.y > cards.bottom || legend.y + legend.height < cards.top;
  if (apart) return;
  const HudFreeRange& range = legend.range;
  // Each attempt moves one coordinate and holds only within the range of the layout, which bounds
  // the top left corner. Cards from 100 down and a legend 80 high give 100 - 8 - 80 = 12, which
  // fits if lowest_y is 12 or less.
  if (const double above = cards.top - kGap - legend.height; above >= range.lowest_y) {
    legend.y = above;
  } else if (const double below = cards.bottom + kGap; below <= range.highest_y) {
    legend.y = below;
  } else if (const double right = cards.right + kGap; right <= range.highest_x) {
    legend.x = right;
  } else if (const double left = cards.left - kGap - legend.width; left >= range.lowest_x) {
    legend.x = left;
  }
}

// Readable over every colour.
void DrawLabel(host::View& view, int x, int y, const std::string& text) {
  view.SetPen(host::Vector(0));
  // Eight copies, each a pixel off, form an outline. The label itself has to come last, or they
  // would cover it.
  for (const int dx : {-1, 0, 1}) {
    for (const int dy : {-1, 0, 1}) {
      if (dx != 0 || dy != 0) view.Text(x + dx, y + dy, text);
    }
  }
  view.SetPen(host::Vector(1));
  view.Text(x, y, text);
}

}  // namespace

LumaLegendPlace LumaLegendLayout(const host::View& view, const HudPlacement& placement) {
  const host::View::Frame& frame = view.frame;
  LumaLegendPlace place;
  // The floor of 112 holds up to a scale of 3, where 14 * 3 + 70 reaches it.
  place.width = std::max(112.0, kBarWidth * placement.scale + 70);
  // Only the bar grows with the scale. A frame 400 high at scale 1 gives 140 + 24 + 8 = 172.
  place.height = std::clamp(0.35 * (frame.bottom - frame.top), 60.0, 160.0) * placement.scale + kTitleHeight +
                 kBelowTheBar;
  HudFreeRange& range = place.range;
  range.lowest_x = frame.left + 18;
  range.lowest_y = frame.top + 12;
  // In a view too small for the legend the highest corner would fall below the lowest; the range
  // then shrinks to one point at the top left.
  range.highest_x = std::max(frame.right - 18 - place.width, range.lowest_x);
  range.highest_y = std::max(frame.bottom - 20 - place.height, range.lowest_y);
  // The placement is a fraction of the free range, 0 at its lowest end and 1 at its highest, so it
  // carries over to views of other sizes.
  place.x = range.lowest_x + (range.highest_x - range.lowest_x) * placement.x;
  place.y = range.lowest_y + (range.highest_y - range.lowest_y) * placement.y;
  StepAside(view, place);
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
    // Screen y grows downwards, so the low end of the ramp lies at the bottom. Neighbouring bands
    // take the same colour at their common edge, which leaves no step between them.
    const double y_low = bottom - (bottom - top) * low;
    const double y_high = bottom - (bottom - top) * high;
    const auto dark = LumaLight(ramp, low);
    const auto bright = LumaLight(ramp, high);
    corners.insert(corners.end(),
                   {{place.x, y_low, 0}, {right, y_low, 0}, {right, y_high, 0}, {place.x, y_high, 0}});
    // The colours follow the order of the corners: two at the low edge, then two at the high one.
    bar->colours.insert(bar->colours.end(), {dark, dark, bright, bright});
  }
  bar->corners = std::make_shared<const std::vector<host::Vector>>(std::move(corners));
  view.Quads(std::move(bar));

  const int label_x = static_cast<int>(right + 6);
  DrawLabel(view, label_x, static_cast<int>(top) - 7, FormatLuxText(maximum_lux));
  DrawLabel(view, label_x, static_cast<int>(bottom) - 7, FormatLuxText(minimum_lux));
  DrawLabel(view, static_cast<int>(place.x), static_cast<int>(top) - 24,
            partial ? "Luma Map (partial)" : "Luma Map");
  DrawResizeGrip(view, place.x + place.width, place.y + place.height);
}

LumaLegendHit LumaLegendHitTest(const host::View& view, int x, int y) {
  const LumaLegendPlace place = LumaLegendLayout(view, PrefLumaHudPlacement());
  const double right = place.x + place.width;
  const double bottom = place.y + place.height;
  // The grip overlaps the body, so it is tested first. It reaches 10 pixels inwards and 2
  // outwards: with the right edge at 200, x runs from 190 to 202.
  if (x >= right - 10 && x <= right + 2 && y >= bottom - 10 && y <= bottom + 2) return LumaLegendHit::kResize;
  const bool inside = x >= place.x && x <= right && y >= place.y && y <= bottom;
  return inside ? LumaLegendHit::kMove : LumaLegendHit::kNone;
}

host::ColouredQuads::Light LumaLight(const LumaRamp& ramp, double t) {
  const LumaColour colour = SampleLumaRamp(ramp, t);
  // A negative base with this exponent would give NaN, so such parts become 0. A part of 0.5
  // becomes about 0.22.
  const auto light = [](double part) { return part > 0 ? static_cast<float>(std::pow(part, 2.2)) : 0; };
  return {light(colour[0]), light(colour[1]), light(colour[2])};
}

}  // namespace halvo
