// A custom projector as a small JSON file, to take from one scene to another. Lengths in metres.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/projector/custom_projector_fields.h"

namespace halvo {

inline constexpr std::string_view kCustomPresetFormat = "halvo.customprojector";
inline constexpr std::int32_t kMostPresetPixels = 1000000;  // across or down

struct CustomProjectorPreset {
  std::string name = "Custom Projector";
  BodyShape body;
  LensShape lens{.diameter = 0.16, .l1 = 0.15};  // its rotation in [0, 360)
  std::int32_t matrix_width = 1920;
  std::int32_t matrix_height = 1080;
  double lumens = 5000;
  // The travel of the image's centre, in image heights or widths. The generator's own values are twice that.
  double shift_up = 0.25;
  double shift_down = 0.25;
  double shift_left = 0.25;
  double shift_right = 0.25;
  double throw_ratio_min = 0.8;
  double throw_ratio_max = 1.5;
  double optical_centre_x = 0;
  double optical_centre_y = 0;
  bool frame_enabled = false;
  FrameShape frame{.width = 0.96, .height = 0.48, .depth = 1.32, .tube_diameter = 0.03};

  friend bool operator==(const CustomProjectorPreset&, const CustomProjectorPreset&) = default;
};

// A refused text leaves the preset as it was and, when asked, says why.
bool ParseCustomProjectorPreset(std::string_view text, CustomProjectorPreset& preset,
                                std::string* error = nullptr);

// Throws when the name isn't valid UTF-8.
std::string WriteCustomProjectorPreset(const CustomProjectorPreset& preset);

// Puts a usable value in the place of every unusable one.
CustomProjectorPreset MakeCustomProjectorPreset(const CustomProjectorFields& fields, std::string_view name);

CustomProjectorFields PresetToCustomFields(const CustomProjectorPreset& preset);

// Empty when nothing usable is left.
std::string SanitizeFileName(std::string_view name);

}  // namespace halvo
