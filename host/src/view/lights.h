#pragma once

#include <set>

#include "bodies.h"
#include "host/plugin.h"

namespace host {

// What the lights of a document throw on its bodies in a render: each within its cone, shaded by what stands
// in between, and coloured by clear polygons that it shines through.
class Lights {
 public:
  // The sample holds what is the same for the whole picture.
  Lights(const Document& document, const Bodies& bodies, const VolumeData& picture);
  bool IsEmpty() const { return lights_.empty(); }

  // On a surface whose normal points to where it is seen from.
  Vector At(const Vector& place, const Vector& normal, int32_t mesh) const;

 private:
  struct Light {
    Matrix to_light;
    Vector place;
    double brightness;
    double tangent_x, tangent_y;  // of half the cone; 0: it shines everywhere
    std::vector<bool> passes_by;  // meshes
  };
  Vector ColourThroughPanes(const Light& light, const Vector& place, const Vector& direction,
                            double distance) const;

  const Bodies& bodies_;
  std::vector<Light> lights_;
  VolumeData picture_;
};

}  // namespace host
