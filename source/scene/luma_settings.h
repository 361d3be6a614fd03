// What the user chose for the luma map: the parameters of the video post "Luma Map", which the overlay in the
// viewport shares with the render.
#pragma once

#include <cstdint>
#include <optional>

#include "host/document.h"
#include "host/viewport.h"
#include "rules/light/luma_shading.h"
#include "rules/light/luma_tiles.h"

namespace halvo {

inline constexpr std::int32_t kLumaMapType = 1069770;

namespace luma_param {
constexpr std::int32_t kGradient = 2001;
constexpr std::int32_t kOpacity = 2002;
constexpr std::int32_t kShowUnlit = 2003;
constexpr std::int32_t kShowLegend = 2004;
constexpr std::int32_t kAutoRange = 2010;
constexpr std::int32_t kMinimumLux = 2011;
constexpr std::int32_t kMaximumLux = 2012;
constexpr std::int32_t kOcclusion = 2021;
constexpr std::int32_t kCellSize = 2022;
constexpr std::int32_t kRefinement = 2023;
}  // namespace luma_param

struct LumaSettings {
  double opacity = 0.8;
  bool show_legend = true;
  bool auto_range = true;
  double minimum_lux = 0;
  double maximum_lux = 1000;
  bool occlusion = true;
  LumaDetail detail;
  LumaRamp ramp;
  std::uint64_t version = 0;  // another one after every edit
};

// Nothing when the effect is off or has no usable gradient.
std::optional<LumaSettings> ReadLumaSettings(const host::VideoPost& post, const host::Document& document);

// Of the first "Luma Map" in the document's render settings, even if that one is off and another isn't.
std::optional<LumaSettings> FindLumaSettings(const host::Document& document);

// In the view's own settings.
inline constexpr std::int32_t kShowLumaMap = 1072;

// Whether the view has the map over its surfaces, so that nothing else should colour them.
bool LumaOverlayShownFor(const host::Document& document, const host::View& view);

}  // namespace halvo
