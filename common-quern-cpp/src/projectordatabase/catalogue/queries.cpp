#include "projectordatabase/catalogue/queries.h"

#include <algorithm>
#include <limits>

#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/resolution.h"

namespace quern {
namespace {

constexpr double kSmallestThrowRatio = 0.01;

const std::string& FirstNamed(const std::string& label, const std::string& ref) {
  return label.empty() ? ref : label;
}

std::int32_t Doubled(std::int32_t pixels) {
  return pixels > std::numeric_limits<std::int32_t>::max() / 2 ? std::numeric_limits<std::int32_t>::max()
                                                               : 2 * pixels;
}

void FillProjector(const ProjectorDatabase& catalogue, const ProjectorRow& row, ProjectorSpecSheet& sheet) {
  sheet.brand_label = LabelOf(FindBrand(catalogue, row.IdBrand));
  sheet.series_label = LabelOf(FindSeries(catalogue, row.IdSerie));
  sheet.Label = row.Label;
  sheet.Ref = row.Ref;
  sheet.Model3DName = row.Model3DName;
  sheet.display_name = FirstNamed(row.Label, row.Ref);
  sheet.chip_technology_label = LabelOf(FindChipTechnology(catalogue, ParseId(row.IdChipTechnology)));
  sheet.lamp_type_label = LabelOf(FindLampType(catalogue, ParseId(row.IdLampType)));
  sheet.ImageRatioH = row.ImageRatioH;
  sheet.ImageRatioV = row.ImageRatioV;
  sheet.ChipSizeD = row.ChipSizeD;
  sheet.ChipSizeL = row.ChipSizeL;
  sheet.RefreshRate = row.RefreshRate;
  sheet.ContrastRatio = row.ContrastRatio;
  sheet.LumensNormalISO = row.LumensNormalISO;
  sheet.LumensNormalANSI = row.LumensNormalANSI;
  sheet.LumensEcoISO = row.LumensEcoISO;
  sheet.LumensEcoANSI = row.LumensEcoANSI;
  sheet.published_lumens = PublishedLumens(row);
  sheet.Width = row.Width;
  sheet.Height = row.Height;
  sheet.Depth = row.Depth;
  sheet.Weight = row.Weight;
  sheet.chassis_color_label = LabelOf(FindChassisColor(catalogue, row.IdChassisColor));
  sheet.lens_mounting_label = LabelOf(FindLensMounting(catalogue, row.IdLensMounting));
  sheet.PowerNormal220 = row.PowerNormal220;
  sheet.PowerEco220 = row.PowerEco220;
  sheet.PowerStrike220 = row.PowerStrike220;
  sheet.VInclination = row.VInclination;
  sheet.HInclination = row.HInclination;
  sheet.StackMaxWNF = row.StackMaxWNF;
  sheet.StackHeightWNF = row.StackHeightWNF;
}

void FillResolution(const ProjectorRow& row, bool show_quad_pixel, ProjectorSpecSheet& sheet) {
  sheet.MatrixH = sheet.shown_resolution_h = row.MatrixH;
  sheet.MatrixV = sheet.shown_resolution_v = row.MatrixV;
  sheet.HasQuadPixelDrive = row.HasQuadPixelDrive;
  sheet.quad_pixel_shown = show_quad_pixel && row.HasQuadPixelDrive;
  if (!row.HasQuadPixelDrive || row.MatrixH < 1 || row.MatrixV < 1) return;
  sheet.quad_pixel_resolution_h = Doubled(row.MatrixH);
  sheet.quad_pixel_resolution_v = Doubled(row.MatrixV);
  if (!sheet.quad_pixel_shown) return;
  sheet.shown_resolution_h = sheet.quad_pixel_resolution_h;
  sheet.shown_resolution_v = sheet.quad_pixel_resolution_v;
}

void FillLens(const ProjectorDatabase& catalogue, const LensRow& row, ProjectorSpecSheet& sheet) {
  sheet.lens_found = true;
  sheet.lens_display_name = FirstNamed(row.Label, row.Ref);
  sheet.lens_label = row.Label;
  sheet.lens_ref = row.Ref;
  sheet.lens_model_name = row.Model3DName;
  sheet.lens_type_label = LabelOf(FindLensType(catalogue, row.IdLensType));
  sheet.MinFValue = row.MinFValue;
  sheet.MaxFValue = row.MaxFValue;
  sheet.lens_weight = row.Weight;
}

void FillRelation(const LensRelation& row, ProjectorSpecSheet& sheet) {
  sheet.relation_found = true;
  sheet.commercial_ratio_low = std::min(row.CommercialRatioMin, row.CommercialRatioMax);
  sheet.commercial_ratio_high = std::max(row.CommercialRatioMin, row.CommercialRatioMax);
  const ThrowWindow window = CommercialWindow(row);
  sheet.throw_window_min = window.low;
  sheet.throw_window_max = window.high;
  sheet.CenterLensX = row.CenterLensX;
  sheet.CenterLensY = row.CenterLensY;
  sheet.LuminosityLossW = row.LuminosityLossW;
  sheet.LuminosityLossT = row.LuminosityLossT;
}

}  // namespace

double PublishedLumens(const ProjectorRow& projector) {
  if (projector.LumensNormalISO > 0) return projector.LumensNormalISO;
  return std::max(0.0, projector.LumensNormalANSI);
}

ThrowWindow OrderedThrowWindow(double one_end, double other_end) {
  const double low = std::max(kSmallestThrowRatio, std::min(one_end, other_end));
  return {low, std::max(low, std::max(one_end, other_end))};
}

ThrowWindow CommercialWindow(const LensRelation& relation) {
  return OrderedThrowWindow(relation.CommercialRatioMin, relation.CommercialRatioMax);
}

std::vector<std::pair<RowId, std::string>> ProjectorChoices(const ProjectorDatabase& catalogue, RowId brand) {
  std::vector<std::pair<RowId, std::string>> choices;
  for (const ProjectorRow& row : catalogue.Projectors) {
    if (brand >= 1 && row.IdBrand != brand) continue;
    choices.emplace_back(row.IdProjector, DisplayName(row));
  }
  std::ranges::stable_sort(choices, {}, &std::pair<RowId, std::string>::second);
  return choices;
}

std::vector<LookupRow> SortedBrands(const ProjectorDatabase& catalogue) {
  std::vector<LookupRow> brands = catalogue.Brands;
  std::ranges::stable_sort(brands, {}, &LookupRow::Label);
  return brands;
}

RowId DefaultLensIdOfProjector(const ProjectorDatabase& catalogue, RowId projector) {
  const LensRelation* relation = DefaultRelationOfProjector(catalogue, projector);
  if (relation && FindLens(catalogue, relation->IdLens)) return relation->IdLens;
  const auto lenses = LensesOfProjector(catalogue, projector);
  return lenses.empty() ? 0 : lenses.front()->IdLens;
}

ResolvedLensRatio ResolveLensThrowRatio(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                        double wanted_ratio) {
  ResolvedLensRatio resolved;
  resolved.lens_id = lens;
  resolved.projector_found = FindProjector(catalogue, projector) != nullptr;
  if (!resolved.projector_found) return resolved;
  const RowId lens_id = ResolveLensIdOfProjector(catalogue, projector, lens);
  if (lens_id < 1) return resolved;
  const LensRelation* relation = FindRelation(catalogue, projector, lens_id);
  if (!relation) return resolved;

  resolved.lens_found = true;
  resolved.lens_id = lens_id;
  const ThrowWindow window = CommercialWindow(*relation);
  resolved.throw_ratio = wanted_ratio > 0 ? std::clamp(wanted_ratio, window.low, window.high) : window.low;
  return resolved;
}

ProjectorSpecSheet BuildProjectorSpecSheet(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                           bool show_quad_pixel) {
  ProjectorSpecSheet sheet;
  sheet.projector_id = projector;
  sheet.lens_id = lens;
  const ProjectorRow* projector_row = FindProjector(catalogue, projector);
  if (!projector_row) return sheet;
  sheet.projector_found = true;
  FillProjector(catalogue, *projector_row, sheet);
  FillResolution(*projector_row, show_quad_pixel, sheet);
  if (lens < 1) return sheet;
  if (const LensRow* row = FindLens(catalogue, lens)) FillLens(catalogue, *row, sheet);
  if (const LensRelation* row = FindRelation(catalogue, projector, lens)) FillRelation(*row, sheet);
  return sheet;
}

std::vector<AccessoryCandidate> AccessoryCandidates(const ProjectorDatabase& catalogue, RowId projector,
                                                    RowId lens) {
  std::vector<AccessoryCandidate> candidates;
  if (projector < 1) return candidates;
  for (const ProjectorAccessoryRow* row : AccessoriesOfProjector(catalogue, projector)) {
    const std::int32_t conflict =
        lens >= 1 ? AccessoryConflictType(catalogue, projector, lens, row->IdAccessory) : 0;
    candidates.push_back({row->IdAccessory, false, conflict});
  }
  if (lens < 1) return candidates;
  for (const RelationAccessoryRow* row : AccessoriesOfRelation(catalogue, projector, lens)) {
    candidates.push_back({row->IdAccessory, true, 0});
  }
  return candidates;
}

FrameAccessory FrameAccessoryOfProjector(const ProjectorDatabase& catalogue, RowId projector,
                                         RowId accessory) {
  if (projector < 1 || accessory < 1) return {};
  // Few accessories are frames, so this settles most calls before the projector's list is walked.
  const AccessoryFrameRow* frame = FindAccessoryFrame(catalogue, accessory);
  const AccessoryRow* row = FindAccessory(catalogue, accessory);
  if (!frame || !row) return {};
  const auto linked = catalogue.index.projector_accessories.find(projector);
  if (linked == catalogue.index.projector_accessories.end()) return {};
  const bool belongs = std::ranges::any_of(linked->second, [&](ProjectorDatabase::Position position) {
    return catalogue.ProjectorAccessories[position].IdAccessory == accessory;
  });
  return belongs ? FrameAccessory{row, frame} : FrameAccessory{};
}

ModelExtents ComputeModelExtents(std::span<const ModelPoint> points) {
  if (points.empty()) return {};
  ModelExtents extents{true, points.front(), points.front()};
  for (const ModelPoint& point : points) {
    for (std::size_t axis = 0; axis < point.size(); ++axis) {
      if (point[axis] < extents.min[axis]) extents.min[axis] = point[axis];
      if (point[axis] > extents.max[axis]) extents.max[axis] = point[axis];
    }
  }
  return extents;
}

}  // namespace quern
