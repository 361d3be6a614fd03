// The module's settings. They are kept in the host's container of the preferences page, every number in it as
// a real, and nothing is cached: a getter always gives a valid value, whatever is stored.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "host/container.h"

namespace halvo {

inline constexpr std::int32_t kPrefsPage = 1070099;

namespace pref {
inline constexpr std::int32_t kMaterialMix = 1000;
inline constexpr std::int32_t kMaterialBrightness = 1001;
inline constexpr std::int32_t kHandleIconSize = 1010;
inline constexpr std::int32_t kHudButtonSize = 1011;
inline constexpr std::int32_t kFillOpacity = 1012;
inline constexpr std::int32_t kThrowScaleHorizontal = 1020;
inline constexpr std::int32_t kThrowScaleThickness = 1021;
inline constexpr std::int32_t kThrowScaleLength = 1022;
inline constexpr std::int32_t kThrowScaleX = 1023;
inline constexpr std::int32_t kThrowScaleY = 1024;
inline constexpr std::int32_t kResetPlacements = 1025;  // button
inline constexpr std::int32_t kBeamRamp = 1030;
inline constexpr std::int32_t kGradient = 1031;
inline constexpr std::int32_t kLuminousSlides = 1050;
inline constexpr std::int32_t kOwnLightBudget = 1051;
inline constexpr std::int32_t kProjectorHudX = 1060;
inline constexpr std::int32_t kProjectorHudY = 1061;
inline constexpr std::int32_t kProjectorHudScale = 1062;
inline constexpr std::int32_t kLumaHudX = 1070;
inline constexpr std::int32_t kLumaHudY = 1071;
inline constexpr std::int32_t kLumaHudScale = 1072;
inline constexpr std::int32_t kCheckForUpdates = 1090;
inline constexpr std::int32_t kLensLightLoss = 1170;
inline constexpr std::int32_t kPatternFile = 1180;
inline constexpr std::int32_t kPatternPictureSize = 1182;
inline constexpr std::int32_t kPatternNameSize = 1183;
inline constexpr std::int32_t kProxy = 1190;
inline constexpr std::int32_t kCompanyCertificate = 1191;
inline constexpr std::int32_t kTestConnection = 1192;  // button
}  // namespace pref

enum PrefKind { PrefKindReal = 0, PrefKindWhole = 1, PrefKindSwitch = 2 };

struct PrefDescription {
  std::int32_t id;
  double default_value;
  double minimum;
  double maximum;
  PrefKind kind;

  double Clamp(double value) const;
};

// Every numeric preference. The page shows all but the place of the throw-ratio scale.
std::span<const PrefDescription> PrefDescriptions();
// Null for texts, files, the gradient and unknown ids.
const PrefDescription* FindPrefDescription(std::int32_t id);

// The stored value of a numeric preference, within its range.
double ReadPref(const PrefDescription& description);

double MaterialMix();
double MaterialBrightness();
double PrefHandleIconSize();
double PrefHudButtonSize();
double FillOpacity();
bool ThrowScaleIsHorizontal();
double ThrowScaleThickness();  // not rounded
double ThrowScaleLength();
// The place of the throw-ratio scale; false, and nothing written, while it has its default place.
bool ReadThrowScalePlace(double& x, double& y);
bool BeamHasRamp();
bool SlidesAreLuminous();
std::int32_t OwnLightBudget();
bool PrefCheckForUpdates();
bool CountsLensLightLoss();
std::string PatternFile();
double PatternPictureSize();
double PatternNameSize();

// Where a heads-up panel stands: fractions of the free room in the view, and a factor of its size.
struct HudPlacement {
  double x = 0;
  double y = 1;
  double scale = 1;
};
HudPlacement PrefProjectorHudPlacement();
HudPlacement PrefLumaHudPlacement();

// The container with every missing entry set to its default. Null when the host can't keep one.
std::shared_ptr<const host::Container> EnsurePrefsContainer();
// Changes the container in one go. False, and `edit` not called, when there is none. For the main thread.
bool EditPrefs(const std::function<void(host::Container&)>& edit);

void StoreThrowScalePlace(double x, double y);
void StoreThrowScaleSize(double length, double thickness);
void StoreProjectorHudPlacement(const HudPlacement& placement);
void StoreLumaHudPlacement(const HudPlacement& placement);

// Between which pixels a panel's origin can lie.
struct HudFreeRange {
  double lowest_x = 0;
  double highest_x = 0;
  double lowest_y = 0;
  double highest_y = 0;
};
double HudFractionX(const HudFreeRange& range, double position);
double HudFractionY(const HudFreeRange& range, double position);

// Moves whenever the user changes the gradient.
std::int32_t PrefsChangeCount();
void CountPrefsChange();

}  // namespace halvo
