/*
 * Checks ReportProjectorView against machines that a registered generator really builds. The
 * projector gets its parameters, the document is evaluated, and the reported units are compared
 * with the children of the projector's cache. The steps edit one document in turn, so later
 * expectations rest on values set earlier. The document sits in an inner scope so that it is gone
 * before the registrations are forgotten.
 */
#include "report/report_projector_view.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "headless/program.h"
#include "host/document.h"
#include "projector/rig/projector_hierarchy.h"
#include "scene/convert.h"
#include "scene/small_objects.h"

namespace halvo {
namespace {

class BuildsItsRig : public host::GeneratorPlugin {
 public:
  host::BuildResult Build(host::Object& projector, const host::BuildHelp* help) override {
    if (!projector.NeedsRebuild(help)) return host::BuildResult::KeepCache();
    auto rig = BuildProjectorHierarchy(projector, nullptr, nullptr).root;
    // This offset and the half turn exist only in the built rig, so they show in a built unit's
    // global position but in none of the parameters set below.
    rig->SetPosition({0, 0, 7});
    rig->SetRotation({std::numbers::pi, 0, 0});
    return rig;
  }
};

void ExpectNear(const Vector3D& actual, const Vector3D& expected) {
  EXPECT_LT((actual - expected).Length(), 1e-9) << actual.x << ", " << actual.y << ", " << actual.z;
}

TEST(ReportProjectorView, MachinesStandWhereTheyWereBuilt) {
  host::RegisterGenerator({.id = kCustomProjectorType, .flags = host::plugin_flag::kGenerator},
                          std::make_unique<BuildsItsRig>);
  {
    host::Document document;
    host::Object* projector = document.InsertObject(host::NewObject(kCustomProjectorType));
    projector->SetLocal(host::RotationFromHpb({1.5 * std::numbers::pi, 0, 0}));
    host::Container& data = projector->Data();
    data.Set(param::kSource, 1);
    data.Set(param::kScreenWidth, 200.0);
    data.Set(param::kShiftV, 0.1);
    data.Set(param::kProjectorPoint, host::Vector(1, 2, 3));

    auto view = ReportProjectorView(projector, nullptr);
    ASSERT_TRUE(view && view->units_view.size() == 1);
    EXPECT_FALSE(view->multi_machine);
    // 1.5 pi is 270 degrees, which is reported as -90.
    EXPECT_NEAR(view->orientation.heading_deg, -90, 1e-9);
    // The projector's own turn must not move this point.
    ExpectNear(view->units_view[0].position, {1, 2, 3});

    data.Set(param::kStacking, true);
    data.Set(param::kStackUnits, 1);
    data.Set(param::kStackUnitsCross, 2);
    data.Set(param::kBodyWidth, 60.0);
    data.Set(param::kMatrixH, 1000);
    data.Set(param::kMatrixV, 500);
    // The generator keeps its cache unless NeedsRebuild says otherwise, so the edit is flagged
    // before evaluating.
    projector->MarkChanged(host::change::kData);
    document.Evaluate();
    view = ReportProjectorView(projector, nullptr);
    EXPECT_TRUE(view->multi_machine && view->circle_usable);
    EXPECT_FALSE(view->stack_fits);  // without any lens shift
    ASSERT_EQ(view->units_view.size(), 2u);
    // Units are compared in step with the cache's children, so both must have the same order.
    const host::Object* unit = projector->Cache()->FirstChild();
    for (const StackUnitView& machine : view->units_view) {
      ExpectNear(machine.position, FromHost(unit->Global().off));
      EXPECT_TRUE(machine.clamped_h && machine.clamped_v);
      // Two bodies 60 wide stand 30 to either side of the middle, and a shift of 0.1 on a width of
      // 200 is 20.
      EXPECT_NEAR(machine.miss_distance, std::hypot(30, 20), 0.1);
      unit = unit->Next();
    }

    // A flag that was stored counts, whatever the geometry says.
    data.Set(param::kOneShiftServesAll, true);
    view = ReportProjectorView(projector, nullptr);
    EXPECT_TRUE(view->stack_fits);
    EXPECT_FALSE(view->units_view[0].clamped);
    // A machine that wasn't built stands in its cell.
    const Vector3D built = view->units_view[1].position;
    projector->Cache()->LastChild()->Remove();
    ExpectNear(ReportProjectorView(projector, nullptr)->units_view[1].position, built);

    EXPECT_FALSE(ReportProjectorView(projector->Cache(), nullptr));
    EXPECT_FALSE(ReportProjectorView(nullptr, nullptr));
  }
  host::ForgetRegistrations();
}

}  // namespace
}  // namespace halvo
