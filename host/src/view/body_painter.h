#pragma once

#include "bodies.h"
#include "eyes.h"
#include "host/viewport.h"
#include "lights.h"

namespace host {

// The solid bodies of a document in the light of its lights, as a view shows them or as a render does. Holds
// the shaders ready while it lives; points can be asked for from several threads.
class BodyPainter {
 public:
  struct Render {
    bool linear_workflow = false;
    int samples = 1;  // along each side of a pixel
  };
  BodyPainter(const View& view, const Document& document, std::optional<Render> render = {});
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
  // What a point of the view shows.
  struct Patch {
    Vector place;
    double x, y;
  };
  // Where the way through a point beside it meets the same plane.
  Vector Beside(const Patch& patch, const TriangleScene::Triangle& triangle, double dx, double dy) const;
  Vector ColourOf(const TriangleScene::Hit& hit, const Patch& patch, const Vector& direction) const;
  std::optional<Vector> Sample(const Layer& layer, const Bodies::Mesh& mesh,
                               const TriangleScene::Triangle& triangle, const Patch& patch) const;

  const std::optional<Render> render_;
  const View::Frame frame_;
  const Eyes eyes_;
  const Vector ahead_;
  Bodies bodies_;
  std::vector<Shader*> shaders_;
  VolumeData picture_;  // what all samples of a render share
  std::optional<Lights> lights_;
};

}  // namespace host
