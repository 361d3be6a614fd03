// A database projector with its lens, resolved once from the catalogue and then only read.
// Body, lens, frame and mesh lengths are centimetres in the host's frame; stacking pitches stay in metres.
// A custom projector has no such record.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/geometry/vector3d.h"
#include "engine/stack/spec_mesh.h"
#include "projectordatabase/records/circle_point.h"
#include "projectordatabase/records/row_id.h"
#include "projectordatabase/records/slot_face_group.h"

namespace halvo {

// The body and lens of a procedural casing.
struct CasingPresetCm {
  double width = 80;
  double height = 40;
  double depth = 110;
  double lens_offset_x = 0;  // from the centre of the front face
  double lens_offset_y = 0;
  std::int32_t type = 0;  // 0 straight, 1 bent90, 2 bent180
  double diameter = 10;
  double l1 = 5;
  double l2 = 20;
  double l3 = 15;
  double rotation_deg = 0;

  friend bool operator==(const CasingPresetCm&, const CasingPresetCm&) = default;
};

// Where a procedural lens sits on its casing, in centimetres.
struct CasingLensPlacement {
  double cx = 0;  // on the front face
  double cy = 0;
  double roll_rad = 0;
  double l1_eff = 0;
  Vector3D lens_exit;  // where the light leaves
  Vector3D lens_dir;

  friend bool operator==(const CasingLensPlacement&, const CasingLensPlacement&) = default;
};

struct SpecAccessory {
  quern::RowId id = 0;
  std::string label;
  std::int32_t conflict = 0;  // with the lens: 0 none, 1 shadowed, 2 collides
  quern::RowId material_id = 0;
  bool has_mesh = false;  // also set when the mesh itself was not asked for
  SharedSpecMesh mesh;
};

// An item that collides with the lens.
struct AccessoryClash {
  quern::RowId id = 0;
  bool is_frame = false;
  std::string label;

  friend bool operator==(const AccessoryClash&, const AccessoryClash&) = default;
};

struct ProjectorSpec {
  bool projector_found = false;
  bool relation_found = false;
  quern::RowId projector_id = 0;
  quern::RowId lens_id = 0;
  quern::RowId body_material_id = 0;
  quern::RowId lens_material_id = 0;
  std::vector<quern::SlotFaceGroup> body_slots;
  std::vector<quern::SlotFaceGroup> lens_slots;
  Vector3D tint{1, 1, 1};

  // The projector's image.
  std::int32_t matrix_h = 1920;
  std::int32_t matrix_v = 1080;
  std::int32_t image_ratio_h = 0;  // 0 when the catalogue has none
  std::int32_t image_ratio_v = 0;
  bool has_quad_pixel_drive = false;

  Vector3D body_size{80, 40, 110};  // width, height, depth
  bool has_body_center = false;
  Vector3D body_center;
  bool has_body_base = false;
  Vector3D body_base;  // centre of the bottom face
  bool has_body_mesh = false;
  SharedSpecMesh body_mesh;

  double lumens = 5000;
  double loss_w = -1;  // percent at the wide and the tele end; negative when not published
  double loss_t = -1;

  std::int32_t datasheet_max = 0;  // machines that may be stacked without a frame
  double datasheet_pitch = -1;     // metres

  // The stacking frame from the catalogue.
  bool has_db_frame = false;
  quern::RowId db_frame_accessory_id = 0;
  std::string db_frame_label;
  quern::RowId db_frame_type = 0;
  std::int32_t db_frame_max_table = -1;
  std::int32_t db_frame_max_ceiling = -1;
  double db_frame_pitch = -1;          // metres
  double db_frame_weight = -1;         // kilograms
  std::int32_t db_frame_conflict = 0;  // as in SpecAccessory
  quern::RowId db_frame_material_id = 0;
  bool db_frame_has_mesh = false;
  SharedSpecMesh db_frame_mesh;
  Vector3D db_frame_size;

  std::vector<SpecAccessory> caps;  // added without being asked for
  bool has_chosen_accessory = false;
  SpecAccessory chosen_accessory;
  std::vector<AccessoryClash> clashes;

  double weight_kg = -1;
  double power_w = -1;

  double tr_min = 0.8;
  double tr_max = 1.5;
  double shift_h_min = -1;  // image widths
  double shift_h_max = 1;
  double shift_v_min = -1;
  double shift_v_max = 1;
  std::string formula_lwsw;
  std::string formula_ltsw;
  std::string formula_lwl;
  std::string formula_ltl;
  double center_lens_x = 0;
  double center_lens_y = 0;

  // The lens on the body.
  bool has_mesh_shift = false;
  Vector3D mesh_shift;  // brings the point where the light leaves to the origin
  bool has_proj_dir = false;
  Vector3D proj_dir{0, 0, 1};
  bool has_lens_geometry = false;
  double lens_diameter = 10;
  double lens_protrusion = 5;
  bool has_procedural_body = false;
  bool has_procedural_lens = false;
  bool build_lens = false;
  CasingPresetCm procedural_shape;
  CasingLensPlacement procedural_placement;
  Vector3D mount;
  Vector3D body_box_origin;         // centre of the front face
  Vector3D base_pivot{0, -20, 55};  // what the body stands on
  bool fallback_lens = true;        // neither a mesh nor a preset: a plain lens is built instead
  CasingPresetCm fallback_lens_shape;
  bool has_lens_mesh = false;
  SharedSpecMesh lens_mesh;

  std::vector<quern::CirclePoint> image_circle;  // image widths
  double aspect_vh = 0.5625;
};

}  // namespace halvo
