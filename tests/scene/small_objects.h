// The module's generators, without what they build.
#pragma once

#include "headless/program.h"
#include "host/registration.h"
#include "rules/projector/parameters.h"
#include "scene/scene_objects.h"

namespace halvo {

// Registers four generator types for as long as it lives, so that objects of these types can be
// made. Its end forgets registrations without naming any, so lifetimes should not overlap.
class SmallObjects {
 public:
  SmallObjects() {
    for (const std::int32_t type :
         {kCustomProjectorType, kLensGeneratorType, kFrameObjectType, kOpenBoxType}) {
      host::RegisterGenerator({.id = type, .flags = host::plugin_flag::kGenerator},
                              std::make_unique<host::GeneratorPlugin>);
    }
  }
  ~SmallObjects() { host::ForgetRegistrations(); }
};

}  // namespace halvo
