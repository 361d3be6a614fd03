#include "projector/generator/projector_generator.h"

#include "drawing/command_icons.h"
#include "host/input.h"
#include "host/registration.h"
#include "host/sequential_file.h"
#include "projector/generator/configuration.h"
#include "projector/generator/edits.h"
#include "projector/page/attribute_page.h"
#include "projector/page/gadget_edits.h"
#include "projector/page/shown_parameters.h"
#include "projector/page/start_values.h"
#include "projector/rig/rig_build.h"
#include "projector/slides/slide_update.h"
#include "projector/state/projector_update.h"
#include "projector/view/projector_drawing.h"
#include "rules/limits/projector_limits.h"
#include "rules/parameters/parameters.h"
#include "scene/convert.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

// A point of the world with its flag, as scenes hold it.
void WritePoint(host::SequentialFile& file, const std::optional<Vector3D>& point) {
  file.Write(ToHost(point.value_or(Vector3D())));
  file.Write(point.has_value());
}

std::optional<Vector3D> ReadPoint(host::SequentialFile& file) {
  const Vector3D point = FromHost(file.Read<host::Vector>());
  return file.Read<bool>() ? std::optional(point) : std::nullopt;
}

}  // namespace

bool RegisterProjectorGenerator() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_generator);
  return host::RegisterGenerator({.id = kCustomProjectorType,
                                  .name = "Custom Projector",
                                  .flags = host::plugin_flag::kGenerator | host::plugin_flag::kExecutes,
                                  .description = "projector",
                                  .icon = icon.get(),
                                  .level = 1},
                                 std::make_unique<ProjectorGenerator>);
}

bool ProjectorGenerator::Init(host::Node& node, bool is_copy) {
  if (!is_copy) WriteStartValues(node.Data());
  return true;
}

bool ProjectorGenerator::Write(host::SequentialFile& file) const {
  file.Write(placement.handle);
  WritePoint(file, placement.screen_point);
  WritePoint(file, placement.held_rig_origin);
  file.Write(ToHost(placement.axis_offset));
  return true;
}

bool ProjectorGenerator::Read(host::SequentialFile& file, int level) {
  if (level <= 0) return true;
  placement.handle = file.Read<std::int32_t>();
  placement.screen_point = ReadPoint(file);
  placement.held_rig_origin = ReadPoint(file);
  placement.axis_offset = FromHost(file.Read<host::Vector>());
  rig.built = true;
  return true;
}

bool ProjectorGenerator::CopyTo(host::NodePlugin& target) const {
  auto& copy = static_cast<ProjectorGenerator&>(target);
  copy.placement = placement;
  copy.placement.drag = {};
  // The copy may be moved before it builds for the first time, so it has to see for itself how it is turned.
  copy.rig = rig;
  copy.rig.seen_turn.reset();
  copy.rig.built_at.reset();
  return true;
}

bool ProjectorGenerator::OnMessage(host::Node& node, int32_t message, const host::MessageData& data) {
  auto& projector = static_cast<host::Object&>(node);
  switch (message) {
    case host::message::kParameterEdited:
      OnProjectorEdited(*this, projector, data.parameter);
      break;
    case host::message::kDocumentEvent:
      ApplyRule(projector.Data(), MigrateLegacyShift);
      if (data.kind == host::document_event::kInserted) ApplySlideData(*this, projector, data.document);
      break;
    case host::message::kButton:
      if (data.parameter == param::kOpenPanelButton) return OpenConfigurationPanel(&projector);
      break;
    case host::message::kEdit:
      OnEditAsked(*this, projector);
      break;
    case kConfigurationApplied:
      OnConfigurationApplied(*this, projector, data.container);
      return true;
    case host::message::kInteractionStarts:
      rig.screen_follows = (host::ReadQualifiers().value_or(0) & host::kShift) != 0;
      break;
    case host::message::kInteractionEnded:
      rig.screen_follows = false;
      break;
    case host::message::kCameraOfObject:
      if (data.camera) *data.camera = FindProjectorCamera(projector.Cache());
      return true;
    default:
      break;
  }
  return GeneratorPlugin::OnMessage(node, message, data);
}

bool ProjectorGenerator::GetParameter(host::Node& node, const host::ParameterId& id, host::Value& value) {
  return GetShownParameter(node.Data(), id.first.id, value) || GeneratorPlugin::GetParameter(node, id, value);
}

bool ProjectorGenerator::SetParameter(host::Node& node, const host::ParameterId& id,
                                      const host::Value& value) {
  return SetShownParameter(model, node.Data(), id.first.id, value) ||
         SetGadgetParameter(*this, static_cast<host::Object&>(node), id.first.id, value) ||
         GeneratorPlugin::SetParameter(node, id, value);
}

bool ProjectorGenerator::IsParameterEnabled(host::Node& node, const host::ParameterId& id) {
  return IsProjectorParameterEnabled(node.Data(), id.first.id) &&
         GeneratorPlugin::IsParameterEnabled(node, id);
}

void ProjectorGenerator::Describe(host::Node& node, host::Description& description) {
  GeneratorPlugin::Describe(node, description);
  AdjustAttributePage(model, node.Data(), description);
}

host::BuildResult ProjectorGenerator::Build(host::Object& object, const host::BuildHelp* help) {
  return BuildProjectorRig(*this, object, help);
}

void ProjectorGenerator::CheckMoved(host::Object& object, host::Document&) {
  if (rig.built_at && HasMoved(*rig.built_at, object.Global())) object.MarkChanged(host::change::kData);
}

host::DrawResult ProjectorGenerator::Draw(host::Object& object, host::DrawPass pass, host::View& view,
                                          const host::DrawContext& context) {
  const bool draws = pass == host::DrawPass::kObject && context.document;
  if (!draws || !DrawProjector(*this, object, view, *context.document)) return host::DrawResult::kSkipped;
  return GeneratorPlugin::Draw(object, pass, view, context);
}

}  // namespace halvo
