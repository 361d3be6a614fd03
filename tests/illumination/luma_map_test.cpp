/*
 * Checks that three ways of telling the light on a surface agree: a probe at one point, the map
 * drawn over the viewport and the rendered picture. The fixture sets up a projector, a wall and a
 * grey ramp; ProbeAt asks for the number, OverlayAt interpolates in the map's cells, and RenderAt
 * turns a pixel back into lux through the ramp. The tests put objects in the light, or edit the
 * scene and see whether the map follows without needless measuring. The last two cover the
 * legend's place and where the mouse takes hold of it.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <tuple>

#include "host/bitmap.h"
#include "host/gradient.h"
#include "host/material.h"
#include "host/render.h"
#include "illumination/luma/luma_legend.h"
#include "illumination/luma/luma_overlay.h"
#include "illumination/luma/luma_video_post.h"
#include "illumination/scene_lux.h"
#include "projector/stage.h"
#include "projector/state/lit_cone.h"
#include "projector/view/shift_card.h"
#include "scene/convert.h"

namespace halvo {
namespace {

using host::Vector;

// In centimetres: the screen width of 400 set below is the 4 m of the next line.
constexpr double kWall = 600;
constexpr double kPictureLux = 5000.0 / 9;  // 5000 lumens on 4 m x 2.25 m

// A projector at the origin throws its picture on a wall. The map is a grey ramp from 0 to 1000 lux.
class LumaMapTest : public testing::Test {
 protected:
  LumaMapTest() {
    projector_.Edit(param::kFreeFromTarget, true);
    projector_.Edit(param::kOpticsMode, int32_t{1});
    // 1.5 times the width of 400 is 600, so the picture has its nominal size exactly at the wall.
    projector_.Edit(param::kThrowRatio, 1.5);
    projector_.Edit(param::kScreenWidth, 400.0);
    projector_->SetLocal({});
    // The corners run clockwise as seen from the projector, so the wall faces it. A later test
    // turns a wall round on purpose.
    Add({{-500, -500, kWall}, {-500, 500, kWall}, {500, 500, kWall}, {500, -500, kWall}});
    post_ = document_->ActiveRenderSettings().InsertVideoPost(host::NewVideoPost(kLumaMapType));
    host::Gradient ramp;
    ramp.knots = {{.colour = Vector(0), .position = 0}, {.colour = Vector(1), .position = 1}};
    post_->SetParameter(luma_param::kGradient, host::MakeValue(ramp));
    // With an automatic range the ramp's ends would follow the scene, and RenderAt could no longer
    // turn a grey into lux.
    post_->SetParameter(luma_param::kAutoRange, false);
    post_->SetParameter(luma_param::kShowUnlit, true);
    View().Data().Set(kShowLumaMap, true);
    View().frame = {0, 0, 299, 299};
    View().editor_camera = {};
    View().editor_camera.off = {300, 100, -100};
  }

  host::PolygonObject* Add(std::vector<Vector> points) {
    auto mesh = host::NewPolygonObject(0, 0);
    mesh->Points() = std::move(points);
    // Each four points in a row make a polygon of their own that shares no points with its
    // neighbours; a remainder of fewer than four is left unused.
    for (int32_t i = 0; i + 3 < static_cast<int32_t>(mesh->Points().size()); i += 4) {
      mesh->Polygons().push_back({i, i + 1, i + 2, i + 3});
    }
    auto* added = static_cast<host::PolygonObject*>(document_->InsertObject(std::move(mesh)));
    document_->Evaluate();
    return added;
  }
  host::View& View() { return document_->ActiveView(); }

  void Draw() {
    // The overlay adds to what the view already holds, so the drawing before has to go first.
    View().Clear();
    DrawLumaMapOverlay(overlay_, document_.get(), &View());
  }
  // Looks straight at a point of a surface from closely before it.
  void LookAt(const Vector& point, const Vector& normal) {
    // The up direction must not run along the line of sight, so a floor, whose normal is y, takes
    // z instead. For the wall, with normal (0, 0, -1), the camera looks along z with x to its
    // right. This holds for normals along an axis, which are the ones used here.
    const Vector up = std::abs(normal.y) > 0.5 ? Vector(0, 0, 1) : Vector(0, 1, 0);
    View().editor_camera = {point + normal * 4, Cross(up, -normal), up, -normal};
  }

  double ProbeAt(const Vector& point) {
    LuxEvaluator probe;
    EvaluateLuxAtPoint(probe, *document_, point, true);
    return probe.total;
  }
  // Of the cell on that point, as seen from where the normal points; 0 where there is none.
  double OverlayAt(const Vector& point, const Vector& normal = {0, 0, -1}) {
    Draw();
    double lux = 0;
    for (const auto& tile : overlay_.map.tiles) {
      for (const LumaCell& cell : tile->cells) {
        // A cell has four corners with a value each; it is taken as two triangles that share the
        // diagonal from corner 0 to corner 2.
        for (const auto& [a, b, c] :
             {std::tie(cell[0], cell[1], cell[2]), std::tie(cell[0], cell[2], cell[3])}) {
          const Vector3D across = Cross(b.place - a.place, c.place - a.place);
          const double area = Dot(across, FromHost(normal));  // doubled
          // Negative for triangles that face away from the viewer, so the far side of a thin board
          // isn't mistaken for its front. It also drops those without area, by which the shares
          // below would be divided.
          if (area < 1e-9) continue;
          const Vector3D p = FromHost(point);
          // Twice the area of the triangle between an edge and the point, as a part of the whole
          // one. That is the weight of the corner opposite the edge: 1 at the corner, 0 on the
          // edge, a third for each in the middle.
          const auto share = [&](const LumaSample& from, const LumaSample& to) {
            return Dot(Cross(to.place - from.place, p - from.place), FromHost(normal)) / area;
          };
          const double of_a = share(b, c), of_b = share(c, a), of_c = share(a, b);
          // Inside, no weight is negative; the slack keeps points on a shared edge from falling
          // between two triangles. The distance to the plane rules out surfaces in front of or
          // behind the point.
          const bool is_on =
              std::min({of_a, of_b, of_c}) >= -1e-9 && std::abs(Dot(p - a.place, FromHost(normal))) < 1e-3;
          if (is_on) lux = of_a * a.lux + of_b * b.lux + of_c * c.lux;
        }
      }
    }
    return lux;
  }
  double RenderAt(const Vector& point, const Vector& normal = {0, 0, -1}) {
    LookAt(point, normal);
    const auto picture = host::Bitmap::Create(30, 30);
    EXPECT_EQ(host::RenderDocument(*document_, {}, *picture), host::kRenderOk);
    // The ramp is linear from black at 0 to white at 1000, so red 128 reads as about 502 lux. One
    // step of the byte is nearly 4 lux, which stays within one percent of kPictureLux.
    return picture->Pixel(15, 15).r / 255.0 * 1000;
  }
  void ExpectLux(const Vector& point, double lux) {
    // For darkness the margin is 0 as well, so all three have to give exactly 0.
    const double one_percent = lux * 0.01;
    EXPECT_NEAR(ProbeAt(point), lux, one_percent) << point.x;
    EXPECT_NEAR(OverlayAt(point), lux, one_percent) << point.x;
    EXPECT_NEAR(RenderAt(point), lux, one_percent) << point.x;
  }
  host::Object* AddBox(const Vector& centre, const Vector& size) {
    host::Object* box = document_->InsertObject(host::NewObject(host::type::kCube));
    box->Data().Set(host::param::kCubeSize, size);
    box->SetPosition(centre);
    document_->Evaluate();
    return box;
  }

  Stage stage_;
  // Members are set up in this order, and the constructor's body, which makes the video post, runs
  // after them all: the registration has to come first. The projector is declared after its
  // document, so it is destroyed before it.
  const bool registered_ = RegisterLumaMapVideoPost();
  std::unique_ptr<host::Document> document_ = std::make_unique<host::Document>();
  ProjectorOnStage projector_{*document_};
  host::VideoPost* post_ = nullptr;
  LumaMapOverlay overlay_;
};

TEST_F(LumaMapTest, ProbeOverlayAndRenderSeeTheSameLight) {
  // The picture reaches 200 to either side of the middle, so x = 130 lies in it and x = 250 beside
  // it.
  ExpectLux({130, 60, kWall}, kPictureLux);
  ExpectLux({250, 60, kWall}, 0);

  // Another machine stands in the light, without any of its own.
  ProjectorOnStage other(*document_);
  // Light for (5, 5) on the wall passes depth 400 at about (3, 3), where this machine stands;
  // light for (130, 60) passes at about (87, 40), clear of it.
  other.Edit(param::kFreeFromTarget, true);
  other.Edit(param::kLamp, false);
  other->SetLocal({.off = {0, 0, 400}});
  document_->Evaluate();
  ExpectLux({5, 5, kWall}, 0);
  ExpectLux({130, 60, kWall}, kPictureLux);
  // Moved without a call of Evaluate, unlike above, and the shadow has to be gone all the same.
  other->SetLocal({.off = {0, 900, 400}});
  ExpectLux({5, 5, kWall}, kPictureLux);
}

// Everybody who tells the light says the same at the same point, and it is what rays from every lens say.
TEST_F(LumaMapTest, ShadowsAreTheSameForEverybody) {
  constexpr Vector kToLens(0, 0, -1), kFromLens(0, 0, 1), kUp(0, 1, 0);
  struct Reading {
    const char* what;
    Vector point;
    Vector normal;  // to who looks at it
    double share;   // of the light in the open
  };
  struct Situation {
    std::function<void()> build;
    std::vector<Reading> readings;
  };
  const auto raise_lens = [&](double height) { projector_->SetPosition({0, height, 0}); };
  const Situation situations[] = {
      {[&] {
         // The front lies 395 away, so its half width of 50 grows to about 76 on the wall: x = 20
         // is in the shadow and x = 100 outside it.
         AddBox({0, 0, 400}, {100, 60, 10});
       },
       {{"front of a flat", {20, 10, 395}, kToLens, 1},
        {"back of a flat", {20, 10, 405}, kFromLens, 0},
        {"wall behind a flat", {20, 10, kWall}, kToLens, 0},
        {"wall beside its shadow", {100, 10, kWall}, kToLens, 1}}},
      {[&] {
         // The board fills depths 591 to 593, just 7 before the wall. Its half width of 50 grows
         // to less than 51, so x = 55 must already be lit: a map that smooths over coarse cells or
         // pushes shadows away from surfaces fails here.
         AddBox({0, 0, kWall - 8}, {100, 60, 2});
       },
       {{"wall behind a board that nearly touches it", {20, 10, kWall}, kToLens, 0},
        {"back of the board", {20, 10, kWall - 7}, kFromLens, 0},
        {"wall beside the board", {55, 10, kWall}, kToLens, 1}}},
      {[&] {
         // The floor's top is at y = 0 and the lens 10 above it. At depth 333 the light comes in
         // at less than two degrees, where a surface easily seems to shade itself.
         raise_lens(10);
         AddBox({0, -10, 300}, {1000, 20, 600});
       },
       {{"floor near a low lens", {3, 0, 80}, kUp, 1},
        {"floor halfway", {31, 0, 333}, kUp, 1},
        {"floor before the wall", {97, 0, 581}, kUp, 1}}},
      {[&] {
         // These corners run the other way round than the fixture's wall. The side towards the
         // lens has to be lit, and the wall has to block the light, whichever way its polygons
         // face.
         Add({{-500, -500, 500}, {500, -500, 500}, {500, 500, 500}, {-500, 500, 500}});
       },
       {{"wall whose polygons face away", {20, 10, 500}, kToLens, 1},
        {"wall behind it", {20, 10, kWall}, kToLens, 0}}},
      {[&] {
         // Eight sides, 40 cm thick.
         std::vector<Vector> points;
         const auto edge = [](int i, double y) {
           // The half step turns a flat side to the lens. Its surface is 20 times the cosine of
           // 22.5 degrees, about 18.5, from the axis, which gives the depths of the front and back
           // readings. The shadow on the wall ends near x = 28, between the readings at 20 and 40.
           const double angle = (i + 0.5) * std::numbers::pi / 4;
           return Vector(20 * std::sin(angle), y, 400 - 20 * std::cos(angle));
         };
         for (int i = 0; i < 8; ++i) {
           for (const Vector& p : {edge(i, -300), edge(i, 300), edge(i + 1, 300), edge(i + 1, -300)})
             points.push_back(p);
         }
         Add(std::move(points));
       },
       {{"front of a column", {2, 10, 400 - 20 * std::cos(std::numbers::pi / 8)}, kToLens, 1},
        {"back of a column", {2, 10, 400 + 20 * std::cos(std::numbers::pi / 8)}, kFromLens, 0},
        {"wall behind a column", {20, 10, kWall}, kToLens, 0},
        {"wall beside its shadow", {40, 10, kWall}, kToLens, 1}}},
      {[&] {
         projector_.Edit(param::kStackUnits, int32_t{2});
         projector_.Edit(param::kStackPitch, 60.0);
         projector_.Edit(param::kStacking, true);
         raise_lens(0);
         const auto machines = LitMachineCones(*projector_);
         // ASSERT_EQ leaves this function alone, not the test; it keeps the lines below from
         // reaching for a second machine that isn't there.
         ASSERT_EQ(machines.size(), 2u);
         EXPECT_NEAR(std::abs(machines[0].frame.off.y - machines[1].frame.off.y), 60, 1e-6);
         EXPECT_NEAR(ProbeAt({20, 10, kWall}), 2 * kPictureLux, 1e-6) << "both machines, in the open";
         // The rail reaches 10 up and down from the first machine's lens, and the second lens is
         // 60 away. So one of two equal shares is lost, which leaves 0.5.
         AddBox(ToHost(machines[0].frame.off) + Vector(0, 0, 30), {200, 20, 2});
       },
       {{"wall behind a rail before one machine of two", {20, 10, kWall}, kToLens, 0.5}}},
  };
  for (const Situation& situation : situations) {
    // Objects inserted without a predecessor go to the front of the list. Whatever stands before
    // this one at the end belongs to the situation and is removed, so that the next one starts
    // with the bare wall.
    const host::Object* const before = document_->FirstObject();
    situation.build();
    document_->Evaluate();
    for (const auto& [what, point, normal, share] : situation.readings) {
      LuxEvaluator open;
      EvaluateLuxAtPoint(open, *document_, point, false);
      // The light without shadows is what each reading is divided by, so a point that the picture
      // doesn't reach would prove nothing.
      ASSERT_GT(open.total, 100) << what;
      // The render's ramp ends at 1000 lux.
      post_->SetParameter(luma_param::kMaximumLux, 2 * open.total);
      EXPECT_NEAR(ProbeAt(point) / open.total, share, 1e-6) << what;
      EXPECT_NEAR(OverlayAt(point, normal) / open.total, share, 0.01) << what;
      // The ramp now ends at twice the open light, so full light comes out as half grey: 500 /
      // 1000 * 2 is a share of 1. A step of the byte is then less than 0.008, within the margin.
      EXPECT_NEAR(RenderAt(point, normal) / 1000 * 2, share, 0.01) << what;
    }
    while (document_->FirstObject() != before) document_->FirstObject()->Remove();
    raise_lens(0);
    document_->Evaluate();
  }
}

TEST_F(LumaMapTest, AnUnchangedSceneIsNotMeasuredAgain) {
  Draw();
  const LumaStatistics first = overlay_.statistics;
  EXPECT_GT(first.measured_tiles, 0);
  EXPECT_EQ(first.maps_rebuilt, 1);
  // Evaluating a document in which nothing has changed must not count as a change.
  document_->Evaluate();
  Draw();
  EXPECT_EQ(overlay_.statistics.rebuilds, first.rebuilds);
  // Opacity alters how the map looks but not the light: it is put together once more from the
  // values already measured. A new screen width, further down, changes the light and has to be
  // measured.
  post_->EditParameter(luma_param::kOpacity, 0.5);
  Draw();
  EXPECT_EQ(overlay_.statistics.rebuilds, first.rebuilds + 1);
  EXPECT_EQ(overlay_.statistics.measured_tiles, 0);
  EXPECT_EQ(overlay_.statistics.maps_rebuilt, 0);
  projector_.Edit(param::kScreenWidth, 300.0);
  Draw();
  EXPECT_GT(overlay_.statistics.measured_tiles, 0);
  // Switching the map off has to drop its tiles as well as its drawing, or old values would still
  // be there.
  View().Data().Set(kShowLumaMap, false);
  Draw();
  EXPECT_TRUE(overlay_.map.tiles.empty());
  EXPECT_TRUE(View().Primitives().empty());
}

TEST_F(LumaMapTest, AShadowFollowsEveryPointOfAMesh) {
  // Cards beside the beam, more than are compared one by one at every drawing.
  std::vector<Vector> points;
  // Twenty cards from x = 400 to 420 near depth 300, where the beam reaches only 100 to the side.
  for (int i = 0; i < 20; ++i) {
    for (const auto& [x, y] : {std::pair(0, 0), {0, 20}, {20, 20}, {20, 0}}) {
      points.push_back({400.0 + x, y - 10.0, 300.0 - i});
    }
  }
  host::PolygonObject* cards = Add(std::move(points));
  EXPECT_NEAR(OverlayAt({1, 1, kWall}), kPictureLux, 6);
  // Two corners of the first card are pulled across the beam and the other 78 points stay put, so
  // the change shows only to someone who looks at the points themselves. Light for (1, 1) passes
  // this depth at (0.5, 0.5), now inside the card.
  cards->Points()[1] = {-100, -400, 300};
  cards->Points()[2] = {-100, 400, 300};
  // The points were written directly, so the mesh has to be told, and its change marked, before
  // the next drawing.
  cards->Send(host::message::kUpdate);
  cards->MarkChanged(host::change::kData);
  EXPECT_EQ(OverlayAt({1, 1, kWall}), 0);
}

TEST_F(LumaMapTest, ProjectorsLeaveTheColoursToTheMap) {
  projector_.Edit(param::kShowScreen, true);
  projector_.Edit(param::kDrawUnselected, true);
  // A primitive with a bitmap stands for a projector's own picture on its screen. It has to be
  // absent while the map is shown and back once the map is off.
  const auto fills = [&] {
    View().Draw();
    return std::ranges::any_of(View().Primitives(),
                               [](const auto& drawn) { return drawn.bitmap != nullptr; });
  };
  EXPECT_FALSE(fills());
  View().Data().Set(kShowLumaMap, false);
  EXPECT_TRUE(fills());
}

// A slide that a camera throws shines through everything.
TEST_F(LumaMapTest, NothingShinesWhereNoLightComes) {
  // Other objects may stand before the wall, so the loop steps on to the first polygon object; the
  // constructor has put one there, so it ends.
  host::Object* wall = document_->FirstObject();
  while (wall->Type() != host::type::kPolygon) wall = wall->Next();
  host::Material* slide = document_->InsertMaterial(host::NewMaterial());
  slide->SetChannel(host::material_channel::kColour, false);
  slide->SetChannel(host::material_channel::kLuminance, true);
  slide->SetParameter(host::param::kMaterialLuminance, Vector(1));
  host::Object* camera = document_->InsertObject(host::NewObject(host::type::kCamera));
  auto tag = host::NewTextureTag(slide);
  tag->Data().Set(host::param::kTextureProjection, host::kCameraProjection);
  tag->Data().Set(host::param::kTextureCamera, host::Link(camera));
  wall->InsertTag(std::move(tag));
  // The box's half width of 30 at depth 395 throws a shadow of about 46 to each side, so (20, 10)
  // on the wall gets no light from the projector, while the slide still shows there.
  AddBox({0, 0, 400}, {60, 60, 10});
  post_->SetParameter(luma_param::kShowUnlit, false);
  const Vector dark(20, 10, kWall);
  LookAt(dark, {0, 0, -1});
  const auto seen = [&] { return View().Paint()->Pixel(150, 150).r; };
  View().Clear();
  // Taken before the overlay is drawn, as the measure both for the darkening and for the map at
  // opacity 0.
  const int with_slide = seen();
  Draw();
  const int with_map = seen();
  EXPECT_LT(with_map, with_slide - 30);
  const double rendered = RenderAt(dark);
  post_->SetParameter(luma_param::kOpacity, 0.0);
  EXPECT_LT(rendered, RenderAt(dark) - 100);
  Draw();
  EXPECT_EQ(seen(), with_slide) << "the map isn't shown";
}

TEST_F(LumaMapTest, TheLegendGivesWayToTheCards) {
  View().frame = {0, 0, 1599, 899};
  const LumaLegendPlace alone = LumaLegendLayout(View(), {});
  projector_.Edit(param::kDrawUnselected, true);
  projector_.Edit(param::kShowCard, true);
  const HudCardGrid cards = LayoutHudCards(View(), 1);
  // Makes sure that the cards really cover the legend's former place; otherwise it would have no
  // reason to move and the checks below would say nothing.
  ASSERT_TRUE(cards.IsOnCard(alone.x + 50, alone.y + 50));
  const LumaLegendPlace place = LumaLegendLayout(View(), {});
  EXPECT_EQ(place.x, alone.x);
  EXPECT_LT(place.y + place.height, cards.Centre(0).y - cards.half_width - cards.header);
  // The height is given as a share of the free range, not of the frame: 0.5 has to be the middle
  // between the lowest and highest y that the cards leave.
  EXPECT_EQ(LumaLegendLayout(View(), {1, 0.5, 1}).y, LumaLegendLayout(View(), {1, 0.5, 1}).range.lowest_y +
                                                         0.5 * (place.range.highest_y - place.range.lowest_y))
      << "it is out of their way";
}

TEST_F(LumaMapTest, TheLegendIsTakenByItsFaceOrItsCorner) {
  View().frame = {0, 0, 999, 999};
  const LumaLegendPlace place = LumaLegendLayout(View(), PrefLumaHudPlacement());
  const int right = static_cast<int>(place.x + place.width),
            bottom = static_cast<int>(place.y + place.height);
  EXPECT_EQ(place.width, 112);
  EXPECT_EQ(place.height, 160 + 32);
  // The corner's grip reaches a little beyond the legend: 2 pixels outside still resize it, 3 no
  // longer do, and 50 pixels inside is the face that moves it.
  EXPECT_EQ(LumaLegendHitTest(View(), right - 50, bottom - 50), LumaLegendHit::kMove);
  EXPECT_EQ(LumaLegendHitTest(View(), right + 2, bottom + 2), LumaLegendHit::kResize);
  EXPECT_EQ(LumaLegendHitTest(View(), right + 3, bottom + 3), LumaLegendHit::kNone);
}

}  // namespace
}  // namespace halvo
