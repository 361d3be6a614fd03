// What a projector carries: its frame, the accessories that were chosen for it, and the lens caps that come
// by themselves; and which of them the lens collides with.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/geometry/vector3d.h"
#include "engine/lens/accessory_choice.h"
#include "engine/stack/projector_spec.h"
#include "rules/model/accessory_list.h"

namespace halvo {

struct ResolvedAccessory {
  quern::RowId accessory_id = 0;
  std::string name;
  std::int32_t conflict = accessory_conflict::kNone;
  quern::RowId material_id = 0;
  std::string model_name;
  bool has_mesh = false;
};

struct StackFrameSummary {
  bool has_frame = false;
  quern::RowId frame_accessory_id = 0;
  std::string name;
  std::int32_t conflict = accessory_conflict::kNone;
  quern::RowId frame_type_id = 0;
  std::int32_t stack_max_table_mount = -1;  // -1 when the catalogue has no value, here and below
  std::int32_t stack_max_ceiling_mount = -1;
  double stack_height = -1;  // metres
  double weight = -1;        // kilograms
  quern::RowId material_id = 0;
  std::string model_name;
  bool has_model_box = false;
  Vector3D model_size;  // metres
  bool model_has_polygons = false;

  friend bool operator==(const StackFrameSummary&, const StackFrameSummary&) = default;
};

struct AccessoryResolution {
  std::int32_t frame_choice = 0;
  bool custom_frame = false;
  StackFrameSummary frame;
  std::vector<ResolvedAccessory> caps;  // those that fit the lens
  std::vector<ResolvedAccessory> chosen;
  std::vector<AccessoryClash> clashes;
};

// From facts alone: nothing of the frame's limits, of materials and of models is filled in.
AccessoryResolution ResolveAccessorySelection(const std::vector<AccessoryFacts>& facts,
                                              std::int32_t frame_choice,
                                              const std::vector<quern::RowId>& chosen_ids);

// `chosen_ids` are accessory ids, not choice values. The first use of a model reads and parses it.
AccessoryResolution ResolveAccessorySet(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                        quern::RowId lens, std::int32_t frame_choice,
                                        const std::vector<quern::RowId>& chosen_ids);

// Complete a frame or an accessory, named by its id, from the catalogue. A frame that the catalogue no longer
// has is no frame afterwards.
void FillFrameFacts(const quern::ProjectorDatabase& catalogue, StackFrameSummary& frame);
void FillAccessoryModelFacts(const quern::ProjectorDatabase& catalogue, ResolvedAccessory& accessory);

StackFrameSummary SummarizeStackFrame(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                      quern::RowId lens, quern::RowId frame_accessory);

// What the lens collides with of the frame and the accessory that are chosen, which may be others than when
// the record was resolved. The choices are stored values.
std::vector<AccessoryClash> CollectAccessoryLabels(const ProjectorSpec& spec, std::int32_t frame_choice,
                                                   std::int32_t accessory_choice);

// The projector and the lens that were seen last.
struct LensWatch {
  quern::RowId model_id = -1;
  quern::RowId lens_id = -1;
};

// True once when the lens changed on the same projector while accessories clash with it.
bool WatchLensForClashingAccessories(LensWatch& watch, quern::RowId model, quern::RowId lens, bool clashing);

}  // namespace halvo
