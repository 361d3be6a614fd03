/*
 * Turns centimetres on one face into pixels of the shared canvas and builds the parts of the
 * drawing from a few kinds of stroke. The constructor fixes scale, origin, line weight and the
 * canvas's clip; after that each method converts its positions with ToPixels and passes them on.
 * Screw heads and grilles are composed of the simpler strokes.
 */
#include "rules/meshes/face_pen.h"

#include <algorithm>
#include <cmath>

namespace halvo {

FacePen::FacePen(GreyCanvas& canvas, const CasingAtlas& atlas, const AtlasRect& face)
    : canvas_(canvas), face_(face) {
  const std::int32_t image_width = canvas.image().width;
  const std::int32_t image_height = canvas.image().height;
  const double scale_x = image_width / atlas.width;
  const double scale_y = image_height / atlas.height;
  // One scale for both directions keeps rings round although the picture's edges were rounded
  // separately. Dividing the origin by it makes ToPixels(0, 0) hit face.x0 * scale_x exactly,
  // where the mesh's texture coordinates expect the corner.
  scale_ = std::min(scale_x, scale_y);
  origin_x_ = face.x0 * scale_x / scale_;
  origin_y_ = face.y0 * scale_y / scale_;
  // One pixel up to an edge of 2048, then in proportion: 2 pixels at 4096. Lines thus keep their
  // share of a large picture.
  line_ = std::max(1.0, std::max(image_width, image_height) / 2048.0);

  // Rounded outwards, so that pixels which the face covers partly are painted too. The limits to
  // the image matter, since the canvas relies on the clip alone to stay within its pixels.
  canvas.SetClip({std::max(0, static_cast<std::int32_t>(std::floor(face.x0 * scale_x))),
                  std::max(0, static_cast<std::int32_t>(std::floor(face.y0 * scale_y))),
                  std::min(image_width, static_cast<std::int32_t>(std::ceil(face.x1 * scale_x))),
                  std::min(image_height, static_cast<std::int32_t>(std::ceil(face.y1 * scale_y)))});
}

void FacePen::StrokeRoundedRect(const AtlasRect& rect, double weight, double corner_radius) {
  canvas_.StrokeRoundedRect(ToPixels(rect.x0, rect.y0), ToPixels(rect.x1, rect.y1), weight * line_,
                            corner_radius * scale_);
}

void FacePen::StrokeRing(double x, double y, double radius, double weight) {
  canvas_.StrokeRing(ToPixels(x, y), radius * scale_, weight * line_);
}

void FacePen::StrokeLine(double x0, double y0, double x1, double y1, double width_cm) {
  // Unlike the weights of the other strokes, this width is a length on the casing and scales with
  // it.
  canvas_.StrokeSegment(ToPixels(x0, y0), ToPixels(x1, y1), std::max(1.0, width_cm * scale_));
}

void FacePen::Seam(double x0, double y0, double x1, double y1) {
  canvas_.StrokeSegment(ToPixels(x0, y0), ToPixels(x1, y1), line_);
}

void FacePen::ScrewHead(double x, double y, double radius) {
  const double arm = 0.6 * radius;
  StrokeRing(x, y, radius, 1);
  Seam(x - arm, y, x + arm, y);
  Seam(x, y - arm, x, y + arm);
}

void FacePen::PaintVentGrille(const AtlasRect& rect) {
  // Slots are about a centimetre apart, but never less than five pixels.
  const double unit = std::max(1.0, 5 / (0.9 * scale_));
  const double width = rect.Width();
  const double height = rect.Height();
  // Also turns away the negative sizes that callers pass when other parts take up the room.
  if (!(width >= 3 * unit && height >= 1.8 * unit)) return;

  const double slot_height = 0.55 * unit;
  const double pitch = 0.9 * unit;
  const double columns = std::max(1.0, std::round(width / (4.5 * unit)));
  // The last row needs no gap below it, hence the added 0.35 units (0.9 - 0.55). With a unit of 1
  // and a height of 10, floor(10.35 / 0.9) gives 11 rows.
  const double rows = std::floor((height + 0.35 * unit) / pitch);
  // Centres the rows: 11 of them take up 9.55 of 10 cm, so the first starts 0.225 cm down.
  const double first = rect.y0 + (height - ((rows - 1) * pitch + slot_height)) / 2;
  for (double row = 0; row < rows; ++row) {
    const double y = first + row * pitch;
    for (double column = 0; column < columns; ++column) {
      StrokeRoundedRect({rect.x0 + column * width / columns + 0.06 * unit, y,
                         rect.x0 + (column + 1) * width / columns - 0.06 * unit, y + slot_height},
                        1, 0.08 * unit);
    }
  }
}

}  // namespace halvo
