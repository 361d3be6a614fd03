/*
 * Writes the lines of the lux panel and works out its place and outline. The three public
 * functions share no state: texts come from the readings, the place from the frame and the anchor,
 * and the outline from a finished box.
 */
#include "rules/light/lux_panel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/texts/number_texts.h"

namespace halvo {
namespace {

std::string Fixed(double value, std::int32_t decimals) {
  return FormatAdaptiveDecimals(number_style::kFixed, decimals, false, value);
}

std::string LineOf(const LuxReading& reading, const LuxPanelOptions& options) {
  std::string line;
  const auto add = [&](const std::string& part) { line += (line.empty() ? "" : " | ") + part; };
  if (options.lux) add(Fixed(reading.lux, 1) + " lux");
  if (options.distance) add(Fixed(reading.distance / 100, 2) + " m");
  // A size of 0 means that it isn't known, so the part is left out even when asked for.
  if (options.pixel_size && reading.pixel_size_mm > 0) add(Fixed(reading.pixel_size_mm, 2) + " mm/px");
  return line;
}

}  // namespace

std::vector<std::string> LuxPanelLines(const std::vector<LuxReading>& readings, double total,
                                       const LuxPanelOptions& options) {
  if (readings.empty()) return {"No projector lights this point"};
  std::vector<std::string> lines;
  if (options.lux && readings.size() > 1) {
    lines.push_back("Total: " + Fixed(total, 1) + " lux (" + std::to_string(readings.size()) +
                    " projectors)");
  }
  for (const LuxReading& reading : readings) {
    std::string line = LineOf(reading, options);
    // With all options off a reading has no text, and no blank line is added for it.
    if (!line.empty()) lines.push_back(std::move(line));
  }
  return lines;
}

PixelRect PlaceLuxPanel(const PixelRect& frame, const Point2& anchor, double width, double height) {
  constexpr double kGap = 30;
  const auto keep = [](double wanted, double low, double high) {
    // The lower limit wins, so a panel larger than the frame starts at its left or top edge and
    // runs over the other side. With the anchor at 100 and a width of 120, the wanted left is -50
    // and becomes 0 in a frame that starts there.
    return std::max(std::min(wanted, high), low);
  };
  const double left = keep(anchor.x - kGap - width, frame.left, frame.right - width);
  const double top = keep(anchor.y + kGap, frame.top, frame.bottom - height);
  return {left, top, left + width, top + height};
}

std::vector<Point2> RoundedOutline(const PixelRect& box, double radius) {
  const double r = std::min({(box.right - box.left) / 2, (box.bottom - box.top) / 2, radius});
  if (!(r > 0)) {
    return {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
  }
  const std::array<Point2, 4> centres{{{box.left + r, box.top + r},
                                       {box.right - r, box.top + r},
                                       {box.right - r, box.bottom - r},
                                       {box.left + r, box.bottom - r}}};
  std::vector<Point2> outline;
  for (int corner = 0; corner < 4; ++corner) {
    for (int step = 0; step <= 4; ++step) {
      // Each corner takes a quarter turn in four steps, five points in all. With y downwards, the
      // first goes from its leftmost point (angle pi) up to its topmost (1.5 pi), and the next
      // corner carries on from that angle.
      const double angle = std::numbers::pi * (1 + corner / 2.0 + step / 8.0);
      outline.push_back(centres[corner] + Point2{r * std::cos(angle), r * std::sin(angle)});
    }
  }
  return outline;
}

}  // namespace halvo
