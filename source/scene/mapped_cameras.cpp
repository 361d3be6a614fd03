/*
 * Keeps the module's cameras below a projector in line with the cameras of its built rig.
 * SyncMappedCameras pairs them by camera number and copies place and lens through CopyCamera. A
 * mark in the node's container tells the module's own cameras from others. The copies write only
 * what differs, so a repeated sync leaves an unchanged scene alone.
 */
#include "scene/mapped_cameras.h"

#include <algorithm>

#include "rules/projector/parameters.h"

namespace halvo {
namespace {

constexpr std::int32_t kModuleMark = 1067157;  // 1 in the container of a node that the module made

bool SamePlace(const host::Matrix& a, const host::Matrix& b) {
  // Global matrices carry rounding errors: with an exact comparison, a camera in its place could
  // be written again at every sync.
  constexpr double kAxis = 1e-7;
  return (a.off - b.off).Length() <= 1e-4 && (a.v1 - b.v1).Length() <= kAxis &&
         (a.v2 - b.v2).Length() <= kAxis && (a.v3 - b.v3).Length() <= kAxis;
}

}  // namespace

bool CopyCameraLens(host::Object& from, host::Object& to) {
  using namespace host::param;
  bool changed = false;
  for (const std::int32_t id : {kApertureWidth, kFocalLength, kFilmOffsetX, kFilmOffsetY}) {
    const double value = host::AsReal(from.GetParameter(id));
    if (!(host::AsReal(to.GetParameter(id)) == value)) changed = to.SetParameter(id, value);
  }
  return changed;
}

bool CopyCamera(host::Object& from, host::Object& to) {
  const host::Matrix before = to.Local();
  if (!SamePlace(from.Global(), to.Global())) to.SetGlobal(from.Global());
  // Compares the local matrix before and after, so a write that ends at the same place does not
  // count as a move.
  const bool moved = !(to.Local() == before);
  // The lens copy stands first: behind the || it would be skipped whenever the camera had moved.
  return CopyCameraLens(from, to) || moved;
}

bool IsModuleNode(const host::Node& node) {
  return node.Data().GetInt(kModuleMark) == 1;
}

bool MarkModuleNode(host::Node& node) {
  using namespace host::node_bit;
  // All three parts must be there. A node with the number but without one of the bits is marked
  // again, although IsModuleNode accepts it already.
  const bool marked = IsModuleNode(node) && node.NodeBit(kInternalNode) && node.NodeBit(kInternalObject);
  if (marked) return false;
  node.Data().Set(kModuleMark, std::int32_t{1});
  node.SetNodeBit(kInternalNode);
  node.SetNodeBit(kInternalObject);
  return true;
}

bool IsMappedCamera(const host::Object& object) {
  return object.Type() == host::type::kCamera && IsModuleNode(object);
}

std::vector<NumberedCamera> CollectProjectorCameras(host::Object* rig) {
  host::Object* own = FindProjectorCamera(rig);
  if (!own) return {};
  std::vector<NumberedCamera> cameras = CollectNumberedCameras(rig);
  if (cameras.empty()) cameras.push_back({0, own});
  return cameras;
}

void SyncMappedCameras(host::Object& projector) {
  std::vector<NumberedCamera> cameras;
  for (host::Object* child = projector.FirstChild(); child; child = child->Next()) {
    if (!IsMappedCamera(*child)) continue;
    // Collected at the first mapped camera, so a projector without any needs no search.
    if (cameras.empty()) cameras = CollectProjectorCameras(projector.Cache());
    if (cameras.empty()) return;
    const auto source =
        std::ranges::find(cameras, child->Data().GetInt(param::kCameraNumber), &NumberedCamera::number);
    // A number that the rig lacks leaves the mapped camera as it is.
    if (source == cameras.end()) continue;
    CopyCamera(*source->camera, *child);
  }
}

}  // namespace halvo
