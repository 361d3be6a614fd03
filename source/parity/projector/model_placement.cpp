/*
 * Answers two questions about a database model as JSON: which casing parts to build from presets,
 * and where the body and lens of a parsed model come to stand. Both entry points turn the input
 * into the types of the rules, let one rule do the calculation, and only convert units and signs
 * on the way out. Scene values are in centimetres with z reversed, so lengths are scaled by 0.01
 * and scene points also get their z negated. Nothing is kept between calls, and input that lacks a
 * required key ends in an exception.
 */
#include "parity/projector/model_placement.h"

#include <numbers>
#include <optional>

#include "host/object.h"
#include "parity/projector/scene_json.h"
#include "rules/meshes/model_casing.h"
#include "rules/model/spec_geometry.h"

namespace halvo::parity {
namespace {

// Null when the key is missing or holds null.
const json* Given(const json& input, const char* key) {
  // Input that isn't an object counts as having no keys, so the caller gets null instead of an
  // exception. The pointer leads into the input and is good only as long as that lives.
  if (!input.is_object()) return nullptr;
  const auto value = input.find(key);
  return value == input.end() || value->is_null() ? nullptr : &*value;
}

// The scene holds centimetres: what comes from there has been converted twice.
double ThroughScene(double metres) {
  // The two factors cancel on paper but not in floating point, where each product is rounded.
  // Simplifying this to the bare value could change the last digits of the result.
  return metres * 100 * 0.01;
}
json PointThroughScene(const Vector3D& p) {
  // The factor -100 undoes the sign that ScenePointToJson puts on z: a z of 2 becomes -200 here
  // and leaves as 2 again. The point keeps its direction and goes through the same rounding as the
  // lengths.
  return ScenePointToJson({p.x * 100, p.y * 100, p.z * -100});
}

json LensToJson(const LensShape& lens) {
  return {{"type", lens.type},           {"diameter", ThroughScene(lens.diameter)},
          {"l1", ThroughScene(lens.l1)}, {"l2", ThroughScene(lens.l2)},
          {"l3", ThroughScene(lens.l3)}, {"rotation_deg", lens.rotation_deg}};
}

quern::ModelPoint ModelPointFromJson(const json& value) {
  const Vector3D point = JsonToVector(value);
  return {point.x, point.y, point.z};
}

quern::ProceduralBodyPreset PresetFromJson(const json& given) {
  quern::ProceduralBodyPreset preset;
  // Any kind other than "projector" is read as a lens. The sizes are required, while the offsets
  // and the rotation fall back to 0 when their key is missing. The numbers are stored as given,
  // without a change of unit.
  if (given.at("kind").get<std::string>() == "projector") {
    const json& body = given.at("body");
    preset.body.width = Number(body, "width");
    preset.body.height = Number(body, "height");
    preset.body.depth = Number(body, "depth");
    preset.body.lens_offset_x = body.value("offsetX", 0.0);
    preset.body.lens_offset_y = body.value("offsetY", 0.0);
  } else {
    const json& lens = given.at("lens");
    preset.kind = 1;
    preset.lens.type = Integer(lens, "type");
    preset.lens.diameter = Number(lens, "diameter");
    preset.lens.l1 = Number(lens, "l1");
    preset.lens.l2 = Number(lens, "l2");
    preset.lens.l3 = Number(lens, "l3");
    preset.lens.rotation_deg = lens.value("rotationDeg", 0.0);
  }
  return preset;
}

std::optional<quern::ParsedModel3D> ModelFromJson(const json& given) {
  // No model is a valid answer: the caller then passes a null pointer on to FillSpecGeometry.
  if (given.is_null()) return std::nullopt;
  quern::ParsedModel3D model;
  // A procedural model is complete with its preset, so vertices, faces and nodes that stand beside
  // it are ignored. The mere presence of the key decides this, even if it holds null, which
  // PresetFromJson then refuses with an exception.
  if (given.contains("procedural")) {
    model.procedural = true;
    model.preset = PresetFromJson(given["procedural"]);
    return model;
  }
  for (const json& vertex : given.value("vertices", json::array())) {
    model.vertices.push_back(ModelPointFromJson(vertex));
  }
  for (const json& face : given.value("faces", json::array())) {
    const auto corner = [&](std::size_t i) { return ToInteger(face.at(i)); };
    // -1 marks the missing fourth corner of a triangle: [0, 1, 2] is stored as 0, 1, 2, -1. A face
    // with fewer than three corners makes at() throw.
    model.faces.push_back({corner(0), corner(1), corner(2), face.size() > 3 ? corner(3) : -1});
  }
  const auto read_node = [&](const char* key, quern::NodePoint& node) {
    // The leading true marks the node as present, which tells a node at the origin from one that
    // isn't there. A key without a "position" throws.
    if (given.contains(key)) node = {true, ModelPointFromJson(given[key].at("position"))};
  };
  read_node("box_origin", model.box_origin);
  read_node("direction", model.direction_point);
  return model;
}

// Where the generator puts a lens that isn't rolled.
json FallbackLensFrame(double l1) {
  Pose frame;
  // The half turn is given to a host object and read back as a matrix, so the axes follow the
  // host's own rotation convention. If the object can't be made, the frame stays a default Pose.
  // l1 is in centimetres here: 20 gives an l1_eff of 0.2, and the exit point lies 20 along the
  // frame's third axis before it is converted.
  if (const auto object = host::NewObject(host::type::kNull)) {
    object->SetRotation({0, std::numbers::pi, 0});
    frame = FromHost(object->Local());
  }
  return {{"cx", 0.0},
          {"cy", 0.0},
          {"roll_rad", 0.0},
          {"l1_eff", l1 * 0.01},
          {"lens_exit", ScenePointToJson(ToWorld(frame, {0, 0, l1}))},
          {"proj_dir", {0.0, 0.0, 1.0}},
          {"lens_origin", ScenePointToJson(frame.off)},
          {"lens_axis_x", SceneDirectionToJson(frame.v1)},
          {"lens_axis_y", SceneDirectionToJson(frame.v2)},
          {"lens_axis_z", SceneDirectionToJson(-frame.v3)}};
}

}  // namespace

// Presets, centre and bounds are optional, and a missing one reaches the rule as an empty
// optional, not as zeros. A preset that is given must be complete, since its fields are read one
// by one without defaults.
json ResolveDbCasing(const json& input) {
  std::optional<BodyShape> body_preset;
  if (const json* body = Given(input, "body_preset")) {
    body_preset = {Number(*body, "width"), Number(*body, "height"), Number(*body, "depth"),
                   Number(*body, "lens_offset_x"), Number(*body, "lens_offset_y")};
  }
  std::optional<LensShape> lens_preset;
  if (const json* lens = Given(input, "lens_preset")) {
    lens_preset = {.type = Integer(*lens, "type"),
                   .diameter = Number(*lens, "diameter"),
                   .l1 = Number(*lens, "l1"),
                   .l2 = Number(*lens, "l2"),
                   .l3 = Number(*lens, "l3"),
                   .rotation_deg = Number(*lens, "rotation_deg")};
  }
  std::optional<Vector3D> body_center;
  if (const json* center = Given(input, "body_center")) body_center = JsonToVector(*center);
  std::optional<Bounds> lens_bounds;
  if (const json* bounds = Given(input, "lens_mesh_bounds")) {
    lens_bounds = {JsonToVector(bounds->at(0)), JsonToVector(bounds->at(1)), true};
  }
  const Vector3D fallback_size = Vector(input, "fallback_body_size");
  // Missing and null both count as no lens mesh. The pointer has to be tested before the value is
  // read.
  const json* has_lens_mesh = Given(input, "has_lens_mesh");
  const ProceduralCasing casing =
      ResolveProceduralDbCasing(body_preset, lens_preset, fallback_size, body_center, lens_bounds,
                                has_lens_mesh && has_lens_mesh->get<bool>());

  // Points and the sizes of body and lens take the round trip through centimetres. The direction,
  // lens_diameter and lens_protrusion are written just as the rule returns them.
  return {{"build_body", casing.build_body},
          {"build_lens", casing.build_lens},
          {"mount", PointThroughScene(casing.mount)},
          {"body_center", PointThroughScene(casing.body_center)},
          {"body_base", PointThroughScene(casing.body_base)},
          {"body_box_origin", PointThroughScene(casing.body_box_origin)},
          {"has_mesh_shift", casing.has_mesh_shift},
          {"mesh_shift", PointThroughScene(casing.mesh_shift)},
          {"has_proj_dir", casing.has_proj_dir},
          {"proj_dir", VectorToJson(casing.proj_dir)},
          {"lens_diameter", casing.lens_diameter},
          {"lens_protrusion", casing.lens_protrusion},
          {"body",
           {{"width", ThroughScene(casing.body.width)},
            {"height", ThroughScene(casing.body.height)},
            {"depth", ThroughScene(casing.body.depth)},
            {"lens_offset_x", ThroughScene(casing.body.lens_offset_x)},
            {"lens_offset_y", ThroughScene(casing.body.lens_offset_y)}}},
          {"lens", LensToJson(casing.lens)}};
}

json ResolveDbModelPlacement(const json& input) {
  const auto body = ModelFromJson(input.at("body"));
  const auto lens = ModelFromJson(input.at("lens"));
  ProjectorSpec spec;
  // The spec is filled from pointers into the two local optionals, which therefore have to outlive
  // this call.
  FillSpecGeometry(spec, body ? &*body : nullptr, lens ? &*lens : nullptr);

  // An absent point is reported as a default vector, so a reader has to look at the matching
  // "has_" flag to tell it from a real one.
  const auto point_if = [](bool given, const Vector3D& point) {
    return ScenePointToJson(given ? point : Vector3D());
  };
  // The box origin is the mesh shift seen the other way, and is reported only when no lens is
  // built. A shift of (10, 20, 50) centimetres gives a box origin of (-0.1, -0.2, 0.5) metres: x
  // and y change sign once, z twice.
  const bool has_box_origin = spec.has_mesh_shift && !spec.build_lens;
  // The body size is scaled but keeps the sign of its z, because it is an extent and not a
  // position. Without a projection direction the result names +z, already in the outside
  // convention.
  json result{{"body_size", VectorToJson(spec.body_size * 0.01)},
              {"body_center", point_if(spec.has_body_center, spec.body_center)},
              {"body_base", point_if(spec.has_body_base, spec.body_base)},
              {"body_box_origin", ScenePointToJson(spec.body_box_origin)},
              {"base_pivot", ScenePointToJson(spec.base_pivot)},
              {"box_origin", has_box_origin ? ScenePointToJson(-spec.mesh_shift) : ScenePointToJson({})},
              {"mesh_shift", point_if(spec.has_mesh_shift, spec.mesh_shift)},
              {"proj_dir", spec.has_proj_dir ? SceneDirectionToJson(spec.proj_dir) : json{0.0, 0.0, 1.0}},
              {"has_body_mesh", spec.has_body_mesh},
              {"has_body_center", spec.has_body_center},
              {"has_body_base", spec.has_body_base},
              {"fallback_body", !spec.has_body_mesh},
              {"has_lens_mesh", spec.has_lens_mesh},
              {"has_lens_geometry", spec.has_lens_geometry},
              {"has_box_origin", has_box_origin},
              {"has_mesh_shift", spec.has_mesh_shift},
              {"has_proj_dir", spec.has_proj_dir},
              {"has_procedural_body", spec.has_procedural_body},
              {"has_procedural_lens", spec.has_procedural_lens},
              {"fallback_lens", spec.fallback_lens},
              {"lens_diameter", spec.has_lens_geometry ? spec.lens_diameter * 0.01 : 0.0},
              {"lens_protrusion", spec.has_lens_geometry ? spec.lens_protrusion * 0.01 : 0.0},
              {"procedural",
               {{"build_body", spec.has_procedural_body},
                {"build_lens", spec.build_lens},
                {"mount", ScenePointToJson(spec.mount)}}}};
  // These two keys exist only for a fallback lens. The shape is in centimetres, so its lengths are
  // scaled here, but FallbackLensFrame takes l1 unscaled and converts it itself.
  if (spec.fallback_lens) {
    const CasingPresetCm& shape = spec.fallback_lens_shape;
    result["fallback_lens_params"] = {{"type", shape.type},    {"diameter", shape.diameter * 0.01},
                                      {"l1", shape.l1 * 0.01}, {"l2", shape.l2 * 0.01},
                                      {"l3", shape.l3 * 0.01}, {"rotation_deg", shape.rotation_deg}};
    result["fallback_lens_frame"] = FallbackLensFrame(shape.l1);
  }
  return result;
}

}  // namespace halvo::parity
