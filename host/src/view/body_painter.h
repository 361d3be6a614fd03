#pragma once

#include <array>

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
    bool is_preview = false;  // quick: edges of shadows may have steps
  };
  BodyPainter(const View& view, const Document& document, std::optional<Render> render = {});
  ~BodyPainter();
  BodyPainter(const BodyPainter&) = delete;
  BodyPainter& operator=(const BodyPainter&) = delete;

  struct Spot {
    Vector colour;
    std::optional<Vector> place = {};  // in the world; none: nothing there
    Vector normal = {};                // of the surface, towards the eye
    double depth = 1e20;
  };
  // A pixel of the view in four parts, row by row, so that edges come out smooth.
  static constexpr int kParts = 2;  // along each side
  using Pixel = std::array<Spot, kParts * kParts>;
  Pixel At(int x, int y) const;

 private:
  // What a point of the view shows, and where the ways through its neighbours meet the same plane.
  struct Patch {
    Vector place, right, below;
  };
  void PrepareShaders(const ShaderSetup& setup);
  Vector ColourAt(double x, double y, const Vector& place, const TriangleScene::Triangle& triangle) const;
  std::optional<Vector> Sample(const Layer& layer, const Bodies::Mesh& mesh,
                               const TriangleScene::Triangle& triangle, const Patch& patch) const;

  const std::optional<Render> render_;
  const View::Frame frame_;
  const Eyes eyes_;
  const Vector ahead_;
  Bodies bodies_;
  bool shares_colours_;  // the parts of a pixel, where they lie on the same triangle
  std::vector<Shader*> shaders_;
  VolumeData picture_;  // what all samples of a render share
  std::optional<Lights> lights_;
};

}  // namespace host
