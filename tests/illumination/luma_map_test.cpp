#include <gmock/gmock.h>

#include <cmath>

#include "host/bitmap.h"
#include "host/gradient.h"
#include "host/render.h"
#include "illumination/luma/luma_legend.h"
#include "illumination/luma/luma_overlay.h"
#include "illumination/luma/luma_video_post.h"
#include "illumination/scene_lux.h"
#include "projector/stage.h"

namespace halvo {
namespace {

using host::Vector;

constexpr double kWall = 600;
constexpr double kPictureLux = 5000.0 / 9;  // 5000 lumens on 4 m x 2.25 m

// A projector at the origin throws its picture on a wall. The map is a grey ramp from 0 to 1000 lux.
class LumaMapTest : public testing::Test {
 protected:
  LumaMapTest() {
    projector_.Edit(param::kFreeFromTarget, true);
    projector_.Edit(param::kOpticsMode, int32_t{1});
    projector_.Edit(param::kThrowRatio, 1.5);
    projector_.Edit(param::kScreenWidth, 400.0);
    projector_->SetLocal({});
    Add({{-500, -500, kWall}, {-500, 500, kWall}, {500, 500, kWall}, {500, -500, kWall}});
    post_ = document_->ActiveRenderSettings().InsertVideoPost(host::NewVideoPost(kLumaMapType));
    host::Gradient ramp;
    ramp.knots = {{.colour = Vector(0), .position = 0}, {.colour = Vector(1), .position = 1}};
    post_->SetParameter(luma_param::kGradient, host::MakeValue(ramp));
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
    for (int32_t i = 0; i + 3 < static_cast<int32_t>(mesh->Points().size()); i += 4) {
      mesh->Polygons().push_back({i, i + 1, i + 2, i + 3});
    }
    auto* added = static_cast<host::PolygonObject*>(document_->InsertObject(std::move(mesh)));
    document_->Evaluate();
    return added;
  }
  host::View& View() { return document_->ActiveView(); }

  void Draw() {
    View().Clear();
    DrawLumaMapOverlay(overlay_, document_.get(), &View());
  }
  double ProbeAt(const Vector& point) {
    LuxEvaluator probe;
    EvaluateLuxAtPoint(probe, *document_, point, true);
    return probe.total;
  }
  // Of the cell around a point of the wall.
  double OverlayAt(const Vector& point) {
    Draw();
    for (const auto& tile : overlay_.map.tiles) {
      for (const LumaCell& cell : tile->cells) {
        const auto [left, right] = std::minmax(cell[0].place.x, cell[2].place.x);
        const auto [low, high] = std::minmax(cell[0].place.y, cell[2].place.y);
        const bool around = left <= point.x && point.x <= right && low <= point.y && point.y <= high &&
                            std::abs(cell[0].place.z - kWall) < 3;
        if (around) return (cell[0].lux + cell[1].lux + cell[2].lux + cell[3].lux) / 4;
      }
    }
    return -1;
  }
  double RenderAt(const Vector& point) {
    const auto picture = host::Bitmap::Create(300, 300);
    EXPECT_EQ(host::RenderDocument(*document_, {}, *picture), host::kRenderOk);
    const Vector pixel = View().WorldToScreen(point);
    return picture->Pixel(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).r / 255.0 * 1000;
  }
  void ExpectLux(const Vector& point, double lux) {
    const double one_percent = lux * 0.01;
    EXPECT_NEAR(ProbeAt(point), lux, one_percent) << point.x;
    EXPECT_NEAR(OverlayAt(point), lux, one_percent) << point.x;
    EXPECT_NEAR(RenderAt(point), lux, one_percent) << point.x;
  }

