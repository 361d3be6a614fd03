/*
 * Checks what a view shows and what lies under a pixel, without a window. The fixture puts the
 * camera at the origin, looking along z, with a frame of 200 by 100 pixels, so the expected
 * positions can be worked out by hand. Drawing calls collect in the view, Paint turns them and the
 * document's objects into a bitmap, and Pick lists the objects under a pixel. The last tests solve
 * handle positions from a mouse position and shoot rays at a mesh.
 */
#include "host/viewport.h"

#include <gmock/gmock.h>

#include "host/bitmap.h"
#include "host/document.h"
#include "host/ray_collider.h"
#include "probe_generator.h"

namespace host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ViewportTest : public testing::Test {
 protected:
  ViewportTest() {
    // The frame names its last pixel, not its size: 0 to 199 is 200 pixels wide and 0 to 99 is 100
    // high, with the middle at (100, 50).
    view_.frame = {0, 0, 199, 99};
    view_.editor_camera = {};
  }
  Object* AddCube(const Vector& position, double size) {
    // Goes in after the last object, so the document's order is the order of the calls.
    Object* cube = document_.InsertObject(NewObject(type::kCube), nullptr, document_.LastObject());
    cube->Data().Set(param::kCubeSize, Vector(size));
    cube->SetPosition(position);
    document_.Evaluate();
    return cube;
  }

  Document document_;
  // Refers into document_, which therefore has to be declared first.
  View& view_ = document_.ActiveView();
};

TEST_F(ViewportTest, ProjectsAndBack) {
  // With film and focal length alike, what is as far as it is wide fills the frame.
  EXPECT_EQ(view_.WorldToScreen({0, 0, 100}), Vector(100, 50, 100));
  // At depth 100 the frame shows 100 units on 200 pixels, or 2 pixels a unit: 50 to the right of
  // the middle is 100 + 100, and 25 up is 50 - 50, since y runs downwards on the screen.
  EXPECT_EQ(view_.WorldToScreen({50, 25, 100}), Vector(200, 0, 100));
  EXPECT_EQ(view_.ScreenToWorld({200, 0, 100}), Vector(50, 25, 100));
  EXPECT_EQ(view_.PixelSize(100), 0.5);
  EXPECT_TRUE(view_.IsInRange({0, 0, 100}, 108, 45));
  EXPECT_FALSE(view_.IsInRange({0, 0, -100}, 100, 50)) << "behind the camera";
}

TEST_F(ViewportTest, LooksThroughAShiftedLens) {
  Object* camera = document_.InsertObject(NewObject(type::kCamera));
  // Focal length 72 on a film of 36 shows half the depth: at 100 the picture is 50 wide and 25
  // high. A quarter of 50 and half of 25 are both 12.5.
  camera->Data().Set(param::kFocalLength, 72.0);
  camera->Data().Set(param::kApertureWidth, 36.0);
  camera->Data().Set(param::kFilmOffsetX, 0.25);
  camera->Data().Set(param::kFilmOffsetY, -0.5);
  view_.SetSceneCamera(camera);
  // A picture shifted by a quarter of its width and half its height has its centre here.
  EXPECT_EQ(view_.WorldToScreen({12.5, 12.5, 100}), Vector(100, 50, 100));
  camera->Remove();
  EXPECT_EQ(view_.SceneCamera(), nullptr);
}

TEST_F(ViewportTest, PicksFrontToBack) {
  // The far cube goes in first, so a list in the document's order would fail the check.
  Object* far = AddCube({0, 0, 500}, 20);
  Object* near = AddCube({0, 0, 200}, 10);
  EXPECT_THAT(view_.Pick(100, 50), ElementsAre(near, far));
  near->editor_visibility = Visibility::kOff;
  EXPECT_THAT(view_.Pick(100, 50), ElementsAre(far));
  EXPECT_THAT(view_.Pick(5, 5), IsEmpty());
}

