// Operations that load a scene: the sample hall, where three projectors light one wall.
#include <gmock/gmock.h>

#include "host/application.h"
#include "parity/lot_test.h"
#include "parity/replay/lots.h"
#include "paths.h"

namespace halvo::parity {
namespace {

using SceneLotsTest = LotTest;
const json kHall{{"path", HALVO_SOURCE_DIR "/res/scenes/hall.scene"}};

TEST_F(SceneLotsTest, ASceneIsProbedInEveryBeam) {
  const json report = GeneratorLotL4("Scene", kHall);
  EXPECT_FALSE(host::ActiveDocument());
  ASSERT_EQ(report["projectors"].size(), 3);

  // 12500 lm on 3.2 m x 2 m, 4.8 m away, shifted up by 70 cm.
  const json& projector = report["projectors"][0];
  EXPECT_EQ(projector["cone"]["sw"], 320);
  EXPECT_EQ(projector["cone"]["world"]["off"], json({-370, 100, -480}));
  EXPECT_EQ(projector["draw"]["screen"],
            json::parse("[[-160, 170, -480], [160, 170, -480], [160, -30, -480], [-160, -30, -480]]"));
  EXPECT_EQ(projector["draw"]["apexes"].size(), 0);
  EXPECT_EQ(projector["handle"]["position"], json({0, 170, 480}));

  ASSERT_EQ(projector["probes"].size(), 140);
  int hits = 0;
  for (const json& probe : projector["probes"]) {
    hits += probe[0].get<bool>();
    EXPECT_NEAR(probe[1], probe[3], 1e-9 * probe[1].get<double>());
  }
  EXPECT_EQ(hits, 4 * 5 * 3);
  const json& centre = projector["probes"][2 * 35 + 3 * 5 + 2];
  EXPECT_NEAR(centre[1], 12500 / 6.4, 1e-9);
  EXPECT_NEAR(centre[2], std::hypot(480, 70), 1e-9);

  ASSERT_EQ(projector["meter"].size(), 6);
  EXPECT_EQ(projector["meter"][1]["occlusion"], true);
  EXPECT_NEAR(projector["meter"][1]["total"], 12500 / 6.4, 1e-9);

  // Two piled machines reach one picture.
  const json& stack = report["projectors"][1]["draw"];
  ASSERT_EQ(stack["apexes"].size(), 2);
  EXPECT_EQ(stack["apexes"][0]["c"], stack["far"]);

  // The pictures on a wall that stands half a centimetre behind the screens.
  const auto grown = [](double width, double distance) {
    return width * width * 0.625 * 1e-4 * std::pow((distance + 0.5) / distance, 2);
  };
  EXPECT_NEAR(report["lit_area"]["area"], grown(320, 480) + grown(330, 620) + grown(320, 420), 1e-6);
}

TEST_F(SceneLotsTest, AProjectorsOwnPartsOnlyBlockOtherLight) {
  const json report = GeneratorLotL18("OcclusionScene", kHall);
  ASSERT_EQ(report["projectors"].size(), 3);
  for (const json& projector : report["projectors"]) {
    const json& own = projector["occluded_as_emitter"];
    const json& all = projector["occluded_no_emitter"];
    ASSERT_EQ(own.size(), 315);
    ASSERT_EQ(all.size(), 315);
    int only_by_itself = 0;
    for (std::size_t i = 0; i < own.size(); ++i) {
      EXPECT_LE(own[i].get<bool>(), all[i].get<bool>());
      only_by_itself += own[i] != all[i];
    }
    EXPECT_GT(only_by_itself, 0) << "behind the lens stands the machine";
    EXPECT_TRUE(own[8 * 35 + 3 * 5 + 2].get<bool>()) << "behind the wall";
    EXPECT_FALSE(own[7 * 35 + 3 * 5 + 2].get<bool>()) << "on the screen";
    EXPECT_EQ(projector["meter"].size(), 14);
  }
}

}  // namespace
}  // namespace halvo::parity
