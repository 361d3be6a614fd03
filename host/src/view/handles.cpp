#include <cmath>

#include "host/plugin.h"
#include "host/viewport.h"

namespace host {
namespace {

struct Ray {
  Vector origin;
  Vector direction;  // of length 1
};

// The way from the camera through a pixel, in the object's space.
Ray RayThrough(const Vector& pixel, const View& view, const Matrix& to_object) {
  const Vector eye = view.CameraMatrix().off;
  const Vector ahead = view.ScreenToWorld({pixel.x, pixel.y, 1});
  return {to_object * eye, to_object.Turn(ahead - eye).Normalized()};
}

// The point of the line through `point` that the ray passes closest. `point` when they are parallel.
Vector ClosestOnLine(const Vector& point, const Vector& direction, const Ray& ray) {
  const Vector along = direction.Normalized();
  const double parallel = Dot(along, ray.direction);
  const double spread = 1 - parallel * parallel;
  if (spread < 1e-12) return point;
  const Vector between = ray.origin - point;
  return point + along * ((Dot(between, along) - parallel * Dot(between, ray.direction)) / spread);
}

// The point of the handle's ring in the direction where the ray meets the ring's plane.
Vector OnRing(const Handle& handle, const Ray& ray) {
  const double towards = Dot(ray.direction, handle.direction);
  if (std::abs(towards) < 1e-12) return handle.position;
  const double distance = Dot(handle.centre - ray.origin, handle.direction) / towards;
  const Vector outward = (ray.origin + ray.direction * distance - handle.centre).Normalized();
  return outward == Vector() ? handle.position : handle.centre + outward * handle.radius;
}

}  // namespace

Vector SolveHandle(const Object& object, const Handle& handle, const Vector& mouse, const View& view) {
  const Matrix matrix = object.Global();
  const Matrix to_object = matrix.Inverse();
  switch (handle.kind) {
    case Handle::kLinear:
      return ClosestOnLine(handle.position, handle.direction, RayThrough(mouse, view, to_object));
    case Handle::kRadial:
      return OnRing(handle, RayThrough(mouse, view, to_object));
    case Handle::kFree:
      return to_object *
             view.ScreenToWorld({mouse.x, mouse.y, view.WorldToCamera(matrix * handle.position).z});
    case Handle::kInvalid:
      break;
  }
  return handle.position;
}

int GeneratorPlugin::DetectHandle(Object& object, View& view, int x, int y, int) {
  const Matrix matrix = object.Global();
  for (int id = 0; id < HandleCount(object); ++id) {
    Handle handle;
    GetHandle(object, id, handle);
    if (handle.kind != Handle::kInvalid && view.IsInRange(matrix * handle.position, x, y)) return id;
  }
  return -1;
}

bool GeneratorPlugin::MoveHandle(Object& object, Object*, const Vector& mouse, int id, int, View& view) {
  Handle handle;
  GetHandle(object, id, handle);
  if (handle.kind == Handle::kInvalid) return false;
  SetHandle(object, id, SolveHandle(object, handle, mouse, view), handle);
  return true;
}

// The view shows what a generator built by itself.
DrawResult GeneratorPlugin::Draw(Object&, DrawPass pass, View&, const DrawContext&) {
  return pass == DrawPass::kObject ? DrawResult::kDrawn : DrawResult::kSkipped;
}

}  // namespace host
