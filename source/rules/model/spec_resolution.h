// Resolving a projector's record from the catalogue. Records are filled once: begin with a new one each time.
#pragma once

#include "engine/stack/projector_spec.h"
#include "projectordatabase/catalogue/catalogue.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// What a projector's parameters ask for. The choices are stored values, not accessory ids.
struct SpecRequest {
  quern::RowId projector_id = 0;
  quern::RowId lens_id = 0;
  Vector3D tint{1, 1, 1};
  std::int32_t frame_choice = 0;  // with the older custom-frame switch taken into account
  std::int32_t accessory_choice = 0;

  friend bool operator==(const SpecRequest&, const SpecRequest&) = default;
};

// Two projectors with the same request have the same record.
inline SpecRequest SpecRequestOf(const ProjectorParameters& p) {
  return {p.projector_id, p.lens_id, p.colour, FrameChoiceOf(p), p.accessory_choice};
}

// The complete record, with its meshes. False, with the record as it was, without a catalogue or projector.
bool ResolveSpec(ProjectorSpec& spec, const quern::ProjectorDatabase* catalogue, const SpecRequest& request);

// Only light, stacking, data sheet, throw window and accessories; quick, since no mesh is converted.
void RefreshSpecOptics(ProjectorSpec& spec, const quern::ProjectorDatabase* catalogue,
                       const SpecRequest& request);

// The frame, the accessories and what the lens does to them, replacing those that the record has.
void ResolveSpecAccessories(ProjectorSpec& spec, const quern::ProjectorDatabase& catalogue,
                            quern::RowId projector, quern::RowId lens, std::int32_t frame_choice,
                            std::int32_t accessory_choice, bool with_meshes);

// What stands in for the record of a projector that the catalogue doesn't have.
ProjectorSpec SpecOfParameters(const ProjectorParameters& p);

}  // namespace halvo
