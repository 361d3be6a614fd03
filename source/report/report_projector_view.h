// What a report tells of a projector's stack: how many machines, where each stands and how it reaches the
// shared picture.
#pragma once

#include <optional>
#include <vector>

#include "engine/stack/projector_spec.h"
#include "host/object.h"

namespace halvo {

// Of the beam, rolled as the machine is. Degrees, above -180 and up to 180.
struct SceneOrientation {
  double heading_deg = 0;
  double pitch_deg = 0;
  double bank_deg = 0;

  friend bool operator==(const SceneOrientation&, const SceneOrientation&) = default;
};

// Lengths in centimetres, shifts in percent of the half picture.
struct StackUnitView {
  std::int32_t row = 0;
  std::int32_t column = 0;
  Vector3D cell_offset;  // from the stack's middle, in the machines' own axes
  Vector3D position;     // in the scene
  double shift_h_percent = 0;
  double shift_v_percent = 0;
  bool clamped = false;  // the lens can't shift as far as it should
  bool clamped_h = false;
  bool clamped_v = false;
  double miss_distance = 0;  // between its picture and the shared one
  SceneOrientation orientation;
};

struct ProjectorViewRecord {
  bool multi_machine = false;
  std::int32_t units = 1;
  std::int32_t units_cross = 1;
  double pitch = 0;
  double cross_pitch = 0;
  double shift_h_percent = 0;
  double shift_v_percent = 0;
  bool stack_fits = true;  // all machines can share one picture
  bool circle_usable = false;
  SceneOrientation orientation;
  std::vector<StackUnitView> units_view;  // row by row
};

// Nothing for any other object. What is passed is the projector's own record; without one, the catalogue is
// asked.
std::optional<ProjectorViewRecord> ReportProjectorView(const host::Object* projector,
                                                       const ProjectorSpec* spec);

}  // namespace halvo
