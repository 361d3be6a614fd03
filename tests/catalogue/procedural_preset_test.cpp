/*
 * Checks the reading and writing of procedural presets as JSON text. Refused texts must give an
 * exact message and leave the target alone; accepted ones must fill in defaults, ignore the
 * section of the other kind and normalise rotations. The last test compares the written text byte
 * for byte, then reads it and writes it again to show that nothing is lost on the way.
 */
#include "projectordatabase/models/procedural_preset.h"

#include <gtest/gtest.h>

namespace quern {
namespace {

// The format member is followed by a comma, so the argument has to hold at least one member.
std::string Document(const std::string& members) {
  return R"({"format":"halvo.procedural3d",)" + members + "}";
}

// Each text has one fault that decides the message, and members left out, such as the version in
// most rows, are no fault. The version 4294967297 is 2^32 + 1: cut to 32 bits it would become 1
// and pass as supported.
TEST(ProceduralPreset, SaysWhyItRefusesAText) {
  const struct {
    std::string text;
    const char* message;
  } cases[] = {
      {"{} x", "not a JSON object"},
      {"[]", "not a JSON object"},
      {R"({"format":"halvo.customprojector"})", R"("format" must be "halvo.procedural3d")"},
      {Document(R"("version":1.0)"), R"("version" must be an integer)"},
      {Document(R"("version":2)"), "preset version 2 is newer than this build understands (1)"},
      {Document(R"("version":4294967297)"),
       "preset version 4294967297 is newer than this build understands (1)"},
      {Document(R"("units":"cm")"), R"("units" must be "m" (lengths are metres))"},
      {Document(R"("body":{})"), R"("kind" must be "projector" or "lens")"},
      {Document(R"("kind":"Projector","body":{})"), R"("kind" must be "projector" or "lens")"},
      {Document(R"("kind":"projector","body":null)"), R"(a projector preset needs a "body" object)"},
      {Document(R"("kind":"projector","body":{"width":"wide"})"), "body.width must be a number"},
      {Document(R"("kind":"projector","body":{"depth":0})"), "body.depth must be > 0.000000"},
      {Document(R"("kind":"projector","body":{},"lensMount":{"offsetX":"a"})"),
       "lensMount.offsetX must be a finite number"},
      {Document(R"("kind":"lens","body":{})"), R"(a lens preset needs a "lens" object)"},
      {Document(R"("kind":"lens","lens":{"type":"bent"})"),
       R"(lens.type must be "straight", "bent90" or "bent180")"},
      {Document(R"("kind":"lens","lens":{"l2":-1})"), "lens.l2 must be >= 0.000000"},
  };
  for (const auto& c : cases) {
    ProceduralBodyPreset preset;
    preset.name = "untouched";
    std::string message;
    EXPECT_FALSE(ParseProceduralBodyPreset(c.text, preset, &message)) << c.text;
    EXPECT_EQ(message, c.message) << c.text;
    // A refusal must not leave a half-filled preset behind.
    EXPECT_EQ(preset.name, "untouched");
  }
}

// An old version such as -3 is accepted, a name that isn't text becomes empty, and a null height
// keeps its default of 0.4. The lensMount that isn't an object counts as absent. The negative l1
// would be refused in a lens preset, but here the lens section isn't read.
TEST(ProceduralPreset, ReadsOnlyTheSectionOfItsKind) {
  ProceduralBodyPreset preset;
  ASSERT_TRUE(ParseProceduralBodyPreset(
      Document(R"("kind":"projector","version":-3,"name":5,"body":{"width":2,"height":null},"lensMount":7,)"
               R"("lens":{"l1":-1})"),
      preset));
  EXPECT_EQ(preset.body.width, 2);
  EXPECT_EQ(preset.body.height, 0.4);
  EXPECT_EQ(preset.body.lens_offset_x, 0);
  EXPECT_EQ(preset.lens.l1, 0.05);
  EXPECT_EQ(preset.name, "");
}

// Results lie from 0 up to but not including 360: -450 plus two turns is 270. Adding 360 to -1e-30
// rounds to exactly 360 in a double, so that case has to come out as 0.
TEST(ProceduralPreset, TurnsARotationIntoOneTurn) {
  const struct {
    const char* text;
    double degrees;
  } cases[] = {{"-450", 270}, {"720", 0}, {"359.5", 359.5}, {"-1e-30", 0}};
  for (const auto& c : cases) {
    ProceduralBodyPreset preset;
    ASSERT_TRUE(ParseProceduralBodyPreset(
        Document(R"("kind":"lens","lens":{"rotationDeg":)" + std::string(c.text) + "}"), preset));
    EXPECT_EQ(preset.lens.rotation_deg, c.degrees) << c.text;
  }
}

TEST(ProceduralPreset, WritesADocumentThatReadsBack) {
  ProceduralBodyPreset lens;
  lens.kind = 1;
  lens.name = "Caf\xC3\xA9";
  lens.lens.type = 2;
  // The sum isn't exactly 0.3, so it shows that enough digits are written to restore the same
  // double.
  lens.lens.diameter = 0.1 + 0.2;
  lens.lens.l1 = 1;
  lens.lens.rotation_deg = 90;
  const std::string text = WriteProceduralBodyPreset(lens);
  EXPECT_EQ(text,
            "{\n  \"format\": \"halvo.procedural3d\",\n  \"version\": 1,\n  \"kind\": \"lens\",\n"
            "  \"name\": \"Caf\xC3\xA9\",\n  \"units\": \"m\",\n  \"lens\": {\n    \"type\": \"bent180\",\n"
            "    \"diameter\": 0.30000000000000004,\n    \"l1\": 1.0,\n    \"l2\": 0.2,\n    \"l3\": 0.15,\n"
            "    \"rotationDeg\": 90.0\n  }\n}");
  ProceduralBodyPreset read;
  ASSERT_TRUE(ParseProceduralBodyPreset(text, read));
  EXPECT_EQ(WriteProceduralBodyPreset(read), text);

  // A kind that is neither projector nor lens must still give a readable document, which comes
  // back as kind 0. The target held kind 1 from the reading above, so the 0 stems from this one.
  ProceduralBodyPreset unknown;
  unknown.kind = 5;
  ASSERT_TRUE(ParseProceduralBodyPreset(WriteProceduralBodyPreset(unknown), read));
  EXPECT_EQ(read.kind, 0);
}

}  // namespace
}  // namespace quern