TEST_F(ViewportTest, ADeformedObjectIsWhereItsShapeIs) {
  Object* cube = AddCube({0, 0, 200}, 10);
  auto bent = NewPolygonObject(3, 1);
  // The points are relative to the cube. At depth 200 one unit is one pixel, so the triangle
  // covers x from 150 to 190: pixel 160 meets it, while pixel 100, where the cube itself would be,
  // does not.
  bent->Points() = {{50, -20, 0}, {50, 20, 0}, {90, 0, 0}};
  bent->Polygons() = {{0, 1, 2, 2}};
  std::vector<std::unique_ptr<Object>> roots;
  roots.push_back(std::move(bent));
  cube->SetDeformCache(std::move(roots));
  EXPECT_THAT(view_.Pick(100, 50), IsEmpty());
  EXPECT_THAT(view_.Pick(160, 50), ElementsAre(cube));
}

TEST_F(ViewportTest, BodiesCoverWhatIsBehindThem) {
  AddCube({0, 0, 200}, 50);
  view_.SetPen(Vector(1, 0, 0));
  // At depth 300 the line runs from about x = 33 to 167. The cube's front, at depth 175, covers
  // about 71 to 129, so pixel 60 shows the line and pixel 100 the cube.
  view_.Line({-100, 0, 300}, {100, 0, 300});
  view_.DrawOnScreen();
  // Pen, transparency and the choice of space apply to what is drawn afterwards, so the red line
  // stays opaque.
  view_.SetTransparency(-128);
  view_.SetPen(Vector(0, 1, 0));
  const Vector square[] = {{0, 80, 0}, {20, 80, 0}, {20, 100, 0}, {0, 100, 0}};
  view_.Polygon(square);
  const auto picture = view_.Paint();
  ASSERT_TRUE(picture);
  EXPECT_GT(picture->Pixel(60, 50).r, 200) << "beside the cube";
  EXPECT_LT(picture->Pixel(100, 50).r, 200) << "behind the cube";
  EXPECT_NEAR(picture->Pixel(10, 90).g, 175, 10) << "half of the green over the background";
}

TEST_F(ViewportTest, PaintsManyQuadsAtOnce) {
  // A strip from behind the camera to the wall, and a second one over its far part.
  const auto strip = [](double near, double far, const ColouredQuads::Light& light) {
    ColouredQuads quads;
    quads.corners = std::make_shared<const std::vector<Vector>>(
        std::vector<Vector>{{-50, -10, near}, {50, -10, near}, {50, -10, far}, {-50, -10, far}});
    quads.colours.assign(4, light);
    return std::make_shared<const ColouredQuads>(quads);
  };
  // This strip starts behind the camera and has to be cut before it is projected, as a division by
  // a negative depth would turn it over.
  view_.Quads(strip(-100, 400, {0.5, 0, 0}));
  view_.Quads(strip(60, 400, {0, 0.5, 0}));
  const auto picture = view_.Paint();
  // Light of 0.5 raised to 1/2.2 is 0.73, which is 186 of 255. Row 95 meets the floor at a depth
  // of about 44, before the second strip begins at 60; row 70 meets it near 100, where both lie.
  EXPECT_NEAR(picture->Pixel(100, 95).r, 186, 1) << "half the light looks brighter than half the byte";
  EXPECT_NEAR(picture->Pixel(100, 70).g, 186, 1) << "the later one covers the earlier one";
  EXPECT_EQ(picture->Pixel(100, 70).r, 0);
}

TEST_F(ViewportTest, APanelCoversWhatIsDrawnIntoTheWorldAfterIt) {
  view_.DrawOnScreen();
  view_.SetPen({1, 0, 0});
  view_.Polygon(std::array<Vector, 4>{{{90, 40, 0}, {110, 40, 0}, {110, 60, 0}, {90, 60, 0}}});
  view_.DrawInWorld();
  view_.SetPen({0, 1, 0});
  // At depth 50 this square reaches 80 pixels from the middle and fills the frame's height, so it
  // would hide the panel if the later drawing won. Row 35 lies above the panel and shows the
  // green.
  view_.Polygon(std::array<Vector, 4>{{{-20, -20, 50}, {-20, 20, 50}, {20, 20, 50}, {20, -20, 50}}});
  const auto picture = view_.Paint();
  EXPECT_EQ(picture->Pixel(100, 50).r, 255);
  EXPECT_EQ(picture->Pixel(100, 35).g, 255);
}

