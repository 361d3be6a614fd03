/*
 * Paints one projector's card on the screen in two passes. DrawShiftCard lays down the panel, the
 * diagram or a circle in its place, the name and the grip; DrawShiftCardButtons paints the diagram
 * once more and the buttons over it. Each pass makes its own CardPainter, which lays the card out
 * anew, while the bitmap of the name is kept between draws in the projector's state.
 */
#include "projector/view/shift_card_drawing.h"

#include <array>
#include <cmath>
#include <numbers>

#include "drawing/hud_panel.h"
#include "projector/state/lens_shift_drag.h"
#include "projector/view/handle_drawing.h"
#include "projector/view/viewport_bitmaps.h"
#include "rules/pictures/pixel_image.h"
#include "shell/module_font.h"

namespace halvo {
namespace {

constexpr host::Vector kAmber(1, 0.8, 0);

void DrawOutline(host::View& view, const PixelRect& r) {
  const std::array corners{host::Vector(r.left, r.top, 0), host::Vector(r.right, r.top, 0),
                           host::Vector(r.right, r.bottom, 0), host::Vector(r.left, r.bottom, 0)};
  for (std::size_t i = 0; i < 4; ++i) view.Line(corners[i], corners[(i + 1) % 4]);
}

class CardPainter {
 public:
  CardPainter(ConstProjector projector, host::View& view)
      : projector_(projector), view_(view), card_(projector, view) {}

  void DrawPanel();
  void DrawDiagram();
  void DrawPlaceholder();
  void DrawName();
  void DrawGrip() {
    if (card_.Index() == 0) DrawResizeGrip(view_, card_.Grip().x, card_.Grip().y);
  }
  void DrawButtons(bool highlights);
  const ShiftCard& Card() const { return card_; }

 private:
  void DrawEnvelope();
  void DrawClosed(const Polygon2& outline);

  const ConstProjector projector_;
  host::View& view_;
  const ShiftCard card_;
};

void CardPainter::DrawPanel() {
  const PixelRect& frame = card_.Row().frame;
  // Without a name the band isn't needed, and the panel begins 4 pixels above the card's radius.
  const double top = card_.HasName() ? card_.Row().band.bottom : card_.Centre().y - card_.Radius() - 4;
  DrawHudPanel(view_, frame.left, top, frame.right, frame.bottom);
}

// Needs a card with a diagram. The remainder joins the last corner to the first.
void CardPainter::DrawClosed(const Polygon2& outline) {
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const Point2 from = card_.Diagram()->PixelOf(outline[i]);
    const Point2 to = card_.Diagram()->PixelOf(outline[(i + 1) % outline.size()]);
    view_.Line({from.x, from.y, 0}, {to.x, to.y, 0});
  }
}

// What limits the shift: for a stack, what all machines have in common.
void CardPainter::DrawEnvelope() {
  constexpr host::Vector kGrey(0.78);
  const ShiftDragContext reach = ShiftReachOf(projector_);
  const auto limits = RigShiftLimitOutlines(reach.circle, reach.rig_probes);
  // With no limits the envelope itself is what counts and gets the amber; otherwise it turns grey
  // and the limits are drawn over it.
  view_.SetPen(limits.empty() ? kAmber : kGrey);
  DrawClosed(card_.Envelope().outline);
  view_.SetPen(kAmber);
  for (const Polygon2& outline : limits) DrawClosed(outline);
}

void CardPainter::DrawDiagram() {
  // DrawShiftCardButtons draws no panel first, so the switch to the screen is made here.
  view_.DrawOnScreen();
  DrawEnvelope();
  PixelRect centred = card_.Diagram()->ImageAt({}, card_.Envelope().aspect);
  view_.SetPen(host::Vector(0.3));
  // One pixel in on each side: at zero shift the image has this same rectangle, and its outline
  // would hide this one.
  DrawOutline(view_, {centred.left + 1, centred.top + 1, centred.right - 1, centred.bottom - 1});
  const bool dragged = projector_.state.drag && projector_.state.drag->handle == placement_handle::kLensShift;
  view_.SetPen(dragged ? host::Vector(1, 0.6, 0.1) : host::Vector(1, 0.4, 0.7));
  DrawOutline(view_, card_.Image());
}

// For a lens whose shift isn't known: a circle stands for it.
void CardPainter::DrawPlaceholder() {
  constexpr int kSides = 16;
  const Point2& centre = card_.Centre();
  const double radius = card_.Radius();
  const auto at = [&](int k) {
    const double angle = 2 * std::numbers::pi * k / kSides;
    return host::Vector(centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle), 0);
  };
  view_.SetPen(kAmber);
  // The last point, at(16), falls on at(0) and closes the circle.
  for (int k = 0; k < kSides; ++k) view_.Line(at(k), at(k + 1));

