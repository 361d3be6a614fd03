// What the dialogs and the generator ask of a loaded catalogue again and again.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"
#include "projectordatabase/models/model3d.h"

namespace quern {

// One projector, and a lens on it, as they are shown. Values as in the rows; labels in place of ids.
struct ProjectorSpecSheet {
  bool projector_found = false;
  RowId projector_id = 0;
  std::string brand_label;
  std::string series_label;
  std::string Label;
  std::string Ref;
  std::string Model3DName;
  std::string display_name;  // Label, else Ref
  std::string chip_technology_label;
  std::string lamp_type_label;
  std::int32_t MatrixH = 0;
  std::int32_t MatrixV = 0;
  bool HasQuadPixelDrive = false;
  bool quad_pixel_shown = false;
  std::int32_t shown_resolution_h = 0;
  std::int32_t shown_resolution_v = 0;
  std::int32_t quad_pixel_resolution_h = 0;  // 0 without the drive
  std::int32_t quad_pixel_resolution_v = 0;
  double ImageRatioH = 0;
  double ImageRatioV = 0;
  double ChipSizeD = -1;
  double ChipSizeL = -1;
  double RefreshRate = -1;
  std::int32_t ContrastRatio = -1;
  double LumensNormalISO = -1;
  double LumensNormalANSI = -1;
  double LumensEcoISO = -1;
  double LumensEcoANSI = -1;
  double published_lumens = 0;  // normal mode, ISO before ANSI
  double Width = 0;
  double Height = 0;
  double Depth = 0;
  double Weight = -1;
  std::string chassis_color_label;
  std::string lens_mounting_label;
  double PowerNormal220 = -1;
  double PowerEco220 = -1;
  double PowerStrike220 = -1;
  double VInclination = -1;
  double HInclination = -1;
  std::int32_t StackMaxWNF = 0;
  double StackHeightWNF = -1;

  bool lens_found = false;
  RowId lens_id = 0;
  std::string lens_display_name;  // Label, else Ref
  std::string lens_label;
  std::string lens_ref;
  std::string lens_model_name;
  std::string lens_type_label;
  double MinFValue = 0;
  double MaxFValue = 0;
  double lens_weight = -1;

  bool relation_found = false;
  double commercial_ratio_low = 0;
  double commercial_ratio_high = 0;
  double throw_window_min = 0.01;
  double throw_window_max = 0.01;
  double CenterLensX = -1;
  double CenterLensY = -1;
  double LuminosityLossW = -1;
  double LuminosityLossT = -1;
};

struct ResolvedLensRatio {
  bool projector_found = false;
  bool lens_found = false;
  RowId lens_id = 0;
  double throw_ratio = 0;
};

struct AccessoryCandidate {
  RowId accessory_id = 0;
  bool from_relation = false;  // listed for the pair with the lens, not for the projector
  std::int32_t conflict_type = 0;

  friend bool operator==(const AccessoryCandidate&, const AccessoryCandidate&) = default;
};

struct FrameAccessory {
  const AccessoryRow* accessory = nullptr;  // both or neither
  const AccessoryFrameRow* frame = nullptr;
};

struct ModelExtents {
  bool valid = false;
  ModelPoint min{};
  ModelPoint max{};
};

// Ids and labels by label, of every brand when the brand is below 1.
std::vector<std::pair<RowId, std::string>> ProjectorChoices(const ProjectorDatabase& catalogue, RowId brand);

std::vector<LookupRow> SortedBrands(const ProjectorDatabase& catalogue);

// 0 when the projector has no lens.
RowId DefaultLensIdOfProjector(const ProjectorDatabase& catalogue, RowId projector);

// The wanted ratio as far as the lens that applies allows it; its smallest one when none (0) is wanted.
ResolvedLensRatio ResolveLensThrowRatio(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                        double wanted_ratio);

// Shows the lens that is asked for, also when it doesn't fit the projector.
ProjectorSpecSheet BuildProjectorSpecSheet(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                           bool show_quad_pixel);

// First the projector's own accessories, then those of the pair. One that is in both lists comes twice, and
// an id may lack its accessory row.
std::vector<AccessoryCandidate> AccessoryCandidates(const ProjectorDatabase& catalogue, RowId projector,
                                                    RowId lens);

// In normal mode, ISO before ANSI; 0 when neither is published.
double PublishedLumens(const ProjectorRow& projector);

struct ThrowWindow {
  double low = 0;
  double high = 0;
};
// The two ends in ascending order, the lower one at least 0.01.
ThrowWindow OrderedThrowWindow(double one_end, double other_end);
// The published throw ratios.
ThrowWindow CommercialWindow(const LensRelation& relation);

FrameAccessory FrameAccessoryOfProjector(const ProjectorDatabase& catalogue, RowId projector,
                                         RowId accessory);

ModelExtents ComputeModelExtents(std::span<const ModelPoint> points);

// The catalogue marks what it doesn't know with -1, in some columns with 0.
constexpr bool IsUnknownSpec(double value, bool zero_is_unknown) {
  return value < 0 || (zero_is_unknown && value == 0);
}
constexpr double SpecValue(double value, double fallback, bool zero_is_unknown) {
  return IsUnknownSpec(value, zero_is_unknown) ? fallback : value;
}

}  // namespace quern
