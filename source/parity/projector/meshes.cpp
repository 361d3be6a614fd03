/*
 * Builds lenses, gates, frames and projector casings as host objects from JSON and reports their
 * meshes and placements. RunOperation picks the handler; most read sizes in metres into
 * centimetres with Length, set them on a ScratchObject, have it built and describe the mesh it
 * caches. Parameters must be set before the build that is to show them. The meshes belong to the
 * built object, so a handler keeps that object alive until its answer is complete.
 */
#include <memory>
#include <numbers>
#include <stdexcept>

#include "host/document.h"
#include "host/tag.h"
#include "parity/projector/model_placement.h"
#include "parity/projector/scene_json.h"
#include "parity/replay/lots.h"
#include "rules/model/casing.h"
#include "rules/projector/parameters.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/scene_objects.h"

namespace halvo::parity {
namespace {

// In centimetres. Whatever isn't a number counts as absent.
double Length(const json& given, const char* key, double fallback) {
  // The fallback is in centimetres already and isn't scaled: a given 0.25 returns 25, a missing
  // value with fallback 10 returns 10. Null counts as missing too.
  const auto value = given.find(key);
  return value != given.end() && value->is_number() ? value->get<double>() * 100 : fallback;
}

// Both levels may be missing, in which case the result is an empty object and no error.
json ProbeOf(const json& input, const char* part) {
  return input.value("_probe", json::object()).value(part, json::object());
}

// An object in a document of its own, which builds it.
class ScratchObject {
 public:
  ScratchObject(std::int32_t type, const char* missing) {
    auto object = host::NewObject(type);
    if (!object) throw std::runtime_error(missing);
    // The document takes the object over. The plain pointer kept here is good as long as document_
    // lives, that is, as long as this ScratchObject.
    object_ = document_.InsertObject(std::move(object));
  }

  host::Container& Data() { return object_->Data(); }

  // What it builds; null when it builds nothing.
  const host::Object* Build(int passes) {
    // Data() hands out the parameters for direct writing, so the change is announced here, before
    // the passes that are to take it up.
    object_->MarkChanged(host::change::kData);
    for (int i = 0; i < passes; ++i) document_.Evaluate();
    return object_->Cache();
  }
  // Null also when the cache holds something other than a polygon object, so callers need only one
  // test.
  const host::PolygonObject* BuildMesh() { return dynamic_cast<const host::PolygonObject*>(Build(2)); }

