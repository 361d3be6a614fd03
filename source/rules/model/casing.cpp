/*
 * Converts a projector's casing between centimetres with the host's z axis and the metres that the
 * body and lens rules work in, and derives from it what the texture shows and what the material is
 * called. For a rule, a CasingPresetCm is split into a body and a lens in metres, the rule works
 * on those, and the result comes back through MakeCasingPreset or ToCentimetres. The texture
 * record of a custom projector passes through CustomCasingOf, LensPlacementCm and
 * PlainCasingTexture in turn, and CustomCasingName makes the name that identifies it.
 */
#include "rules/model/casing.h"

#include <cmath>

#include "engine/geometry/clamped.h"
#include "engine/geometry/units.h"
#include "rules/model/custom_parameters.h"
#include "text/numbers.h"

namespace halvo {
namespace {

// The lengths that SanitizeLensParamsCm restores after their trip through metres. One left out of
// this list could come back with a rounding error even though the rules accepted it. The type and
// the rotation aren't converted, so they need no entry.
constexpr double CasingPresetCm::*kLengths[] = {&CasingPresetCm::width,
                                                &CasingPresetCm::height,
                                                &CasingPresetCm::depth,
                                                &CasingPresetCm::lens_offset_x,
                                                &CasingPresetCm::lens_offset_y,
                                                &CasingPresetCm::diameter,
                                                &CasingPresetCm::l1,
                                                &CasingPresetCm::l2,
                                                &CasingPresetCm::l3};

// Clamping keeps both lookups inside the digit table for components outside 0 to 1. A component of
// 0.5 gives 127.5, which rounds to 128 and is written as 80.
void AppendHexByte(std::string& text, double component) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  const int byte = static_cast<int>(std::round(Clamped(component * 255, 0, 255)));
  text += kDigits[byte / 16];
  text += kDigits[byte % 16];
}

BodyShape BodyOfCasing(const CasingPresetCm& shape) {
  return {shape.width / kCentimetres, shape.height / kCentimetres, shape.depth / kCentimetres,
          shape.lens_offset_x / kCentimetres, shape.lens_offset_y / kCentimetres};
}

LensShape LensOfCasing(const CasingPresetCm& shape) {
  return {.type = shape.type,
          .diameter = shape.diameter / kCentimetres,
          .l1 = shape.l1 / kCentimetres,
          .l2 = shape.l2 / kCentimetres,
          .l3 = shape.l3 / kCentimetres,
          .rotation_deg = shape.rotation_deg};
}

}  // namespace

CasingPresetCm MakeCasingPreset(const BodyShape& body, const LensShape& lens) {
  return {.width = body.width * kCentimetres,
          .height = body.height * kCentimetres,
          .depth = body.depth * kCentimetres,
          .lens_offset_x = body.lens_offset_x * kCentimetres,
          .lens_offset_y = body.lens_offset_y * kCentimetres,
          .type = lens.type,
          .diameter = lens.diameter * kCentimetres,
          .l1 = lens.l1 * kCentimetres,
          .l2 = lens.l2 * kCentimetres,
          .l3 = lens.l3 * kCentimetres,
          .rotation_deg = lens.rotation_deg};
}

// The roll is an angle and the projection direction has no length in it, so neither is scaled. The
// z of the exit point and of the direction changes sign because the z axes of the two frames are
// opposite.
CasingLensPlacement ToCentimetres(const LensPlacement& p) {
  const Vector3D exit = p.lens_exit * kCentimetres;
  return {p.cx * kCentimetres,     p.cy * kCentimetres,       p.roll_rad,
          p.l1_eff * kCentimetres, {exit.x, exit.y, -exit.z}, {p.proj_dir.x, p.proj_dir.y, -p.proj_dir.z}};
}

CasingPresetCm CustomCasingOf(const ProjectorParameters& p) {
  const CasingPresetCm plain;
  // NaN fails the comparison too and gets the default. Offsets and rotation don't go through this,
  // since zero and negative values are meaningful there.
  const auto positive = [](double value, double fallback) { return value > 0 ? value : fallback; };
  const Vector3D size = CustomBodySize(p);
  return {.width = size.x,
          .height = size.y,
          .depth = size.z,
          .lens_offset_x = p.lens_offset_x,
          .lens_offset_y = p.lens_offset_y,
          .type = p.lens_type,
          .diameter = positive(p.lens_diameter, plain.diameter),
          .l1 = positive(p.lens_l1, plain.l1),
          .l2 = positive(p.lens_l2, plain.l2),
          .l3 = positive(p.lens_l3, plain.l3),
          .rotation_deg = p.lens_rotation};
}

void SanitizeLensParamsCm(CasingPresetCm& shape) {
  const BodyShape given_body = BodyOfCasing(shape);
  const LensShape given_lens = LensOfCasing(shape);
  BodyShape body = given_body;
  LensShape lens = given_lens;
  SanitizeCustomBody(body, lens);

  // Both shapes return through the same conversion, so a length that the rules left alone compares
  // equal even where the conversion rounds it. A comparison with the shape itself could take such
  // a rounding for a correction and lose the caller's exact value.
  const CasingPresetCm given = MakeCasingPreset(given_body, given_lens);
  CasingPresetCm sane = MakeCasingPreset(body, lens);
  for (const auto length : kLengths) {
    if (sane.*length == given.*length) sane.*length = shape.*length;
  }
  shape = sane;
}

CasingLensPlacement LensPlacementCm(const CasingPresetCm& shape) {
  return ToCentimetres(PlaceLensOnBody(BodyOfCasing(shape), LensOfCasing(shape)));
}

// The lens position is taken from the placement, not from the offsets in the shape, so the
// placement must belong to this same shape.
CasingTextureParams PlainCasingTexture(const CasingPresetCm& shape, const CasingLensPlacement& placement) {
  return {shape.width, shape.height, shape.depth, placement.cx, placement.cy, shape.diameter, false};
}

CasingTextureParams CustomBodyRecord(const ProjectorParameters& p, const Vector3D& colour) {
  const CasingPresetCm shape = CustomCasingOf(p);
  CasingTextureParams record = PlainCasingTexture(shape, LensPlacementCm(shape));
  record.branded = true;
  record.colour = colour;
  return record;
}

// BodyRecordsMatch compares nothing but these names, so whatever makes two textures look different
// has to be part of the name.
std::string CustomCasingName(const CasingTextureParams& params) {
  const auto text = [](double length) { return quern::FixedText(length, 1); };
  std::string name = "Custom Casing " + text(params.width) + "x" + text(params.height) + "x" +
                     text(params.depth) + " lens " + text(params.lens_diameter) + " at " +
                     text(params.lens_x) + "," + text(params.lens_y);
  if (!params.branded) name += " unbranded";
  return ColourHexSuffix(name, params.colour);
}

// A colour of 1, 0.5 and 0 adds " #FF8000".
std::string ColourHexSuffix(const std::string& label, const Vector3D& colour) {
  if (colour.x >= 0.999 && colour.y >= 0.999 && colour.z >= 0.999) return label;
  std::string text = label + " #";
  for (double component : {colour.x, colour.y, colour.z}) AppendHexByte(text, component);
  return text;
}

}  // namespace halvo