  const BeamGeometry beam(projector_);
  const ProjectorParameters& p = beam.Parameters();
  // The radius stands for one image width. With radius 100, a shift of 0.5 across and 0.2 up puts
  // a picture 100 wide 50 pixels right of the centre and 20 above it.
  const Point2 image = centre + Point2{p.shift_h, -p.shift_v} * radius;
  const Point2 half{radius / 2, radius / 2 * beam.Projection().aspect};
  view_.SetPen(host::Vector(1, 0.4, 0.7));
  DrawOutline(view_, {image.x - half.x, image.y - half.y, image.x + half.x, image.y + half.y});
}

void CardPainter::DrawName() {
  const HudButtonRow& row = card_.Row();
  // Whole pixels, so that the width and height below lose nothing in the casts and the bitmap is
  // made for the exact size of its place.
  const PixelRect place{std::floor(row.frame.left + 1), std::floor(row.band.top - 2),
                        std::floor(row.frame.right - 1), std::floor(row.band.bottom)};
  const auto width = static_cast<std::int32_t>(place.Width());
  const auto height = static_cast<std::int32_t>(place.Height());
  const auto inset = static_cast<std::int32_t>(row.band.left - row.frame.left - 1);
  const std::string& name = projector_->Name();
  if (name.empty()) return;
  NameBand& band = projector_.state.name_band;
  // A redraw with the same name and sizes reuses the bitmap; a change in one of the four makes it
  // anew.
  if (band.name != name || band.width != width || band.height != height || band.inset != inset) {
    band = MakeNameBand(ShortenLabelText(name, width, height, inset, ModuleFont()), width, height, inset);
    // The full name is kept, not the shortened one, which would differ from the name at the next
    // draw and have the bitmap made again.
    band.name = name;
  }
  DrawPicture(view_, place, band.texture, {band.u, band.v});
}

void CardPainter::DrawButtons(bool highlights) {
  constexpr host::Vector kBackdrop(44 / 255.0, 60 / 255.0, 78 / 255.0);
  constexpr host::Vector kHighlighted(87 / 255.0, 165 / 255.0, 234 / 255.0);
  const HudButtonRow& row = card_.Row();
  const double half = row.size / 2;
  const double top = row.first.y - half - 2, bottom = row.first.y + half + 2;
  // One backdrop for the whole row comes first, as the icons are drawn over it.
  DrawPicture(view_, {row.frame.left + 1, top, row.frame.right - 1, bottom}, ButtonTile());
  for (std::size_t slot = 0; slot < HudButtonRow::kHandles.size(); ++slot) {
    const int handle = HudButtonRow::kHandles[slot];
    const Point2 centre = row.Button(static_cast<int>(slot));
    const bool highlighted = highlights && handle == projector_.state.TakenHandle();
    if (highlighted) {
      // Filled after the backdrop and before the icon, which it would cover otherwise.
      view_.SetPen(kBackdrop);
      FillOnScreen(view_, {centre.x - half - 2, top, centre.x + half + 2, bottom});
    }
    DrawPicture(view_, {centre.x - half, centre.y - half, centre.x + half, centre.y + half},
                HandleIcon(handle), {1, 1}, highlighted ? kHighlighted : host::Vector(1));
  }
}

}  // namespace

void DrawShiftCard(ConstProjector projector, host::View& view) {
  CardPainter painter(projector, view);
  painter.DrawPanel();
  if (painter.Card().Diagram()) {
    painter.DrawDiagram();
  } else {
    painter.DrawPlaceholder();
  }
  if (painter.Card().HasName()) {
    view.SetPen(host::Vector(0.45, 0.45, 0.48));
    DrawOutline(view, painter.Card().Row().frame);
    painter.DrawName();
  }
  painter.DrawGrip();
}

void DrawShiftCardButtons(ConstProjector projector, host::View& view, bool highlights) {
  CardPainter painter(projector, view);
  // HasButtons is false without a diagram, so there is nothing left to draw.
  if (!painter.Card().Diagram()) return;
  painter.DrawDiagram();
  if (painter.Card().HasButtons()) painter.DrawButtons(highlights);
}

}  // namespace halvo