 private:
  host::Document document_;
  host::Object* object_;
};

double PhongAngleDegrees(const host::Object& mesh) {
  constexpr std::int32_t kAngle = 1002;
  const host::Tag* phong = mesh.FindTag(host::type::kPhongTag);
  // The tag holds radians: pi / 6 comes out as 30. A mesh without the tag gives -1, since 0 could
  // be a real angle.
  return phong ? phong->Data().GetReal(kAngle) * 180 / std::numbers::pi : -1;
}

json BuildLens(const json& input) {
  const json& lens = input.at("lens");
  ScratchObject object(kLensGeneratorType, "no Lens Generator");
  object.Data().Set(lens_param::kType, Integer(lens, "type"));
  // The fallbacks are centimetres. The type has none and must be given, and the segment counts are
  // read from the input itself, not from its "lens" part.
  object.Data().Set(lens_param::kDiameter, Length(lens, "diameter", 10));
  object.Data().Set(lens_param::kL1, Length(lens, "l1", 5));
  object.Data().Set(lens_param::kL2, Length(lens, "l2", 20));
  object.Data().Set(lens_param::kL3, Length(lens, "l3", 15));
  object.Data().Set(lens_param::kSegments, IntegerOr(input, "segments", 24));
  object.Data().Set(lens_param::kBendSegments, IntegerOr(input, "bend_segments", 1));
  const host::PolygonObject* mesh = object.BuildMesh();
  if (!mesh) return nullptr;
  return {{"glass_first_face", GlassFirstFace(*mesh)},
          {"smooth_angle_deg", PhongAngleDegrees(*mesh)},
          {"geometry", MeshToJson(*mesh, ProbeOf(input, "geometry"))}};
}

json BuildGate(const json& input) {
  const json& params = input.at("params");
  ScratchObject object(kOpenBoxType, "no OpenBox");
  host::Container& data = object.Data();
  data.Set(box_param::kWidth, Length(params, "width", 100));
  data.Set(box_param::kHeight, Length(params, "height", 100));
  data.Set(box_param::kDepth, Length(params, "depth", 100));
  data.Set(box_param::kOffsetH, Length(params, "offset_right", 0));
  data.Set(box_param::kOffsetV, Length(params, "offset_up", 0));
  data.Set(box_param::kShowSlide, params.value("show_slide", true));
  const bool collar = params.value("collar", false);
  for (std::int32_t i = 0; i < 4; ++i) {
    // "cone_corners" is needed only with a collar; without one, the four corners are set to zero.
    const Vector3D corner = collar ? JsonToVector(params.at("cone_corners").at(i)) : Vector3D();
    // Turns the axes as well as scaling to centimetres: (0.1, 0.2, 0.3) becomes (-30, 10, 20). The
    // corners' parameter ids follow one another, so the index is added to the first.
    data.Set(box_param::kFirstCorner + i, host::Vector(-100 * corner.z, 100 * corner.x, 100 * corner.y));
  }
  const auto scale = params.find("collar_scale");
  // A factor, not a length, so it doesn't go through Length, which would multiply it by 100.
  data.Set(box_param::kCollarScale, scale != params.end() && scale->is_number() ? scale->get<double>() : 1.0);

  const host::PolygonObject* mesh = object.BuildMesh();
  // Unlike the lens and the frame, which answer null, a gate without a mesh still has the usual
  // keys, with no slide face and zero counts.
  if (!mesh) return {{"slide_face", -1}, {"geometry", {{"vertex_count", 0}, {"face_count", 0}}}};
  std::int32_t slide_face = -1;
  const host::SelectionTag* slide = mesh->FindSelection("diapo");
  // Runs to the end, so the last selected face counts: with faces 4 and 6 selected, the answer is
  // 6. Without the selection, the loop doesn't start and -1 remains.
  for (std::size_t i = 0; slide && i < mesh->Polygons().size(); ++i) {
    if (slide->Contains(i)) slide_face = static_cast<std::int32_t>(i);
  }
  return {{"slide_face", slide_face}, {"geometry", MeshToJson(*mesh, ProbeOf(input, "geometry"))}};
}

json BuildFrame(const json& input) {
  ScratchObject object(kFrameObjectType, "no Frame");
  // The sizes stand at the top level of the input, and a missing one counts as zero instead of
  // getting a usual size.
  object.Data().Set(frame_param::kWidth, Length(input, "width", 0));
  object.Data().Set(frame_param::kHeight, Length(input, "height", 0));
  object.Data().Set(frame_param::kDepth, Length(input, "depth", 0));
  object.Data().Set(frame_param::kTube, Length(input, "thickness", 0));
  const host::PolygonObject* mesh = object.BuildMesh();
  if (!mesh) return nullptr;
  return {{"smooth_angle_deg", PhongAngleDegrees(*mesh)},
          {"geometry", MeshToJson(*mesh, ProbeOf(input, "geometry"))}};
}

CasingPresetCm CasingFromJson(const json& input) {
  const json& body = input.at("body");
  const json& lens = input.at("lens");
  const auto rotation = lens.find("rotation_deg");
  // "body" and "lens" must be there, though each size in them may be missing. The fallback for the
  // depth is written as a product so that it equals a given 1.1 to the last bit: in doubles, 1.1 *
  // 100 is slightly more than 110. The rotation is in degrees and isn't scaled.
  return {.width = Length(body, "width", 80),
          .height = Length(body, "height", 40),
          .depth = Length(body, "depth", 1.1 * 100),
          .lens_offset_x = Length(body, "lens_offset_x", 0),
          .lens_offset_y = Length(body, "lens_offset_y", 0),
          .type = IntegerOr(lens, "type", 0),
          .diameter = Length(lens, "diameter", 10),
          .l1 = Length(lens, "l1", 5),
          .l2 = Length(lens, "l2", 20),
          .l3 = Length(lens, "l3", 15),
          .rotation_deg = rotation != lens.end() && rotation->is_number() ? rotation->get<double>() : 0};
}

// The way back from CasingFromJson: lengths return to metres, while the type and the rotation go
// out unchanged.
json CasingToJson(const CasingPresetCm& casing) {
  return {{"body",
           {{"width", casing.width * 0.01},
            {"height", casing.height * 0.01},
            {"depth", casing.depth * 0.01},
            {"lens_offset_x", casing.lens_offset_x * 0.01},
            {"lens_offset_y", casing.lens_offset_y * 0.01}}},
          {"lens",
           {{"type", casing.type},
            {"diameter", casing.diameter * 0.01},
            {"l1", casing.l1 * 0.01},
            {"l2", casing.l2 * 0.01},
            {"l3", casing.l3 * 0.01},
            {"rotation_deg", casing.rotation_deg}}}};
}

json SanitizeCasing(const json& input) {
  CasingPresetCm casing = CasingFromJson(input);
  // Changes the casing in place; the answer has the same form as the input, so the two can be
  // compared key by key.
  SanitizeLensParamsCm(casing);
  return CasingToJson(casing);
}

json CasingFrameToJson(const CasingPresetCm& casing, const CasingLensPlacement& placement) {
  json frame{{"cx", placement.cx * 0.01},
             {"cy", placement.cy * 0.01},
             {"roll_rad", placement.roll_rad},
             {"l1_eff", placement.l1_eff * 0.01},
             {"lens_exit", ScenePointToJson(placement.lens_exit)},
             {"proj_dir", SceneDirectionToJson(placement.lens_dir)}};
  // The lens object is made only for its local matrix and is dropped after this block. When none
  // is made, "lens_origin" and the three lens axes are missing from the answer, while the keys
  // above are there in either case.
  if (const auto lens = MakeLensObject(casing, placement, {})) {
    const Pose pose = FromHost(lens->Local());
    frame["lens_origin"] = ScenePointToJson(pose.off);
    frame["lens_axis_x"] = SceneDirectionToJson(pose.v1);
    frame["lens_axis_y"] = SceneDirectionToJson(pose.v2);
    // The third axis is reversed, unlike the other two, so it points against that of the host's
    // matrix.
    frame["lens_axis_z"] = SceneDirectionToJson(-pose.v3);
  }
  return frame;
}

json ResolveCasingFrame(const json& input) {
  const CasingPresetCm casing = CasingFromJson(input);
  return CasingFrameToJson(casing, LensPlacementCm(casing));
}

// A custom projector with that casing, built.
class CasingProjector {
 public:
  explicit CasingProjector(const CasingPresetCm& casing)
      : projector_(kCustomProjectorType, "no projector generator") {
    // Built once before its values are set, then for three passes with them. The cache kept in
    // built_ is that of the last build, so a further build would call for a new pointer.
    projector_.Build(1);
    host::Container& data = projector_.Data();
    data.Set(param::kSource, std::int32_t{1});
    data.Set(param::kLensType, casing.type);
    for (const auto& [id, length] : kSizes) data.Set(id, casing.*length);
    built_ = projector_.Build(3);
  }

