// While the user looks through a projector, renders have the resolution of its chip. Afterwards they have the
// user's own again, which the render settings keep meanwhile, so that it is saved with the scene.
#pragma once

#include <cstdint>

#include "host/document.h"

namespace halvo {

// Whose rig the camera belongs to; the projector itself can be looked through, too. None without a camera.
host::Object* ProjectorOfCamera(host::Object* camera);

class ViewResolution {
 public:
  // For the main thread.
  void FollowViewProjectorResolution(host::Document& document);

 private:
  struct Seen {
    std::uint64_t projector = 0;
    std::int32_t width = -1;
    std::int32_t height = -1;
    friend bool operator==(const Seen&, const Seen&) = default;
  } seen_;
};

}  // namespace halvo