  Stage stage_;
  const bool registered_ = RegisterLumaMapVideoPost();
  std::unique_ptr<host::Document> document_ = std::make_unique<host::Document>();
  ProjectorOnStage projector_{*document_};
  host::VideoPost* post_ = nullptr;
  LumaMapOverlay overlay_;
};

TEST_F(LumaMapTest, ProbeOverlayAndRenderSeeTheSameLight) {
  ExpectLux({130, 60, kWall}, kPictureLux);
  ExpectLux({250, 60, kWall}, 0);

  // Another machine stands in the light, without any of its own.
  ProjectorOnStage other(*document_);
  other.Edit(param::kFreeFromTarget, true);
  other.Edit(param::kLamp, false);
  other->SetLocal({.off = {0, 0, 400}});
  document_->Evaluate();
  ExpectLux({5, 5, kWall}, 0);
  ExpectLux({130, 60, kWall}, kPictureLux);
  other->SetLocal({.off = {0, 900, 400}});
  ExpectLux({5, 5, kWall}, kPictureLux);
}

TEST_F(LumaMapTest, AnUnchangedSceneIsNotMeasuredAgain) {
  Draw();
  const LumaStatistics first = overlay_.statistics;
  EXPECT_GT(first.measured_tiles, 0);
  EXPECT_EQ(first.maps_rebuilt, 1);
  document_->Evaluate();
  Draw();
  EXPECT_EQ(overlay_.statistics.rebuilds, first.rebuilds);
  post_->EditParameter(luma_param::kOpacity, 0.5);
  Draw();
  EXPECT_EQ(overlay_.statistics.rebuilds, first.rebuilds + 1);
  EXPECT_EQ(overlay_.statistics.measured_tiles, 0);
  EXPECT_EQ(overlay_.statistics.maps_rebuilt, 0);
  projector_.Edit(param::kScreenWidth, 300.0);
  Draw();
  EXPECT_GT(overlay_.statistics.measured_tiles, 0);
  View().Data().Set(kShowLumaMap, false);
  Draw();
  EXPECT_TRUE(overlay_.map.tiles.empty());
  EXPECT_TRUE(View().Primitives().empty());
}

TEST_F(LumaMapTest, AShadowFollowsEveryPointOfAMesh) {
  // Cards beside the beam, more than are compared one by one at every drawing.
  std::vector<Vector> points;
  for (int i = 0; i < 20; ++i) {
    for (const auto& [x, y] : {std::pair(0, 0), {0, 20}, {20, 20}, {20, 0}}) {
      points.push_back({400.0 + x, y - 10.0, 300.0 - i});
    }
  }
  host::PolygonObject* cards = Add(std::move(points));
  EXPECT_NEAR(OverlayAt({1, 1, kWall}), kPictureLux, 6);
  cards->Points()[1] = {-100, -400, 300};
  cards->Points()[2] = {-100, 400, 300};
  cards->Send(host::message::kUpdate);
  cards->MarkChanged(host::change::kData);
  EXPECT_EQ(OverlayAt({1, 1, kWall}), 0);
}

TEST_F(LumaMapTest, ProjectorsLeaveTheColoursToTheMap) {
  projector_.Edit(param::kShowScreen, true);
  projector_.Edit(param::kDrawUnselected, true);
  const auto fills = [&] {
    View().Draw();
    return std::ranges::any_of(View().Primitives(),
                               [](const auto& drawn) { return drawn.bitmap != nullptr; });
  };
  EXPECT_FALSE(fills());
  View().Data().Set(kShowLumaMap, false);
  EXPECT_TRUE(fills());
}

TEST_F(LumaMapTest, TheLegendIsTakenByItsFaceOrItsCorner) {
  View().frame = {0, 0, 999, 999};
  const LumaLegendPlace place = LumaLegendLayout(View(), PrefLumaHudPlacement());
  const int right = static_cast<int>(place.x + place.width),
            bottom = static_cast<int>(place.y + place.height);
  EXPECT_EQ(place.width, 112);
  EXPECT_EQ(place.height, 160 + 32);
  EXPECT_EQ(LumaLegendHitTest(View(), right - 50, bottom - 50), LumaLegendHit::kMove);
  EXPECT_EQ(LumaLegendHitTest(View(), right + 2, bottom + 2), LumaLegendHit::kResize);
  EXPECT_EQ(LumaLegendHitTest(View(), right + 3, bottom + 3), LumaLegendHit::kNone);
}

}  // namespace
}  // namespace halvo
