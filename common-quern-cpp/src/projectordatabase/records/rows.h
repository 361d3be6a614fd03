// The rows of the projector catalogue, one plain record for each row of a table.
// Fields bear the names of their columns. A real value that the database doesn't have is -1 or 0,
// as initialised here; an id of 0 means none. Lengths are metres, weights kilograms, powers watts.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/records/circle_point.h"
#include "projectordatabase/records/row_id.h"

namespace quern {

// A row of one of the nine small tables: brands, series, colours, types.
struct LookupRow {
  RowId id = 0;
  RowId parent_id = 0;  // the brand of a series
  std::string Label;
};

struct ProjectorRow {
  RowId IdProjector = 0;
  RowId IdBrand = 0;
  std::string Label;
  std::string Ref;
  std::int32_t MatrixH = 0;
  std::int32_t MatrixV = 0;
  double Width = 0;
  double Height = 0;
  double Depth = 0;
  std::string Model3DName;
  std::int32_t StackMaxWNF = 0;
  double StackHeightWNF = -1;
  std::string IdChipTechnology;  // an id in decimal text: read it with ParseId
  double ChipSizeD = -1;         // inches
  double ChipSizeL = -1;
  std::string IdLampType;  // like IdChipTechnology
  double LumensNormalISO = -1;
  double LumensNormalANSI = -1;
  double LumensEcoISO = -1;
  double LumensEcoANSI = -1;
  double ImageRatioH = 0;
  double ImageRatioV = 0;
  double Weight = -1;
  double PowerNormal220 = -1;
  double PowerEco220 = -1;
  bool HasQuadPixelDrive = false;
  RowId IdPbrMaterial = 0;
  double RefreshRate = -1;
  std::int32_t ContrastRatio = -1;
  double VInclination = -1;
  double HInclination = -1;
  double PowerStrike220 = -1;
  RowId IdChassisColor = 0;
  RowId IdLensMounting = 0;
  RowId IdSerie = 0;
};

struct LensRow {
  RowId IdLens = 0;
  std::string Ref;
  std::string Label;
  std::string Model3DName;
  RowId IdBrand = 0;
  double Weight = -1;
  RowId IdPbrMaterial = 0;
  RowId IdLensType = 0;
  double MinFValue = 0;
  double MaxFValue = 0;
  double LuminosityLoss = 0;  // percent; the single loss column of older files
};

// What a lens does on a projector.
struct LensRelation {
  RowId IdProjector = 0;
  RowId IdLens = 0;
  double CommercialRatioMin = 0;
  double CommercialRatioMax = 0;
  std::string FormulaRatioLWSW;
  std::string FormulaRatioLTSW;
  std::string FormulaRatioLWL;
  std::string FormulaRatioLTL;
  std::string ImageCirclePolygon;
  std::vector<CirclePoint> ImageCirclePoints;  // the polygon's points, in image widths
  bool IsDefault = false;
  double CenterLensX = 0;
  double CenterLensY = 0;
  std::int32_t PriorityLensesRange = 0;
  double LuminosityLossW = -1;  // percent; negative when not published
  double LuminosityLossT = -1;
};

struct AccessoryRow {
  RowId IdAccessory = 0;
  std::string Label;
  std::string Ref;
  RowId IdAccessoryType = 0;
  RowId IdBrand = 0;
  std::string Model3DName;
  RowId IdPbrMaterial = 0;
  double Weight = -1;
};

struct RelationAccessoryRow {
  RowId IdProjector = 0;
  RowId IdLens = 0;
  RowId IdAccessory = 0;
};

struct ProjectorAccessoryRow {
  RowId IdProjector = 0;
  RowId IdAccessory = 0;
};

// What an accessory that is a frame adds to its row.
struct AccessoryFrameRow {
  RowId IdAccessory = 0;
  RowId IdFrameType = 0;                   // 1 full frame, 2 half frame
  std::int32_t StackMaxTableMount = -1;    // -1: no limit given
  std::int32_t StackMaxCeilingMount = -1;  // -1: no limit given
  double StackHeight = -1;
};

struct AccessoryConflictRow {
  RowId IdProjector = 0;
  RowId IdLens = 0;
  RowId IdAccessory = 0;
  std::int32_t ConflictType = 0;  // 1 shadows the beam, 2 collides with the body
};

struct PbrMaterialRow {
  RowId IdPbrMaterial = 0;
  std::string Label;
  RowId AlbedoTextureId = 0;
  std::string AlbedoColor;
  RowId NormalTextureId = 0;
  RowId RoughnessTextureId = 0;
  double RoughnessValue = -1;
  RowId MetalnessTextureId = 0;
  double MetalnessValue = -1;
  RowId OcclusionTextureId = 0;
  RowId EmissiveTextureId = 0;
  std::string EmissiveColor;
  double EmissiveIntensity = 1;
};

// A material slot of a 3-D model.
struct Model3DMaterialRow {
  std::string Model3DName;
  std::int32_t SlotIndex = 0;
  std::string SlotName;
  RowId IdPbrMaterial = 0;
  RowId IdPbrMaterialOn = 0;  // used while the projector is lit; 0 when there is none
};

}  // namespace quern
