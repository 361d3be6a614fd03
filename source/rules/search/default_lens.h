// The lens with which a projector from the catalogue starts.
#pragma once

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

struct DefaultLens {
  quern::RowId lens_id = 0;  // 0: the projector has none
  double throw_ratio = 0;    // the smallest one of the lens
};

DefaultLens DefaultLensForProjector(const quern::ProjectorDatabase& catalogue, quern::RowId projector);

}  // namespace halvo
