// Operations that walk the whole sample database, or whose answers depend on the machine.
#include <gmock/gmock.h>

#include "parity/lot_test.h"
#include "parity/replay/lots.h"

namespace halvo::parity {
namespace {

class DatabaseLotsTest : public LotTest {
 protected:
  // The entry of a list whose member has that value.
  static json Entry(const json& list, const char* key, const json& value) {
    // The first match wins. An entry that lacks the key makes at() throw, while a value that is
    // not found fails the test and gives null.
    for (const json& entry : list) {
      if (entry.at(key) == value) return entry;
    }
    ADD_FAILURE() << "no " << key << " " << value;
    return json();
  }
};

TEST_F(DatabaseLotsTest, AccessoriesAreScannedWithEveryLens) {
  const json scan = CalcParityLotL7("DbScan", {});
  std::size_t combinations = 0;
  for (const json& model : scan["models"]) {
    for (const json& lens : model["lenses"]) combinations += lens["builds"].size();
  }
  // The total that the scan reports has to agree with the builds that it lists.
  EXPECT_EQ(scan["combos"], combinations);

  // Without accessories: nothing, the older switch, the custom frame, and something unknown in both places.
  const json plain = Entry(scan["models"], "projector", 1);
  EXPECT_EQ(plain["lenses"].size(), 2);
  // One each for nothing, the older switch and the custom frame, and two for the unknown one,
  // which is tried as frame and as accessory: 1 + 1 + 1 + 2. The older switch is second.
  EXPECT_EQ(plain["lenses"][0]["builds"].size(), 5);
  EXPECT_EQ(plain["lenses"][0]["builds"][1]["build"]["stack_frame_choice"], 1);

  // A frame (1) and a cap (5) give the choices 0, 1, 1001, 1005 and 988654 for the frame, and 0, 1005, 1001
  // and 988654 for the accessory.
  const json stacked = Entry(scan["models"], "projector", 3);
  const json& builds = stacked["lenses"][0]["builds"];
  // The 4 are the frame's choices other than 0, the 3 those of the accessory. The frame's choices
  // start at index 2, so index 3 is the second of them, 1001. The indexes below rest on this,
  // hence the assertion.
  ASSERT_EQ(builds.size(), 2 + 4 + 3 + 1);
  EXPECT_TRUE(builds[0]["build"].contains("body_zones"));
  EXPECT_FALSE(builds[1]["build"].contains("body_zones"));
  const json& with_frame = builds[3];
  ASSERT_EQ(with_frame["frame_choice"], 1001);
  const json& built = with_frame["build"]["frame"];
  EXPECT_EQ(built["label"], "Orion stacking frame");
  EXPECT_EQ(built["max_table"], 3);
  EXPECT_GT(built["np"], 0);
  // The same choice is answered twice, as built and as refreshed. The two are not alike: np and
  // the lens are 0 in the refreshed answer, which still reports a mesh.
  const json& refreshed = with_frame["stack"]["frame"];
  EXPECT_EQ(refreshed["has_mesh"], true);
  EXPECT_EQ(refreshed["np"], 0);
  EXPECT_EQ(with_frame["build"]["lens"], 4);  // the default one
  EXPECT_EQ(with_frame["stack"]["lens"], 0);

  // The mirror lens collides with frame and cap.
  const json mirror = Entry(stacked["lenses"], "lens", 2);
  EXPECT_EQ(mirror["builds"][0]["build"]["caps"].size(), 0);
  // Index 3 is again the build with frame 1001, so the first clash is the frame itself.
  EXPECT_EQ(mirror["builds"][3]["build"]["clashing"][0]["is_frame"], true);
}

TEST_F(DatabaseLotsTest, NamesAndTextsAreScannedOverFixedGrids) {
  const json scan = CalcParityLotL8("DbScan", {});
  // The sizes pin down the grids: a changed step or limit shows here before single values are
  // looked at.
  const auto size = [&](const char* list, const char* member) { return scan[list][member].size(); };
  EXPECT_EQ(size("db", "projectors"), 10);
  EXPECT_EQ(size("db", "catalogues"), 3 + 3);
  EXPECT_EQ(size("pg", "colours"), 415);
  EXPECT_EQ(size("pg", "mids"), 585);
  EXPECT_EQ(size("pg", "ratios"), 14);
  EXPECT_EQ(size("pg", "renames"), 800);
  EXPECT_EQ(size("pg", "splits"), 800);
  EXPECT_EQ(size("am", "graduation"), 585);
  EXPECT_EQ(scan["gradient"].size(), 105);
  EXPECT_EQ(scan["lux_text"].size(), 17);
  EXPECT_EQ(scan["ranges"].size(), 90);
  EXPECT_EQ(scan["ranges"][0], json::parse(R"({"in": [-1.0, 0.0, 0.0, false], "out": [0.0, 1.0]})"));
  EXPECT_EQ(scan["solo"].size(), 31);
  // With the first of two on solo, the second is the one that is muted.
  EXPECT_EQ(scan["solo"][4], json::parse(R"({"solo": [true, false], "muted": [false, true]})"));
  EXPECT_EQ(scan["groups"].size(), 30);
  EXPECT_EQ(scan["groups"].back()["name"], "Façade.1");
  EXPECT_EQ(scan["pg"]["gauge"][401], "0.00");
  // A computed fraction, so it is compared with a margin and not exactly.
  EXPECT_NEAR(scan["pg"]["mids"][0].get<double>(), 0.2, 1e-15);
  // 16:10, as the info tab, a test card and the info sheet write it.
  EXPECT_EQ(scan["pg"]["ratios"][1], json::parse(R"(["16:10", "8:5", "16/10"])"));

  const json projector = Entry(scan["db"]["projectors"], "id", 3);
  EXPECT_EQ(projector["names"].size(), 3 + 5);
  EXPECT_EQ(projector["names"][0]["full"], "Aurivex Orion 12");
  EXPECT_EQ(projector["info_ratio"], "16:10");
}

TEST_F(DatabaseLotsTest, SheetsAndPicksAreScannedForEveryLens) {
  const json scan = CalcParityLotL12("DbScan", {});
  EXPECT_EQ(scan["brands"]["labels"], json({"Aurivex", "Kestrune", "Solmira"}));
  // A model that the database lacks is still answered, with a sheet that says so, and does not end
  // the scan.
  EXPECT_EQ(scan["unknown_model"][0]["has_projector"], false);
  EXPECT_EQ(scan["unknown_model"][1]["has_projector"], false);

  const json model = Entry(scan["models"], "id", 3);
  EXPECT_EQ(model["windows"].size(), 5);
  EXPECT_EQ(model["picks"].size(), 1 + 5 + 1);       // no lens, its lenses, a foreign one
  EXPECT_EQ(model["sheets"].size(), 1 + 5 + 1 + 2);  // the same, the custom frame, two accessories
  EXPECT_EQ(model["catalog"], json({4, 1.2}));
  EXPECT_EQ(model["lumens"], 12500);
  // The last pick asks for the foreign lens, at index 1 + 5. It is answered with lens 4, the
  // default of this projector.
  EXPECT_EQ(model["picks"][6]["lens_id"], 4);
}

TEST_F(DatabaseLotsTest, TheGaugeIsScannedOnFourScreens) {
  const json scan = GeneratorLotL14("DbScan", {});
  // Fatal, like the other size checks here, because the lines that follow index into these lists.
  ASSERT_EQ(scan["models"].size(), 10);
  const json model = Entry(scan["models"], "id", 3);
  EXPECT_EQ(model["relations"], 5);
  ASSERT_EQ(model["sets"].size(), 4);
  const json& set = model["sets"][0];
  EXPECT_EQ(set["windows"].size(), 5);
  ASSERT_EQ(set["layouts"].size(), 9);
  // Each of the nine layouts is scanned with two scales, and below with a pick for each of the
  // five windows.
  EXPECT_EQ(set["scales"].size(), 2 * 9);
  EXPECT_EQ(set["picks"].size(), 5 * 9);
  // The second ratio is the lowest that there is, at the lower end of the upright track.
  const json& lowest = set["layouts"][1];
  EXPECT_EQ(lowest["tr"], lowest["g"][0]);
  EXPECT_EQ(lowest["pos"], lowest["track"][3]);
  EXPECT_EQ(lowest["slots"].size(), 5);

  // Twelve inputs with a free lens, then twelve with a locked one: index 11 is the last of the
  // first half and 12 the first of the second.
  ASSERT_EQ(model["recalcs"].size(), 24);
  EXPECT_EQ(model["recalcs"][11]["in"], json::parse(R"([false, "Pixel", 6.0])"));
  EXPECT_EQ(model["recalcs"][12]["in"], json::parse(R"([true, "SW", 0.4])"));
  // 6 m for a picture of 4 m.
  EXPECT_EQ(model["recalcs"][0]["tr"], 1.5);
  EXPECT_EQ(model["recalcs"][0]["lens"], 4);
  // With a free lens the scale shows a band for each of the projector's five lenses.
  EXPECT_EQ(model["recalcs"][0]["scale"]["bands"].size(), 5);
  EXPECT_EQ(model["recalcs"][12]["scale"]["bands"].size(), 1) << "a locked lens stands alone";

  // Takes the database away from the shared service, so it has to come after all the scans that
  // need one. This lot then throws instead of giving an empty answer.
  quern::SharedDatabaseService().SetDatabaseCandidates({});
  EXPECT_THROW(GeneratorLotL14("DbScan", {}), std::runtime_error);
}

TEST_F(DatabaseLotsTest, TheEnvironmentIsToldWithoutAServer) {
  const json snapshot = CalcParityLotL10("Env", {});
  EXPECT_EQ(snapshot["db"]["found"], true);
  EXPECT_EQ(snapshot["db"]["loaded"], true);
  EXPECT_EQ(snapshot["db"]["resolved"], quern::DefaultProjectorDatabasePath().string());
  EXPECT_EQ(snapshot["db"]["projectors"], 10);
  EXPECT_EQ(snapshot["db"]["brands"], 3);
  // Only the end of the address is compared, so the test does not depend on the server's name.
  EXPECT_THAT(snapshot["feed"]["beta"].get<std::string>(), testing::EndsWith("/api/downloads/db/test"));
  // Without a root path the check gives up with this error, so the answer is the same on a machine
  // without a network.
  EXPECT_EQ(snapshot["version_check"]["ok"], false);
  EXPECT_EQ(snapshot["version_check"]["error"], "Plugin root path is not set.");
  EXPECT_EQ(snapshot["cycles"].size(), 3 + 3);
  EXPECT_EQ(snapshot["cycles"][0]["items"].size(), 10);

  const json model = Entry(snapshot["models"], "id", 3);
  // Its only frame is found among its own accessories and among all.
  const json frame = json::parse(
      R"({"accessory": 1, "ref": "OF-1", "label": "Orion stacking frame", "table": 3, "ceiling": 2})");
  EXPECT_EQ(model["frames"], json::array({frame, frame}));
  EXPECT_EQ(model["accessories"].size(), 6);
  const json mirror = Entry(model["accessories"], "lens", 2);
  // 1 and 5 are the frame and the cap, the same two that clash with the mirror lens in the scan of
  // builds.
  EXPECT_EQ(mirror["rows"], json::parse(R"([[1, "Collides"], [5, "Collides"]])"));

  const json update = CalcParityLotL10("ForceUpdate", {});
  EXPECT_EQ(update["ok"], false);
  // The update fails before it waits for anything, and the database already loaded keeps its ten
  // projectors.
  EXPECT_EQ(update["waited_ms"], 0);
  EXPECT_EQ(update["error"], "Plugin root path is not set.");
  EXPECT_EQ(update["projectors"], 10);

  quern::SharedDatabaseService().SetDatabaseCandidates({});
  const json empty = CalcParityLotL10("Env", {});
  // Unlike the gauge's lot, this one answers without a database too, but leaves out the parts that
  // would be read from it, such as the models.
  EXPECT_EQ(empty.size(), 3);
  EXPECT_EQ(empty["db"]["found"], false);
  EXPECT_EQ(empty["db"]["resolved"], "");
}

}  // namespace
}  // namespace halvo::parity
