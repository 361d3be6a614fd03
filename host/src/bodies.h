#pragma once

#include <vector>

#include "host/document.h"
#include "triangle_scene.h"

namespace host {

// What the user sees of a document's objects as solid bodies.
struct Bodies {
  struct Mesh {
    Object* object;               // of the document: a generator for what it built
    std::vector<Vector> colours;  // by polygon
  };
  std::vector<Mesh> meshes;  // numbered as in the scene
  TriangleScene scene;
};

void CollectBodies(const Document& document, Bodies& bodies);

}  // namespace host
