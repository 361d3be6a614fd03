/*
 * Checks the JSON presets of custom projectors on their way between file, editable fields and
 * projector parameters. Parsing refuses a bad document with a message, while
 * MakeCustomProjectorPreset replaces unusable values without one. A preset holds lengths in
 * metres, the parameters hold them in centimetres, and a preset's shift is half of the
 * parameter's. File names made from a preset's name are covered at the end.
 */
#include "rules/model/custom_preset.h"

#include <gtest/gtest.h>

#include <cmath>

#include "rules/model/custom_parameters.h"

namespace halvo {
namespace {

// The members of a document of the right format.
std::string Document(const std::string& members) {
  // The comma is added only when members follow, since JSON allows none before the closing brace.
  return R"({"format": "halvo.customprojector")" + (members.empty() ? "" : ", " + members) + "}";
}

// Also checks that a refused document leaves the preset as it was. The word for success matches no
// expected message, so a document accepted by mistake fails the test.
std::string ErrorOf(const std::string& text) {
  CustomProjectorPreset preset;
  preset.name = "kept";
  std::string error;
  if (ParseCustomProjectorPreset(text, preset, &error)) return "accepted";
  EXPECT_EQ(preset.name, "kept");
  return error;
}

CustomProjectorPreset Parsed(const std::string& members) {
  CustomProjectorPreset preset;
  std::string error;
  EXPECT_TRUE(ParseCustomProjectorPreset(Document(members), preset, &error)) << error;
  return preset;
}

TEST(ParseCustomProjectorPreset, SaysWhyItRefuses) {
  // Whole numbers must be written without a fraction, so 1.0 and 1920.0 are refused. The version
  // 4294967297 is 2^32 + 1, which would turn into the supported 1 if cut to 32 bits. The width
  // 18446744073709551615 is 2^64 - 1, too large for a signed 64-bit integer.
  struct {
    std::string text;
    const char* error;
  } const cases[] = {
      {"", "not a JSON object"},
      {Document("") + "1", "not a JSON object"},
      {R"({"format": "halvo.procedural3d"})",
       "this is a procedural 3D preset for the database (a body or a lens alone), not a custom projector "
       "preset"},
      {"{}", R"("format" must be "halvo.customprojector")"},
      {Document(R"("version": 1.0)"), R"("version" must be an integer)"},
      {Document(R"("version": 4294967297)"),
       "preset version 4294967297 is newer than this build understands (1)"},
      {Document(R"("units": "cm")"), R"("units" must be "m" (lengths are metres))"},
      {Document(R"("body": 1, "frame": 1)"), R"("frame" must be an object)"},
      {Document(R"("body": {"width": 0})"), "body.width must be > 0.000000"},
      {Document(R"("body": {"width": "1"})"), "body.width must be a finite number"},
      {Document(R"("lens": {"l1": -1})"), "lens.l1 must be >= 0.000000"},
      {Document(R"("lens": {"type": 1})"), R"(lens.type must be "straight", "bent90" or "bent180")"},
      {Document(R"("matrix": {"width": 1920.0})"), "matrix.width must be a whole number of pixels"},
      {Document(R"("matrix": {"height": 0})"), "matrix.height must be between 1 and 1000000"},
      {Document(R"("matrix": {"width": 18446744073709551615})"),
       "matrix.width must be between 1 and 1000000"},
      {Document(R"("lumens": -1)"), R"("lumens" must be a number >= 0)"},
      {Document(R"("lumens": "5000")"), R"("lumens" must be a number >= 0)"},
      {Document(R"("throwRatio": {"min": 2})"), "throwRatio.max must be >= throwRatio.min"},
      {Document(R"("frame": {"enabled": 1})"), "frame.enabled must be true or false"},
      {Document(R"("frame": {"enabled": false, "width": 0})"), "frame.width must be > 0.000000"},
  };
  // A lone throwRatio.min of 2 fails against the default maximum of 1.5. A frame's measures are
  // checked even if it is switched off.
  for (const auto& c : cases) EXPECT_EQ(ErrorOf(c.text), c.error) << c.text;
}

TEST(ParseCustomProjectorPreset, FillsInWhatIsAbsent) {
  // A name of the wrong type and a null body count as absent, and so do not lead to a refusal.
  EXPECT_EQ(Parsed(R"("version": 0, "name": 7, "body": null)"), CustomProjectorPreset{});
  // The mere presence of a frame object switches the frame on.
  EXPECT_TRUE(Parsed(R"("frame": {})").frame_enabled);
  // Without a width of its own the frame is 1.2 times as wide as the body: 1.2 * 0.8 = 0.96.
  EXPECT_EQ(Parsed(R"("frame": {})").frame.width, 0.96);
  EXPECT_EQ(Parsed(R"("lens": {"rotationDeg": -90})").lens.rotation_deg, 270);
  EXPECT_EQ(Parsed(R"("matrix": {"width": 1, "height": 1000000})").matrix_height, 1000000);
}

TEST(WriteCustomProjectorPreset, WritesTheDocumentInItsOrder) {
  // The text is compared exactly, including the order, the indent and the missing newline at the
  // end. The matrix sizes have no ".0", because the parser would refuse them with one. The frame
  // is written with its measures even while it is off.
  EXPECT_EQ(WriteCustomProjectorPreset({}), R"({
  "format": "halvo.customprojector",
  "version": 1,
  "name": "Custom Projector",
  "units": "m",
  "body": {
    "width": 0.8,
    "height": 0.4,
    "depth": 1.1
  },
  "lensMount": {
    "offsetX": 0.0,
    "offsetY": 0.0
  },
  "lens": {
    "type": "straight",
    "diameter": 0.16,
    "l1": 0.15,
    "l2": 0.2,
    "l3": 0.15,
    "rotationDeg": 0.0
  },
  "opticalCentre": {
    "x": 0.0,
    "y": 0.0
  },
  "matrix": {
    "width": 1920,
    "height": 1080
  },
  "lumens": 5000.0,
  "shift": {
    "up": 0.25,
    "down": 0.25,
    "left": 0.25,
    "right": 0.25
  },
  "throwRatio": {
    "min": 0.8,
    "max": 1.5
  },
  "frame": {
    "enabled": false,
    "width": 0.96,
    "height": 0.48,
    "depth": 1.32,
    "tubeDiameter": 0.03
  }
})");
}

// Every value differs from its default, so a member lost on the way falls back and shows. The
// values within a group differ as well, which reveals swapped members.
CustomProjectorPreset UnlikeTheDefaults() {
  CustomProjectorPreset p{"Größe", {1, 2, 3, 0.1, 0.2}, {2, 0.3, 0.4, 0.5, 0.6, 70}, 800, 600, 900};
  p.shift_up = 0.1;
  p.shift_down = 0.2;
  p.shift_left = 0.3;
  p.shift_right = 0.4;
  p.throw_ratio_min = 1.1;
  p.throw_ratio_max = 2.1;
  p.optical_centre_x = -0.1;
  p.optical_centre_y = 0.2;
  p.frame_enabled = true;
  p.frame = {4, 5, 6, 0.07};
  return p;
}

TEST(CustomProjectorPreset, SurvivesTheFileAndTheFields) {
  const CustomProjectorPreset preset = UnlikeTheDefaults();
  CustomProjectorPreset read;
  ASSERT_TRUE(ParseCustomProjectorPreset(WriteCustomProjectorPreset(preset), read));
  // The comparison is exact, so numbers must be written with enough digits to give the same double
  // when read.
  EXPECT_EQ(read, preset);
  // The fields do not carry the name, so it is passed beside them.
  EXPECT_EQ(MakeCustomProjectorPreset(PresetToCustomFields(preset), preset.name), preset);
}

TEST(MakeCustomProjectorPreset, ReplacesUnusableValues) {
  CustomProjectorFields f;
  // The usable width stays; the negative height and the NaN depth take their defaults of 0.4 and
  // 1.1.
  f.body = {2, -1, NAN, 0, 0};
  // An unknown type becomes 0 here, whereas SanitizeCustomBody takes 7 to the nearest type, 2.
  f.lens = {.type = 5, .diameter = 0, .l1 = -1};
  f.matrix_h = 0;
  f.shift_up = 50;  // percent
  f.shift_left = -1;
  f.throw_ratio_min = 3;
  f.optical_centre_x = INFINITY;
  f.frame = {0, 0, 0, 0};
  const CustomProjectorPreset p = MakeCustomProjectorPreset(f, "");
  EXPECT_EQ(p.name, "");
  EXPECT_EQ(p.body.height, 0.4);
  EXPECT_EQ(p.body.depth, 1.1);
  EXPECT_EQ(p.lens.type, 0);
  EXPECT_EQ(p.lens.diameter, 0.16);
  EXPECT_EQ(p.lens.l1, 0);
  EXPECT_EQ(p.matrix_width, 1);
  // A shift of 50 percent is 0.25 in the preset, and the untouched shift_down of 0.5 corresponds
  // to 100.
  EXPECT_EQ(p.shift_up, 0.25);
  EXPECT_EQ(p.shift_down, 0.5);
  EXPECT_EQ(p.shift_left, 0);
  // The maximum is raised to the minimum, so the range never runs backwards.
  EXPECT_EQ(p.throw_ratio_max, 3);
  EXPECT_EQ(p.optical_centre_x, 0);
  // The frame is fitted to the body after its repair: 1.2 times 2, 0.4 and 1.1. Taking the raw
  // height and depth would give a negative and a NaN measure.
  EXPECT_EQ(p.frame, (FrameShape{2.4, 0.48, 1.32, 0.03}));
}

TEST(ApplyCustomPreset, WritesEveryParameterOfTheProjector) {
  CustomProjectorPreset preset = UnlikeTheDefaults();
  ProjectorParameters p;
  p.custom_frame = true;
  ApplyCustomPreset(p, preset);
  EXPECT_EQ(p.body_width, 100);
  EXPECT_EQ(p.lens_l3, 60);
  EXPECT_EQ(p.shift_up, 0.2);
  // Choice 1 is the custom frame. The old switch is cleared so that the choice alone decides.
  EXPECT_EQ(p.frame_choice, 1);
  EXPECT_FALSE(p.custom_frame);
  EXPECT_EQ(p.frame_fitted_to, (Vector3D{100, 200, 300}));

  const CustomProjectorPreset back = CustomPresetOf(p, preset.name);
  // Going to centimetres and back may round the last digit, so these are not compared exactly.
  EXPECT_DOUBLE_EQ(back.body.lens_offset_y, preset.body.lens_offset_y);
  EXPECT_DOUBLE_EQ(back.frame.tube_diameter, preset.frame.tube_diameter);
  EXPECT_TRUE(back.frame_enabled);
}

TEST(WriteCustomPresetParams, RoundsToAMillionth) {
  ProjectorParameters p;
  CustomProjectorFields fields;
  fields.body.depth = 1.1;  // 110.00000000000001 cm
  WriteCustomPresetParams(p, fields, true);
  // Without rounding, the product 1.1 * 100 would fail this exact comparison.
  EXPECT_EQ(p.body_depth, 110);
}

TEST(SanitizeFileName, LeavesANameThatEveryFileSystemTakes) {
  // Dots and spaces at the end are removed together, in whatever order they alternate, and
  // forbidden characters become underscores.
  EXPECT_EQ(SanitizeFileName("  My:Projector?. ."), "My_Projector_");
  EXPECT_EQ(SanitizeFileName("a/b\\c\té"), "a_b_c_é");
  EXPECT_EQ(SanitizeFileName(".hidden"), ".hidden");
  // Nothing may be left of a name, so a caller has to be ready for an empty result.
  EXPECT_EQ(SanitizeFileName("..."), "");
  EXPECT_EQ(SanitizeFileName("  "), "");
}

}  // namespace
}  // namespace halvo
