/*
 * Builds the object tree of a projector from its stored parameters and checks the names, places,
 * sizes and materials of the parts. A test writes parameters through data, then Build() makes the
 * hierarchy and hangs its root below the projector, while hierarchy keeps the direction and base
 * point that were reported with it. CatalogueRig adds the sample database, from which ResolveSpec
 * fills the spec that Build() takes. Build() only adds, so a test that builds again has to remove
 * the previous rig first.
 */
#include <gmock/gmock.h>

#include "host/document.h"
#include "host/include_list.h"
#include "projector/rig/projection_light.h"
#include "projector/rig/projector_hierarchy.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/spec_resolution.h"
#include "rules/projector/optics_input.h"
#include "rules/projector/small_object_parameters.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/materials/module_materials.h"
#include "scene/projector_name.h"
#include "scene/projector_values.h"
#include "scene/small_objects.h"

namespace halvo {
namespace {

using host::Vector;
using testing::ElementsAre;

std::vector<std::string> Names(const host::Object& parent) {
  std::vector<std::string> names;
  for (const host::Object* child = parent.FirstChild(); child; child = child->Next())
    names.push_back(child->Name());
  return names;
}

// Searches the direct children only. The first of several equal names wins, and a missing name
// gives null, so callers assert before they use the result.
host::Object* Child(const host::Object& parent, const std::string& name) {
  host::Object* child = parent.FirstChild();
  while (child && child->Name() != name) child = child->Next();
  return child;
}

class Rig : public testing::Test {
 protected:
  Rig() {
    projector = document.InsertObject(host::NewObject(kCustomProjectorType));
    data = &projector->Data();
    data->Set(param::kSource, 1);
    data->Set(param::kScreenWidth, 300.0);
    data->Set(param::kThrowRatio, 1.5);
  }
  // The body of a destructor runs before the members are destroyed, so the document still exists
  // when the projector leaves it.
  ~Rig() override { projector->Remove(); }

  // As the generator does, so that links from the rig lead somewhere.
  host::Object* Build(const ProjectorSpec* spec = nullptr) {
    // Kept as a member because only the root is moved out on the next line; direction and
    // base_point are read by the tests afterwards.
    hierarchy = BuildProjectorHierarchy(*projector, spec, nullptr);
    return rig = projector->InsertLast(std::move(hierarchy.root));
  }

  void Stack(int units, int units_cross) {
    data->Set(param::kStacking, true);
    data->Set(param::kStackUnits, units);
    data->Set(param::kStackUnitsCross, units_cross);
  }

