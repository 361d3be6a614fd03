// Which values of a projector are shown among its attributes. The configuration panel has an eye for each.
#pragma once

#include <algorithm>

#include "rules/projector/parameters.h"

namespace halvo {

struct VisibilityKey {
  std::int32_t key;       // among the values of the panel
  param::Id shown;        // a parameter or a group; 0: nothing
  param::Id group;        // that it lies in as a field of a custom projector
  std::int32_t mask_bit;  // in param::kVisibilityMask; 0: it has a switch of its own
  param::Id own_switch = 0;
  bool when_absent = true;
};

inline constexpr VisibilityKey kVisibilityKeys[] = {
    {1020, 0, 0, 1 << 0},
    {1021, 0, 0, 1 << 1},
    {1022, param::kDisplayGroup, 0, 1 << 2},
    {1023, param::kSpecGroup, 0, 0, param::kShowSpecification},
    {1301, param::kBodyWidth, param::kBodyGroup, 1 << 4},
    {1302, param::kBodyHeight, param::kBodyGroup, 1 << 5},
    {1303, param::kBodyDepth, param::kBodyGroup, 1 << 6},
    {1304, param::kMatrixH, param::kPictureGroup, 1 << 7},
    {1305, param::kMatrixV, param::kPictureGroup, 1 << 8},
    {1306, param::kLumens, param::kPictureGroup, 1 << 9},
    {1307, param::kLensType, param::kLensGroup, 1 << 10},
    {1308, param::kLensDiameter, param::kLensGroup, 1 << 11},
    {1309, param::kLensL1, param::kLensGroup, 1 << 12},
    {1310, param::kLensOffsetX, param::kLensGroup, 1 << 13},
    {1311, param::kLensOffsetY, param::kLensGroup, 1 << 14},
    {1312, param::kShiftUp, param::kLensGroup, 1 << 15},
    {1313, param::kShiftDown, param::kLensGroup, 1 << 16},
    {1314, param::kShiftLeft, param::kLensGroup, 1 << 17},
    {1315, param::kShiftRight, param::kLensGroup, 1 << 18},
    {1316, param::kThrowRatioMin, param::kLensGroup, 1 << 19},
    {1317, param::kThrowRatioMax, param::kLensGroup, 1 << 20},
    {1318, param::kCustomFrame, param::kFrameGroup, 1 << 21},  // all of the group
    {1319, param::kFrameWidth, param::kFrameGroup, 1 << 22},
    {1320, param::kFrameHeight, param::kFrameGroup, 1 << 23},
    {1321, param::kFrameDepth, param::kFrameGroup, 1 << 24},
    {1322, param::kFrameTube, param::kFrameGroup, 1 << 25},
    {1328, param::kLensL2, param::kLensGroup, 0, param::kShowLensL2},
    {1329, param::kLensL3, param::kLensGroup, 0, param::kShowLensL3},
    {1330, param::kLensRotation, param::kLensGroup, 0, param::kShowLensRotation},
    {1331, param::kOpticalCentreX, param::kLensGroup, 0, param::kShowOpticalCentreX, false},
    {1332, param::kOpticalCentreY, param::kLensGroup, 0, param::kShowOpticalCentreY, false},
};

consteval std::int32_t VisibilityBit(param::Id shown) {
  return std::ranges::find(kVisibilityKeys, shown, &VisibilityKey::shown)->mask_bit;
}

}  // namespace halvo
