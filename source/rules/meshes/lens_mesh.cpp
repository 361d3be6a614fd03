#include "rules/meshes/lens_mesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace halvo {
namespace {

constexpr double kPi = std::numbers::pi;
constexpr Vector3D kAhead{0, 0, 1};

// Far beyond what anybody sees. A scene may ask for any number.
constexpr std::int32_t kMostSegments = 1024;
constexpr std::int32_t kMostBendSegments = 256;

// Everything in centimetres, as the host shows it. The tube starts at the origin and runs along +z.
struct LensSizes {
  double diameter, radius, l1, l2, l3;
};

const char* ErrorOf(std::int32_t type, const LensSizes& lens) {
  // The comparisons are written so that a size that is no number is refused as well.
  const bool bent = lens_type::IsBent(type);
  if (!(lens.diameter > 0)) return "lens diameter must be > 0";
  if (type == lens_type::kStraight && !(lens.l1 > 0)) return "straight lens: L1 must be > 0";
  if (bent && !(lens.l2 > 0)) return "bent lens: L2 must be > 0";
  if (type == lens_type::kBent180 && !(lens.l1 > 0)) return "bent-180 lens: L1 must be > 0";
  if (type == lens_type::kBent90 && !(lens.l1 >= lens.radius)) {
    return "bent-90 lens: L1 must be at least half the diameter";
  }
  if (type == lens_type::kBent180 && !(lens.l3 > 0 && lens.l2 > lens.diameter)) {
    return "bent-180 lens: L2 must exceed the diameter and L3 be > 0";
  }
  if (type != lens_type::kStraight && !bent) return "unknown lens type";
  return nullptr;
}

// The tube grows ring by ring. All rings have the same number of points and start at the same side, so that
// each point meets its neighbour of the ring before.
class TubeBuilder {
 public:
  TubeBuilder(std::int32_t segments, const LensSizes& lens) : segments_(segments), lens_(lens) {
    AppendRing({}, kAhead, lens.radius);
  }

  void CloseBack() {
    const std::int32_t centre = Append({});
    for (std::int32_t i = 1; i <= segments_; ++i) {
      mesh_.faces.push_back({centre, i % segments_, i - 1, kNoCorner});
    }
  }

  void AddRing(const Vector3D& centre, const Vector3D& axis, double radius) {
    const std::int32_t before = last_ring_;
    AppendRing(centre, axis, radius);
    Bridge(before);
  }

  // A ring in the plane that halves a right angle. `rise` is 1 where the tube turns towards +x, -1 where it
  // turns back down.
  void AddMitre(double x, double rise) {
    const std::int32_t before = last_ring_;
    last_ring_ = static_cast<std::int32_t>(mesh_.points.size());
    for (std::int32_t i = 0; i < segments_; ++i) {
      const double across = lens_.radius * std::cos(Angle(i));
      Append({x - rise * across, -lens_.radius * std::sin(Angle(i)), lens_.l1 + across});
    }
    Bridge(before);
  }

  // Along a quarter circle about `pivot` in the plane of x and z.
  void AddBend(const Vector3D& pivot, std::int32_t steps, double arc_radius, double start, double end) {
    const double forward = end > start ? 1 : -1;
    for (std::int32_t k = 0; k <= steps; ++k) {
      const double angle = start + static_cast<double>(k) / steps * (end - start);
      const double cosine = std::cos(angle);
      const double sine = std::sin(angle);
      AddRing({pivot.x + arc_radius * cosine, pivot.y, pivot.z + arc_radius * sine},
              {-sine * forward, 0, cosine * forward}, lens_.radius);
    }
  }

  // `length` is that of the straight part that ends here.
  LensMeshResult Finish(const Vector3D& centre, const Vector3D& axis, double length) {
    const auto ring = [&](double radius, double offset) { AddRing(centre + axis * offset, axis, radius); };
    const double room = std::max(0.0, length);

    // The flange, where there is room for one.
    double radius = lens_.radius;
    const double flange = std::min(0.5 * room, 0.3 * lens_.diameter);
    if (flange > 0.0001) {
      ring(radius, -flange);
      radius *= 1.1;
      ring(radius, -flange);
    }
    ring(radius, 0);

    // The rim, and the recess in which the glass lies.
    const double recess = std::max(0.001, std::min(0.4 * room, 0.1 * lens_.diameter));
    ring(0.88 * radius, 0);
    ring(0.84 * radius, -recess);
    ring(0.78 * radius, -recess);

    // The glass is a dome of two steps.
    const auto glass = static_cast<std::int32_t>(mesh_.faces.size());
    constexpr double kHalfway = 0.7071;
    ring(kHalfway * 0.78 * radius, kHalfway * 0.8 * recess - recess);
    const std::int32_t apex = Append(centre - axis * (0.2 * recess));
    for (std::int32_t i = 0; i < segments_; ++i) {
      mesh_.faces.push_back({apex, last_ring_ + i, last_ring_ + (i + 1) % segments_, kNoCorner});
    }
    return ToResult(centre, axis, glass);
  }

