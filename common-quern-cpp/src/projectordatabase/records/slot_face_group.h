// A material zone of a 3-D model, with the faces that it covers.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/records/row_id.h"

namespace quern {

struct SlotFaceGroup {
  std::int32_t slot_index = 0;
  std::string slot_name;
  RowId id_pbr_material_rest = 0;
  RowId id_pbr_material_on = 0;     // while the projector is lit
  std::vector<std::int32_t> faces;  // indexes into the model's faces, ascending
};

}  // namespace quern
