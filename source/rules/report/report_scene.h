// What a report is laid out against: the projectors and cameras of a scene, as plain values.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry/vector3d.h"

namespace halvo {

// One machine of a rig. Lengths are centimetres, shifts percent, angles degrees.
struct ReportRigMachine {
  std::int32_t letter = 0;  // 0 is "a"
  std::int32_t row = 0;     // of its slot, along the pile
  std::int32_t column = 0;  // and beside it
  double offset_x = 0;      // from the middle of the rig: to the right as the beam goes, and up
  double offset_y = 0;
  Vector3D lens_exit = {};
  double shift_h = 0;
  double shift_v = 0;
  bool lands_off = false;  // its picture misses the shared one
  double lands_off_distance = 0;
  double heading = 0;
  double pitch = 0;
  double bank = 0;
  bool short_h = false;  // the lens can't shift as far as the slot asks
  bool short_v = false;
};

struct ReportProjectorRow {
  std::string label = {};  // "P1"
  std::string name = {};
  std::string key = {};  // "proj:" and what marks the object
  bool custom = false;
  std::string brand = {};
  std::string model = {};
  std::string lens = {};
  double lumens = -1;       // -1: not published
  std::int32_t piled = 1;   // machines of its rig
  std::int32_t beside = 1;  // piles side by side
  std::int32_t resolution_x = 0;
  std::int32_t resolution_y = 0;
  double throw_min = 0;
  double throw_max = 0;
  double power_w = -1;      // -1: not published
  Vector3D lens_exit = {};  // centimetres, y upwards
  bool direction_known = false;
  double tilt = 0;
  double heading = 0;
  double pitch = 0;
  double bank = 0;
  double distance = 0;     // centimetres
  double image_width = 0;  // as the machine sees it
  double image_height = 0;
  bool stands_on_side = false;  // the machine is rolled so far that the width runs up and down
  double lux = 0;
  std::string group = {};
  bool active = true;
  bool emits = true;
  bool lamp = true;    // also while another's solo mutes it
  double shift_h = 0;  // percent
  double shift_v = 0;
  std::vector<ReportRigMachine> machines = {};  // none for a single one
  bool fits = true;                             // one picture can be shared by all machines
  bool image_circle = false;

  std::int32_t MachineCount() const { return piled * beside; }
};

struct ReportCameraChoice {
  std::string key = {};
  std::string label = {};
  std::string short_label = {};
  std::int32_t resolution_x = 0;  // 0 for what is no projector
  std::int32_t resolution_y = 0;
  std::uint64_t look = 0;  // another value, another picture
};

struct ReportScene {
  std::string document_name = {};
  std::string database_version = {};  // empty: unknown
  std::vector<ReportProjectorRow> projectors = {};
  std::vector<ReportCameraChoice> cameras = {};
};

// Cameras that every scene has.
inline constexpr std::string_view kTopViewKey = "top";
inline constexpr std::string_view kCurrentViewKey = "view";

// None for another camera's key.
const ReportProjectorRow* FindProjectorRow(const ReportScene& scene, std::string_view key);
// None when the scene no longer has it.
const ReportCameraChoice* FindCamera(const ReportScene& scene, std::string_view key);
bool IsProjectorKey(std::string_view key);
ReportCameraChoice CameraOf(const ReportProjectorRow& row);

}  // namespace halvo