 private:
  double Angle(std::int32_t i) const { return 2 * kPi * i / segments_; }

  std::int32_t Append(const Vector3D& point) {
    mesh_.points.push_back(point);
    return static_cast<std::int32_t>(mesh_.points.size()) - 1;
  }

  void AppendRing(const Vector3D& centre, const Vector3D& axis, double radius) {
    const Vector3D ahead = axis.Normalized();
    const Vector3D across = Cross(ahead, {0, 1, 0}).Normalized();
    const Vector3D up = Cross(ahead, across).Normalized();

    last_ring_ = static_cast<std::int32_t>(mesh_.points.size());
    for (std::int32_t i = 0; i < segments_; ++i) {
      Append(centre + (across * std::cos(Angle(i)) + up * std::sin(Angle(i))) * radius);
    }
  }

  void Bridge(std::int32_t before) {
    for (std::int32_t i = 0; i < segments_; ++i) {
      const std::int32_t next = (i + 1) % segments_;
      mesh_.faces.push_back({before + i, before + next, last_ring_ + next, last_ring_ + i});
    }
  }

  LensMeshResult ToResult(const Vector3D& exit, const Vector3D& direction, std::int32_t glass) const {
    LensMeshResult result;
    result.mesh = BuilderToMeshData(mesh_, 0.01);
    result.mesh.material_names = {"LensOff", "LensOn"};
    result.mesh.face_materials.assign(mesh_.faces.size(), 1);
    std::fill_n(result.mesh.face_materials.begin(), glass, 0);
    result.glass_first_face = glass;
    result.lens_exit = {exit.x * 0.01, exit.y * 0.01, -exit.z * 0.01};
    result.proj_dir = {direction.x, direction.y, -direction.z};
    result.ok = true;
    return result;
  }

  std::int32_t segments_;
  LensSizes lens_;
  FaceListMesh mesh_;
  std::int32_t last_ring_ = 0;
};

LensMeshResult BuildStraight(TubeBuilder& tube, const LensSizes& lens) {
  tube.CloseBack();
  return tube.Finish({0, 0, lens.l1}, kAhead, lens.l1);
}

LensMeshResult BuildBent90(TubeBuilder& tube, const LensSizes& lens, std::int32_t bend_segments) {
  if (bend_segments >= 2) {
    const double arc = std::min(lens.diameter, std::max(0.01, lens.l1 - 0.01));
    tube.AddBend({arc, 0, lens.l1 - arc}, bend_segments, arc, kPi, kPi / 2);
  } else {
    tube.AddMitre(0, 1);
  }
  tube.CloseBack();
  return tube.Finish({lens.diameter + lens.l2, 0, lens.l1}, {1, 0, 0}, lens.l2);
}

LensMeshResult BuildBent180(TubeBuilder& tube, const LensSizes& lens, std::int32_t bend_segments) {
  double bend = lens.radius;
  if (bend_segments >= 2) {
    const auto short_of = [](double length) { return std::max(0.01, length - 0.01); };
    bend = std::min({short_of(lens.l3), short_of(lens.l1), short_of(lens.l2 / 2), lens.diameter});
    tube.AddBend({bend, 0, lens.l1 - bend}, bend_segments, bend, kPi, kPi / 2);
    tube.AddBend({lens.l2 - bend, 0, lens.l1 - bend}, bend_segments, bend, kPi / 2, 0);
  } else {
    tube.AddMitre(0, 1);
    tube.AddMitre(lens.l2, -1);
  }
  tube.CloseBack();
  return tube.Finish({lens.l2, 0, lens.l1 - lens.l3}, {0, 0, -1}, lens.l3 - bend);
}

}  // namespace

LensMeshResult BuildLensMesh(const LensShape& shape, std::int32_t segments, std::int32_t bend_segments) {
  const double diameter = 100 * shape.diameter;
  const LensSizes lens{diameter, diameter / 2, 100 * shape.l1, 100 * shape.l2, 100 * shape.l3};
  if (const char* error = ErrorOf(shape.type, lens)) {
    LensMeshResult refused;
    refused.error = error;
    return refused;
  }

  bend_segments = std::min(bend_segments, kMostBendSegments);
  TubeBuilder tube(std::clamp(segments, 3, kMostSegments), lens);
  switch (shape.type) {
    case lens_type::kBent90:
      return BuildBent90(tube, lens, bend_segments);
    case lens_type::kBent180:
      return BuildBent180(tube, lens, bend_segments);
    default:
      return BuildStraight(tube, lens);
  }
}

void ClampLensLengths(LensShape& shape) {
  constexpr double kRoom = 0.01;
  if (shape.type == lens_type::kBent90) {
    shape.l1 = std::max(shape.l1, shape.diameter / 2);
  } else if (shape.type == lens_type::kBent180 && shape.diameter >= shape.l2) {
    shape.l2 = shape.diameter + kRoom;
  }
}

}  // namespace halvo
