#pragma once

#include <string>

#include "host/document.h"
#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

// What a user picked from the catalogue.
struct PickedProjector {
  quern::RowId brand_id = 0;
  quern::RowId projector_id = 0;
  quern::RowId lens_id = 0;  // 0: none
  double throw_ratio = 0;    // 0: as the projector decides
};

// How a pick is called in the scene, by the current catalogue.
std::string ComposeProjectorObjectName(const PickedProjector& pick);

// Puts it on top of the scene, builds and selects it, in one undo step. Null when the host refuses it.
host::Object* CreateProjectorInDocument(host::Document& document, const std::string& name,
                                        const PickedProjector& pick);

}  // namespace halvo