TEST_F(ViewportTest, OneSidedQuadsAreSeenFromWhereTheyRunClockwise) {
  // Seen from the camera: lower left, upper left, upper right, lower right, which is clockwise.
  // Swapping the second and fourth corners runs the same square the other way round.
  const Vector corners[] = {{-20, -20, 50}, {-20, 20, 50}, {20, 20, 50}, {20, -20, 50}};
  for (const bool is_turned : {false, true}) {
    ColouredQuads quads;
    quads.one_sided = true;
    std::vector<Vector> placed(std::begin(corners), std::end(corners));
    if (is_turned) std::swap(placed[1], placed[3]);
    quads.corners = std::make_shared<const std::vector<Vector>>(std::move(placed));
    quads.colours.assign(4, {0, 1, 0});
    view_.Clear();
    view_.Quads(std::make_shared<const ColouredQuads>(quads));
    EXPECT_EQ(view_.Paint()->Pixel(100, 50) == (Rgb8{0, 255, 0}), !is_turned);
  }
}

TEST_F(ViewportTest, PaintsWhatReachesFarBeyondThePicture) {
  view_.DrawOnScreen();
  // Lower edges that are level but for a hair: they meet the row below them beyond any whole number.
  for (const double slope : {1e-9, -1e-9}) {
    // The lower edge falls 2e-9 over 180 pixels. Half a pixel further down it would be met 4.5e10
    // pixels to the side, more than a 32-bit integer holds.
    const Vector roof[] = {{10, 60 + slope, 0}, {190, 60 - slope, 0}, {100, 0, 0}};
    view_.Polygon(roof, std::array{Vector(1, 0, 0)});
  }
  view_.SetPen(Vector(0, 1, 0));
  view_.Line({-1e20, 80, 0}, {1e20, 80, 0});
  const auto picture = view_.Paint();
  EXPECT_EQ(picture->Pixel(100, 30), (Rgb8{255, 0, 0}));
  EXPECT_NE(picture->Pixel(100, 70).r, 255);
  EXPECT_EQ(picture->Pixel(3, 80), (Rgb8{0, 255, 0}));
  EXPECT_EQ(picture->Pixel(197, 80), (Rgb8{0, 255, 0}));
}

TEST_F(ViewportTest, ACameraBeyondTheWorldSeesNothing) {
  Object* cube = AddCube({0, 0, 200}, 50);
  const Rgb8 background = view_.Paint()->Pixel(100, 5);
  // 1e19 is more than a signed 64-bit integer holds, 1e38 is close to the end of float, and the
  // square of 1e300 is infinite even in double.
  for (const double far : {-1e19, -1e38, -1e300}) {
    view_.editor_camera.off = {0, 0, far};
    EXPECT_EQ(view_.Paint()->Pixel(100, 5), background) << far;
    EXPECT_THAT(view_.Pick(100, 50), IsEmpty()) << far;
  }
  view_.editor_camera = {};
  // The giant lies straight behind the near cube but is too far away to be picked, and it must not
  // disturb the pick of the near one.
  AddCube({0, 0, 1e38}, 1e37);
  EXPECT_THAT(view_.Pick(100, 50), ElementsAre(cube));
}

