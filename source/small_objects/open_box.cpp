/*
 * Registers a generator for a box whose mesh can include a slide face. Init stores the default
 * sizes, ReadBox gathers the container into OpenBoxParams, and Build makes the mesh and marks the
 * slide with a named selection. Lengths pass through without conversion, which is why the mesh is
 * turned into an object at scale 1.
 */
#include "host/registration.h"
#include "rules/meshes/open_box_mesh.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/convert.h"
#include "scene/scene_objects.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

OpenBoxParams ReadBox(const host::Container& data) {
  // Init stores no collar scale, so the fallback of 1 applies when the container has none. The
  // collar itself is always on and has no parameter here.
  OpenBoxParams box{.width = data.GetReal(box_param::kWidth),
                    .height = data.GetReal(box_param::kHeight),
                    .depth = data.GetReal(box_param::kDepth),
                    .offset_right = data.GetReal(box_param::kOffsetH),
                    .offset_up = data.GetReal(box_param::kOffsetV),
                    .show_slide = data.GetBool(box_param::kShowSlide),
                    .collar = true,
                    .collar_scale = data.GetReal(box_param::kCollarScale, 1)};
  // The corners are read from consecutive parameter ids: the first from kFirstCorner, the second
  // from kFirstCorner + 1, and so on. Their order in cone_corners must therefore match the order
  // of the ids.
  std::int32_t id = box_param::kFirstCorner;
  for (Vector3D& corner : box.cone_corners) corner = FromHost(data.GetVector(id++));
  return box;
}

class OpenBox : public host::GeneratorPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    if (is_copy) return true;
    host::Container& data = node.Data();
    for (const std::int32_t size : {box_param::kWidth, box_param::kHeight, box_param::kDepth}) {
      data.Set(size, 100.0);
    }
    data.Set(box_param::kOffsetH, 0.0);
    data.Set(box_param::kOffsetV, 0.0);
    data.Set(box_param::kShowSlide, true);
    return true;
  }

  host::BuildResult Build(host::Object& object, const host::BuildHelp*) override {
    const OpenBoxMeshResult box = BuildOpenBoxMesh(ReadBox(object.Data()));
    auto built = MeshToPolygonObject(box.mesh, 1);
    if (!built) return {};
    // A negative index means that the mesh has no slide face, and the object then gets no
    // selection.
    if (box.slide_face >= 0) {
      // Materials and the light's rules find the slide by this name.
      if (auto slide = host::NewSelectionTag("diapo")) {
        slide->Select(box.slide_face);
        built->InsertTag(std::move(slide), built->FindTag(host::type::kUvwTag));
      }
    }
    built->Send(host::message::kUpdate);
    return built;
  }
};

}  // namespace

bool RegisterOpenBox() {
  return host::RegisterGenerator(
      {.id = kOpenBoxType,
       .name = "OpenBox",
       .flags = host::plugin_flag::kGenerator | host::plugin_flag::kBuildsWhenChanged,
       .description = "oopenbox"},
      std::make_unique<OpenBox>);
}

}  // namespace halvo
