#pragma once

#include <optional>
#include <vector>

#include "eyes.h"
#include "host/document.h"
#include "host/object_walk.h"
#include "triangle_scene.h"

namespace host {

// A texture that is thrown onto an object as if from a camera.
struct CameraMapping {
  Matrix world_to_camera;
  double focal_x, focal_y;  // picture widths and heights at a distance of 1
  double x, y;              // where the camera's axis meets the picture, from its top left
};

// A material on an object, or on some of its polygons.
struct Layer {
  Vector colour;
  Shader* shader = nullptr;  // in place of the colour
  bool is_luminous = false;
  bool is_clear = false;
  const SelectionTag* selection = nullptr;  // none: all polygons
  std::optional<CameraMapping> mapping;     // none: by the object's own coordinates

  bool Covers(size_t polygon) const { return !selection || selection->Contains(polygon); }
};

// What the user sees of a document's objects as solid bodies.
struct Bodies {
  struct Mesh {
    Object* object;  // of the document: a generator for what it built
    const PolygonObject* source;
    Vector colour;
    std::vector<Layer> layers;  // later ones cover earlier ones
    Matrix matrix;
  };
  struct Light {
    const Object* object;
    Matrix matrix;
  };
  std::vector<Mesh> meshes;  // numbered as in both scenes
  TriangleScene scene;
  TriangleScene panes;  // clear polygons
  std::vector<Light> lights;
};

struct BodyChoice {
  Sight sight = Sight::kView;
  const Eye* along = nullptr;  // only those that a ray along the eye may meet
};
void CollectBodies(const Document& document, Bodies& bodies, const BodyChoice& choice = {});

}  // namespace host
