/*
 * Draws a cross at a measured point and a panel with the readings beside it. Draw lays the text
 * out anew when the evaluator is marked as changed or other options come in, and otherwise uses
 * the stored lines and sizes. The cross is drawn in the world, the panel in pixels of the screen.
 */
#include "illumination/meter/lux_readout.h"

#include <algorithm>
#include <array>
#include <utility>

#include "host/canvas.h"
#include "scene/convert.h"
#include "scene/scene_bounds.h"

namespace halvo {
namespace {

constexpr int kLineGap = 2;

void DrawProbeCross(host::View& view, const host::Vector& point) {
  view.DrawInWorld();
  // The size of a pixel at the depth of the point keeps the cross equally large at any distance:
  // where a pixel is 0.5 units, each arm is 4 units long.
  const double reach = 8 * view.PixelSize(view.WorldToScreen(point).z);
  view.SetPen(host::Vector(1, 1, 0));
  for (const host::Vector& axis : {host::Vector(1, 0, 0), host::Vector(0, 1, 0), host::Vector(0, 0, 1)}) {
    view.Line(point - axis * reach, point + axis * reach);
  }
}

// The lower left corner of what the marker covers, but not far from the point, however large the marker is.
Point2 AnchorOf(const host::View& view, const host::Vector& at, const host::Object* marker) {
  constexpr double kFarthest = 140;
  Point2 corner{at.x, at.y};
  if (const auto covered = marker ? CornersInWorld(*marker) : std::nullopt) {
    for (const Vector3D& place : *covered) {
      const host::Vector seen = view.WorldToScreen(ToHost(place));
      corner = {std::min(corner.x, seen.x), std::max(corner.y, seen.y)};
    }
  }
  // On the screen y grows downwards, so the lower left corner has the smallest x and the largest
  // y. For a point at 500, 300 and a corner at 200, 600 the anchor is 360, 440.
  return {std::max(corner.x, at.x - kFarthest), std::min(corner.y, at.y + kFarthest)};
}

host::Vector OnScreen(const Point2& point) {
  return {point.x, point.y, 0};
}

}  // namespace

void LuxReadout::BuildHudLines() {
  lines_ = LuxPanelLines(evaluator.readings, evaluator.total, options_);
  line_height_ = host::Canvas::TextHeight() >= 11 ? host::Canvas::TextHeight() : 10;
  int widest = 0;
  for (const std::string& line : lines_) widest = std::max(widest, host::Canvas::TextWidth(line));
  width_ = widest + 18;
  // The gap lies between lines, not after the last: three lines of 12 need 2 * 14 + 12 + 12 = 52.
  height_ = (static_cast<int>(lines_.size()) - 1) * (line_height_ + kLineGap) + line_height_ + 12;
}

void LuxReadout::DrawLuxHud(host::View& view, const host::Vector& point, const host::Object* marker) const {
  const host::Vector at = view.WorldToScreen(point);
  const host::View::Frame& frame = view.frame;
  const PixelRect room{static_cast<double>(frame.left), static_cast<double>(frame.top),
                       static_cast<double>(frame.right), static_cast<double>(frame.bottom)};
  const PixelRect panel = PlaceLuxPanel(room, AnchorOf(view, at, marker), width_, height_);

  view.DrawOnScreen();
  view.SetTransparency(-60);
  constexpr std::array kBlack{host::Vector()};
  std::vector<host::Vector> outline;
  for (const Point2& corner : RoundedOutline(panel, 6)) outline.push_back(OnScreen(corner));
  view.Polygon(outline, kBlack);
  // Reset before the line and the text, which would otherwise take on the transparency of the
  // panel.
  view.SetTransparency(0);

  view.SetPen(host::Vector(0.55));
  view.Line({panel.right - 6, panel.top, 0}, {at.x, at.y, 0});
  view.SetPen(host::Vector(1));
  // With the top at 100 and lines of 12, the texts start at 100, 114 and 128.
  int y = static_cast<int>(panel.top) + 6 - line_height_ / 2;
  for (const std::string& line : lines_) {
    view.Text(static_cast<int>(panel.left) + 6, y, line);
    y += line_height_ + kLineGap;
  }
}

void LuxReadout::Draw(host::View& view, const host::Vector& point, const LuxPanelOptions& options,
                      const host::Object* marker) {
  // The mark is cleared here and set by EvaluateLuxAtPoint. The options are stored before the
  // layout, which reads them from the member.
  if (evaluator.dirty || options != options_) {
    options_ = options;
    evaluator.dirty = false;
    BuildHudLines();
  }
  DrawProbeCross(view, point);
  if (!lines_.empty()) DrawLuxHud(view, point, marker);
}

}  // namespace halvo
