/*
 * Registers a generator that turns lens parameters into a polygon object with a selection for its
 * glass. The container holds lengths in centimetres and LensShape holds them in metres; ReadLens
 * makes that conversion for both OnMessage and Build. An edit first passes through OnMessage,
 * which may correct two lengths in the container, and Build then works from what is stored there.
 */
#include "engine/geometry/units.h"
#include "host/registration.h"
#include "rules/meshes/lens_mesh.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/scene_objects.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

// Only the diameter and the three lengths are divided; the type and the segment counts have no
// unit. Init has to multiply the same four values, or a new lens would get the wrong size.
LensShape ReadLens(const host::Container& data) {
  return {.type = data.GetInt(lens_param::kType),
          .diameter = data.GetReal(lens_param::kDiameter) / kCentimetres,
          .l1 = data.GetReal(lens_param::kL1) / kCentimetres,
          .l2 = data.GetReal(lens_param::kL2) / kCentimetres,
          .l3 = data.GetReal(lens_param::kL3) / kCentimetres,
          .segments = data.GetInt(lens_param::kSegments),
          .bend_segments = data.GetInt(lens_param::kBendSegments)};
}

class LensGenerator : public host::GeneratorPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    if (is_copy) return true;
    const LensShape lens;
    host::Container& data = node.Data();
    data.Set(lens_param::kType, lens.type);
    data.Set(lens_param::kDiameter, lens.diameter * kCentimetres);
    data.Set(lens_param::kL1, lens.l1 * kCentimetres);
    data.Set(lens_param::kL2, lens.l2 * kCentimetres);
    data.Set(lens_param::kL3, lens.l3 * kCentimetres);
    data.Set(lens_param::kSegments, lens.segments);
    data.Set(lens_param::kBendSegments, lens.bend_segments);
    return true;
  }

  bool OnMessage(host::Node& node, std::int32_t message, const host::MessageData& data) override {
    if (message == host::message::kParameterEdited) {
      const LensShape given = ReadLens(node.Data());
      LensShape lens = given;
      // Clamping works on a copy, so the comparison below shows which lengths it changed. Both
      // sides went through the same division, so an exact comparison finds no difference in an
      // untouched length.
      ClampLensLengths(lens);
      // A length that may stay keeps its digits.
      if (lens.l1 != given.l1) node.SetParameter(lens_param::kL1, lens.l1 * kCentimetres);
      if (lens.l2 != given.l2) node.SetParameter(lens_param::kL2, lens.l2 * kCentimetres);
    }
    return GeneratorPlugin::OnMessage(node, message, data);
  }

  host::BuildResult Build(host::Object& object, const host::BuildHelp*) override {
    const LensShape shape = ReadLens(object.Data());
    const LensMeshResult lens = BuildLensMesh(shape, shape.segments, shape.bend_segments);
    auto built = MeshToPolygonObject(lens.mesh, kCentimetres);
    if (!built) return {};
    AddPhongTag(*built, lens.smooth_angle_deg);
    if (auto glass = host::NewSelectionTag("Glass")) {
      // The glass has to be the last run of faces in the mesh. With 40 faces and a first glass
      // face of 32, this selects 32 to 39.
      for (std::size_t i = lens.glass_first_face; i < lens.mesh.faces.size(); ++i) glass->Select(i);
      built->InsertTag(std::move(glass));
    }
    built->Send(host::message::kUpdate);
    return built;
  }
};

}  // namespace

bool RegisterLensGenerator() {
  return host::RegisterGenerator(
      {.id = kLensGeneratorType,
       .name = "Lens Generator",
       .flags = host::plugin_flag::kGenerator | host::plugin_flag::kBuildsWhenChanged,
       .description = "lens_generator"},
      std::make_unique<LensGenerator>);
}

}  // namespace halvo
