// The values that a projector hands to the gadgets of its attribute page. Lengths in centimetres.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/geometry/vector3d.h"
#include "projectordatabase/records/row_id.h"

namespace halvo {

struct InfoSheetData {
  quern::RowId id_projector = 0;
  quern::RowId id_lens = 0;
  std::int32_t frame_ref = 0;  // the accessory id of a frame, -1 for the custom frame

  friend bool operator==(const InfoSheetData&, const InfoSheetData&) = default;
};

struct CalcBlockData {
  std::int32_t mode = 1;  // as the optics mode parameter
  double sw_cm = 0;       // in the scene, like the three below
  double reach_cm = 0;    // the distance, within what the lens needs for the requested width
  double pixel_mm = 0;
  double lux = 0;
  double sw_in_cm = 0;  // requested, like the two below
  double pixel_in_mm = 0;
  double lux_in = 0;
  double l_cm = 0;  // the distance, both in the scene and requested
  double sh_cm = 0;

  friend bool operator==(const CalcBlockData&, const CalcBlockData&) = default;
};

struct TrScaleBand {
  double tr_min = 0;
  double tr_max = 0;
  Vector3D colour{1, 1, 1};
  bool current = false;

  friend bool operator==(const TrScaleBand&, const TrScaleBand&) = default;
};

struct TrScaleData {
  double ratio = 1;
  double scale_min = 0.5;
  double scale_max = 2;
  bool editable = false;
  std::vector<TrScaleBand> bands = {};  // at most kMostScaleBands
  std::string lens_name = {};           // at most 63 bytes

  friend bool operator==(const TrScaleData&, const TrScaleData&) = default;
};

constexpr std::int32_t kMostScaleBands = 24;

}  // namespace halvo
