// Which throw ratios (distance / image width) the lenses of a projector reach. Widths and distances are
// metres.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/lens/lens_formula.h"
#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

inline constexpr double kNoRatio = 0.001;  // a throw ratio up to here is none

// What the user gives; the rest follows from it.
enum OpticsMode : std::int32_t {
  kWidthMode = 0,
  kDistanceMode = 1,
  kPixelSizeMode = 2,
  kIlluminanceMode = 3
};

// The throw ratios of one lens, for one screen width or one distance. A bound of 0 or below is unknown.
struct LensThrowWindow {
  std::int32_t lens_id = 0;
  double minimum = 0;
  double maximum = 0;
  std::int32_t priority = 0;
  bool is_default = false;
  double commercial_minimum = 0;
  double commercial_maximum = 0;
  double wide_formula = 0;  // 0 when the formula has no value above 0
  double tele_formula = 0;
  bool has_formulas = false;  // of whatever kind, with a value or not

  friend bool operator==(const LensThrowWindow&, const LensThrowWindow&) = default;
};

// What the optics need of a lens on a projector, with the formulas parsed.
struct LensThrow {
  explicit LensThrow(const quern::LensRelation& relation);

  std::int32_t projector_id;
  std::int32_t lens_id;
  std::int32_t priority;
  bool is_default;
  double commercial_minimum;
  double commercial_maximum;
  double loss_wide;  // percent; negative when not published
  double loss_tele;
  bool has_formulas;
  LensFormula wide_by_width;
  LensFormula tele_by_width;
  LensFormula wide_by_distance;
  LensFormula tele_by_distance;
};

// A list of lens relations, ready for many evaluations: make it once and keep it. Copies share the contents.
class LensThrowList {
 public:
  LensThrowList() = default;
  LensThrowList(const std::vector<quern::LensRelation>& relations);  // NOLINT: takes the place of the list

  // By priority, then default lenses first, then by commercial minimum.
  std::span<const LensThrow> Ordered() const;
  // Null when the list doesn't have the pair.
  const LensThrow* Find(std::int32_t projector_id, std::int32_t lens_id) const;

 private:
  std::shared_ptr<const std::vector<LensThrow>> lenses_;
};

// Copies of the projector's relations, without their image circles.
std::vector<quern::LensRelation> RelationsOfProjector(const quern::ProjectorDatabase& catalogue,
                                                      std::int32_t projector_id);

// Distance mode evaluates the formulas for a distance, every other mode those for a screen width.
LensThrowWindow EvaluateLensThrowWindow(const LensThrow& lens, std::int32_t mode, std::int32_t matrix_h,
                                        std::int32_t matrix_v, double width_m, double distance_m);
LensThrowWindow EvaluateLensThrowWindow(const quern::LensRelation& relation, std::int32_t mode,
                                        std::int32_t matrix_h, std::int32_t matrix_v, double width_m,
                                        double distance_m);

// One window for each lens of the projector, in the order of LensThrowList::Ordered.
std::vector<LensThrowWindow> CollectLensThrowWindows(const LensThrowList& lenses, std::int32_t projector_id,
                                                     std::int32_t mode, std::int32_t matrix_h,
                                                     std::int32_t matrix_v, double width_m,
                                                     double distance_m);
// The same into a list that the caller keeps for the next call.
void CollectLensThrowWindows(const LensThrowList& lenses, std::int32_t projector_id, std::int32_t mode,
                             std::int32_t matrix_h, std::int32_t matrix_v, double width_m, double distance_m,
                             std::vector<LensThrowWindow>& windows);
// Parses the formulas anew each time: what is called often keeps a LensThrowList instead.
std::vector<LensThrowWindow> CollectThrowWindowsOfDatabase(const quern::ProjectorDatabase& catalogue,
                                                           std::int32_t projector_id, std::int32_t mode,
                                                           std::int32_t matrix_h, std::int32_t matrix_v,
                                                           double width_m, double distance_m);

// The first window of a lens, or null.
const LensThrowWindow* FindLensWindow(std::span<const LensThrowWindow> windows, std::int32_t lens_id);

struct RatioBounds {
  bool ok = false;
  double low = 0;
  double high = 0;
};

// A window with a single known bound has it at both ends.
RatioBounds ThrowWindowBounds(const LensThrowWindow& window);
bool ThrowWindowIsFixed(const LensThrowWindow& window);
RatioBounds ThrowRatioEnvelope(std::span<const LensThrowWindow> windows);

inline constexpr double kCoverTolerance = 0.02;

// The tolerance is relative and holds for lenses with a single ratio; a range ends where it ends.
bool LensWindowCovers(const LensThrowWindow& window, double ratio, double tolerance = kCoverTolerance);
std::int32_t CountLensesCovering(std::span<const LensThrowWindow> windows, double ratio);

struct ThrowRatioRange {
  double minimum = 1;
  double maximum = 1;
  bool valid = false;
};

ThrowRatioRange ResolveThrowRatioRange(std::span<const LensThrowWindow> windows, std::int32_t lens_id,
                                       bool lens_locked, bool use_formula_range, bool custom,
                                       double custom_minimum, double custom_maximum);

struct LensChoice {
  std::int32_t lens_id = 0;
  std::int32_t cover_count = 0;
  bool changed = false;
  bool by_nearest = false;  // no lens covers the ratio
};

LensChoice ChooseLensForThrowRatio(std::span<const LensThrowWindow> windows, std::int32_t current_lens_id,
                                   double ratio);

enum OpticsStatus : std::int32_t { kFeasible = 0, kOutOfRange = 1, kUndetermined = 2 };

OpticsStatus StatusFromCoverCount(std::int32_t cover_count, bool custom, bool has_projector);

struct LightLoss {
  bool some_loss_missing = false;
  double percent = 0;
};

// A negative loss is one that the catalogue doesn't have.
LightLoss LensLightLossPercent(double loss_wide, double loss_tele, double commercial_minimum,
                               double commercial_maximum, double ratio);

}  // namespace halvo
