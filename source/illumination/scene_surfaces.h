// The surfaces of a scene that can be seen, gathered once for many rays. Points are in the scene.
#pragma once

#include <optional>
#include <vector>

#include "host/document.h"
#include "host/ray_collider.h"
#include "rules/light/box_tree.h"

namespace halvo {

// A polygon object of the scene, or one that a generator built.
struct VisibleSurface {
  const host::PolygonObject* mesh = nullptr;
  // The mesh is the gate of a projector, and these of its polygons are the slide. Null for all others.
  const host::SelectionTag* slide_face = nullptr;
};

// Nothing of a hidden object is seen, except for children that are themselves set to show.
std::vector<VisibleSurface> VisibleSurfacesOf(const host::Document& document);

// The projector or the light probe that a part belongs to. Null: it is part of the scenery.
const host::Node* EquipmentOf(const host::Object& part);

struct SurfaceHit {
  host::Vector point;
  double distance = 0;
};

// Valid until the scene changes. Several threads may ask at once.
class SceneSurfaces {
 public:
  explicit SceneSurfaces(const host::Document& document);

  // Whether something stands between two points, such as a lens and a spot on the wall: neither the
  // emitter's own parts, except for its gate, nor anything that belongs to the ignored object. Either may be
  // null.
  bool SegmentBlocked(const host::Vector& from, const host::Vector& to, const host::Object* ignored,
                      const host::Object* emitter) const;

  // The direction has length 1.
  std::optional<SurfaceHit> Nearest(const host::Vector& start, const host::Vector& direction) const;

 private:
  struct Target {
    VisibleSurface surface;
    bool casts_shadow = true;  // light probes don't
    host::RayCollider collider;
    host::Matrix to_scene;
    host::Matrix to_mesh;
  };
  struct Ray {
    host::Vector start;
    host::Vector direction;
  };

  // The nearest hit, on request without those on the slide.
  static std::optional<SurfaceHit> HitOn(const Target& target, const Ray& ray, bool off_slide);

  std::vector<Target> targets_;
  BoxTree tree_;  // around them, in the scene
};

// What lies under a pixel of the view.
std::optional<SurfaceHit> PickSurfacePoint(const host::View& view, double x, double y);

}  // namespace halvo
