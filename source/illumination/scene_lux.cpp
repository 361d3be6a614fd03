/*
 * Measures the light of all projectors at one point. CollectSceneBeams turns the lit machines into
 * beams, ShadowsOf supplies the test for blocked ones, and EvaluateLuxAtPoint merges the
 * contributions into one reading for each projector and stores them if they differ from the last.
 */
#include "illumination/scene_lux.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "engine/beam/scene_axes.h"
#include "projector/state/lit_cone.h"
#include "rules/light/scene_beam.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

// The projector must have at least one beam in the lists, or the division is by zero. Lenses at
// heights 2 and 4 give 3.
Vector3D MiddleOfLenses(const SceneBeams& lit, const host::Object* projector) {
  Vector3D sum;
  double count = 0;
  for (std::size_t i = 0; i < lit.beams.size(); ++i) {
    if (lit.projectors[i] != projector) continue;
    sum = sum + lit.beams[i].cone_world.Translation();
    ++count;
  }
  return sum * (1 / count);
}

}  // namespace

SceneBeams CollectSceneBeams(const host::Document& document) {
  SceneBeams lit;
  for (const host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    for (const ProjectorCone& cone : LitMachineCones(*projector)) {
      BeamModel beam = BeamModelFromSceneUnits(cone, projector->Name());
      const auto world_to_beam = beam.cone_world.InverseIfAny();
      // Left before anything is added, so the three lists keep the same length.
      if (!world_to_beam) continue;
      lit.projectors.push_back(projector);
      lit.beams.push_back(std::move(beam));
      lit.world_to_beams.push_back(*world_to_beam);
    }
  }
  return lit;
}

BeamBlocked ShadowsOf(const SceneSurfaces& surfaces, const SceneBeams& beams, const host::Object* ignored) {
  // The projector that throws the beam never blocks it, nor does the ignored object.
  return [&surfaces, &beams, ignored](std::size_t index, const BeamModel& beam, const Vector3D& point) {
    return surfaces.SegmentBlocked(ToHost(PointToScene(beam.cone_world.Translation())),
                                   ToHost(PointToScene(point)), ignored, beams.projectors[index]);
  };
}

void EvaluateLuxAtPoint(LuxEvaluator& evaluator, const host::Document& document, const host::Vector& point,
                        bool check_occlusion, const host::Object* ignored) {
  const SceneBeams lit = CollectSceneBeams(document);
  // Declared out here because the shadow test refers to it and must not outlive it. It is filled
  // when shadows are wanted and there are beams; otherwise the test stays empty.
  std::optional<SceneSurfaces> surfaces;
  BeamBlocked blocked;
  if (check_occlusion && !lit.beams.empty()) blocked = ShadowsOf(surfaces.emplace(document), lit, ignored);

  const Vector3D place = PointToEngine(FromHost(point));
  const LuxBreakdown light = LuxContributionsAtPoint(lit.beams, lit.world_to_beams, place, blocked);
  // One for each projector, with all machines of a stack.
  std::vector<LuxReading> readings;
  std::vector<const host::Object*> read;
  for (const BeamContribution& part : light.contributions) {
    const host::Object* projector = lit.projectors[part.beam_index];
    const auto known = std::ranges::find(read, projector);
    if (known != read.end()) {
      // Two machines of a stack with 300 and 200 lux make one reading of 500. Distance and pixel
      // size stay those of the first entry.
      readings[static_cast<std::size_t>(known - read.begin())].lux += part.lux;
      continue;
    }
    read.push_back(projector);
    readings.push_back({part.name, part.lux, (place - MiddleOfLenses(lit, projector)).Length() * 100,
                        PixelSizeMmAtPoint(lit.beams[part.beam_index], place,
                                           projector->Data().GetInt(param::kUsedMatrixH))});
  }
  // Sorted after the adding up; equal readings keep the order in which they were found.
  std::ranges::stable_sort(readings, std::greater(), &LuxReading::lux);
  // The evaluator is first written to below, so an exception further up leaves the old reading
  // whole. An unchanged one doesn't clear a mark that is still waiting to be drawn.
  if (readings == evaluator.readings && light.total == evaluator.total) return;
  evaluator.readings = std::move(readings);
  evaluator.total = light.total;
  evaluator.dirty = true;
}

}  // namespace halvo