TEST_F(ViewportTest, ShowsMaterialsOnWhatTheyCover) {
  Object* cube = AddCube({0, 0, 200}, 50);
  Material* material = document_.InsertMaterial(NewMaterial());
  material->SetChannel(material_channel::kColour, false);
  material->SetChannel(material_channel::kLuminance, true);
  Shader* shader = material->InsertShader(NewShader(type::kColourShader));
  shader->Data().Set(param::kShaderValue, Vector(0, 0, 1));
  material->Data().Set(param::kMaterialLuminanceShader, Link(shader));
  Tag* tag = cube->InsertTag(NewTextureTag(material));
  EXPECT_EQ(view_.Paint()->Pixel(100, 50), (Rgb8{0, 0, 255})) << "luminous: as bright as it is";

  // Thrown from a camera beside the view, it only reaches what that camera sees.
  Object* camera = document_.InsertObject(NewObject(type::kCamera));
  // Ten times the focal length shows a tenth of the width. On the cube's front at depth 175 that
  // is 17.5 units around x = 10, or about pixels 101 to 121, so 111 is reached and 95 is not.
  camera->Data().Set(param::kFocalLength, 36.0 * 10);
  camera->SetPosition({10, 0, 0});
  tag->Data().Set(param::kTextureProjection, kCameraProjection);
  tag->Data().Set(param::kTextureCamera, Link(camera));
  const auto picture = view_.Paint();
  const Rgb8 reached = picture->Pixel(111, 50), beside = picture->Pixel(95, 50);
  EXPECT_GT(reached.b, beside.b + 40);
  EXPECT_EQ(reached.r, beside.r);
}

TEST_F(ViewportTest, HandlesFollowTheirConstraint) {
  struct Case {
    Handle handle;
    Vector mouse, expected;
  };
  const Vector ahead{0, 0, 100};
  // Half a unit to the pixel at depth 100: 50 pixels right are 25 units, 20 up are 10. The radial
  // handle is pulled 15 up, but its radius of 10 holds it on the circle.
  const Case cases[] = {
      {{ahead, {1, 0, 0}, {}, 100, Handle::kLinear}, {150, 50, 0}, {25, 0, 100}},
      {{ahead, {0, 0, 1}, {}, 100, Handle::kFree}, {150, 30, 0}, {25, 10, 100}},
      {{ahead, {0, 0, 1}, ahead, 10, Handle::kRadial}, {100, 20, 0}, {0, 10, 100}},
  };
  Object* object = document_.InsertObject(NewObject(type::kNull));
  for (const Case& c : cases) {
    const Vector solved = SolveHandle(*object, c.handle, c.mouse, view_);
    EXPECT_NEAR((solved - c.expected).Length(), 0, 1e-9) << c.handle.kind;
  }
}

TEST(RayCollider, GivesEachPolygonOnce) {
  auto mesh = NewPolygonObject(8, 0);
  mesh->Points() = {{0, 0, 5}, {1, 0, 5}, {1, 1, 5}, {0, 1, 5}, {0, 0, 9}, {1, 0, 9}, {1, 1, 9}, {0, 1, 9}};
  // The farther square comes first, so hits in polygon order would fail: the near one, polygon 1,
  // has to lead the list.
  mesh->Polygons() = {{4, 5, 6, 7}, {0, 1, 2, 3}};
  RayCollider collider;
  ASSERT_TRUE(collider.Init(*mesh));
  // Through the diagonals, where both triangles of a quadrilateral meet.
  const auto hits = collider.Intersect({0.5, 0.5, 0}, {0, 0, 1});
  ASSERT_EQ(hits.size(), 2u);
  EXPECT_EQ(hits[0].polygon, 1);
  EXPECT_EQ(hits[1].point, Vector(0.5, 0.5, 9));
  EXPECT_EQ(collider.Nearest({0.5, 0.5, 0}, {0, 0, 1})->distance, 5);
  EXPECT_FALSE(collider.Nearest({0.5, 0.5, 0}, {0, 0, 1}, 4));

  // The collider keeps what it built from the mesh until the mesh sends kUpdate. Whoever edits
  // points or polygons directly has to send it, or rays go on hitting the old shape.
  mesh->Polygons().clear();
  EXPECT_TRUE(collider.Init(*mesh)) << "still the old one";
  mesh->Send(message::kUpdate);
  EXPECT_FALSE(collider.Init(*mesh));
}

}  // namespace
}  // namespace host
