// One procedural body, as a small JSON document: a projector's casing or a lens. Lengths in metres.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quern {

inline constexpr std::string_view kProceduralPresetFormat = "halvo.procedural3d";

struct ProceduralBodyPreset {
  std::int32_t kind = 0;  // 0 projector body, 1 lens body
  std::string name;
  double body_width = 0.8;
  double body_height = 0.4;
  double body_depth = 1.1;
  double lens_offset_x = 0;  // the lens mount on the body's front face, from its centre
  double lens_offset_y = 0;
  std::int32_t lens_type = 0;  // 0 straight, 1 bent90, 2 bent180
  double lens_diameter = 0.1;
  double lens_l1 = 0.05;
  double lens_l2 = 0.2;
  double lens_l3 = 0.15;
  double lens_rotation_deg = 0;  // in [0, 360)
};

// A refused text leaves the preset as it was and, when asked, says why.
bool ParseProceduralBodyPreset(std::string_view text, ProceduralBodyPreset& preset,
                               std::string* error = nullptr);

// Throws when the name isn't valid UTF-8.
std::string WriteProceduralBodyPreset(const ProceduralBodyPreset& preset);

}  // namespace quern
