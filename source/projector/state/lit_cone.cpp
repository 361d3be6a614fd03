/*
 * Describes a projector's light as cones, either one for the whole picture or one for each machine
 * of a stack. ConeOf derives the whole cone from the beam geometry, and the public functions
 * differ in which projectors they let through. LitMachineCones starts from that same cone, so
 * light and optics of the machines agree with those of the whole.
 */
#include "projector/state/lit_cone.h"

#include "projector/state/beam_geometry.h"
#include "rules/light/beam_model.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/manager_state.h"

namespace halvo {
namespace {

double LumensOf(const ProjectorParameters& p, const ProjectorSources& sources) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  const std::int32_t machines = StackMachineCount(StackLayoutOf(p, spec));
  // A custom projector's lumens are those of one machine and suffer no loss here: three of 10000
  // give 30000. For others RigLoad takes the light loss into account.
  if (IsCustom(p)) return p.lumens * machines;
  return RigLoad(machines, spec ? spec->lumens : p.lumens, 0, 0, LightLossOf(p, sources)).on_screen_lumens;
}

std::optional<ProjectorCone> ConeOf(const BeamGeometry& beam) {
  const ProjectorParameters& p = beam.Parameters();
  // A database projector whose lens isn't locked needs a built lens; without one there is no cone
  // at all.
  if (!IsCustom(p) && !p.lens_lock && BuiltLensId(p.built_lens) == 0) return std::nullopt;
  const ProjectorSources sources = beam.Sources();
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  const ProjectionParams& picture = beam.Projection();
  // Diameters are in centimetres but LensApertureWidth is given metres, hence the factors 0.01
  // going in and 100 coming out.
  return ProjectorCone{.frame = FromHost(beam.Frame()),
                       .screen_width = picture.screen_width,
                       .aspect = picture.aspect,
                       .throw_ratio = picture.throw_ratio,
                       .distance = beam.Distance(),
                       .shift_x = picture.shift_h,
                       .shift_y = picture.shift_v,
                       .lumens = LumensOf(p, sources),
                       .aperture_width = 100 * LensApertureWidth(IsCustom(p), spec && spec->has_lens_geometry,
                                                                 p.lens_diameter * 0.01,
                                                                 spec ? spec->lens_diameter * 0.01 : 0)};
}

}  // namespace

std::optional<ProjectorCone> ReadProjectorCone(ConstProjector projector) {
  return ConeOf(BeamGeometry(projector));
}

std::vector<ProjectorCone> LitMachineCones(const host::Object& object) {
  const auto projector = AsProjector(object);
  if (!projector || !object.IsEnabled() || !ProjectorEmits(object)) return {};
  const BeamGeometry beam(*projector);
  const auto whole = ConeOf(beam);
  if (!whole) return {};
  const ProjectorParameters& p = beam.Parameters();
  const ProjectorSpec* spec = FoundSpec(p, beam.Sources().spec);
  const auto cells = StackGridCells(p, spec, StackLayoutOf(p, spec));
  // No grid cells means that the whole cone is already the only one.
  if (cells.empty()) return {*whole};
  std::vector<ProjectorCone> machines;
  for (const StackCellPlacement& cell : cells) {
    ProjectorCone& machine = machines.emplace_back(*whole);
    // The offset runs along the picture's edges in the beam's own frame, with no depth, so the
    // lenses stay in one plane.
    machine.frame.off = ToWorld(whole->frame, {cell.offset.x, cell.offset.y, 0});
    machine.shift_x = cell.shift.x + p.centre_offset_h;
    machine.shift_y = cell.shift.y + p.centre_offset_v;
    // An even share, so that the sum stays that of the whole: 30000 over three cells gives 10000
    // each.
    machine.lumens = whole->lumens / static_cast<double>(cells.size());
  }
  return machines;
}

std::optional<ProjectorCone> GetLitProjectorCone(const host::Object& projector) {
  // A disabled projector gives nothing here, whereas ProjectorConeForReport doesn't ask.
  return projector.IsEnabled() ? ProjectorConeForReport(projector) : std::nullopt;
}

std::optional<ProjectorCone> ProjectorConeForReport(const host::Object& object) {
  const auto projector = AsProjector(object);
  if (!projector || !ProjectorEmits(object)) return std::nullopt;
  return ReadProjectorCone(*projector);
}

}  // namespace halvo
