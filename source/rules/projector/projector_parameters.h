// The parameters of one projector as plain values. A rule changes some of them; whoever keeps the projector
// reads the record through kStoredParameters, calls the rule, and writes back what has changed.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <tuple>

#include "engine/geometry/vector3d.h"
#include "engine/lens/accessory_choice.h"
#include "projectordatabase/records/row_id.h"
#include "rules/projector/parameters.h"

namespace halvo {

// Lengths in centimetres. The initial values are what a reader takes for an absent parameter, not those of a
// new projector. An optional field is one whose absence has a meaning of its own.
struct ProjectorParameters {
  // Model and lens.
  std::int32_t source = 0;
  // Below 1 no catalogue projector is chosen, and the lens lists and windows come out empty.
  quern::RowId projector_id = 0;
  // 0 leaves the choice of lens to the program.
  quern::RowId lens_id = 0;
  std::string built_lens;  // how many lenses cover the throw ratio, see BuiltLensId

  // White, for a projector that has no colour stored.
  Vector3D colour{1, 1, 1};

  // Optics.
  std::int32_t optics_mode = 0;
  // Can be 0 when absent, so divide by PositiveWidth instead.
  double screen_width = 0;
  double distance = 0;
  // In millimetres, unlike the lengths around it. It is what the user gives in mode 3; in other
  // modes an edit may overwrite it with the solved value.
  double pixel_size = 0;
  // Given by the user in mode 4, and likewise overwritten by solved values in other modes.
  double lux = 0;
  double distance_min = 0;
  double distance_max = 0;
  // Distance divided by image width: 600 cm for a 400 cm image is 1.5. An edit that changes one of
  // the three has to keep the others in step.
  double throw_ratio = 0;
  // In image widths, as is shift_v: 0.1 on an image 400 cm wide is 40 cm, in either direction.
  double shift_h = 0;
  double shift_v = 0;
  // Not the same as lens_lock: this one reaches the engine as use_formula_range, lens_lock as
  // lens_locked.
  bool locked_lens_option = false;
  // While set, requests to the engine carry 0 in place of measured_distance, which itself stays
  // stored.
  bool free_from_target = false;
  bool quad_pixel_drive = false;
  // While set, LensReachOf gives no lens windows.
  bool lens_lock = false;
  double solved_width = 0;
  double solved_height = 0;

  // The custom projector.
  std::int32_t matrix_h = 0;
  // BuildOpticsState also falls back on this matrix for a catalogue model without a record.
  // PictureMatrixOf raises a custom 0 to 1, since the aspect divides by the width.
  std::int32_t matrix_v = 0;
  // The light of one machine; BuildOpticsState multiplies it by the stack's factor, so 10000 with
  // a factor of 2 counts as 20000.
  double lumens = 0;
  // Both ends are 0 when absent, which is no usable range. ClampCustomThrowRangeEdit replaces such
  // ends, and LensReachOf reads them as at least 0.01.
  double throw_ratio_min = 0;
  double throw_ratio_max = 0;
  double body_width = 0;
  double body_height = 0;
  double body_depth = 0;
  std::int32_t lens_type = 0;
  double lens_diameter = 0;
  double lens_l1 = 0;
  double lens_l2 = 0;
  double lens_l3 = 0;
  double lens_offset_x = 0;
  double lens_offset_y = 0;
  // In degrees.
  double lens_rotation = 0;
  // The four directions have separate limits, so the travel may be uneven. With the matrix they
  // also determine the image circle of a custom projector.
  double shift_up = 0;
  double shift_down = 0;
  double shift_left = 0;
  double shift_right = 0;
  double optical_centre_x = 0;
  double optical_centre_y = 0;
  std::optional<double> shown_shift_h;  // only in scenes of older versions, see MigrateLegacyShift
  std::optional<double> shown_shift_v;

  // Frame, accessory and stack.
  std::int32_t frame_choice = 0;
  // A database id plus 1000, like frame_choice: 1007 stands for row 7.
  std::int32_t accessory_choice = 0;
  // Read the frame through FrameChoiceOf, which weighs this switch together with frame_choice.
  bool custom_frame = false;  // the older switch
  double frame_width = 0;
  double frame_height = 0;
  double frame_depth = 0;
  double frame_tube = 0;
  Vector3D frame_fitted_to;
  bool stacking = false;
  std::int32_t stack_units = 0;
  // Counts machines side by side, while stack_units counts those piled up.
  std::int32_t stack_units_cross = 0;
  double stack_pitch = 0;
  double stack_gap = 0;
  std::optional<std::int32_t> old_stack_anchor;

