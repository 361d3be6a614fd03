/*
 * Joins the projector to the host as a generator object. Most callbacks pair the plugin, which is
 * also the projector's state, with the host object as a Projector and hand that pair to the shared
 * code. Settings live in the object's container, while placement, rig and drag live in the state
 * beside it. Parameter calls try the projector's own handlers first and fall back to
 * GeneratorPlugin. A viewport drag passes through DetectHandle and MoveHandle and is closed by the
 * message that ends the interaction.
 */
#include "projector/generator/projector_generator.h"

#include "drawing/command_icons.h"
#include "host/input.h"
#include "host/registration.h"
#include "host/sequential_file.h"
#include "projector/generator/accessory_check.h"
#include "projector/generator/buttons.h"
#include "projector/generator/configuration.h"
#include "projector/generator/edits.h"
#include "projector/generator/execution.h"
#include "projector/handles/drag_start.h"
#include "projector/handles/handle_detection.h"
#include "projector/handles/handle_drag_steps.h"
#include "projector/page/attribute_page.h"
#include "projector/page/card_settings.h"
#include "projector/page/shown_parameters.h"
#include "projector/page/start_values.h"
#include "projector/rig/rig_build.h"
#include "projector/slides/slide_update.h"
#include "projector/state/aim.h"
#include "projector/state/projector_update.h"
#include "projector/view/handle_points.h"
#include "projector/view/projector_drawing.h"
#include "rules/model/projector_limits.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/protection_tag.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

// A point of the world with its flag, as scenes hold it.
void WritePoint(host::SequentialFile& file, const std::optional<Vector3D>& point) {
  // An absent point is written as a default vector, so the record has the same length either way
  // and the flag after it tells the two apart.
  file.Write(ToHost(point.value_or(Vector3D())));
  file.Write(point.has_value());
}

std::optional<Vector3D> ReadPoint(host::SequentialFile& file) {
  const auto point = file.Read<host::Vector>();
  // The flag has to be read before the range test. The other way round, a point out of reach would
  // skip that read and shift all fields after it. Such a point counts as absent.
  return file.Read<bool>() && IsInReach(point) ? std::optional(FromHost(point)) : std::nullopt;
}

}  // namespace

bool RegisterProjectorGenerator() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_generator);
  // The level belongs to the fields that Write puts out: Read takes a level of 0 as a record
  // without them.
  return host::RegisterGenerator({.id = kCustomProjectorType,
                                  .name = "Custom Projector",
                                  .flags = host::plugin_flag::kGenerator | host::plugin_flag::kExecutes,
                                  .description = "projector",
                                  .icon = icon.get(),
                                  .level = 1},
                                 std::make_unique<ProjectorGenerator>);
}

bool ProjectorGenerator::Init(host::Node& node, bool is_copy) {
  // Only a new node gets start values. In a copy they would replace settings that are meant to be
  // the source's.
  if (!is_copy) WriteStartValues(node.Data());
  return true;
}

// The order and types of these fields are the scene format. Read takes them in the same order, so
// a change here needs the same change there and a higher level.
bool ProjectorGenerator::Write(host::SequentialFile& file) const {
  file.Write(placement.handle);
  WritePoint(file, placement.screen_point);
  WritePoint(file, placement.held_rig_origin);
  file.Write(ToHost(placement.axis_offset));
  return true;
}

bool ProjectorGenerator::Read(host::SequentialFile& file, int level) {
  // Such a record has no fields of ours, so nothing may be read from it and the state keeps its
  // defaults.
  if (level <= 0) return true;
  placement.handle = file.Read<std::int32_t>();
  placement.screen_point = ReadPoint(file);
  placement.held_rig_origin = ReadPoint(file);
  const auto axis_offset = file.Read<host::Vector>();
  // An offset out of reach is dropped after it was read, and the one already in the placement
  // stays.
  if (IsInReach(axis_offset)) placement.axis_offset = FromHost(axis_offset);
  // A placement that came from a scene counts as built, which also lets ReleaseHandle store it
  // again.
  rig.built = true;
  return true;
}

bool ProjectorGenerator::CopyTo(host::NodePlugin& target) const {
  // The cast is unchecked: the target has to be a plugin of this same class.
  auto& copy = static_cast<ProjectorGenerator&>(target);
  copy.placement = placement;
  copy.rig = rig;
  // The place of the last build is the source's and not the copy's. Without it CheckMoved has
  // nothing to compare with and leaves the copy alone. A running drag and the time of the last
  // banking click aren't copied either.
  copy.rig.built_at.reset();
  copy.followed = followed;
  return true;
}

