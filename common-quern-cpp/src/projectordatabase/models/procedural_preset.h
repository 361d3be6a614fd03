// One procedural body, as a small JSON document: a projector's casing or a lens. Lengths in metres.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "projectordatabase/models/shapes.h"

namespace quern {

inline constexpr std::string_view kProceduralPresetFormat = "halvo.procedural3d";

struct ProceduralBodyPreset {
  std::int32_t kind = 0;  // 0 projector body, 1 lens body
  std::string name;
  BodyShape body;
  LensShape lens{.l1 = 0.05};  // its rotation in [0, 360)
};

// A refused text leaves the preset as it was and, when asked, says why.
bool ParseProceduralBodyPreset(std::string_view text, ProceduralBodyPreset& preset,
                               std::string* error = nullptr);

// Throws when the name isn't valid UTF-8.
std::string WriteProceduralBodyPreset(const ProceduralBodyPreset& preset);

}  // namespace quern