  // Hidden state.
  std::int32_t used_matrix_h = 0;
  std::int32_t used_matrix_v = 0;
  double centre_offset_h = 0;
  double centre_offset_v = 0;
  // 0 means that there is none. ApplyDistanceToOptics sets it, and leaves it alone when the
  // distance gives no valid geometry.
  double measured_distance = 0;
  // The width as typed, before the lens limited it. It is passed on only while optics_mode is 1.
  double asked_width = 0;
  // Absent counts as on, which a plain bool starting at false could not express.
  std::optional<bool> one_shift_serves_all;
  // Empty is different from an origin at zero.
  std::optional<Vector3D> applied_stack_origin;
  bool gap_held = false;

  friend bool operator==(const ProjectorParameters&, const ProjectorParameters&) = default;
};

// Any source other than 0 counts as custom, not just 1.
constexpr bool IsCustom(const ProjectorParameters& p) {
  return p.source != 0;
}

// With the older custom-frame switch taken into account.
constexpr std::int32_t FrameChoiceOf(const ProjectorParameters& p) {
  // The result is worked out at each call and not written back, so both stored fields keep their
  // values.
  return ResolveStackFrameChoice(p.frame_choice, p.custom_frame);
}

template <class Value>
struct StoredParameter {
  // The id under which the value is stored, paired with the member that holds it. The member's
  // type travels along as Value, so a callback is called with the field's real type.
  param::Id id;
  Value ProjectorParameters::*field;
};
// Lets the entries below leave out the type, which is deduced from the member pointer.
template <class Value>
StoredParameter(param::Id, Value ProjectorParameters::*) -> StoredParameter<Value>;

// The one list that ties ids to fields; reading and writing back both walk through it in this
// order. A new field needs an entry here: without one the code still compiles, but the field keeps
// its initial value on reading and its changes are never reported. A tuple is needed because the
// entries differ in type.
inline constexpr std::tuple kStoredParameters{
    StoredParameter{param::kSource, &ProjectorParameters::source},
    StoredParameter{param::kProjectorId, &ProjectorParameters::projector_id},
    StoredParameter{param::kLensId, &ProjectorParameters::lens_id},
    StoredParameter{param::kBuiltLens, &ProjectorParameters::built_lens},
    StoredParameter{param::kColour, &ProjectorParameters::colour},
    StoredParameter{param::kOpticsMode, &ProjectorParameters::optics_mode},
    StoredParameter{param::kScreenWidth, &ProjectorParameters::screen_width},
    StoredParameter{param::kDistance, &ProjectorParameters::distance},
    StoredParameter{param::kPixelSize, &ProjectorParameters::pixel_size},
    StoredParameter{param::kLux, &ProjectorParameters::lux},
    StoredParameter{param::kDistanceMin, &ProjectorParameters::distance_min},
    StoredParameter{param::kDistanceMax, &ProjectorParameters::distance_max},
    StoredParameter{param::kThrowRatio, &ProjectorParameters::throw_ratio},
    StoredParameter{param::kShiftH, &ProjectorParameters::shift_h},
    StoredParameter{param::kShiftV, &ProjectorParameters::shift_v},
    StoredParameter{param::kLockedLensOption, &ProjectorParameters::locked_lens_option},
    StoredParameter{param::kFreeFromTarget, &ProjectorParameters::free_from_target},
    StoredParameter{param::kQuadPixelDrive, &ProjectorParameters::quad_pixel_drive},
    StoredParameter{param::kLensLock, &ProjectorParameters::lens_lock},
    StoredParameter{param::kSolvedWidth, &ProjectorParameters::solved_width},
    StoredParameter{param::kSolvedHeight, &ProjectorParameters::solved_height},
    StoredParameter{param::kMatrixH, &ProjectorParameters::matrix_h},
    StoredParameter{param::kMatrixV, &ProjectorParameters::matrix_v},
    StoredParameter{param::kLumens, &ProjectorParameters::lumens},
    StoredParameter{param::kThrowRatioMin, &ProjectorParameters::throw_ratio_min},
    StoredParameter{param::kThrowRatioMax, &ProjectorParameters::throw_ratio_max},
    StoredParameter{param::kBodyWidth, &ProjectorParameters::body_width},
    StoredParameter{param::kBodyHeight, &ProjectorParameters::body_height},
    StoredParameter{param::kBodyDepth, &ProjectorParameters::body_depth},
    StoredParameter{param::kLensType, &ProjectorParameters::lens_type},
    StoredParameter{param::kLensDiameter, &ProjectorParameters::lens_diameter},
    StoredParameter{param::kLensL1, &ProjectorParameters::lens_l1},
    StoredParameter{param::kLensL2, &ProjectorParameters::lens_l2},
    StoredParameter{param::kLensL3, &ProjectorParameters::lens_l3},
    StoredParameter{param::kLensOffsetX, &ProjectorParameters::lens_offset_x},
    StoredParameter{param::kLensOffsetY, &ProjectorParameters::lens_offset_y},
    StoredParameter{param::kLensRotation, &ProjectorParameters::lens_rotation},
    StoredParameter{param::kShiftUp, &ProjectorParameters::shift_up},
    StoredParameter{param::kShiftDown, &ProjectorParameters::shift_down},
    StoredParameter{param::kShiftLeft, &ProjectorParameters::shift_left},
    StoredParameter{param::kShiftRight, &ProjectorParameters::shift_right},
    StoredParameter{param::kOpticalCentreX, &ProjectorParameters::optical_centre_x},
    StoredParameter{param::kOpticalCentreY, &ProjectorParameters::optical_centre_y},
    StoredParameter{param::kShownShiftH, &ProjectorParameters::shown_shift_h},
    StoredParameter{param::kShownShiftV, &ProjectorParameters::shown_shift_v},
    StoredParameter{param::kFrameChoice, &ProjectorParameters::frame_choice},
    StoredParameter{param::kAccessoryChoice, &ProjectorParameters::accessory_choice},
    StoredParameter{param::kCustomFrame, &ProjectorParameters::custom_frame},
    StoredParameter{param::kFrameWidth, &ProjectorParameters::frame_width},
    StoredParameter{param::kFrameHeight, &ProjectorParameters::frame_height},
    StoredParameter{param::kFrameDepth, &ProjectorParameters::frame_depth},
    StoredParameter{param::kFrameTube, &ProjectorParameters::frame_tube},
    StoredParameter{param::kFrameFittedTo, &ProjectorParameters::frame_fitted_to},
    StoredParameter{param::kStacking, &ProjectorParameters::stacking},
    StoredParameter{param::kStackUnits, &ProjectorParameters::stack_units},
    StoredParameter{param::kStackUnitsCross, &ProjectorParameters::stack_units_cross},
    StoredParameter{param::kStackPitch, &ProjectorParameters::stack_pitch},
    StoredParameter{param::kStackGap, &ProjectorParameters::stack_gap},
    StoredParameter{param::kOldStackAnchor, &ProjectorParameters::old_stack_anchor},
    StoredParameter{param::kUsedMatrixH, &ProjectorParameters::used_matrix_h},
    StoredParameter{param::kUsedMatrixV, &ProjectorParameters::used_matrix_v},
    StoredParameter{param::kCentreOffsetH, &ProjectorParameters::centre_offset_h},
    StoredParameter{param::kCentreOffsetV, &ProjectorParameters::centre_offset_v},
    StoredParameter{param::kMeasuredDistance, &ProjectorParameters::measured_distance},
    StoredParameter{param::kAskedWidth, &ProjectorParameters::asked_width},
    StoredParameter{param::kOneShiftServesAll, &ProjectorParameters::one_shift_serves_all},
    StoredParameter{param::kAppliedStackOrigin, &ProjectorParameters::applied_stack_origin},
    StoredParameter{param::kGapHeld, &ProjectorParameters::gap_held},
};

// read(id, field) for each parameter, to fill the record.
template <class Read>
void ForEachParameter(ProjectorParameters& p, Read&& read) {
  // The field is passed by reference for read to assign. If read leaves it alone, it keeps what p
  // held before, so start from a fresh record to get the initial values. The callback must accept
  // each field type: integers, doubles, booleans, text, vectors and the optionals.
  std::apply([&](const auto&... stored) { (read(stored.id, p.*stored.field), ...); }, kStoredParameters);
}

// write(id, new value) for each parameter that differs. An empty optional is a parameter to remove.
template <class Write>
void ForEachChange(const ProjectorParameters& before, const ProjectorParameters& after, Write&& write) {
  const auto compare = [&](const auto& stored) {
    // Comparison is exact, without tolerance for doubles: a width going from 400 to 420 gives one
    // call, write(2002, 420), and the tiniest rounding difference is reported too. A NaN differs
    // even from itself and so is written each time.
    if (!(before.*stored.field == after.*stored.field)) write(stored.id, after.*stored.field);
  };
  // Entries are compared one after another in list order, so the writes arrive in that order as
  // well.
  std::apply([&](const auto&... stored) { (compare(stored), ...); }, kStoredParameters);
}

// A text that a rule writes into a parameter.
struct ParameterText {
  // Starts at 0, which is none of the ids in param.
  param::Id id = 0;
  std::string text;

  friend bool operator==(const ParameterText&, const ParameterText&) = default;
};

}  // namespace halvo
