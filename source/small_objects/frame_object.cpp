/*
 * Registers a generator that builds a picture-frame-like mesh from four stored lengths. Init fills
 * the object's container with the defaults of FrameShape, and Build reads them back and returns a
 * polygon object. The container holds centimetres while FrameShape and BuildFrameMesh work in
 * metres, so each length is multiplied on the way in and divided on the way out.
 */
#include "engine/geometry/units.h"
#include "host/registration.h"
#include "rules/meshes/frame_mesh.h"
#include "rules/projector/shapes.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/scene_objects.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

constexpr std::int32_t kPhongEdgeBreaks = 1003;

class FrameObject : public host::GeneratorPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    // A copy returns before the defaults, which would otherwise overwrite whatever its container
    // holds.
    if (is_copy) return true;
    const FrameShape frame;
    host::Container& data = node.Data();
    data.Set(frame_param::kWidth, frame.width * kCentimetres);
    data.Set(frame_param::kHeight, frame.height * kCentimetres);
    data.Set(frame_param::kDepth, frame.depth * kCentimetres);
    data.Set(frame_param::kTube, frame.tube_diameter * kCentimetres);
    return true;
  }

  host::BuildResult Build(host::Object& object, const host::BuildHelp*) override {
    const auto metres = [&](std::int32_t id) { return object.Data().GetReal(id) / kCentimetres; };
    const FrameMeshResult frame = BuildFrameMesh(metres(frame_param::kWidth), metres(frame_param::kHeight),
                                                 metres(frame_param::kDepth), metres(frame_param::kTube));
    // The mesh comes back in metres, so it is scaled here to the unit of the container.
    auto built = MeshToPolygonObject(frame.mesh, kCentimetres);
    if (!built) return {};
    // Without a phong tag the frame is still returned, just without this setting.
    if (host::Tag* phong = AddPhongTag(*built, frame.smooth_angle_deg)) {
      phong->SetParameter(kPhongEdgeBreaks, true);
    }
    built->Send(host::message::kUpdate);
    return built;
  }
};

}  // namespace

bool RegisterFrameObject() {
  return host::RegisterGenerator(
      {.id = kFrameObjectType,
       .name = "Frame",
       .flags = host::plugin_flag::kGenerator | host::plugin_flag::kBuildsWhenChanged,
       .description = "frame"},
      std::make_unique<FrameObject>);
}

}  // namespace halvo
