// Every figure of the placement against the rig that the projector has built.
#include "report/document/scene_data.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "engine/stack/stack_grid.h"
#include "host/document.h"
#include "host/ids.h"
#include "projector/stage.h"
#include "rules/report/report_tables.h"
#include "scene/convert.h"
#include "scene/rig_search.h"
#include "text/numbers.h"

namespace halvo {
namespace {

constexpr double kDegree = std::numbers::pi / 180;

// The machine's axes as a rigger would find them, from the angles and what the legend says of them.
struct Machine {
  // Angles of zero give forward +Z, right +X and up +Y. A heading of 90 degrees turns forward to
  // -X. The bank is applied last and only to the right axis: at 90 degrees it points straight
  // down, while the level axes stay unbanked because the machines' offsets are measured along
  // them.
  explicit Machine(const ReportProjectorRow& row) {
    const double h = row.heading * kDegree, p = row.pitch * kDegree, b = row.bank * kDegree;
    forward = Vector3D{-std::sin(h) * std::cos(p), std::sin(p), std::cos(h) * std::cos(p)};
    level_right = Vector3D{std::cos(h), 0, std::sin(h)};
    level_up = Cross(forward, level_right);
    right = level_right * std::cos(b) - level_up * std::sin(b);
  }
  Vector3D forward, level_right, level_up, right;
};

void ExpectNear(const Vector3D& actual, const Vector3D& expected, double tolerance) {
  EXPECT_LT((actual - expected).Length(), tolerance)
      << actual.x << ", " << actual.y << ", " << actual.z << " instead of " << expected.x << ", "
      << expected.y << ", " << expected.z;
}

// Reads the size of the picture as printed in the first row of the placement table. The cell is
// found by its position, so a column added before it shifts the index.
std::string PrintedPicture(const ReportScene& scene) {
  return MakeReportTable({.kind = BlockKind::kTable, .table_source = TableSource::kPlacement}, scene)
      .rows[0]
      .cells[10]
      .text;
}

TEST(ReportOfScene, SaysHowMachinesWereBuilt) {
  constexpr std::int32_t kWithoutStackData = 1;  // its machines are as far apart as its body is high
  // Declared before the documents, so it outlives those made in the loop.
  const Stage stage;
  for (const double bank : {0.0, 30.0, 90.0, 180.0, -90.0}) {
    SCOPED_TRACE(bank);
    host::Document document;
    ProjectorOnStage projector(document, kWithoutStackData);
    // Heading and pitch are both nonzero, so swapped axes or a wrong sign can't cancel out. The
    // bank stays zero here because it comes from its own parameter below, in radians.
    projector->SetLocal(host::RotationFromHpb({0.6, -0.2, 0}));
    projector.Edit(param::kScreenWidth, 600.0);
    projector.Edit(param::kStacking, true);
    projector.Edit(param::kStackUnits, 2);
    projector.Edit(param::kStackUnitsCross, 2);
    projector.Edit(param::kBanking, bank * kDegree);

    const ReportScene scene = CollectReportScene(document);
    const ReportProjectorRow& row = scene.projectors.at(0);
    const Machine printed(row);
    ASSERT_EQ(row.machines.size(), 4u);
    Vector3D middle;
    // Four machines weigh a quarter each, so this is the centre of the two by two stack, from
    // which the offsets are counted.
    for (const ReportRigMachine& machine : row.machines) middle = middle + machine.lens_exit * 0.25;
    for (std::size_t i = 0; i < row.machines.size(); ++i) {
      const ReportRigMachine& machine = row.machines[i];
      StackCellPlacement cell;
      cell.row = machine.row;
      cell.column = machine.column;
      // The built unit is looked up by row and column, so the comparison doesn't depend on the
      // order in which the machines are listed.
      const host::Object* const unit = FindStackUnit(*projector->Cache(), cell);
      ASSERT_TRUE(unit);
      // A body looks along its own -Z axis.
      const host::Matrix built = unit->Global();
      ExpectNear(printed.forward, -FromHost(built.v3), 1e-6);
      // Looking along -Z with the same up direction reverses the right side as well, hence the
      // minus on both axes.
      ExpectNear(printed.right, -FromHost(built.v1), 1e-6);
      ExpectNear(machine.lens_exit, FromHost(built.off), 1e-6);
      // The offsets must lead to the lens along the level axes even when the rig is banked. With a
      // bank of 30 degrees, offsets counted along the banked right axis would miss it.
      ExpectNear(middle + printed.level_right * machine.offset_x + printed.level_up * machine.offset_y,
                 FromHost(built.off), 1e-6);
      // The projector's page names the same lens shift.
      EXPECT_THAT(projector.Text(param::kFirstMachineText + static_cast<std::int32_t>(i)),
                  testing::AllOf(testing::HasSubstr(quern::FixedText(std::abs(machine.shift_h), 2) + " %  V"),
                                 testing::EndsWith(quern::FixedText(std::abs(machine.shift_v), 2) + " %")));
    }

    const double width = projector.Real(param::kSolvedWidth), height = projector.Real(param::kSolvedHeight);
    // Only a quarter turn either way swaps width and height in print. At 30 or 180 degrees they
    // keep their places.
    const bool on_side = std::abs(bank) == 90;
    std::string picture = quern::FixedText((on_side ? height : width) / 100, 2) + " \u00d7 " +
                          quern::FixedText((on_side ? width : height) / 100, 2);
    // The table prints a decimal comma and metres, so a solved width of 600 reads 6,00.
    std::replace(picture.begin(), picture.end(), '.', ',');
    EXPECT_EQ(PrintedPicture(scene), picture);
  }
}

TEST(ReportOfScene, NamesALensThatWasChosenAutomatically) {
  const Stage stage;
  host::Document document;
  ProjectorOnStage projector(document, kOrion12);
  projector.Edit(param::kLensId, std::int32_t{0});
  // The row is copied, since the scene it comes from is a temporary that ends with this statement.
  const ReportProjectorRow row = CollectReportScene(document).projectors.at(0);
  // With the lens id at 0, the row must still name a concrete lens and carry its throw range.
  EXPECT_EQ(row.lens, "Orion standard zoom");
  EXPECT_GT(row.throw_max, row.throw_min);
}

TEST(ReportOfScene, LooksDifferentInAnotherLight) {
  const Stage stage;
  host::Document document;
  host::Object* const light = document.InsertObject(host::NewObject(host::type::kLight));
  // The scene is collected anew on each call, so a change to the document between two calls can
  // show.
  const auto look = [&] { return CollectReportScene(document).cameras.front().look; };
  const std::uint64_t before = look();
  // An unchanged document must give the same value twice, or the difference expected below would
  // prove nothing.
  EXPECT_EQ(look(), before);
  light->SetPosition({0, 300, 0});
  EXPECT_NE(look(), before);
}

TEST(ReportOfScene, ViewportLooksDifferentThroughAnotherLens) {
  const Stage stage;
  host::Document document;
  host::Object* const camera = document.InsertObject(host::NewObject(host::type::kCamera));
  // The link makes the active view look through this camera, so that a change of its focal length
  // reaches the view.
  document.ActiveView().SetSceneCamera(host::Link(camera));
  const auto look = [&] { return CollectReportScene(document).cameras.at(1).look; };
  const std::uint64_t before = look();
  camera->SetParameter(host::param::kFocalLength, 85.0);
  EXPECT_NE(look(), before);
}

}  // namespace
}  // namespace halvo
