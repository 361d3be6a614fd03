/*
 * Turns sizes, placements and meshes of the engine into host objects, and puts a finished object
 * into a document. Bodies are made either as a plain cube or as a casing mesh, and lenses as a
 * generator object that gets its parameters here. Meshes pass through one builder, which fills
 * points, polygons and, where they fit, UVs before it notifies the host. The makers return
 * ownership to the caller, who inserts the object afterwards.
 */
#include "scene/scene_objects.h"

#include <algorithm>
#include <numbers>

#include "engine/geometry/units.h"
#include "rules/meshes/casing_mesh.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/convert.h"

namespace halvo {
namespace {

namespace phong {
constexpr std::int32_t kLimitAngle = 1001;
constexpr std::int32_t kAngle = 1002;
}  // namespace phong

// Meshes hold one UV per point and the tag one per polygon corner, so each corner looks up its
// point. An index outside the UVs yields a zero vector; a negative one turns into a huge unsigned
// value and is caught by the same test.
void AddUvs(host::Object& object, const SpecMesh& mesh) {
  auto tag = host::NewUvwTag(mesh.polygons.size());
  if (!tag) return;
  const auto uv = [&](std::int32_t point) {
    const auto index = static_cast<std::size_t>(point);
    return index < mesh.uvs.size() ? ToHost(mesh.uvs[index]) : host::Vector();
  };
  std::ranges::transform(mesh.polygons, tag->Corners().begin(), [&](const SpecMesh::Polygon& p) {
    return std::array{uv(p[0]), uv(p[1]), uv(p[2]), uv(p[3])};
  });
  object.InsertTag(std::move(tag));
}

}  // namespace

std::unique_ptr<host::Object> MakeBodyCube(const Vector3D& size, const Vector3D& position) {
  auto cube = host::NewObject(host::type::kCube);
  if (!cube) return nullptr;
  cube->SetParameter(host::param::kCubeSize, ToHost(size));
  // A cube's origin is its middle, so it is pushed back by half its depth to bring the front face
  // to the position. With z = 0 and a depth of 30 the middle lies at 15.
  cube->SetPosition({position.x, position.y, position.z + size.z / 2});
  return cube;
}

std::unique_ptr<host::Object> MakeCasingObject(const Vector3D& size, const Vector3D& position) {
  // The size is divided by the same factor by which the mesh is scaled afterwards, so the object
  // ends up with the size that was asked for.
  const MeshData mesh = BuildCasingMesh(
      {.width = size.x / kCentimetres, .height = size.y / kCentimetres, .depth = size.z / kCentimetres});
  auto casing = MeshToPolygonObject(mesh, kCentimetres);
  if (casing) casing->SetPosition(ToHost(position));
  return casing;
}

std::unique_ptr<host::Object> MakeLensObject(const CasingPresetCm& shape,
                                             const CasingLensPlacement& placement, const Vector3D& position) {
  auto lens = host::NewObject(kLensGeneratorType);
  if (!lens) return nullptr;
  lens->SetName("Lens");
  // The first length comes from the placement, where it is already adapted to this body, and the
  // other measures from the preset.
  SetLensParameters(*lens, shape.type, shape.diameter, placement.l1_eff, shape.l2, shape.l3);
  // The offsets count from the centre of the front face: a body at x = 10 with cx = -3 has its
  // lens at 7.
  lens->SetPosition({position.x + placement.cx, position.y + placement.cy, position.z});
  lens->SetRotation({0, std::numbers::pi, -placement.roll_rad});
  return lens;
}

void SetLensParameters(host::Object& lens, std::int32_t type, double diameter, double l1, double l2,
                       double l3) {
  lens.SetParameter(lens_param::kType, type);
  lens.SetParameter(lens_param::kDiameter, diameter);
  lens.SetParameter(lens_param::kL1, l1);
  lens.SetParameter(lens_param::kL2, l2);
  lens.SetParameter(lens_param::kL3, l3);
}

std::unique_ptr<host::Object> PolygonObjectFromMesh(const SpecMesh& mesh) {
  if (mesh.points.empty() || mesh.polygons.empty()) return nullptr;
  auto object = host::NewPolygonObject(mesh.points.size(), mesh.polygons.size());
  if (!object) return nullptr;
  std::ranges::transform(mesh.points, object->Points().begin(), [](const Vector3D& p) { return ToHost(p); });
  std::ranges::transform(mesh.polygons, object->Polygons().begin(), [](const SpecMesh::Polygon& p) {
    return host::Polygon{p[0], p[1], p[2], p[3]};
  });
  // UVs that don't match the points one to one are left out, and the object is still made.
  if (mesh.uvs.size() == mesh.points.size()) AddUvs(*object, mesh);
  // Sent last, because the arrays were written directly and the host must see them complete.
  object->Send(host::message::kUpdate);
  return object;
}

std::unique_ptr<host::Object> MeshToPolygonObject(const quern::ParsedModel3D& model, double scale) {
  return PolygonObjectFromMesh(ModelToSpecMesh(model, scale));
}

// The object must not be null, as the inserted one is dereferenced at once.
host::Object* InsertSelected(host::Document& document, std::unique_ptr<host::Object> object) {
  document.StartUndo();
  for (host::Object* selected : document.SelectedObjects()) {
    // Recorded before the new object becomes active, since undo can only restore the selection
    // state that was saved before it changed.
    document.AddUndo(host::UndoType::kSelectionBits, *selected);
  }
  host::Object* inserted = document.InsertObject(std::move(object));
  document.AddUndo(host::UndoType::kNewObject, *inserted);
  document.SetActiveObject(inserted);
  document.EndUndo();
  return inserted;
}

void SetObjectDisplayColour(host::Object& object, const Vector3D& colour) {
  object.SetParameter(host::param::kDisplayColourMode, 2);
  object.SetParameter(host::param::kOwnDisplayColour, ToHost(colour));
}

host::Tag* AddPhongTag(host::Object& object, double angle_degrees) {
  host::Tag* tag = object.MakeTag(host::type::kPhongTag);
  if (!tag) return nullptr;
  tag->SetParameter(phong::kLimitAngle, 1);
  // Stored in radians: 40 degrees become about 0.698.
  tag->SetParameter(phong::kAngle, angle_degrees * std::numbers::pi / 180);
  return tag;
}

}  // namespace halvo
