/*
 * Works out where a projector's card lies in a view and how its diagram is scaled. The constructor
 * finds the projector's turn among those with a card, takes its place from the grid, reads the
 * shift and its envelope, and fits the diagram around that place. Painting and the mouse test read
 * the same result, so they agree.
 */
#include "projector/view/shift_card.h"

#include <algorithm>
#include <cmath>

#include "host/document.h"
#include "projector/view/view_handles.h"
#include "rules/projector/parameters.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"

namespace halvo {

std::vector<host::Object*> CollectHudProjectors(const host::Document& document) {
  std::vector<host::Object*> projectors = CollectProjectorsUnder(document.FirstObject());
  std::erase_if(projectors, [](const host::Object* projector) {
    return !IsDrawn(*projector) || !projector->Data().GetBool(param::kShowCard);
  });
  return projectors;
}

HudCardGrid LayoutHudCards(const host::View& view, std::size_t count) {
  return LayoutHudCards(view.frame, static_cast<int>(count), PrefProjectorHudPlacement());
}

Point2 ShiftDiagram::PixelOf(const Point2& shift) const {
  // The offset is rounded apart from the origin, which LayoutDiagram has made whole. Pixels run
  // downwards, so y changes sign: at scale 100 a shift of (0.25, 0.1) lies 25 right of the origin
  // and 10 above it.
  return origin + Point2{std::round(scale * shift.x), std::round(-scale * shift.y)};
}

PixelRect ShiftDiagram::ImageAt(const Point2& shift, double aspect) const {
  const Point2 half{0.5, aspect / 2};
  const Point2 low = PixelOf(shift - half), high = PixelOf(shift + half);
  return {low.x, high.y, high.x, low.y};
}

ShiftCard::ShiftCard(ConstProjector projector, const host::View& view) {
  const auto projectors = CollectHudProjectors(view.GetDocument());
  const auto own = std::ranges::find(projectors, &projector.object);
  // A projector missing from the list takes the place of the first card.
  index_ = own == projectors.end() ? 0 : static_cast<int>(own - projectors.begin());
  const HudCardGrid grid = LayoutHudCards(view, projectors.size());
  count_ = grid.count;
  centre_ = grid.Centre(index_);

  const ProjectorParameters p = ReadParameters(projector->Data());
  const ResolvedModel model = projector.Model();
  shift_ = {p.shift_h, p.shift_v};
  envelope_ = ShiftEnvelopeOf(p, model.spec.get());
  radius_ = 0.65 * grid.size;
  if (!envelope_.outline.empty()) LayoutDiagram(grid.size, IsCustom(p));
  const bool shows_buttons = projector->Data().GetBool(param::kShowCardButtons);
  has_buttons_ = diagram_ && shows_buttons;
  has_name_ = shows_buttons || count_ > 1;
  // Comes last, since LayoutDiagram may have replaced the radius and the buttons depend on the
  // diagram.
  row_ = LayoutHudButtonRow(has_buttons_, centre_, radius_);
}

void ShiftCard::LayoutDiagram(double size, bool custom) {
  const Polygon2& outline = envelope_.outline;
  const auto [left, right] = std::ranges::minmax(outline, {}, &Point2::x);
  const auto [low, high] = std::ranges::minmax(outline, {}, &Point2::y);
  const Point2 middle{(left.x + right.x) / 2, (low.y + high.y) / 2};

  constexpr double kNothing = 1e-6;
  // An envelope without a scale is measured by the width of its outline; if that is nothing too,
  // the diagram keeps scale 1.
  const double unit = envelope_.scale > kNothing ? envelope_.scale : right.x - left.x;
  ShiftDiagram diagram;
  if (unit > kNothing) diagram.scale = size / unit;
  if (custom && unit > kNothing) {
    double reach = 0;
    for (const Point2& p : outline) reach = std::max(reach, std::sqrt(SquaredLength(p - middle)));
    // Keeps the farthest corner within 0.85 of the size from the middle: with unit 1 and reach 1.7
    // the factor is 1.7 / 3.4 = 0.5.
    diagram.scale *= std::min(1.0, 1.7 * unit / (2 * reach));
  }
  diagram.origin = {std::round(centre_.x - diagram.scale * middle.x),
                    std::round(centre_.y + diagram.scale * middle.y)};

  // The mean distance of the outline's corners from the centre replaces the first guess.
  radius_ = 0;
  for (const Point2& p : outline) {
    radius_ += std::sqrt(SquaredLength(diagram.PixelOf(p) - centre_)) / static_cast<double>(outline.size());
  }
  diagram_ = diagram;
}

PixelRect ShiftCard::Image() const {
  // Needs a diagram; IsOnImage checks for one before it calls this.
  return diagram_->ImageAt(shift_, envelope_.aspect);
}

bool ShiftCard::IsOnImage(double x, double y) const {
  if (!diagram_) return false;
  const PixelRect image = Image();
  return x >= image.left && x <= image.right && y >= image.top && y <= image.bottom;
}

}  // namespace halvo