// Cases that break still reach GeneratorPlugin at the end; those that return true are finished
// here. A button that the projector doesn't know goes on to the base class too.
bool ProjectorGenerator::OnMessage(host::Node& node, int32_t message, const host::MessageData& data) {
  auto& projector = static_cast<host::Object&>(node);
  switch (message) {
    case host::message::kParameterEdited:
      OnProjectorEdited({*this, projector}, data.parameter);
      break;
    case host::message::kButton:
      if (PressProjectorButton({*this, projector}, data.parameter)) return true;
      break;
    case host::message::kDocumentEvent:
      // The tag switches and the shift migration run for each document event, and before slide
      // data is applied, which happens on insertion alone.
      EnsureTagSwitchesOfObject(projector);
      ApplyRule(projector.Data(), MigrateLegacyShift);
      if (data.kind == host::document_event::kInserted) ApplySlideData({*this, projector}, data.document);
      break;
    case host::message::kEdit:
      OnEditAsked({*this, projector});
      break;
    case kConfigurationApplied:
      OnConfigurationApplied({*this, projector}, data.container);
      return true;
    case host::message::kInteractionStarts:
      // Shift at the start of the interaction makes the screen follow; ReleaseHandle clears this
      // at its end. If the qualifiers can't be read, no key counts as held.
      rig.screen_follows = (host::ReadQualifiers().value_or(0) & host::kShift) != 0;
      break;
    case host::message::kInteractionEnded:
      ReleaseHandle({*this, projector});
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
  if (IsCardSetting(id.first.id)) {
    value = GetCardSetting(static_cast<host::Object&>(node), id.first.id);
    return true;
  }
  return GetShownParameter(node.Data(), id.first.id, value) || GeneratorPlugin::GetParameter(node, id, value);
}

bool ProjectorGenerator::SetParameter(host::Node& node, const host::ParameterId& id,
                                      const host::Value& value) {
  if (IsCardSetting(id.first.id)) {
    SetCardSetting({*this, static_cast<host::Object&>(node)}, id.first.id, value);
    return true;
  }
  // The first handler that accepts the id ends the chain, so the order decides who owns a
  // parameter. The base class sees just what the projector's handlers refuse.
  return SetShownParameter(model, node.Data(), id.first.id, value) ||
         SetGadgetParameter({*this, static_cast<host::Object&>(node)}, id.first.id, value) ||
         GeneratorPlugin::SetParameter(node, id, value);
}

bool ProjectorGenerator::IsParameterEnabled(host::Node& node, const host::ParameterId& id) {
  return IsProjectorParameterEnabled(node.Data(), id.first.id) &&
         GeneratorPlugin::IsParameterEnabled(node, id);
}

void ProjectorGenerator::Describe(host::Node& node, host::Description& description) {
  // The base class fills the description first, because the next call adjusts what is already in
  // it.
  GeneratorPlugin::Describe(node, description);
  AdjustAttributePage(model, static_cast<host::Object&>(node), description);
}

host::BuildResult ProjectorGenerator::Build(host::Object& object, const host::BuildHelp* help) {
  return BuildProjectorRig({*this, object}, help);
}

void ProjectorGenerator::AddToExecution(host::Object& object, host::ExecutionList& list) {
  AddProjectorToExecution(object, list);
}

void ProjectorGenerator::Execute(host::Object& object, host::Document& document, const host::StopTest*,
                                 int priority, int) {
  ExecuteProjector({*this, object}, document, priority);
}

void ProjectorGenerator::CheckMoved(host::Object& object, host::Document&) {
  // Marks the object as changed once it stands elsewhere than at its last build, since the rig
  // depends on that place. Before a build has noted a place there is nothing to compare.
  if (rig.built_at && HasMoved(*rig.built_at, object.Global())) object.MarkChanged(host::change::kData);
}

host::DrawResult ProjectorGenerator::Draw(host::Object& object, host::DrawPass pass, host::View& view,
                                          const host::DrawContext& context) {
  // Stands before the document test, so the object pass makes this check even when there is no
  // document to draw for.
  if (pass == host::DrawPass::kObject) WatchLensAccessoryClash({*this, object});
  if (!context.document) return host::DrawResult::kSkipped;
  const bool handles = pass == host::DrawPass::kHandles;
  const bool drawn = handles ? DrawProjectorHandles({*this, object}, view, context)
                             : DrawProjector({*this, object}, view, context);
  if (!drawn) return host::DrawResult::kSkipped;
  // The handle pass ends here, without the base class. For the other passes the base class draws
  // only if the projector itself was drawn.
  return handles ? host::DrawResult::kDrawn : GeneratorPlugin::Draw(object, pass, view, context);
}

int ProjectorGenerator::HandleCount(host::Object&) {
  return kHandleCount;
}

void ProjectorGenerator::GetHandle(host::Object& object, int id, host::Handle& handle) {
  handle = HandlePoints({*this, object}).Of(id);
}

// The other handles follow the mouse and not a place.
void ProjectorGenerator::SetHandle(host::Object& object, int id, const host::Vector& position,
                                   const host::Handle&) {
  // Only the screen point has a distance to set, and not while a rig origin is held.
  if (id != placement_handle::kScreenPoint || placement.held_rig_origin) return;
  const double along = position.z - ProjectorPoint(placement, object).z;
  // The handle's position is in the object's own space, so its depth is scaled to the world by the
  // length of the z axis. At z 200, with the projector's point at z 50 and an axis length of 2,
  // the distance is 300.
  SetFreeDistance({*this, object}, along * object.Global().v3.Length());
}

int ProjectorGenerator::DetectHandle(host::Object& object, host::View& view, int x, int y, int qualifiers) {
  return DetectProjectorHandle({*this, object}, view, x, y, qualifiers);
}

bool ProjectorGenerator::MoveHandle(host::Object& object, host::Object*, const host::Vector& mouse, int id,
                                    int qualifiers, host::View&) {
  DragHandle({*this, object}, id, mouse.x, mouse.y, qualifiers);
  return true;
}

}  // namespace halvo
