/*
 * Builds the lens, the frame and the open box in a document and examines the meshes that they
 * leave in their caches. A test edits parameters, has the document evaluated through Build, and
 * then compares counts, extents, tags and selections with numbers that follow from those
 * parameters. Sizes that make no body must leave an object without a mesh. The types are
 * registered for each test, with their parameter pages read from the source tree.
 */
#include "small_objects/small_objects.h"

#include <gmock/gmock.h>

#include <numbers>

#include "headless/program.h"
#include "host/description.h"
#include "host/document.h"
#include "host/registration.h"
#include "paths.h"
#include "rules/projector/shapes.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

using host::Vector;
using testing::ElementsAre;

class SmallObjectsTest : public testing::Test {
 protected:
  SmallObjectsTest() {
    // The folder is set first, so that it is known by the time the types are registered.
    host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
    EXPECT_TRUE(RegisterOpenBox() && RegisterLensGenerator() && RegisterFrameObject());
    document_ = std::make_unique<host::Document>();
  }
  ~SmallObjectsTest() override {
    // The objects in the document are of the registered types, so they have to go before the
    // registrations do.
    document_.reset();
    host::ForgetRegistrations();
  }

  host::Object& Add(std::int32_t type) { return *document_->InsertObject(host::NewObject(type)); }

  // Null when it shows nothing.
  const host::PolygonObject* Build(const host::Object& object) {
    // Evaluating may replace the caches, so a mesh from an earlier call is not to be used after an
    // edit; the tests fetch it anew.
    document_->Evaluate();
    return dynamic_cast<const host::PolygonObject*>(object.Cache());
  }

  std::unique_ptr<host::Document> document_;
};

std::vector<std::size_t> SelectedFaces(const host::Object& object, const std::string& name) {
  std::vector<std::size_t> faces;
  const host::SelectionTag* tag = object.FindSelection(name);
  // A missing selection gives an empty list, the same as one that holds no face.
  for (std::size_t i = 0; tag && i < tag->Polygons().size(); ++i) {
    if (tag->Contains(i)) faces.push_back(i);
  }
  return faces;
}

void ExpectExtent(const host::Object& object, const Vector& smallest, const Vector& largest) {
  const host::BoundingBox box = object.Bounds();
  EXPECT_LT((box.centre - box.half_size - smallest).Length(), 1e-9);
  EXPECT_LT((box.centre + box.half_size - largest).Length(), 1e-9);
}

TEST_F(SmallObjectsTest, ShowTheirParametersWithStartValues) {
  const std::pair<std::int32_t, std::vector<std::pair<std::int32_t, double>>> cases[] = {
      {kLensGeneratorType,
       {{1000, 0}, {1001, 10}, {1002, 20}, {1003, 20}, {1004, 15}, {1005, 24}, {1006, 1}}},
      {kFrameObjectType, {{2000, 200}, {2001, 200}, {2002, 200}, {2003, 9}}},
      {kOpenBoxType, {{2000, 100}, {2001, 100}, {2002, 100}, {2003, 0}, {2004, 0}, {2005, 1}}},
  };
  for (const auto& [type, values] : cases) {
    host::Object& object = Add(type);
    host::Description page = object.Describe();
    // Equal sizes mean that an object holds no entry besides those listed. The -1 below is none of
    // the listed values, so a missing parameter shows up.
    EXPECT_EQ(object.Data().Size(), values.size());
    for (const auto& [id, value] : values) {
      EXPECT_EQ(host::AsReal(object.GetParameter(id), -1), value) << type << " " << id;
      EXPECT_TRUE(page.FindVisible(id)) << type << " " << id;
    }
  }
}

TEST_F(SmallObjectsTest, ALensPointsAlongItsAxisAndMarksItsGlass) {
  host::Object& lens = Add(kLensGeneratorType);
  const auto* built = Build(lens);
  ASSERT_TRUE(built);
  EXPECT_EQ(built->Polygons().size(), 216u);
  // The body starts at the origin and runs 20 along z. Its half width of 5.5 is a tenth more than
  // the radius of 5.
  ExpectExtent(*built, {-5.5, -5.5, 0}, {5.5, 5.5, 20});

  const auto glass = SelectedFaces(*built, "Glass");
  ASSERT_EQ(glass.size(), 48u);
  // 48 faces from 168 on fill the list up to 215, its last index, so the glass is the end of the
  // mesh.
  EXPECT_EQ(glass.front(), 168u);
  const host::Tag* phong = built->FindTag(host::type::kPhongTag);
  ASSERT_TRUE(phong);
  // The angle is 40 degrees, stored in radians.
  EXPECT_DOUBLE_EQ(phong->Data().GetReal(1002), 40 * std::numbers::pi / 180);

  lens.EditParameter(lens_param::kL1, 0.0);
  EXPECT_FALSE(Build(lens)) << "a straight lens needs a length";
}

