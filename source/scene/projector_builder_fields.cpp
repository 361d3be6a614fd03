/*
 * Turns the fields of a builder object into a casing in centimetres, and that casing into the name
 * of its material.
 */
#include "scene/projector_builder_fields.h"

#include <numbers>

#include "rules/model/casing.h"
#include "rules/projector/small_object_parameters.h"

namespace halvo {

// Absent sizes start as a box of 80 by 40 by 110. The rotation is stored in radians: pi / 2
// becomes 90 degrees.
CasingPresetCm ReadBuilderFields(const host::Container& data) {
  using namespace builder_param;
  CasingPresetCm shape{.width = data.GetReal(kWidth, 80),
                       .height = data.GetReal(kHeight, 40),
                       .depth = data.GetReal(kDepth, 110),
                       .lens_offset_x = data.GetReal(kLensOffsetX),
                       .lens_offset_y = data.GetReal(kLensOffsetY),
                       .type = data.GetInt(kLensType),
                       .diameter = data.GetReal(kDiameter, 10),
                       .l1 = data.GetReal(kL1, 5),
                       .l2 = data.GetReal(kL2, 20),
                       .l3 = data.GetReal(kL3, 15),
                       .rotation_deg = data.GetReal(kRotation) * 180 / std::numbers::pi};
  // Comes last, so that defaults and stored values alike pass through it before a caller sees
  // them.
  SanitizeLensParamsCm(shape);
  return shape;
}

std::optional<std::string> SpecFromProjectorBuilder(const host::Object& object) {
  if (object.Type() != kProjectorBuilderType) return std::nullopt;
  const CasingPresetCm shape = ReadBuilderFields(object.Data());
  return CustomCasingName(PlainCasingTexture(shape, LensPlacementCm(shape)));
}

}  // namespace halvo
