// Embree's rays without anything around them, to compare with.
#pragma once

#include <embree3/rtcore.h>

#include <limits>
#include <vector>

#include "rules/light/luma_beams.h"

namespace halvo {

// Copies a list of triangles into a single Embree geometry and answers whether a segment hits one
// of them. The constructor does all the building and commits the scene; after that Blocks only
// reads it, one ray per call. The object owns one reference each to the device and the scene, so
// it can't be copied: a second owner would release them twice.
class RayScene {
 public:
  explicit RayScene(const std::vector<LumaTriangle>& triangles)
      : device_(rtcNewDevice(nullptr)), scene_(rtcNewScene(device_)) {
    RTCGeometry geometry = rtcNewGeometry(device_, RTC_GEOMETRY_TYPE_TRIANGLE);
    const std::size_t count = triangles.size();
    auto* vertices = static_cast<float*>(rtcSetNewGeometryBuffer(
        geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, 3 * sizeof(float), count * 3));
    auto* indices = static_cast<unsigned*>(rtcSetNewGeometryBuffer(
        geometry, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT3, 3 * sizeof(unsigned), count));
    for (const LumaTriangle& triangle : triangles) {
      for (const Vector3D& p : {triangle.a, triangle.b, triangle.c}) {
        for (const double coordinate : {p.x, p.y, p.z}) *vertices++ = static_cast<float>(coordinate);
      }
    }
    // The triangles share no vertices, so vertex i is simply index i: the second triangle uses 3,
    // 4 and 5.
    for (unsigned i = 0; i < count * 3; ++i) indices[i] = i;
    rtcCommitGeometry(geometry);
    rtcAttachGeometry(scene_, geometry);
    // The attached geometry is kept alive by the scene, so the constructor gives up its own
    // reference.
    rtcReleaseGeometry(geometry);
    rtcCommitScene(scene_);
  }
  RayScene(const RayScene&) = delete;
  RayScene& operator=(const RayScene&) = delete;
  ~RayScene() {
    rtcReleaseScene(scene_);
    rtcReleaseDevice(device_);
  }

  bool Blocks(const OcclusionSegment& segment) const {
    RTCIntersectContext context;
    rtcInitIntersectContext(&context);
    RTCRay ray{};
    ray.org_x = static_cast<float>(segment.origin.x);
    ray.org_y = static_cast<float>(segment.origin.y);
    ray.org_z = static_cast<float>(segment.origin.z);
    ray.dir_x = static_cast<float>(segment.direction.x);
    ray.dir_y = static_cast<float>(segment.direction.y);
    ray.dir_z = static_cast<float>(segment.direction.z);
    ray.tfar = static_cast<float>(segment.max_hit_distance);
    // ray{} leaves the mask at zero, which would match no geometry where Embree is built with ray
    // masks.
    ray.mask = std::numeric_limits<unsigned>::max();
    rtcOccluded1(scene_, &context, &ray);
    // Embree reports a hit by setting tfar to minus infinity and otherwise leaves it as it was.
    return ray.tfar < 0;
  }

 private:
  RTCDevice device_;
  RTCScene scene_;
};

}  // namespace halvo