  // As the projector holds it now.
  CasingPresetCm Casing() {
    // Reads the parameters back instead of returning what the constructor was given, so a value
    // the projector changed while building shows up. ClampCasing rests on this.
    CasingPresetCm casing;
    casing.type = projector_.Data().GetInt(param::kLensType);
    for (const auto& [id, length] : kSizes) casing.*length = projector_.Data().GetReal(id);
    return casing;
  }
  const host::Object* built() const { return built_; }

 private:
  // Pairs a parameter with its field for both writing and reading, so the two directions can't
  // drift apart. A new real-valued field of the casing needs a row here to reach the projector.
  // The type is an integer and is handled separately; the last row is an angle in degrees, not a
  // length.
  static constexpr std::pair<param::Id, double CasingPresetCm::*> kSizes[] = {
      {param::kBodyWidth, &CasingPresetCm::width},
      {param::kBodyHeight, &CasingPresetCm::height},
      {param::kBodyDepth, &CasingPresetCm::depth},
      {param::kLensOffsetX, &CasingPresetCm::lens_offset_x},
      {param::kLensOffsetY, &CasingPresetCm::lens_offset_y},
      {param::kLensDiameter, &CasingPresetCm::diameter},
      {param::kLensL1, &CasingPresetCm::l1},
      {param::kLensL2, &CasingPresetCm::l2},
      {param::kLensL3, &CasingPresetCm::l3},
      {param::kLensRotation, &CasingPresetCm::rotation_deg}};