TEST_F(SmallObjectsTest, EditsOfABentLensLeaveRoomForItsDiameter) {
  struct Case {
    std::int32_t type;
    std::int32_t edited;
    double value;
    double l1;
    double l2;
  };
  // The starting diameter is 10. With a bend of 180 an L2 below the diameter becomes 11, a tenth
  // more than it, while 10.5 is enough and stays. With a bend of 90 L1 is at least half the
  // diameter: 3 becomes 5, and a diameter of 46.7 pushes it to 23.35. A straight lens has no bend
  // to make room for, so nothing moves.
  const Case cases[] = {
      {lens_type::kBent180, lens_param::kL2, 8, 20, 11},
      {lens_type::kBent180, lens_param::kL2, 10.5, 20, 10.5},
      {lens_type::kBent90, lens_param::kL1, 3, 5, 20},
      {lens_type::kBent90, lens_param::kDiameter, 46.7, 23.35, 20},
      {lens_type::kStraight, lens_param::kDiameter, 46.7, 20, 20},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    host::Object& lens = Add(kLensGeneratorType);
    // The type comes first because it decides what the next edit has to correct.
    lens.EditParameter(lens_param::kType, c.type);
    lens.EditParameter(c.edited, c.value);
    EXPECT_DOUBLE_EQ(lens.Data().GetReal(lens_param::kL1), c.l1);
    EXPECT_DOUBLE_EQ(lens.Data().GetReal(lens_param::kL2), c.l2);
    EXPECT_TRUE(Build(lens));
  }
}

TEST_F(SmallObjectsTest, AFrameFollowsItsSizes) {
  host::Object& frame = Add(kFrameObjectType);
  const auto* built = Build(frame);
  ASSERT_TRUE(built);
  EXPECT_EQ(built->Points().size(), 336u);
  EXPECT_EQ(built->Polygons().size(), 352u);
  const host::Tag* phong = built->FirstTag();
  ASSERT_TRUE(phong && phong->Type() == host::type::kPhongTag);
  EXPECT_TRUE(phong->Data().GetBool(1001) && phong->Data().GetBool(1003));

  frame.EditParameter(frame_param::kWidth, 300.0);
  frame.EditParameter(frame_param::kDepth, 50.0);
  built = Build(frame);
  ASSERT_TRUE(built);
  // The frame is centred on its origin, so each size counts half to either side. The height is
  // still the starting 200.
  ExpectExtent(*built, {-150, -100, -25}, {150, 100, 25});

  frame.EditParameter(frame_param::kDepth, -1.0);
  EXPECT_FALSE(Build(frame));
}

TEST_F(SmallObjectsTest, ABoxHoldsItsSlideInTheBeam) {
  host::Object& box = Add(kOpenBoxType);
  box.EditParameter(box_param::kWidth, 160.0);
  box.EditParameter(box_param::kDepth, 400.0);
  box.EditParameter(box_param::kOffsetH, 10.0);
  const auto* built = Build(box);
  ASSERT_TRUE(built);
  // The slide is the last face: without it, further down, 13 faces remain, numbered 0 to 12.
  EXPECT_THAT(SelectedFaces(*built, "diapo"), ElementsAre(13u));

  // The picture is upright for who looks along the beam, which is the object's -z with -x at the right.
  const auto* uvw = dynamic_cast<const host::UvwTag*>(built->FindTag(host::type::kUvwTag));
  ASSERT_TRUE(uvw);
  EXPECT_EQ(uvw->Next()->Type(), host::type::kSelectionTag);
  const host::Polygon& slide = built->Polygons().at(13);
  const std::int32_t corners[] = {slide.a, slide.b, slide.c, slide.d};
  for (int i = 0; i < 4; ++i) {
    const Vector& uv = uvw->Corners().at(13)[i];
    // Traced for u = 0, v = 0: x = -(10 - 80) = 70, y = 50, z = -400. At u = 1 x is -90, so the
    // picture runs towards -x and the offset of 10 shifts it the same way.
    const Vector expected(-(10 + 160 * (uv.x - 0.5)), 100 * (0.5 - uv.y), -400);
    EXPECT_LT((built->Points().at(corners[i]) - expected).Length(), 1e-9) << i;
  }

  box.EditParameter(box_param::kShowSlide, false);
  built = Build(box);
  ASSERT_TRUE(built);
  EXPECT_EQ(built->Polygons().size(), 13u);
  // The tags serve the slide alone and go with it.
  EXPECT_FALSE(built->FirstTag());

  box.EditParameter(box_param::kHeight, 0.0);
  EXPECT_FALSE(Build(box));
}

TEST_F(SmallObjectsTest, ABoxBecomesACollarOnceItHasAllCorners) {
  host::Object& box = Add(kOpenBoxType);
  const Vector corners[] = {{10, -8, -8}, {10, 8, -8}, {10, 8, 8}, {10, -8, 8}};
  for (int i = 0; i < 4; ++i) {
    // Looked at before each corner is set, so with none to three of them the object still has its
    // ordinary shape.
    EXPECT_EQ(Build(box)->Polygons().size(), 10u) << i;
    box.SetParameter(box_param::kFirstCorner + i, corners[i]);
  }
  const auto* built = Build(box);
  ASSERT_TRUE(built);
  EXPECT_THAT(SelectedFaces(*built, "diapo"), ElementsAre(8u));
  // The corners' x of 10 is a distance along the beam and turns up as z = -10. From there the
  // collar widens to the box's far end, 50 to each side at -100.
  ExpectExtent(*built, {-50, -50, -100}, {50, 50, -10});

  box.SetParameter(box_param::kCollarScale, 2.0);
  // The scale moves only the far end; the near one must keep to the given corners.
  ExpectExtent(*Build(box), {-100, -100, -200}, {100, 100, -10});
}

}  // namespace
}  // namespace halvo
