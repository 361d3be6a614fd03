/*
 * A probe object that stays in the scene and reads the light at its origin. Build supplies the
 * visible marker, or an empty object when it is switched off. Draw does the measuring and paints
 * the readout, apart from Build, so the numbers follow a moved projector without a new marker.
 * Init and OnMessage see to it that the settings exist.
 */
#include <memory>

#include "drawing/command_icons.h"
#include "host/document.h"
#include "host/registration.h"
#include "illumination/meter/lux_readout.h"
#include "illumination/meter/meter.h"
#include "rules/meshes/sonde_marker.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

namespace sonde_param {
constexpr std::int32_t kShowMarker = 2001;
constexpr std::int32_t kAlwaysShow = 2002;
constexpr std::int32_t kOcclusion = 2003;
constexpr std::int32_t kShowPixelSize = 2005;
constexpr std::int32_t kShowLux = 2006;
constexpr std::int32_t kShowDistance = 2007;
}  // namespace sonde_param

std::unique_ptr<host::Object> MakeMarker() {
  const FaceListMesh marker = BuildSondeMarkerMesh(false, 15);
  auto object = host::NewPolygonObject(marker.points.size(), marker.faces.size());
  if (!object) return nullptr;
  for (std::size_t i = 0; i < marker.points.size(); ++i) {
    const Vector3D& p = marker.points[i];
    // Turns the axes without mirroring, so the faces below keep their order of corners: 1, 2, 3
    // becomes -2, 3, -1.
    object->Points()[i] = {-p.y, p.z, -p.x};
  }
  for (std::size_t i = 0; i < marker.faces.size(); ++i) {
    const BuilderFace& face = marker.faces[i];
    // A polygon of the host has four corners, and a triangle repeats its third: 4, 5, 6 without a
    // fourth becomes 4, 5, 6, 6.
    object->Polygons()[i] = {face[0], face[1], face[2], face[3] == kNoCorner ? face[2] : face[3]};
  }

  AddPhongTag(*object, 40);
  const auto add_tag = [&](std::int32_t type, std::initializer_list<std::pair<std::int32_t, int>> entries) {
    host::Tag* tag = object->MakeTag(type);
    for (const auto& [id, value] : entries) {
      // A tag that couldn't be made is passed over; the marker is then returned without it.
      if (tag) tag->SetParameter(id, value);
    }
  };
  add_tag(host::type::kCompositingTag, {{1000, 0}, {1001, 0}, {1002, 0}});  // no part of any render
  add_tag(host::type::kDisplayTag, {{1007, 1}, {1000, 4}, {1013, 1}});
  // Points and polygons were written directly, so the object has to be told afterwards to renew
  // what it derives from them.
  object->Send(host::message::kUpdate);
  return object;
}

class Sonde : public host::GeneratorPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    if (is_copy) return true;
    host::Container& data = node.Data();
    data.Set(sonde_param::kShowMarker, true);
    // Off, so a new probe shows its readout while it is selected.
    data.Set(sonde_param::kAlwaysShow, false);
    for (const std::int32_t id : {sonde_param::kOcclusion, sonde_param::kShowPixelSize, sonde_param::kShowLux,
                                  sonde_param::kShowDistance}) {
      data.Set(id, true);
    }
    return true;
  }

  bool OnMessage(host::Node& node, std::int32_t message, const host::MessageData& data) override {
    const bool arrived =
        message == host::message::kDocumentEvent &&
        (data.kind == host::document_event::kInserted || data.kind == host::document_event::kLoaded);
    if (arrived) {
      // Older scenes don't have these.
      for (const std::int32_t id :
           {sonde_param::kShowPixelSize, sonde_param::kShowLux, sonde_param::kShowDistance}) {
        // Filled in where the entry is missing, so a display that was switched off stays off when
        // the scene is loaded again.
        if (!node.Data().Has(id)) node.Data().Set(id, true);
      }
    }
    return GeneratorPlugin::OnMessage(node, message, data);
  }

  host::DrawResult Draw(host::Object& object, host::DrawPass pass, host::View& view,
                        const host::DrawContext& context) override {
    const host::Container& data = object.Data();
    const bool wanted = data.GetBool(sonde_param::kAlwaysShow) || object.HasBits(host::bit::kSelected);
    // Measuring goes through all projectors of the document, so it is done in one pass and for the
    // active view, not for each view that shows the probe.
    if (pass == host::DrawPass::kObject && wanted && context.document &&
        &view == &context.document->ActiveView()) {
      const host::Vector point = object.Global().off;
      // The probe itself is passed as the object to ignore, because its marker surrounds the point
      // and could shade it. An unchanged reading leaves the layout of the panel as it is.
      EvaluateLuxAtPoint(readout_.evaluator, *context.document, point, data.GetBool(sonde_param::kOcclusion),
                         &object);
      readout_.Draw(view, point,
                    {.lux = data.GetBool(sonde_param::kShowLux, true),
                     .distance = data.GetBool(sonde_param::kShowDistance, true),
                     .pixel_size = data.GetBool(sonde_param::kShowPixelSize, true)},
                    &object);
    }
    return GeneratorPlugin::Draw(object, pass, view, context);
  }

  host::BuildResult Build(host::Object& object, const host::BuildHelp*) override {
    if (object.Data().GetBool(sonde_param::kShowMarker)) return MakeMarker();
    // A hidden marker still gives an object; a null pointer is what MakeMarker returns when it
    // can't make one.
    return host::NewObject(host::type::kNull);
  }

 private:
  LuxReadout readout_;
};

}  // namespace

bool RegisterSonde() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_sonde);
  return host::RegisterGenerator(
      {.id = kSondeType,
       .name = "Sonde",
       .flags = host::plugin_flag::kGenerator | host::plugin_flag::kBuildsWhenChanged,
       .description = "osonde",
       .icon = icon.get()},
      std::make_unique<Sonde>);
}

}  // namespace halvo
