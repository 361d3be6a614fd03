#pragma once

#include "host/plugin.h"

namespace host {

// The host's own box, centred on its origin. Its size is param::kCubeSize, 200 cm when absent.
class Cube final : public GeneratorPlugin {
 public:
  BuildResult Build(Object& object, const BuildHelp* help) override;
};

}  // namespace host
