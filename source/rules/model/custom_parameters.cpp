/*
 * Carries the values of a custom projector from its parameters to a preset and back, with a
 * CustomProjectorFields in between both ways. On the way out, CustomFieldsOf scales the lengths to
 * metres and MakeCustomProjectorPreset replaces values that can't be used. On the way in,
 * PresetToCustomFields feeds WriteCustomPresetParams, which scales the lengths to centimetres.
 * Ratios, shifts, pixel counts and angles are not scaled here.
 */
#include "rules/model/custom_parameters.h"

#include <cmath>

namespace halvo {
namespace {

constexpr double kMetres = 0.01;

// Lengths that aren't above 0 pass through unchanged; their defaults are filled in later, by
// MakeCustomProjectorPreset.
CustomProjectorFields CustomFieldsOf(const ProjectorParameters& p) {
  CustomProjectorFields f;
  f.body = {p.body_width * kMetres, p.body_height * kMetres, p.body_depth * kMetres,
            p.lens_offset_x * kMetres, p.lens_offset_y * kMetres};
  f.lens = {.type = p.lens_type,
            .diameter = p.lens_diameter * kMetres,
            .l1 = p.lens_l1 * kMetres,
            .l2 = p.lens_l2 * kMetres,
            .l3 = p.lens_l3 * kMetres,
            .rotation_deg = p.lens_rotation};
  f.matrix_h = p.matrix_h;
  f.matrix_v = p.matrix_v;
  f.lumens = p.lumens;
  f.throw_ratio_min = p.throw_ratio_min;
  f.throw_ratio_max = p.throw_ratio_max;
  f.shift_up = p.shift_up;
  f.shift_down = p.shift_down;
  f.shift_left = p.shift_left;
  f.shift_right = p.shift_right;
  f.optical_centre_x = p.optical_centre_x;
  f.optical_centre_y = p.optical_centre_y;
  f.frame_enabled = FrameChoiceOf(p) == kCustomFrameChoice;
  f.frame = {p.frame_width * kMetres, p.frame_height * kMetres, p.frame_depth * kMetres,
             p.frame_tube * kMetres};
  return f;
}

}  // namespace

void WriteCustomPresetParams(ProjectorParameters& p, const CustomProjectorFields& f, bool round) {
  const auto centimetres = [round](double metres) {
    const double length = metres * 100;
    // With rounding, 0.1234567891 m becomes 12.345679 cm.
    return round ? std::round(length * 1000000) / 1000000 : length;
  };
  p.matrix_h = f.matrix_h;
  p.matrix_v = f.matrix_v;
  p.lumens = f.lumens;
  p.throw_ratio_min = f.throw_ratio_min;
  p.throw_ratio_max = f.throw_ratio_max;
  p.body_width = centimetres(f.body.width);
  p.body_height = centimetres(f.body.height);
  p.body_depth = centimetres(f.body.depth);
  // A type that isn't bent is stored as straight, whatever its number was.
  p.lens_type = lens_type::IsBent(f.lens.type) ? f.lens.type : lens_type::kStraight;
  p.lens_diameter = centimetres(f.lens.diameter);
  p.lens_l1 = centimetres(f.lens.l1);
  p.lens_l2 = centimetres(f.lens.l2);
  p.lens_l3 = centimetres(f.lens.l3);
  p.lens_offset_x = centimetres(f.body.lens_offset_x);
  p.lens_offset_y = centimetres(f.body.lens_offset_y);
  p.lens_rotation = f.lens.rotation_deg;
  p.shift_up = f.shift_up;
  p.shift_down = f.shift_down;
  p.shift_left = f.shift_left;
  p.shift_right = f.shift_right;
  p.optical_centre_x = f.optical_centre_x;
  p.optical_centre_y = f.optical_centre_y;
  p.frame_width = centimetres(f.frame.width);
  p.frame_height = centimetres(f.frame.height);
  p.frame_depth = centimetres(f.frame.depth);
  p.frame_tube = centimetres(f.frame.tube_diameter);
}

void ApplyCustomPreset(ProjectorParameters& p, const CustomProjectorPreset& preset) {
  WriteCustomPresetParams(p, PresetToCustomFields(preset), false);
  p.frame_choice = preset.frame_enabled ? kCustomFrameChoice : 0;
  p.custom_frame = false;
  // Reads the body sizes that were just written, so it must follow WriteCustomPresetParams;
  // earlier, it would record the size of the previous body.
  p.frame_fitted_to = CustomBodySize(p);
}

CustomProjectorPreset CustomPresetOf(const ProjectorParameters& p, std::string_view name) {
  return MakeCustomProjectorPreset(CustomFieldsOf(p), name);
}

// A width of 0, a height of 50 and a depth of -1 give 80, 50 and 110. NaN also fails the
// comparison and gets the default.
Vector3D CustomBodySize(const ProjectorParameters& p) {
  return {p.body_width > 0 ? p.body_width : 80, p.body_height > 0 ? p.body_height : 40,
          p.body_depth > 0 ? p.body_depth : 110};
}

}  // namespace halvo