  // Members are built in order of declaration and destroyed in reverse, so this one exists before
  // the document and outlasts it.
  const SmallObjects registered;
  host::Document document;
  host::Object* projector;
  // Points into the projector, so it is valid only as long as the projector lives.
  host::Container* data;
  ProjectorHierarchy hierarchy;
  host::Object* rig = nullptr;
};

TEST_F(Rig, ACustomProjectorHasUsualSizesAndItsLensAtTheOrigin) {
  data->Set(param::kCustomFrame, true);
  Build();
  EXPECT_THAT(Names(*rig), ElementsAre("Chassis (Custom)", "Lens", "Body (Custom)"));
  EXPECT_EQ(hierarchy.direction, Vector(0, 0, -1));
  EXPECT_FALSE(hierarchy.base_point);

  const host::Object& body = *rig->LastChild();
  // The beam leaves towards negative z, so what stands behind the lens has a positive z.
  EXPECT_EQ(body.Position(), Vector(0, 0, 5));  // behind a lens of 5 cm
  EXPECT_LT((body.Bounds().half_size - Vector(40, 20, 55)).Length(), 1e-9);
  const host::Container& frame = rig->FirstChild()->Data();
  // The frame is 1.2 times the body on each axis: 80 x 40 x 110 becomes 96 x 48 x 132. Its z of 60
  // below is the lens length of 5 plus half the body's depth, 55.
  EXPECT_EQ(Vector(frame.GetReal(frame_param::kWidth), frame.GetReal(frame_param::kHeight),
                   frame.GetReal(frame_param::kDepth)),
            Vector(96, 48, 132));
  EXPECT_EQ(frame.GetReal(frame_param::kTube), 3);
  EXPECT_EQ(rig->FirstChild()->Position(), Vector(0, 0, 60));
}

TEST_F(Rig, EachMachineOfAStackThrowsItsPictureOntoTheSharedOne) {
  Stack(2, 3);
  data->Set(param::kShiftH, 0.1);
  data->Set(param::kShiftV, -0.2);
  Build();
  EXPECT_THAT(Names(*rig), ElementsAre("Stack Unit 0.0", "Stack Unit 0.1", "Stack Unit 0.2", "Stack Unit 1.0",
                                       "Stack Unit 1.1", "Stack Unit 1.2"));
  EXPECT_THAT(Names(*rig->FirstChild()), ElementsAre("Stack Body 0.0", "Stack Lens 0.0"));
  // The last unit is "Stack Unit 1.2", so the second number of a name is the column, counted from
  // 0.
  EXPECT_EQ(rig->LastChild()->Data().GetInt(param::kUnitColumn), 2);

  const ProjectorParameters p = ReadParameters(*data);
  const host::Matrix beam = LookAlong(BodyBeamFrame(ToEngineAxes(hierarchy.direction)));
  const host::Object* unit = rig->FirstChild();
  std::vector<Vector> pictures;
  // Cells and units are walked in step, which relies on the rig holding its units in the order of
  // StackGridCells. Shifts count in picture widths, for height too, hence 300 twice; 450 is the
  // width of 300 times the throw ratio of 1.5. A unit's position plus its turned shift is the
  // centre of its picture.
  for (const StackCellPlacement& cell : StackGridCells(p, nullptr, StackLayoutOf(p, nullptr))) {
    pictures.push_back(unit->Position() + beam.Turn({cell.shift.x * 300, cell.shift.y * 300, 450}));
    unit = unit->Next();
  }
  // Without this, machines that all stood in one spot with equal shifts would pass the next check
  // as well.
  EXPECT_NE(rig->FirstChild()->Position(), rig->LastChild()->Position());
  for (const Vector& picture : pictures) EXPECT_LT((picture - pictures[0]).Length(), 1e-9);
}

TEST_F(Rig, NothingIsSeenOfAProjectorThatIsSwitchedOff) {
  data->Set(param::kActive, false);
  data->Set(param::kKeepLight, true);
  data->Set(param::kCustomFrame, true);
  // The root is made even when the projector is off, but it stays empty, although the light and
  // the frame are both asked for.
  EXPECT_FALSE(Build()->FirstChild());
  rig->Remove();
  Stack(1, 2);
  EXPECT_THAT(Names(*Build()), ElementsAre("Stack Unit 0.0", "Stack Unit 0.1"));
  // A stack keeps its units as empty groups, so their number and names do not depend on the
  // switch.
  EXPECT_FALSE(rig->FirstChild()->FirstChild());
}

TEST_F(Rig, TheLightPassesItsOwnMachineByAndFillsThePicture) {
  data->Set(param::kKeepLight, true);
  Build();
  host::Object* light = Child(*rig, "ProjectionLight");
  const host::Object* box = Child(*rig, "Custom_OpenBox");
  ASSERT_TRUE(light && box);
  // The distance is the picture's width times the throw ratio: 10 x 1.5 = 15.
  EXPECT_EQ(box->Data().GetReal(box_param::kDepth), 15);  // the slide stands where the picture is 10 cm wide
  const auto excluded = light->Data().GetCustom<host::IncludeList>(100000);
  ASSERT_EQ(excluded->entries.size(), 2u);
  EXPECT_EQ(excluded->entries[0].object.Resolve(&document), Child(*rig, "Body (Custom)"));

  // Shifted half a picture to the right, as the beam sees it.
  BuildProjectionLights(*rig, hierarchy.direction, {1.5, 0.5625, 0.5, 0}, 5, 0.7);
  // The axis goes half a width sideways for every 1.5 widths ahead. Seen along negative z, right
  // is negative x, hence -0.5. Both light and box were fetched before this second call, so it has
  // to update the existing objects in place.
  EXPECT_LT((light->Local().v3 - Vector(-0.5, 0, -1.5).Normalized()).Length(), 1e-9);
  EXPECT_GT(light->Data().GetReal(90011), 2 * std::atan(0.25));
  EXPECT_EQ(light->Data().GetReal(90001), 0.7);
  EXPECT_GT(box->Data().GetReal(box_param::kCollarScale), 0);
}

TEST_F(Rig, AModelThatTheCatalogueLacksIsDrawnByItsParameters) {
  data->Set(param::kSource, 0);
  data->Set(param::kBodyHeight, 30.0);
  data->Set(param::kBuiltLens, std::string("0"));
  Build();
  EXPECT_THAT(Names(*rig), ElementsAre("Body"));  // no lens makes the throw ratio
  // The base lies under the body: half the height of 30 gives -15. The z of 55 fits a body 110
  // deep that starts at the origin, as no lens takes up room in front of it.
  EXPECT_EQ(hierarchy.base_point, Vector(0, -15, 55));
  data->Set(param::kBuiltLens, std::string("2"));
  rig->Remove();
  EXPECT_THAT(Names(*Build()), ElementsAre("Lens", "Body"));
}

// With the sample catalogue.
class CatalogueRig : public Rig {
 protected:
  CatalogueRig() {
    // The service is shared by the whole process, so the candidates are set before the current
    // database is asked for, and the destructor empties the list again for the tests that follow.
    quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
    catalogue = quern::CurrentProjectorDatabase();
    data->Set(param::kSource, 0);
  }
  ~CatalogueRig() override { quern::SharedDatabaseService().SetDatabaseCandidates({}); }

