#pragma once

#include "bodies.h"
#include "eyes.h"
#include "host/viewport.h"

namespace host {

// The solid bodies of a document as a view shows them. Holds the shaders ready while it lives; points can be
// asked for from several threads.
class BodyPainter {
 public:
  BodyPainter(const View& view, const Document& document, bool linear_workflow = false);
  ~BodyPainter();
  BodyPainter(const BodyPainter&) = delete;
  BodyPainter& operator=(const BodyPainter&) = delete;

  struct Spot {
    Vector colour;
    std::optional<Vector> place = {};  // in the world; none: nothing there
    double depth = 1e20;
  };
  // At a point of the view, in pixels.
  Spot At(double x, double y) const;

 private:
  Vector ColourOf(const TriangleScene::Hit& hit, const Vector& place, const Vector& direction) const;

  const View::Frame frame_;
  const Eyes eyes_;
  const Vector ahead_;
  Bodies bodies_;
  std::vector<Shader*> shaders_;
};

}  // namespace host