  ScratchObject projector_;
  const host::Object* built_;
};

json ClampCasing(const json& input) {
  return CasingToJson(CasingProjector(CasingFromJson(input)).Casing());
}

// Looks at direct children only and returns the first with that name, or null.
const host::Object* FindChildByName(const host::Object& parent, std::string_view name) {
  const host::Object* child = parent.FirstChild();
  while (child && child->Name() != name) child = child->Next();
  return child;
}

// The rig has the point where the light leaves as its origin, the answer the middle of the front.
json BuildAssembly(const json& input) {
  const CasingPresetCm casing = CasingFromJson(input);
  // Has to outlive the answer, because the body and the lens found below are part of what it
  // built.
  const CasingProjector projector(casing);
  if (!projector.built()) throw std::runtime_error("no cache");
  const CasingLensPlacement placement = LensPlacementCm(casing);
  // A pure shift: the rig's origin lands on the lens exit. "mesh_shift" in the answer is the
  // opposite way, from the front back to that point.
  const host::Matrix to_front{ToHost(placement.lens_exit)};

  json output{{"proj_dir", SceneDirectionToJson(placement.lens_dir)},
              {"mesh_shift", ScenePointToJson(-placement.lens_exit)},
              {"frame", CasingFrameToJson(casing, placement)}};
  const host::Object* body = FindChildByName(*projector.built(), "Body (Custom)");
  // The body is itself a mesh, so its own matrix and the shift are enough. A missing body, or one
  // of another kind, leaves the key out without an error.
  if (const auto* mesh = dynamic_cast<const host::PolygonObject*>(body)) {
    output["body"] = MeshToJson(*mesh, ProbeOf(input, "body"), to_front * mesh->Local());
  }
  const host::Object* lens = FindChildByName(*projector.built(), "Lens");
  // The lens is a generator whose mesh lies in its cache, hence one more matrix than for the body.
  // They apply from right to left: mesh into lens, lens into rig, rig to the front. As with the
  // body, no mesh means no key.
  if (const auto* mesh = dynamic_cast<const host::PolygonObject*>(lens ? lens->Cache() : nullptr)) {
    output["lens"] = {
        {"exit_point", ScenePointToJson(placement.lens_exit)},
        {"exit_dir", SceneDirectionToJson(placement.lens_dir)},
        {"glass_first_face", GlassFirstFace(*mesh)},
        {"geometry", MeshToJson(*mesh, ProbeOf(input, "lens"), to_front * lens->Local() * mesh->Local())}};
  }
  return output;
}

constexpr Operation kOperations[] = {
    {"BuildProceduralLensMesh", BuildLens},
    {"BuildProjectionGate", BuildGate},
    {"BuildTubeFrameMesh", BuildFrame},
    {"SanitizeProceduralCasing", SanitizeCasing},
    {"ResolveProceduralCasingFrame", ResolveCasingFrame},
    {"ClampCustomCasingParameters", ClampCasing},
    {"BuildProceduralAssembly", BuildAssembly},
    {"ResolveProceduralDbCasing", ResolveDbCasing},
    {"ResolveDbModelPlacement", ResolveDbModelPlacement},
};

}  // namespace

json CalcParityLotL6(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown or Blender-only function: ");
}

}  // namespace halvo::parity
