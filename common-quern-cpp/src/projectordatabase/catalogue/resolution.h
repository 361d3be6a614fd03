// Which lens, 3-D models and materials apply to a projector of the scene. Nothing here fails: what is missing
// becomes a status and an id of 0.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"
#include "projectordatabase/models/model3d.h"
#include "projectordatabase/records/slot_face_group.h"

namespace quern {

// Result files hold these numbers. Each enumeration has a range of its own.
enum class LensStatus : std::int32_t {
  kNoProjector = 0,
  kRelated = 1,
  kDefault = 2,         // no lens was asked for
  kDefaultInstead = 3,  // the asked lens doesn't fit the projector
  kUnrelatedKept = 4,   // it doesn't fit, and there is no default to take its place
  kNoDefault = 5,       // no lens was asked for, and there is no default
  kNotInTheCatalogue = 6,
};

enum class MaterialStatus : std::int32_t {
  kNotResolved = 0,
  kUsed = 7,
  kNone = 8,
  kMissing = 9,
  kUnnamed = 10,
  // Of a lens:
  kLensBody = 11,
  kOwn = 12,
  kOwnUnnamed = 13,
  kNotFound = 14,
  kByZone = 15,
};

enum class PartStatus : std::int32_t {
  kNotResolved = 0,
  kWithoutSlots = 16,  // always so for projectors and accessories
  kZoned = 17,
  kNoZoneApplies = 18,
  kNoFaceMaterials = 19,
  kProcedural = 20,
  kNoModel = 21,
};

enum class ZoneStatus : std::int32_t {
  kAtRest = 22,
  kLit = 23,
  kMaterialMissing = 24,
  kWithoutFaces = 25,
  kWithoutRule = 26,
};

// A named material slot of a lens model.
struct PartZone {
  std::int32_t slot_index = 0;
  std::string slot_name;
  RowId id_pbr_material_rest = 0;
  RowId id_pbr_material_on = 0;  // 0: the same at rest and lit
  std::int32_t face_count = 0;
  bool applied = false;  // the slot has a rule and faces
  RowId material_id = 0;
  ZoneStatus status = ZoneStatus::kWithoutRule;
};

struct ResolvedPart {
  std::string model_name;
  bool has_mesh = false;
  bool procedural = false;
  std::int32_t face_count = 0;
  RowId material_id = 0;  // for the whole part
  MaterialStatus material_status = MaterialStatus::kNotResolved;
  PartStatus part_status = PartStatus::kNotResolved;
  std::vector<PartZone> zones;
  std::int32_t unzoned_face_count = 0;
};

struct ProjectorLensResolution {
  RowId projector_id = 0;
  bool projector_found = false;
  RowId lens_id = 0;
  RowId resolved_lens_id = 0;
  LensStatus lens_status = LensStatus::kNoProjector;
  bool lens_found = false;
  bool projecting = false;
  ResolvedPart projector;  // as found; see projector_found
  ResolvedPart lens;       // as found; see lens_found
};

ProjectorLensResolution ResolveProjectorLens(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                             bool projecting);

// The lens that applies. It may be an id without a row.
RowId ResolveLensIdOfProjector(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                               LensStatus* status = nullptr);

ResolvedPart ProjectorModelInfo(const ProjectorDatabase& catalogue, const ProjectorRow& projector);
ResolvedPart AccessoryModelInfo(const ProjectorDatabase& catalogue, const AccessoryRow& accessory);
ResolvedPart LensModelInfo(const ProjectorDatabase& catalogue, const LensRow& lens, bool projecting);

// The faces of every applied zone; the model must be the part's own.
std::vector<SlotFaceGroup> CollectSlotFaceGroups(const ResolvedPart& part, const ParsedModel3D& model);
RowId FaceGroupMaterialId(const SlotFaceGroup& group, bool projecting);

struct LensMaterials {
  RowId body = 0;
  RowId glass = 0;
};
LensMaterials LensMaterialIds(const ProjectorDatabase& catalogue, bool projecting);
RowId FindLensOffMaterial(const ProjectorDatabase& catalogue);
RowId FindLensOnMaterial(const ProjectorDatabase& catalogue);

}  // namespace quern
