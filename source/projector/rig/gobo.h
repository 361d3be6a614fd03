// The picture that a light of the external renderer throws: the part of the test card within the light's
// cone, as a file on the texture RAM disk. A file is kept until its picture changes.
//
// While the user edits a projector, its pictures are small, so that each step stays quick; after a pause the
// projector is built again with full ones.
#pragma once

#include <cstdint>

#include "engine/geometry/projection_cone.h"
#include "host/document.h"
#include "host/location.h"

namespace halvo {

struct GoboRequest {
  host::Object& projector;
  host::Document& document;
  std::int32_t unit = 0;  // of a stack; 0: the projector itself
  std::int32_t card_width = 1920;
  bool for_render = false;
};

// Empty when the projector has no test card for its light, or the file can't be written. From any thread.
host::Location GoboTexture(const GoboRequest& request, const LensImage& image);

}  // namespace halvo
