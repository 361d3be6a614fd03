// What the configuration panel edits of a projector. Every value has the number of its gadget, so that one
// container holds what the panel was given, and another what the user has made of it.
#pragma once

#include <string>
#include <vector>

#include "host/container.h"
#include "host/dialog.h"
#include "rules/projector/parameters.h"

namespace halvo {

// The panel's gadgets.
namespace config {
enum : int32_t {
  kType = 1000,  // 0: from the database, 1: custom
  kCustomScroll = 1002,
  kCustomSection,
  kHeader,
  kSpecifications,
  kModelList,
  kMasterToggle,
  kDatabaseSection,
  kSeriesList,
  kBrand,
  kModel,  // of the model list, without a gadget of its own
  kBrandLabel = 1013,
  kFrame = 1017,
  kAccessory,
  kAccessoryLabel,
  kBodyWidth = 1112,
  kBodyHeight,
  kBodyDepth,
  kMatrixH = 1121,
  kMatrixV,
  kLumens,
  kLensType = 1131,
  kLensDiameter,
  kLensL1,
  kLensOffsetX,
  kLensOffsetY,
  kShiftUp,
  kShiftDown,
  kShiftLeft,
  kShiftRight,
  kThrowRatioMin,
  kThrowRatioMax,
  kLensL2 = 1143,
  kLensL3,
  kLensRotation,
  kOpticalCentreX,
  kOpticalCentreY,
  kFrameSwitch = 1151,
  kFrameWidth,
  kFrameHeight,
  kFrameDepth,
  kFrameTube,
  kApply = 1200,
  kClose,
  kFirstToggle = 6000,  // one for each eye
};
}

struct ConfigField {
  int32_t gadget;
  param::Id parameter;
  host::Value fallback;  // its type is the field's
};
const std::vector<ConfigField>& CustomFieldTable();
const std::vector<ConfigField>& DatabaseFieldTable();
const ConfigField& CustomField(int32_t gadget);

using ConfigValues = host::Container;

inline bool IsCustom(const ConfigValues& values) {
  return values.GetInt(config::kType) == 1;
}

// A bent lens has more lengths than a straight one.
bool IsFieldOfLens(int32_t gadget, int32_t lens_type);

// Of a number.
host::NumberRange RangeOfField(const ConfigField& field);

// As typed: a shift above 10 is a percentage.
host::Value TidiedFieldValue(int32_t gadget, const host::Value& value);

// Without a projector: what its fields start with.
ConfigValues ReadConfigValues(const host::Container* projector);
void WriteConfigValues(const ConfigValues& values, host::Container& projector);

struct PendingEdit {
  int32_t gadget = 0;
  std::string text;  // for the console
};
// Only in the fields that the present type of projector shows.
std::vector<PendingEdit> ListPendingEdits(const ConfigValues& before, const ConfigValues& now);

}  // namespace halvo
