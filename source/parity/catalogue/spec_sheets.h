// What the module shows of a catalogue's projectors, and does when one is picked.
#pragma once

#include "parity/toolkit/operations.h"
#include "projectordatabase/catalogue/catalogue.h"

namespace halvo::parity {

struct SheetRequest {
  quern::RowId projector = 0;
  quern::RowId lens = 0;
  bool quad_pixel = false;
  std::int32_t frame_reference = 0;  // the accessory id of a frame, -1 for the custom frame
};
json SpecSheetOf(const quern::ProjectorDatabase& catalogue, const SheetRequest& request);

json OnProjectorPicked(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                       quern::RowId current_lens);
json BrandsToJson(const quern::ProjectorDatabase& catalogue);
json CommercialWindowToJson(const quern::LensRelation& relation);

// All of it for every projector of the current catalogue.
json SpecSheetDbScan();

}  // namespace halvo::parity
