/*
 * Draws the six faces of a casing as line art into one grey picture. PaintCasingTexture picks the
 * scale and creates the canvas, then hands each face painter a fresh FacePen that confines the
 * canvas to that face. The painters work in centimetres, mostly in fractions of the face's size,
 * so that one layout serves casings of any proportions. Parts without enough room are left out by
 * the plate painter, the pen or the canvas.
 */
#include "rules/meshes/casing_texture.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "rules/meshes/casing_mesh.h"
#include "rules/meshes/face_pen.h"
#include "rules/meshes/stroke_font.h"

namespace halvo {
namespace {

constexpr double kMostPixelsPerCm = 40;
// Also keeps both edges within std::int32_t: each is at least 1, so neither can exceed this
// product.
constexpr double kMostPixels = 512.0 * 1024 * 1024;

// A lens on the front, in centimetres from the face's upper left corner.
struct FrontLens {
  double x, y, radius;
};

// The outline of the face and of the panel on it. Returns the panel's inset.
double PaintPanel(FacePen& pen) {
  // 3.5% of the shorter side within fixed limits: a face of 30 x 20 cm gets 0.7 cm.
  const double inset = std::clamp(0.035 * std::min(pen.width(), pen.height()), 0.5, 2.0);
  pen.StrokeRoundedRect({0, 0, pen.width(), pen.height()}, 3, 0);
  pen.StrokeRoundedRect({inset, inset, pen.width() - inset, pen.height() - inset}, 1, 0.6 * inset);
  return inset;
}

double SideScrewRadius(const FacePen& pen) {
  // The cap takes over from a height of 15 cm on.
  return std::min(0.45, 0.03 * pen.height());
}

void PaintLensPlate(FacePen& pen, const FrontLens& lens, double half_size, double margin) {
  // Each edge is held inside the margin on its own, so a lens near the rim gets a lopsided plate
  // instead of one that crosses the panel's outline.
  const AtlasRect plate{std::max(margin, lens.x - half_size), std::max(margin, lens.y - half_size),
                        std::min(pen.width() - margin, lens.x + half_size),
                        std::min(pen.height() - margin, lens.y + half_size)};
  // A lens beyond the face leaves a plate of negative size, which ends here too.
  if (!(plate.Width() > 1 && plate.Height() > 1)) return;
  pen.StrokeRoundedRect(plate, 2, std::min(1.0, 0.08 * half_size));

  const double screw = std::clamp(0.05 * half_size, 0.2, 0.45);
  const double inset = 0.5 + screw;
  // Screws need a plate of more than six insets each way. With half_size = 10 the screw is 0.45
  // and the inset 0.95, so the plate must exceed 5.7 cm.
  if (!(plate.Width() > 6 * inset && plate.Height() > 6 * inset)) return;
  for (const double x : {plate.x0 + inset, plate.x1 - inset}) {
    for (const double y : {plate.y0 + inset, plate.y1 - inset}) pen.ScrewHead(x, y, screw);
  }
}

void PaintFront(FacePen pen, const std::optional<FrontLens>& lens) {
  const double inset = PaintPanel(pen);
  const double left = inset + 1.2;
  const double right = pen.width() - inset - 1.2;
  const double top = 0.16 * pen.height();
  const double bottom = 0.84 * pen.height();
  if (!lens) {
    pen.PaintVentGrille({left, top, right, bottom});
    return;
  }
  // Everything around the lens follows from its radius. For 5 cm the plate reaches 7.55 cm from
  // the centre and the rings have radii of 5.9 and 5.3 cm.
  const double plate = 1.35 * lens->radius + 0.8;
  PaintLensPlate(pen, *lens, plate, inset + 0.4);
  pen.StrokeRing(lens->x, lens->y, 1.12 * lens->radius + 0.3, 2);
  pen.StrokeRing(lens->x, lens->y, 1.04 * lens->radius + 0.1, 1);
  // The grilles stop 1.2 cm short of the plate. Where an off-centre or large lens leaves too
  // little room, the rectangle gets narrow or even negative in width and PaintVentGrille draws
  // nothing.
  pen.PaintVentGrille({left, top, std::min(right, lens->x - plate - 1.2), bottom});
  pen.PaintVentGrille({std::max(left, lens->x + plate + 1.2), top, right, bottom});
}

void PaintBack(FacePen pen) {
  const double inset = PaintPanel(pen);
  const double w = pen.width();
  const double h = pen.height();
  const double window = std::min(4.0, 0.16 * h);
  pen.StrokeRoundedRect({w - inset - 1 - window, inset + 1, w - inset - 1, inset + 1 + window}, 1, 0);
  pen.PaintVentGrille({0.08 * w, 0.2 * h, 0.56 * w, 0.82 * h});
  // Starts at least 0.8 cm below the window, which ends at inset + 1 + window. On a low casing
  // this bound exceeds 0.2 * h and keeps the two apart.
  pen.PaintVentGrille({0.62 * w, std::max(inset + 1.8 + window, 0.2 * h), 0.92 * w, 0.82 * h});
  pen.ScrewHead(0.59 * w, 0.9 * h, SideScrewRadius(pen));
}

// The seams that both sides share; `upright` is where the vertical one stands.
void PaintSideSeams(FacePen& pen, double inset, double upright) {
  pen.Seam(upright, inset, upright, pen.height() - inset);
  pen.Seam(inset, 0.86 * pen.height(), pen.width() - inset, 0.86 * pen.height());
}

void PaintRight(FacePen pen) {
  const double inset = PaintPanel(pen);
  const double w = pen.width();
  const double h = pen.height();
  // The casing's front is the left edge of this face but the right edge of the left face. So 0.07
  // here and 0.93 there put the seam at the same depth.
  PaintSideSeams(pen, inset, 0.07 * w);
  pen.PaintVentGrille({0.14 * w, 0.14 * h, 0.92 * w, 0.76 * h});
  // The first column stands between the seam at 0.07 and the grille at 0.14, the second between
  // the grille's end at 0.92 and the edge.
  for (const double x : {0.105 * w, 0.955 * w}) {
    for (const double y : {0.2 * h, 0.78 * h}) pen.ScrewHead(x, y, SideScrewRadius(pen));
  }
}

// A block of nine round connectors. Returns its right edge.
double PaintConnectors(FacePen& pen, const AtlasRect& panel) {
  const double side = std::min(0.28 * panel.Width(), 0.9 * panel.Height());
  // A fraction of the height on purpose of equal margins: when the height limits the block to 0.9
  // of it, 0.05 also remains above and below.
  const double x = panel.x0 + 0.05 * panel.Height();
  const double y = panel.y0 + (panel.Height() - side) / 2;
  pen.StrokeRoundedRect({x, y, x + side, y + side}, 1, 0);
  // In units of the block's side, radius 0.1 at these centres leaves 0.1 between neighbouring
  // rings and 0.1 to the border.
  for (const double column : {0.2, 0.5, 0.8}) {
    for (const double row : {0.2, 0.5, 0.8}) {
      pen.StrokeRing(x + column * side, y + row * side, 0.1 * side, 1);
    }
  }
  return x + side;
}

void PaintLeft(FacePen pen) {
  const double inset = PaintPanel(pen);
  const double w = pen.width();
  const double h = pen.height();
  PaintSideSeams(pen, inset, 0.93 * w);

  const AtlasRect panel{0.1 * w, 0.18 * h, 0.88 * w, 0.8 * h};
  const double panel_width = panel.Width();
  const double panel_height = panel.Height();
  pen.StrokeRoundedRect(panel, 2, 0.3);

  // Ports in a row beside the connectors; the power socket and a grille below them.
  const double start = PaintConnectors(pen, panel) + 0.04 * panel_width;
  const double end = panel.x1 - 0.04 * panel_width;
  // About one port per 3.2 cm: 24.3 cm give floor(7.6) = 7 ports. On a tall, narrow side `start`
  // can pass `end`; the clamp still yields one port, but its rectangle is reversed and the canvas
  // skips it.
  const double ports = std::clamp(std::floor((end - start) / 3.2), 1.0, 8.0);
  for (double i = 0; i < ports; ++i) {
    // The 0.3 cm taken off at both ends leave 0.6 cm between ports.
    pen.StrokeRoundedRect({start + i * (end - start) / ports + 0.3, panel.y0 + 0.12 * panel_height,
                           start + (i + 1) * (end - start) / ports - 0.3, panel.y0 + 0.42 * panel_height},
                          1, 0.15);
  }
  const double socket = end - std::min(4.0, 0.2 * panel_width);
  pen.StrokeRoundedRect({socket, panel.y0 + 0.58 * panel_height, end, panel.y0 + 0.9 * panel_height}, 2, 0.2);
  pen.PaintVentGrille(
      {start, panel.y0 + 0.56 * panel_height, socket - 0.04 * panel_width, panel.y0 + 0.92 * panel_height});

  // At most 0.02 * w, so the right-hand screws are centred no further than 0.9 * w, short of the
  // seam at 0.93 * w.
  const double beside = std::min(1.2, 0.02 * w);
  for (const double x : {panel.x0 - beside, panel.x1 + beside}) {
    for (const double y : {panel.y0 + 0.6, panel.y1 - 0.6}) pen.ScrewHead(x, y, SideScrewRadius(pen));
  }
}

// Turned by half a turn: it reads upright from behind the casing. `cell` is the height of a capital.
void PaintWordmark(FacePen& pen, double cell) {
  // Counted in cells from the middle of the word, so that it comes out centred whatever the
  // letters' widths.
  double position = -WordmarkWidth() / 2;
  for (const char letter : kWordmark) {
    const Glyph& glyph = StrokeGlyph(letter);
    // Both axes are subtracted from the centre, which turns the letters; flipping just one would
    // mirror them. Points with p.y = 0.675 land on the middle of the face.
    const auto x = [&](const GlyphPoint& p) { return pen.width() / 2 - (position + p.x) * cell; };
    const auto y = [&](const GlyphPoint& p) { return pen.height() / 2 - (p.y - 0.675) * cell; };
    for (const auto& stroke : glyph.strokes) {
      // Joins each point to the one before it, so a stroke of fewer than two points draws nothing.
      for (std::size_t i = 1; i < stroke.size(); ++i) {
        pen.StrokeLine(x(stroke[i - 1]), y(stroke[i - 1]), x(stroke[i]), y(stroke[i]), 0.13 * cell);
      }
    }
    position += glyph.advance + kLetterGap;
  }
}

void PaintTop(FacePen pen, bool branded) {
  const double inset = PaintPanel(pen);
  const double w = pen.width();
  const double h = pen.height();
  for (const double y : {0.16 * h, 0.84 * h, 0.84 * h + 0.4}) pen.Seam(inset, y, w - inset, y);

  const double text_width = WordmarkWidth();
  // The last limit concerns the height. The badge is 2.25 cells high and a cell is 0.84 * badge /
  // text_width, so its height stays within 0.42 * h.
  const double badge = std::min({24.0, w / 2, h / 2 * text_width / 2.25});
  // The word fills 84% of the badge's width: a badge of 15 cm holds 12.6 cm of text.
  const double cell = 0.84 * badge / text_width;
  pen.StrokeRoundedRect({w / 2 - badge / 2, h / 2 - 1.125 * cell, w / 2 + badge / 2, h / 2 + 1.125 * cell}, 1,
                        0.2 * cell);
  if (branded) PaintWordmark(pen, cell);

  // Three small marks near the lower edge of this face, which is the casing's front edge.
  for (int i = 0; i < 3; ++i) {
    const double x = 0.08 * w + 1.6 * i;
    pen.StrokeRoundedRect({x, 0.95 * h - 0.5, x + 0.9, 0.95 * h}, 1, 0);
  }
}

void PaintBottom(FacePen pen) {
  const double inset = PaintPanel(pen);
  const double w = pen.width();
  const double h = pen.height();

  const double foot = std::min(0.06 * std::min(w, h), 2.2);
  // Keeps 0.8 cm between a foot and the panel's outline. On 30 x 50 cm, foot = 1.8 and inset =
  // 1.05 put the centres 3.65 cm from the edges.
  const double from_edge = foot + inset + 0.8;
  for (const double x : {from_edge, w - from_edge}) {
    for (const double y : {from_edge, h - from_edge}) {
      pen.StrokeRing(x, y, foot, 2);
      pen.StrokeRing(x, y, 0.6 * foot, 1);
      pen.StrokeRing(x, y, 0.2 * foot, 1);
    }
  }

  const double rail = std::min(0.03 * w, 1.5);
  for (const double x : {0.27 * w, 0.73 * w}) {
    pen.StrokeRoundedRect({x - rail, 0.14 * h, x + rail, 0.86 * h}, 1, 0.4);
  }

  pen.StrokeRoundedRect({0.38 * w, 0.36 * h, 0.62 * w, 0.64 * h}, 1, 0.4);
  for (const double x : {0.4 * w, 0.6 * w}) {
    for (const double y : {0.3 * h, 0.7 * h}) pen.ScrewHead(x, y, std::min(0.02 * w, 0.45));
  }
  pen.PaintVentGrille({0.36 * w, 0.72 * h, 0.64 * w, 0.84 * h});
}

std::optional<FrontLens> LensOnFront(const BodyShape& body, const AtlasRect& front, double diameter) {
  // Zero, negative, infinite and NaN diameters all mean a front without a lens.
  if (!std::isfinite(diameter) || diameter <= 0) return {};
  // The offsets count from the middle of the face, in metres. Face positions grow downwards, so
  // the vertical one is subtracted: on a front 20 cm high, 0.03 puts the lens 7 cm below the upper
  // edge.
  return FrontLens{front.Width() / 2 + 100 * body.lens_offset_x,
                   front.Height() / 2 - 100 * body.lens_offset_y, 100 * diameter / 2};
}

}  // namespace

GreyImage PaintCasingTexture(const BodyShape& body, std::int32_t size, bool branded, double lens_diameter) {
  if (!HasUsableSize(body) || size <= 15) return {};

  const CasingAtlas atlas(body);
  const double scale = std::min(size / std::max(atlas.width, atlas.height), kMostPixelsPerCm);
  if (!(scale > 0)) return {};  // too large for a number of pixels
  // A very long, thin casing could round to zero pixels in one direction. Rounding also makes the
  // two directions differ slightly in scale, which FacePen evens out.
  const double width = std::max(1.0, std::round(atlas.width * scale));
  const double height = std::max(1.0, std::round(atlas.height * scale));
  if (!(width * height <= kMostPixels)) return {};

  GreyCanvas canvas(static_cast<std::int32_t>(width), static_cast<std::int32_t>(height));
  // Called as the argument of each painter, so the canvas is confined to a face just before that
  // face is drawn. Making the pens in advance would leave the clip of the last one in force for
  // all.
  const auto pen = [&](const AtlasRect& face) { return FacePen(canvas, atlas, face); };
  PaintFront(pen(atlas.front), LensOnFront(body, atlas.front, lens_diameter));
  PaintBack(pen(atlas.back));
  PaintRight(pen(atlas.right));
  PaintLeft(pen(atlas.left));
  PaintTop(pen(atlas.top), branded);
  PaintBottom(pen(atlas.bottom));
  return std::move(canvas).TakeImage();
}

}  // namespace halvo
