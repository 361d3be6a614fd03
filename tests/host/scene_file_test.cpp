/*
 * Checks that a document written to text and read back is the same document, down to the bits of
 * its numbers. MakeScene builds a document with many kinds of content, WriteScene turns it into
 * text, and ReadScene builds a second document from that, which is compared through its own text
 * and through single values. Further tests hand ReadScene damaged or handwritten text, or go
 * through a file on disk. One test withdraws the registrations between writing and reading.
 */
#include "host/scene_file.h"
#include "headless/program.h"

#include <gmock/gmock.h>

#include <bit>
#include <cmath>
#include <limits>

#include "files.h"
#include "host/document.h"
#include "host/gradient.h"
#include "host/include_list.h"
#include "host/viewport.h"
#include "probe_generator.h"

namespace host {
namespace {

using testing::HasSubstr;

// A projector-like scene: a generator with a tag and a material that link to each other.
std::unique_ptr<Document> MakeScene() {
  auto document = std::make_unique<Document>();
  Object* probe = document->InsertObject(NewObject(ProbeGenerator::kType));
  // A quote, a line feed and a two-byte UTF-8 letter: the first two would end a quoted name or a
  // line early if they were written as they are.
  probe->SetName("Probe \"1\"\n\xC3\xA9");
  probe->SetRotation({0.1, 0.2, 0.3});
  // A third loses bits when written with few digits, -1e-320 is subnormal, and 1e300 lies beyond
  // the range of float.
  probe->SetPosition({1.0 / 3, -1e-320, 1e300});
  probe->SetNodeBit(78);
  probe->SetBits(bit::kSelected);
  probe->editor_visibility = Visibility::kOff;
  ProbeOf(probe).held_point = {0.1, 0.2, 0.3};

  Material* material = document->InsertMaterial(NewMaterial());
  material->SetName("Casing");
  material->SetChannel(material_channel::kLuminance, true);
  Shader* shader = material->InsertShader(NewShader(type::kBitmapShader));
  material->Data().Set(8000, Link(shader));
  // The material links to the probe, and the probe's tag below links to the material, so whichever
  // is read first names something that comes later.
  material->Data().Set(1067157, Link(probe));
  probe->InsertTag(NewTextureTag(material));
  IncludeList excluded;
  excluded.entries = {{Link(probe), IncludeList::kWithChildren}};
  probe->Data().Set(100000, excluded);
  Gradient gradient;
  gradient.knots.resize(2);
  gradient.knots[1].position = 1;
  probe->Data().Set(1031, gradient);

  auto mesh = NewPolygonObject(3, 1);
  mesh->Points() = {{0, 0, 0}, {1, 0, 0}, {0, 0.1, 0}};
  // A triangle is a polygon that gives its third corner twice.
  mesh->Polygons() = {{0, 1, 2, 2}};
  auto selection = NewSelectionTag("Glass");
  selection->Select(0);
  mesh->InsertTag(std::move(selection));
  auto uvw = NewUvwTag(1);
  uvw->Corners()[0][2] = {0.7, 0.1, 0};
  mesh->InsertTag(std::move(uvw));
  probe->InsertLast(std::move(mesh));
  return document;
}

class SceneFileTest : public testing::Test {
 protected:
  // GoogleTest makes a new fixture for each test, so the test that calls ForgetRegistrations
  // leaves nothing missing for the next one.
  ProbeRegistered registered_;
};

TEST_F(SceneFileTest, SurvivesToTheLastBit) {
  const auto document = MakeScene();
  const std::string text = WriteScene(*document);
  std::string error;
  const auto loaded = ReadScene(text, &error);
  ASSERT_TRUE(loaded) << error;
  // Equal texts cover whatever the writer puts out. What it left out would be missing from both,
  // which is why single values are compared below as well.
  EXPECT_EQ(WriteScene(*loaded), text);

  const Object* before = document->FirstObject();
  const Object* after = loaded->FirstObject();
  EXPECT_EQ(after->Name(), before->Name());
  EXPECT_EQ(after->Local(), before->Local());
  EXPECT_EQ(after->GetMarker(), before->GetMarker());
  EXPECT_EQ(ProbeOf(after).held_point, Vector(0.1, 0.2, 0.3));
  EXPECT_TRUE(after->NodeBit(78));
  EXPECT_EQ(after->Data(), before->Data());
  EXPECT_TRUE(after->Data().GetCustom<Gradient>(1031));
  const auto* texture = dynamic_cast<TextureTag*>(after->FirstTag());
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->GetMaterial(), loaded->FirstMaterial());
  // The link has to lead to the probe of the loaded document, not to the one it was written from.
  EXPECT_EQ(loaded->FirstMaterial()->Data().GetLink(1067157).Resolve(loaded.get()), after);
  const auto* mesh = dynamic_cast<PolygonObject*>(after->FirstChild());
  ASSERT_TRUE(mesh);
  EXPECT_EQ(mesh->Points()[2].y, 0.1);
  EXPECT_TRUE(static_cast<SelectionTag*>(mesh->FindTag(type::kSelectionTag))->Contains(0));
  // Reading a saved object tells it of the document once and reports no edited parameters, unlike
  // the "set" entries in handwritten text.
  EXPECT_EQ(ProbeOf(after).messages, std::vector<int32_t>{message::kDocumentEvent});
}

TEST_F(SceneFileTest, KeepsEveryDouble) {
  const uint64_t odd_nan = 0x7ff8000000000123;
  const double values[] = {0.1,
                           -0.0,
                           5e-324,
                           std::numeric_limits<double>::max(),
                           -std::numeric_limits<double>::infinity(),
                           std::bit_cast<double>(odd_nan)};
  Document document;
  for (int32_t i = 0; double value : values) document.Data().Set(i++, value);
  const auto loaded = ReadScene(WriteScene(document));
  ASSERT_TRUE(loaded);
  for (int32_t i = 0; double value : values) {
    // Bits are compared because == would take -0.0 for 0.0 and would find a NaN unequal to itself;
    // the NaN's payload of 0x123 has to survive too.
    EXPECT_EQ(std::bit_cast<uint64_t>(loaded->Data().GetReal(i++)), std::bit_cast<uint64_t>(value));
  }
}

TEST_F(SceneFileTest, KeepsWhatBelongsToMissingPlugins) {
  const std::string text = WriteScene(*MakeScene());
  ForgetRegistrations();
  const auto loaded = ReadScene(text);
  ASSERT_TRUE(loaded);
  EXPECT_EQ(WriteScene(*loaded), text);
}

TEST_F(SceneFileTest, RefusesDamagedFiles) {
  const std::string text = WriteScene(*MakeScene());
  // These braces are never closed either, yet the error must name the depth: the reader has to
  // give up on the way down, not at the end of the text.
  std::string nested = text + "object 5140 {data {1 ";
  for (int i = 0; i < 100000; ++i) nested += "{1 ";
  struct Case {
    std::string text, error;
  };
  // The last three cases begin with a whole valid scene, so they also show that nothing is
  // returned when the damage comes after readable objects.
  const Case cases[] = {
      {"", "not a scene"},
      {text.substr(0, text.size() / 2), "line "},
      {text + "surprise", "unknown entry"},
      {nested, "nested too deeply"},
      {text + "object 999001 {plugin 1 []}", "damaged values"},
  };
  for (const Case& c : cases) {
    std::string error;
    EXPECT_FALSE(ReadScene(c.text, &error));
    EXPECT_THAT(error, HasSubstr(c.error));
  }
}

TEST_F(SceneFileTest, ASceneThatSaysNothingOfItsViewIsSeenWhole) {
  const auto document = ReadScene("halvo-host-scene 1\nobject 5159 {\ndata {1100 (9e5 9e5 9e5)}\n}\n");
  ASSERT_TRUE(document);
  document->Evaluate();
  View& view = document->ActiveView();
  view.Draw();
  // Half of 9e5 is 4.5e5, so this point lies half the given size out along each axis. A depth
  // above 0 puts it in front of the camera.
  EXPECT_GT(view.WorldToScreen({-4.5e5, -4.5e5, -4.5e5}).z, 0);
  EXPECT_THAT(view.Pick(view.frame.Width() / 2, view.frame.Height() / 2), testing::SizeIs(1));
}

TEST_F(SceneFileTest, WhatIsWrittenByHandCanBeNewAndEdited) {
  for (const std::string end : {"\n", "\r\n"}) {
    std::string error;
    // "new" starts from the defaults of a new object and applies "set" as edits, while "object"
    // takes its "data" as the whole of what was saved. The two children of the same type show the
    // difference.
    const auto document =
        ReadScene("halvo-host-scene 1" + end + "new 5140 {name \"Truss\"" + end + "set {903 (1 2 3)}" + end +
                      "new 999001 {set {12 i1 11 i2}}" + end + "object 999001 {data {12 i1}}}" + end,
                  &error);
    ASSERT_TRUE(document) << error;
    const Object& truss = *document->FirstObject();
    EXPECT_EQ(truss.Position(), Vector(1, 2, 3));
    const Object& made = *truss.FirstChild();
    EXPECT_EQ(made.Data().GetReal(ProbeGenerator::kSize), 10) << "as on a new one";
    EXPECT_EQ(made.Data().GetInt(11), 2);
    // One message for each of the two values in "set", and the document event only after them.
    EXPECT_THAT(
        ProbeOf(&made).messages,
        testing::ElementsAre(message::kParameterEdited, message::kParameterEdited, message::kDocumentEvent));
    EXPECT_FALSE(truss.LastChild()->Data().Has(ProbeGenerator::kSize)) << "as it was saved";
  }
}

TEST_F(SceneFileTest, SavesToAFile) {
  const test::TemporaryFolder folder;
  const Location file = folder / "scene.txt";
  const auto document = MakeScene();
  ASSERT_TRUE(SaveScene(*document, file));
  const auto loaded = LoadScene(file);
  ASSERT_TRUE(loaded);
  EXPECT_EQ(WriteScene(*loaded), WriteScene(*document));
  EXPECT_FALSE(SaveScene(*document, "/no/such/folder/scene.txt"));
  EXPECT_FALSE(LoadScene(folder / "none.txt"));
}

}  // namespace
}  // namespace host
