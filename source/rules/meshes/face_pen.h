// Draws the parts of a casing on one of its faces. Positions are centimetres from the upper left corner that
// the face has in the casing's texture; the weights of strokes don't grow with the casing.
#pragma once

#include "rules/meshes/casing_mesh.h"
#include "rules/meshes/grey_canvas.h"

namespace halvo {

class FacePen {
 public:
  // Confines the canvas to the face: use one pen after the other.
  FacePen(GreyCanvas& canvas, const CasingAtlas& atlas, const AtlasRect& face);

  double width() const { return face_.Width(); }
  double height() const { return face_.Height(); }

  void StrokeRoundedRect(const AtlasRect& rect, double weight, double corner_radius);
  void StrokeRing(double x, double y, double radius, double weight);
  void StrokeLine(double x0, double y0, double x1, double y1, double width_cm);  // at least a pixel wide
  void Seam(double x0, double y0, double x1, double y1);
  void ScrewHead(double x, double y, double radius);

  // Slots in rows and columns; nothing when there is no room for one.
  void PaintVentGrille(const AtlasRect& rect);

 private:
  PixelPoint ToPixels(double x, double y) const {
    return {(x + origin_x_) * scale_, (y + origin_y_) * scale_};
  }

  GreyCanvas& canvas_;
  AtlasRect face_;
  double scale_;
  double origin_x_;
  double origin_y_;
  double line_;  // pixels of a stroke of weight 1
};

}  // namespace halvo
