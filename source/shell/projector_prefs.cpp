/*
 * Keeps the numeric settings with the help of one table, which gives each its default and its
 * range. Numeric getters look up the row for an id, read the host's container and clamp the
 * result; without a container they return the default. The Store functions go through EditPrefs,
 * which first fills in missing entries, then changes a copy and hands it back to the host as a
 * whole. Writing doesn't move the change counter: CountPrefsChange has to be called for that.
 */
#include "shell/projector_prefs.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/geometry/clamped.h"
#include "host/application.h"
#include "shell/prefs_gradient.h"

namespace halvo {
namespace {

// Each row holds id, default, minimum, maximum and kind. An id given to ReadPref or Store needs a
// row here, because both use the row they find without a null test. The -1 of the throw scale's
// place is no coordinate but the mark for its default place.
constexpr PrefDescription kDescriptions[] = {
    {pref::kMaterialMix, 0.3, 0, 1, PrefKindReal},
    {pref::kMaterialBrightness, 0.1, 0, 1, PrefKindReal},
    {pref::kHandleIconSize, 28, 12, 64, PrefKindWhole},
    {pref::kHudButtonSize, 22, 10, 48, PrefKindWhole},
    {pref::kFillOpacity, 0.2, 0, 1, PrefKindReal},
    {pref::kThrowScaleHorizontal, 0, 0, 1, PrefKindWhole},
    {pref::kThrowScaleThickness, 4, 2, 24, PrefKindWhole},
    {pref::kThrowScaleLength, 0.9, 0.1, 1, PrefKindReal},
    {pref::kBeamRamp, 1, 0, 1, PrefKindSwitch},
    {pref::kLuminousSlides, 1, 0, 1, PrefKindSwitch},
    {pref::kOwnLightBudget, 3, 0, 100, PrefKindWhole},
    {pref::kProjectorHudX, 0, 0, 1, PrefKindReal},
    {pref::kProjectorHudY, 1, 0, 1, PrefKindReal},
    {pref::kProjectorHudScale, 1, 0.25, 4, PrefKindReal},
    {pref::kLumaHudX, 0, 0, 1, PrefKindReal},
    {pref::kLumaHudY, 1, 0, 1, PrefKindReal},
    {pref::kLumaHudScale, 1, 0.25, 4, PrefKindReal},
    {pref::kCheckForUpdates, 1, 0, 1, PrefKindSwitch},
    {pref::kLensLightLoss, 0, 0, 1, PrefKindSwitch},
    {pref::kPatternPictureSize, 0.12, 0.01, 1, PrefKindReal},
    {pref::kPatternNameSize, 0.7, 0.05, 1, PrefKindReal},
    {pref::kThrowScaleX, -1, -1, 1, PrefKindReal},
    {pref::kThrowScaleY, -1, -1, 1, PrefKindReal},
};

double ReadPref(std::int32_t id) {
  return ReadPref(*FindPrefDescription(id));
}
// Switches are stored as reals like the rest, so anything from 0.5 up counts as on.
bool ReadSwitch(std::int32_t id) {
  return ReadPref(id) >= 0.5;
}

// Clamps on the way in, so callers may pass values outside the range, such as the result of a
// drag.
void Store(host::Container& container, std::int32_t id, double value) {
  container.Set(id, FindPrefDescription(id)->Clamp(value));
}

// Writes all three entries in one edit, so the host gets a single change. Values are kept to
// thousandths: 0.33333 is stored as 0.333.
void StoreHudPlacement(std::int32_t x, std::int32_t y, std::int32_t scale, const HudPlacement& placement) {
  const auto in_thousandths = [](double value) { return std::round(value * 1000) / 1000; };
  EditPrefs([&](host::Container& container) {
    Store(container, x, in_thousandths(placement.x));
    Store(container, y, in_thousandths(placement.y));
    Store(container, scale, in_thousandths(placement.scale));
  });
}

// When the range is empty or reversed there is no room to divide by, and the answer is 0. In a
// range from 20 to 220, position 70 gives 0.25 and position 300 is held at 1.
double Fraction(double lowest, double highest, double position) {
  return highest > lowest ? std::clamp((position - lowest) / (highest - lowest), 0.0, 1.0) : 0;
}

// Atomic, so that counting and reading may happen on different threads.
std::atomic<std::int32_t> change_count = 0;

}  // namespace

double PrefDescription::Clamp(double value) const {
  return Clamped(value, minimum, maximum);
}

std::span<const PrefDescription> PrefDescriptions() {
  return kDescriptions;
}
const PrefDescription* FindPrefDescription(std::int32_t id) {
  const auto found = std::ranges::find(kDescriptions, id, &PrefDescription::id);
  return found == std::end(kDescriptions) ? nullptr : found;
}

double ReadPref(const PrefDescription& description) {
  const auto container = host::WorldContainer(kPrefsPage);
  if (!container) return description.default_value;
  return description.Clamp(container->GetReal(description.id, description.default_value));
}

double MaterialMix() {
  return ReadPref(pref::kMaterialMix);
}
double MaterialBrightness() {
  return ReadPref(pref::kMaterialBrightness);
}
double PrefHandleIconSize() {
  return ReadPref(pref::kHandleIconSize);
}
double PrefHudButtonSize() {
  return ReadPref(pref::kHudButtonSize);
}
double FillOpacity() {
  return ReadPref(pref::kFillOpacity);
}
bool ThrowScaleIsHorizontal() {
  return ReadSwitch(pref::kThrowScaleHorizontal);
}
double ThrowScaleThickness() {
  return ReadPref(pref::kThrowScaleThickness);
}
double ThrowScaleLength() {
  return ReadPref(pref::kThrowScaleLength);
}
bool BeamHasRamp() {
  return ReadSwitch(pref::kBeamRamp);
}
bool SlidesAreLuminous() {
  return ReadSwitch(pref::kLuminousSlides);
}
std::int32_t OwnLightBudget() {
  // Adding a half before the cast rounds to the nearest whole number, as the range starts at 0: a
  // stored 2.6 becomes 3.1 and gives 3.
  return static_cast<std::int32_t>(ReadPref(pref::kOwnLightBudget) + 0.5);
}
bool PrefCheckForUpdates() {
  return ReadSwitch(pref::kCheckForUpdates);
}
bool CountsLensLightLoss() {
  return ReadSwitch(pref::kLensLightLoss);
}
double PatternPictureSize() {
  return ReadPref(pref::kPatternPictureSize);
}
double PatternNameSize() {
  return ReadPref(pref::kPatternNameSize);
}

bool ReadThrowScalePlace(double& x, double& y) {
  const double stored_x = ReadPref(pref::kThrowScaleX);
  const double stored_y = ReadPref(pref::kThrowScaleY);
  // One negative coordinate is enough for the default place. This also covers a pair of which only
  // one entry is stored, since the missing one reads as -1.
  if (stored_x < 0 || stored_y < 0) return false;
  x = stored_x;
  y = stored_y;
  return true;
}

// A file name has no row in the table, so it is read directly; without a container it is empty.
std::string PatternFile() {
  const auto container = host::WorldContainer(kPrefsPage);
  return container ? container->GetFileName(pref::kPatternFile) : std::string();
}

HudPlacement PrefProjectorHudPlacement() {
  return {ReadPref(pref::kProjectorHudX), ReadPref(pref::kProjectorHudY), ReadPref(pref::kProjectorHudScale)};
}

HudPlacement PrefLumaHudPlacement() {
  return {ReadPref(pref::kLumaHudX), ReadPref(pref::kLumaHudY), ReadPref(pref::kLumaHudScale)};
}

std::shared_ptr<const host::Container> EnsurePrefsContainer() {
  const auto before = host::WorldContainer(kPrefsPage);
  host::Container container = before ? *before : host::Container();
  for (const PrefDescription& description : kDescriptions) {
    if (!container.Has(description.id)) container.Set(description.id, description.default_value);
  }
  // The knot count stands for the whole gradient: if it is there, the knots are left as they are.
  if (!HasPrefsGradientKnots(container)) WritePrefsGradientKnots(container, DefaultPrefsGradient());
  // Nothing was missing, so the host is spared a write.
  if (before && container == *before) return before;
  host::SetWorldContainer(kPrefsPage, std::move(container));
  // Fetched again, because the local copy has been moved away and only the host can tell whether
  // it kept the container.
  return host::WorldContainer(kPrefsPage);
}

// The edit runs on a copy between a read and a write of the whole container, so of two edits at
// the same time one would be lost.
bool EditPrefs(const std::function<void(host::Container&)>& edit) {
  const auto before = EnsurePrefsContainer();
  if (!before) return false;
  host::Container container = *before;
  edit(container);
  return host::SetWorldContainer(kPrefsPage, std::move(container));
}

void StoreThrowScalePlace(double x, double y) {
  EditPrefs([&](host::Container& container) {
    // A negative x resets both entries whatever y is, and ReadThrowScalePlace then reports the
    // default place.
    Store(container, pref::kThrowScaleX, x < 0 ? -1 : x);
    Store(container, pref::kThrowScaleY, x < 0 ? -1 : y);
  });
}

void StoreThrowScaleSize(double length, double thickness) {
  EditPrefs([&](host::Container& container) {
    // Rounds to steps of 0.002: 0.9013 becomes 0.902.
    Store(container, pref::kThrowScaleLength, std::round(length * 500) / 500);
    // Store clamps after the rounding, so a thickness of 1.2 becomes 1 and is then raised to the
    // minimum of 2.
    Store(container, pref::kThrowScaleThickness, std::round(thickness));
  });
}

void StoreProjectorHudPlacement(const HudPlacement& placement) {
  StoreHudPlacement(pref::kProjectorHudX, pref::kProjectorHudY, pref::kProjectorHudScale, placement);
}

void StoreLumaHudPlacement(const HudPlacement& placement) {
  StoreHudPlacement(pref::kLumaHudX, pref::kLumaHudY, pref::kLumaHudScale, placement);
}

double HudFractionX(const HudFreeRange& range, double position) {
  return Fraction(range.lowest_x, range.highest_x, position);
}

double HudFractionY(const HudFreeRange& range, double position) {
  return Fraction(range.lowest_y, range.highest_y, position);
}

std::int32_t PrefsChangeCount() {
  return change_count;
}
void CountPrefsChange() {
  ++change_count;
}

}  // namespace halvo
