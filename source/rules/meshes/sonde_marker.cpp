#include "rules/meshes/sonde_marker.h"

#include <cmath>
#include <numbers>

namespace halvo {
namespace {

constexpr double kHead = 0.254;  // radius
constexpr double kTip = -0.746;
constexpr double kTipWidth = 0.02;

// The pin is flatter than it is wide, and thicker at its back.
constexpr double kFront = 0.105;
constexpr double kBack = -0.137;

struct Detail {
  std::int32_t segments;
  std::int32_t head_rings;  // down to the widest place
  std::int32_t rings;
};
constexpr Detail kPlain{16, 5, 16};
constexpr Detail kDetailed{20, 8, 26};

struct Profile {
  double width;
  double z;
};

// Ring 0 lies next to the top of the head, the last one is the tip. The needle leaves the head where the line
// from the tip touches it.
Profile ProfileAt(const Detail& detail, std::int32_t ring) {
  const double step = std::numbers::pi / 2 / detail.head_rings;
  if (ring < detail.head_rings) {
    const double angle = step * (ring + 1);
    return {kHead * std::sin(angle), kHead * std::cos(angle)};
  }
  const double sine = kHead / -kTip;
  const Profile neck{kHead * std::sqrt(1 - sine * sine), -kHead * sine};
  const double along = static_cast<double>(ring - detail.head_rings) / (detail.rings - 1 - detail.head_rings);
  return {neck.width + along * (kTipWidth - neck.width), neck.z + along * (kTip - neck.z)};
}

}  // namespace

FaceListMesh BuildSondeMarkerMesh(bool detailed, double scale) {
  const Detail& detail = detailed ? kDetailed : kPlain;
  const std::int32_t n = detail.segments;
  FaceListMesh mesh;

  // The top of the head, then ring below ring.
  constexpr double kMiddle = (kFront + kBack) / 2;
  constexpr double kFlatness = (kFront - kBack) / 2 / kHead;
  mesh.points.push_back({kMiddle, 0, kHead});
  for (std::int32_t ring = 0; ring < detail.rings; ++ring) {
    const Profile profile = ProfileAt(detail, ring);
    for (std::int32_t i = 0; i < n; ++i) {
      const double angle = 2 * std::numbers::pi * i / n;
      mesh.points.push_back({kMiddle + kFlatness * profile.width * std::cos(angle),
                             profile.width * std::sin(angle), profile.z});
    }
  }
  for (std::int32_t ring = 1; ring < detail.rings; ++ring) {
    const std::int32_t below = 1 + ring * n;
    const std::int32_t above = below - n;
    for (std::int32_t i = 0; i < n; ++i) {
      const std::int32_t next = (i + 1) % n;
      mesh.faces.push_back({above + i, below + i, below + next, above + next});
    }
  }

  const std::int32_t tip = 1 + (detail.rings - 1) * n;
  if (detailed) {
    // Both ends are closed by quads around a point in their middle.
    const auto tip_centre = static_cast<std::int32_t>(mesh.points.size());
    mesh.points.push_back({kMiddle, 0, kTip});
    for (std::int32_t i = 0; i < n; i += 2) {
      mesh.faces.push_back({0, 1 + i, 2 + i, 1 + (i + 2) % n});
      mesh.faces.push_back({tip_centre, tip + (i + 2) % n, tip + i + 1, tip + i});
    }
  } else {
    // A fan on the head, and strips from side to side across the tip. A triangle repeats its third point.
    for (std::int32_t i = 0; i < n; ++i) {
      const std::int32_t next = 1 + (i + 1) % n;
      mesh.faces.push_back({0, 1 + i, next, next});
    }
    mesh.faces.push_back({tip, tip + n - 1, tip + 1, tip + 1});
    for (std::int32_t i = 1; i < n / 2 - 1; ++i) {
      mesh.faces.push_back({tip + i, tip + n - i, tip + n - i - 1, tip + i + 1});
    }
    mesh.faces.push_back({tip + n / 2 - 1, tip + n / 2 + 1, tip + n / 2, tip + n / 2});
  }

  for (Vector3D& point : mesh.points) point = point * scale;
  return mesh;
}

}  // namespace halvo