  // Held for the whole test, because the tests use references to its rows and its bare pointer.
  quern::CatalogueHandle catalogue;
};

TEST_F(CatalogueRig, EveryModelLeavesItsLightAtTheOrigin) {
  ASSERT_TRUE(catalogue);
  ASSERT_FALSE(catalogue->Projectors.empty());
  for (const quern::ProjectorRow& row : catalogue->Projectors) {
    SCOPED_TRACE(row.Label);
    data->Set(param::kProjectorId, row.IdProjector);
    ProjectorSpec spec;
    ASSERT_TRUE(ResolveSpec(spec, catalogue.get(), SpecRequestOf(ReadParameters(*data))));
    Build(&spec);
    const host::Object* body = Child(*rig, "Body");
    const host::Object* lens = Child(*rig, "Lens");
    ASSERT_TRUE(body && lens);
    const host::BoundingBox box = body->Bounds();
    // The middle of the body's underside in the rig's coordinates: position plus box centre,
    // lowered by half the height.
    const Vector base = body->Position() + box.centre - Vector(0, box.half_size.y, 0);
    EXPECT_LT((base - *hierarchy.base_point).Length(), 1e-6);
    if (spec.has_lens_mesh) {
      const host::BoundingBox tube = lens->Bounds();
      // The front of the lens is the end with the smallest z. It may miss the origin by less than
      // 2, and only lenses with a mesh are held to that.
      const Vector front = lens->Position() + tube.centre - Vector(0, 0, tube.half_size.z);
      EXPECT_LT(front.Length(), 2);
    }
    rig->Remove();
  }
}

TEST_F(CatalogueRig, OnlyALitLensShowsTheProjectorsOwnLensMaterial) {
  auto own = host::NewMaterial();
  // The owner is what makes a linked material count as the projector's own. A copy of the
  // projector carries the same link but is not the owner, so it gets null at the end of this test.
  own->Data().Set(kMaterialOwner, host::Link(projector));
  const host::Material* own_lens_on = document.InsertMaterial(std::move(own));
  data->Set(param::kLensOnMaterial, host::Link(own_lens_on));
  EXPECT_EQ(LinkedLensOnMaterial(*projector), own_lens_on);

  data->Set(param::kProjectorId, 5);
  ProjectorSpec spec;
  ASSERT_TRUE(ResolveSpec(spec, catalogue.get(), SpecRequestOf(ReadParameters(*data))));
  // Builds afresh, looks through the texture tags of the lens for the material, and removes the
  // rig so that the next call starts without one.
  const auto uses_own = [&] {
    Build(&spec);
    bool found = false;
    for (host::Tag* tag = Child(*rig, "Lens")->FirstTag(); tag; tag = tag->Next()) {
      const auto* texture = dynamic_cast<const host::TextureTag*>(tag);
      found = found || (texture && texture->GetMaterial() == own_lens_on);
    }
    rig->Remove();
    return found;
  };
  EXPECT_TRUE(uses_own());
  // Counted after the lit build, so that the materials of the other parts exist already and the
  // unlit build can add only the one for its lens.
  const std::size_t materials = document.MaterialCount();
  data->Set(param::kLamp, false);
  EXPECT_FALSE(uses_own());
  EXPECT_EQ(document.MaterialCount(), materials + 1);  // the lens at rest

  host::Object* copy = document.InsertObject(host::CopyOf(*projector));
  EXPECT_FALSE(LinkedLensOnMaterial(*copy));
  copy->Remove();
}

TEST_F(CatalogueRig, MaterialsAreSharedByLabelAndTint) {
  const quern::PbrMaterialRow& row = catalogue->PbrMaterial.front();
  const host::Material* plain =
      MakeProjectorMaterial(&document, row.IdPbrMaterial, material_mark::kOther, {1, 1, 1});
  ASSERT_TRUE(plain);
  EXPECT_EQ(plain->Name(), row.Label);
  EXPECT_EQ(plain->Data().GetInt(kMaterialMark), material_mark::kOther);
  // The mark is no part of the key: a request for kBody returns the material first made as kOther.
  // Another tint gives another material, and an unknown id gives null.
  EXPECT_EQ(MakeProjectorMaterial(&document, row.IdPbrMaterial, material_mark::kBody, {1, 1, 1}), plain);
  EXPECT_NE(MakeProjectorMaterial(&document, row.IdPbrMaterial, material_mark::kBody, {1, 0, 0}), plain);
  EXPECT_FALSE(MakeProjectorMaterial(&document, 999, material_mark::kOther, {1, 1, 1}));
}

TEST_F(CatalogueRig, AProjectorNamesItselfOnceForEachModelAndLens) {
  data->Set(param::kProjectorId, 5);
  // With true, only a name that was once automatic is renewed; with false, the name is given in
  // any case.
  ApplyAutoName(*projector, true);
  EXPECT_EQ(projector->Name(), "");  // never had an automatic name
  ApplyAutoName(*projector, false);
  EXPECT_THAT(projector->Name(), testing::HasSubstr("Helio 16"));
  // Text that the user put around the automatic name has to survive, while the part for the model
  // changes from Helio 16 to Helio 30.
  projector->SetName("Left " + projector->Name());
  ApplyAutoName(*projector, true);
  EXPECT_THAT(projector->Name(), testing::StartsWith("Left "));
  data->Set(param::kProjectorId, 7);
  ApplyAutoName(*projector, true);
  EXPECT_THAT(projector->Name(), testing::MatchesRegex("Left .*Helio 30"));
}

TEST(HexColour, HasSixOrEightDigits) {
  // Each pair of digits is divided by 255: 0x33 is 51, and 51 / 255 = 0.2. With eight digits the
  // last pair is read over, so the second text gives the same colour.
  EXPECT_EQ(ParseHexColour("#ff0033"), (Vector3D{1, 0, 0.2}));
  EXPECT_EQ(ParseHexColour("FF003399"), (Vector3D{1, 0, 0.2}));
  // One leading # may be left out but not doubled: in "##f0033" six characters follow the first
  // one, yet the second # is no digit.
  for (const char* text : {"", "#", "ff003", "gg0033", "##f0033"}) EXPECT_FALSE(ParseHexColour(text)) << text;
}

}  // namespace
}  // namespace halvo
