// How much light the projectors of a document put on a point of the scene.
#pragma once

#include <string>
#include <vector>

#include "illumination/scene_surfaces.h"
#include "rules/light/beam_model.h"
#include "rules/light/lux_panel.h"

namespace halvo {

// The beams of all machines that light the scene, in the order of the tree: none of those that are scaled
// flat. The lists run side by side.
struct SceneBeams {
  std::vector<const host::Object*> projectors;  // a stack is there once for each of its machines
  std::vector<BeamModel> beams;                 // named as the projectors
  std::vector<Matrix4x4> world_to_beams;
};
SceneBeams CollectSceneBeams(const host::Document& document);

// The shadows of everything that can be seen. Use the result while both arguments last.
BeamBlocked ShadowsOf(const SceneSurfaces& surfaces, const SceneBeams& beams,
                      const host::Object* ignored = nullptr);

// A readout that a panel or a probe keeps.
struct LuxEvaluator {
  double total = 0;
  std::vector<LuxReading> readings;  // the brightest first
  bool dirty = true;                 // it has changed since whoever draws it last looked
};

// On request without the beams that something blocks; the ignored object blocks nothing. An exception for a
// projector without extent leaves the readout as it was.
void EvaluateLuxAtPoint(LuxEvaluator& evaluator, const host::Document& document, const host::Vector& point,
                        bool check_occlusion, const host::Object* ignored = nullptr);

}  // namespace halvo
