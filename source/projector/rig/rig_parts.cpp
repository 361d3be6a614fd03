/*
 * Makes the plain objects that a rig is built from, and finishes a rig once its parts exist.
 * CompleteRig runs last: it copies the parts into one node for each stack cell, drops the
 * originals, fills in the projection context and has a projection group built for the root or for
 * each stack node. Only then do the parts of an inactive projector go, so the groups are built
 * either way. RigParts holds borrowed pointers to objects that the tree owns, while the Make
 * functions hand ownership to the caller.
 */
#include "projector/rig/rig_parts.h"

#include "projector/slides/slide_material.h"
#include "rules/projector/shapes.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

// Runs parallel to kCopyNames: one index picks both the member and the name of its copy, so the
// two lists must keep the same order and length.
constexpr host::Object* RigParts::*kParts[] = {&RigParts::body, &RigParts::lens, &RigParts::chassis,
                                               &RigParts::accessories};
constexpr const char* kCopyNames[] = {"Stack Body ", "Stack Lens ", "Stack Chassis ", "Stack Accessories "};

RigParts CopyParts(const RigParts& parts, host::Object& unit, const std::string& cell) {
  RigParts copies;
  for (std::size_t i = 0; i < std::size(kParts); ++i) {
    const host::Object* part = parts.*kParts[i];
    auto copy = part ? host::CopyOf(*part) : nullptr;
    // A part that is missing or can't be copied stays null in the result, so later steps have to
    // test each pointer.
    if (!copy) continue;
    copy->SetName(kCopyNames[i] + cell);
    copies.*kParts[i] = unit.InsertLast(std::move(copy));
  }
  return copies;
}

struct StackUnit {
  host::Object* node;
  // Kept beside the node because there can be fewer units than cells: a cell whose node can't be
  // made is skipped, so indices don't match.
  StackCellPlacement cell;
  RigParts parts;
};

// A node with copies of all parts for each machine of a stack; nothing without cells.
std::vector<StackUnit> BuildStackUnits(host::Object& root, const RigParts& parts,
                                       const std::vector<StackCellPlacement>& cells,
                                       const host::Vector& direction) {
  // Rows and columns are those of the picture: a lens round a corner turns them away from the body's.
  const host::Matrix beam = LookAlong(BodyBeamFrame(ToEngineAxes(direction)));
  std::vector<StackUnit> units;
  for (const StackCellPlacement& cell : cells) {
    const std::string number = std::to_string(cell.row) + "." + std::to_string(cell.column);
    host::Object* unit = root.InsertLast(MakeRigNull("Stack Unit " + number));
    if (!unit) continue;
    // An offset of x 30 and y 20 puts the node at 20 times v2 minus 30 times v1.
    unit->SetPosition(beam.v2 * cell.offset.y - beam.v1 * cell.offset.x);
    unit->Data().Set(param::kUnitRow, cell.row);
    unit->Data().Set(param::kUnitColumn, cell.column);
    units.push_back({unit, cell, CopyParts(parts, *unit, number)});
  }
  return units;
}

// Takes the parts out of the rig and deletes them.
void DropParts(RigParts& parts) {
  for (const auto part : kParts) {
    if (parts.*part) (parts.*part)->Remove();
  }
  // DropParts can run twice on the same parts, for a stack that is also inactive. The second call
  // then finds only nulls.
  parts = {};
}

}  // namespace

std::unique_ptr<host::Object> MakeRigNull(const std::string& name) {
  constexpr std::int32_t kShape = 1000;
  constexpr std::int32_t kNoShape = 14;
  auto object = host::NewObject(host::type::kNull);
  if (!object) return nullptr;
  object->SetName(name);
  object->SetParameter(kShape, kNoShape);
  return object;
}

std::unique_ptr<host::Object> MakeRigRoot() {
  constexpr std::int32_t kSize = 1001;
  auto root = MakeRigNull("BoxOrigin");
  if (root) root->SetParameter(kSize, 10.0);
  return root;
}

std::unique_ptr<host::Object> MakeCustomChassis(const ProjectorParameters& p, const Vector3D& body_size) {
  constexpr double kTube = 3;
  auto frame = host::NewObject(kFrameObjectType);
  if (!frame) return nullptr;
  frame->SetName("Chassis (Custom)");
  const auto set = [&](std::int32_t id, double given, double otherwise) {
    // Zero or less counts as not given: a width of 0 becomes kFrameRoom times the body's width.
    frame->SetParameter(id, given > 0 ? given : otherwise);
  };
  set(frame_param::kWidth, p.frame_width, kFrameRoom * body_size.x);
  set(frame_param::kHeight, p.frame_height, kFrameRoom * body_size.y);
  set(frame_param::kDepth, p.frame_depth, kFrameRoom * body_size.z);
  set(frame_param::kTube, p.frame_tube, kTube);
  return frame;
}

void CompleteRig(host::Object& root, const host::Object& projector, RigParts parts,
                 const std::vector<StackCellPlacement>& cells, ProjectionContext context) {
  std::vector<StackUnit> units = BuildStackUnits(root, parts, cells, context.direction);
  const bool multi_machine = !cells.empty();
  // The copies were taken from these objects, so they can't go any earlier. For a stack,
  // machine_parts below then starts with two nulls, followed by the copies.
  if (multi_machine) DropParts(parts);

  const host::Container& data = projector.Data();
  if (SlidesAreLuminousFor(projector)) context.emits = context.shows_slide = false;
  context.slide_on = data.GetBool(param::kSlideOn, true);
  context.throw_ratio = PositiveOr1(data.GetReal(param::kThrowRatio));
  context.machine_parts = {parts.body, parts.lens};
  for (const StackUnit& unit : units) {
    context.machine_parts.insert(context.machine_parts.end(), {unit.parts.body, unit.parts.lens});
  }
  if (!multi_machine) {
    BuildProjectionGroup(context, root, {data.GetReal(param::kShiftH), data.GetReal(param::kShiftV)});
  }
  for (const StackUnit& unit : units) BuildProjectionGroup(context, *unit.node, unit.cell.shift);

  if (ProjectorActive(projector)) return;
  DropParts(parts);
  for (StackUnit& unit : units) DropParts(unit.parts);
}

}  // namespace halvo
