/*
 * Draws the editor's shapes, texts and controls, taking lengths at scale 1 and multiplying them by
 * the scale just before they reach the canvas. A control first records its hit region, then draws
 * itself if it touches the current clip. The region takes that clip along, so SetClip has to come
 * before the controls it should bound. Buttons return their width even when out of sight, which
 * lets callers lay out rows without caring what is visible.
 */
#include "report/window/editor_pen.h"

#include <algorithm>

#include "text/utf8.h"

namespace halvo {

using namespace editor_look;

namespace {

constexpr double kTextSize = 12;

}  // namespace

// The window's size comes in real pixels and is kept at scale 1: 1500 pixels at scale 1.5 become
// 1000.
EditorPen::EditorPen(PageCanvas& canvas, std::vector<HitRegion>& regions, int width, int height, double scale)
    : canvas_(canvas), regions_(regions), width_(width / scale), height_(height / scale), scale_(scale) {}

bool EditorPen::IsInSight(const EditorBox& box) const {
  // Boxes that merely share an edge with the clip don't count as in sight.
  return box.right > clip_.left && clip_.right > box.left && box.bottom > clip_.top && clip_.bottom > box.top;
}

// Runs the drawing for real under an empty clip, then cuts the regions back to their former number
// and restores the clip. The callback must only append regions and must give the same result when
// run again.
double EditorPen::Measure(const std::function<double()>& draw) {
  const EditorBox clip = clip_;
  const std::size_t regions = regions_.size();
  SetClip({});
  const double result = draw();
  regions_.resize(regions);
  SetClip(clip);
  return result;
}

void EditorPen::SetClip(const EditorBox& box) {
  clip_ = box;
  canvas_.Pen().SetClip(AreaOf(box));
}

host::Canvas::Area EditorPen::AreaOf(const EditorBox& box) const {
  return {box.left * scale_, box.top * scale_, (box.right - box.left) * scale_,
          (box.bottom - box.top) * scale_};
}

void EditorPen::Fill(const EditorBox& box, const PageColour& colour, double radius) {
  canvas_.SetColour(colour);
  canvas_.Pen().Fill(AreaOf(box), radius * scale_);
}

void EditorPen::Outline(const EditorBox& box, const PageColour& colour, double line_width, double radius) {
  canvas_.SetColour(colour);
  const double half = line_width / 2;
  // The path is moved in by half the line's width, so a line centred on it stays within the box: a
  // width of 1.5 moves each side by 0.75.
  const EditorBox middle{box.left + half, box.top + half, box.right - half, box.bottom - half};
  canvas_.Pen().Outline(AreaOf(middle), line_width * scale_, false, radius * scale_);
}

double EditorPen::TextWidth(const std::string& text, CanvasFont font) const {
  // Measured in the scaled font that Text writes with, then divided back, so the width fits what
  // is drawn.
  return host::TextLength(text, canvas_.Font(font, kTextSize * scale_)) / scale_;
}

void EditorPen::Text(double x, double base_line, const std::string& text, const PageColour& colour,
                     CanvasFont font) {
  canvas_.SetColour(colour);
  canvas_.Pen().SetFont(canvas_.Font(font, kTextSize * scale_));
  canvas_.Pen().Write(x * scale_, base_line * scale_, text);
}

std::string EditorPen::Shortened(std::string text, double width) const {
  // Text that fits comes back without an ellipsis. Otherwise whole characters go from the end; if
  // even one is too wide, the ellipsis alone remains.
  if (TextWidth(text) <= width) return text;
  while (!text.empty() && TextWidth(text + "\u2026") > width)
    text.resize(quern::PreviousCharacter(text, text.size()));
  return text + "\u2026";
}

void EditorPen::AddRegion(const EditorBox& box, HitRegion region) {
  const auto scaled = [this](const EditorBox& at) {
    return EditorBox{at.left * scale_, at.top * scale_, at.right * scale_, at.bottom * scale_};
  };
  // Regions are kept in scaled pixels, unlike the pen's own boxes.
  region.box = scaled(box);
  region.clip = scaled(clip_);
  regions_.push_back(region);
}

double EditorPen::Button(double x, double y, const std::string& text, const HitRegion& region, Look look,
                         double width) {
  // Short texts still get a button at least as wide as it is high: a text 4 wide would give 20 and
  // gets 22.
  if (width == 0) width = std::max(TextWidth(text) + 16, kBarHeight);
  const EditorBox box{x, y, x + width, y + kBarHeight};
  AddRegion(box, region);
  if (!IsInSight(box)) return width;
  PageColour ink = kInk;
  if (look == kOnBand) {
    Fill(box, kBandButton, 3);
    ink = kPaper;
  } else if (look == kChosen) {
    Fill(box, kAccent, 3);
    ink = kPaper;
  } else if (look == kPlain) {
    Fill(box, kPaper, 3);
    Outline(box, kEdge, 1, 3);
  } else {
    ink = kQuiet;
  }
  const std::string shown = Shortened(text, width - 8);
  Text(x + (width - TextWidth(shown)) / 2, y + 15.5, shown, ink);
  return width;
}

double EditorPen::ButtonsToRight(double right, double y,
                                 const std::vector<std::pair<std::string, HitRegion>>& buttons, Look look) {
  // Each button adds a gap of 4 after itself, and the last one has none. Texts 44 and 64 wide give
  // -4 + 64 + 84 = 144.
  double width = -4;
  // This must match the width Button works out for itself, or the row would not end at the right
  // edge.
  for (const auto& [text, region] : buttons) width += std::max(TextWidth(text) + 16, kBarHeight) + 4;
  double x = right - width;
  for (const auto& [text, region] : buttons) x += Button(x, y, text, region, look) + 4;
  return width;
}

void EditorPen::Checkbox(double x, double y, const std::string& text, bool is_on, const HitRegion& region) {
  // The label belongs to the clickable box. It starts 20 from the left, and the box runs 4 past
  // its end.
  const EditorBox box{x, y, x + 24 + TextWidth(text), y + kBarHeight};
  AddRegion(box, region);
  if (!IsInSight(box)) return;
  const EditorBox mark{x, y + 4, x + 14, y + 18};
  Fill(mark, is_on ? kAccent : kPaper, 2);
  if (!is_on) Outline(mark, kFaint, 1, 2);
  if (is_on) {
    canvas_.SetColour(kPaper);
    canvas_.Pen().Line((x + 3) * scale_, (y + 11) * scale_, (x + 6) * scale_, (y + 14.5) * scale_,
                       1.8 * scale_);
    canvas_.Pen().Line((x + 6) * scale_, (y + 14.5) * scale_, (x + 11) * scale_, (y + 7.5) * scale_,
                       1.8 * scale_);
  }
  Text(x + 20, y + 15.5, text, kInk);
}

}  // namespace halvo
