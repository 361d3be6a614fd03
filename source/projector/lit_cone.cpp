/*
 * Works out the cone of light of a projector from its parameters, its resolved model and its place
 * in the scene. The three entry points narrow down in turn: GetLitProjectorCone wants an enabled
 * object, ProjectorConeForReport wants a generator and a projector that emits, and
 * ReadProjectorCone wants a usable lens. Each gives nullopt when its condition fails.
 */
#include "projector/lit_cone.h"

#include <algorithm>

#include "engine/optics_edits.h"
#include "illumination/rules/beam_model.h"
#include "projector/aim.h"
#include "projector/manager_state.h"
#include "projector/rules/optics/picture_matrix.h"
#include "scene/convert.h"
#include "scene/projector_values.h"

namespace halvo {
namespace {

// A custom projector gives its typed lumens times the machines in the stack, without lens loss.
// Otherwise the spec's lumens count, less the loss at this throw ratio: two machines of 10000
// lumens at 15 percent loss give 20000 * 0.85 = 17000.
double LumensOf(const ProjectorParameters& p, const ProjectorSources& sources) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  const double machines = StackMachineCount(StackLayoutOf(p, spec));
  if (IsCustom(p)) return p.lumens * machines;

  const double lumens = (spec ? spec->lumens : std::max(0.0, p.lumens)) * machines;
  if (!(lumens > 0)) return 0;
  if (!spec || !sources.apply_light_loss) return lumens;
  const double loss = LensLightLossPercent(spec->loss_w, spec->loss_t, spec->tr_min, spec->tr_max,
                                           std::max(0.001, p.throw_ratio))
                          .percent;
  // The cap at 100 percent keeps the result from going below zero.
  return loss > 0 ? lumens * (1 - std::min(loss, 100.0) / 100) : lumens;
}

}  // namespace

std::optional<ProjectorCone> ReadProjectorCone(ProjectorGenerator& generator, const host::Object& projector) {
  const ProjectorParameters p = ReadParameters(projector.Data());
  // A catalogue projector with neither a locked nor a built lens has no cone yet.
  if (!IsCustom(p) && !p.lens_lock && BuiltLensId(p.built_lens) == 0) return std::nullopt;
  const ResolvedModel model = generator.model.Resolve(projector.Data());
  const ProjectorSources sources = model.Sources();
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);

  ProjectorCone cone;
  cone.screenWidth = std::max(0.001, p.screen_width);
  cone.throwRatio = std::max(0.001, p.throw_ratio);
  cone.aspect = PictureMatrixOf(p, spec).Aspect();
  cone.shiftX = p.shift_h + p.centre_offset_h;
  cone.shiftY = p.shift_v + p.centre_offset_v;
  cone.lumens = LumensOf(p, sources);
  // Diameters go in times 0.01 and the result comes back times 100, in the unit of the parameters.
  cone.apertureWidth = 100 * LensApertureWidth(IsCustom(p), spec && spec->has_lens_geometry,
                                               p.lens_diameter * 0.01, spec ? spec->lens_diameter * 0.01 : 0);

  const host::Vector lens = ProjectorPointInWorld(generator.placement, projector);
  cone.frame = FromHost(projector.Global() * generator.rig.beam);
  // The beam's frame supplies the axes; its origin is replaced by the projector point, from which
  // the distance below is measured too.
  cone.frame.off = FromHost(lens);
  const auto screen_point = AimPoint(generator.placement, projector.Data());
  // Zero stands for no aim point. Width and throw ratio go along to ScreenDistance beside it.
  const double measured = screen_point ? (*screen_point - lens).Length() : 0;
  cone.distance = std::max(0.001, ScreenDistance(measured, cone.screenWidth, cone.throwRatio, 0.001));
  return cone;
}

std::optional<ProjectorCone> GetLitProjectorCone(const host::Object& projector) {
  return projector.IsEnabled() ? ProjectorConeForReport(projector) : std::nullopt;
}

std::optional<ProjectorCone> ProjectorConeForReport(const host::Object& projector) {
  ProjectorGenerator* generator = GeneratorOf(projector);
  if (!generator || !ProjectorEmits(projector)) return std::nullopt;
  return ReadProjectorCone(*generator, projector);
}

}  // namespace halvo
