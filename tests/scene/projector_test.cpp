/*
 * Puts a projector into a headless document and checks how placement, mapped cameras, protection
 * tags and stored parameters act on it. The fixture registers a small generator, inserts it below
 * a moved parent, adds a camera that maps the built one, evaluates and then synchronises. That
 * order matters, because the built camera exists only once the generator has run. The tests then
 * move the axis or change data, and read the outcome from global positions and the data container.
 */
#include <gtest/gtest.h>

#include "drawing/handle_icons.h"
#include "headless/program.h"
#include "host/document.h"
#include "host/registration.h"
#include "rules/projector/parameters.h"
#include "scene/mapped_cameras.h"
#include "scene/placement.h"
#include "scene/projector_name.h"
#include "scene/projector_values.h"
#include "scene/protection_tag.h"

namespace halvo {
namespace {

using host::Matrix;
using host::Vector;

void ExpectNear(const Vector& actual, const Vector& expected) {
  EXPECT_LT((actual - expected).Length(), 1e-9) << actual.x << ", " << actual.y << ", " << actual.z;
}

// Builds a camera that stands off the rig's origin.
class RigWithCamera : public host::GeneratorPlugin {
 public:
  host::BuildResult Build(host::Object& object, const host::BuildHelp* help) override {
    if (!object.NeedsRebuild(help)) return host::BuildResult::KeepCache();
    auto rig = host::NewObject(host::type::kNull);
    host::Object* camera = rig->InsertFirst(host::NewObject(host::type::kCamera));
    camera->SetName("ProjectorCamera");
    camera->SetPosition({0, 0, 5});
    camera->Data().Set(host::param::kFocalLength, 54.0);
    return rig;
  }
};

// A projector that looks along the world's X axis, below a parent that has moved, with a camera that maps it.
class ProjectorInScene : public testing::Test {
 protected:
  ProjectorInScene() {
    host::RegisterGenerator({.id = kCustomProjectorType, .flags = host::plugin_flag::kGenerator},
                            std::make_unique<RigWithCamera>);
    host::Object* parent = document.InsertObject(host::NewObject(host::type::kNull));
    parent->SetPosition({10, 20, 30});
    projector = parent->InsertFirst(host::NewObject(kCustomProjectorType));
    // After the empty offset come the directions of local x, y and z. Local z points along world
    // x, so the camera built at (0, 0, 5) ends up at x = 10 + 5 = 15, with y and z as in the
    // parent.
    projector->SetLocal({{}, {0, 0, -1}, {0, 1, 0}, {1, 0, 0}});
    // Width times throw ratio gives the distance to the screen, 200 * 2 = 400, on which the
    // expected positions below rest.
    projector->Data().Set(param::kScreenWidth, 200.0);
    projector->Data().Set(param::kThrowRatio, 2.0);
    projector->Data().Set(param::kOpticsMode, 2);
    mapped = projector->InsertFirst(host::NewObject(host::type::kCamera));
    MarkModuleNode(*mapped);
    document.Evaluate();
    SyncMappedCameras(*projector);
  }
  // The objects go first, while the generator they were made from is still registered.
  ~ProjectorInScene() override {
    while (host::Object* object = document.FirstObject()) object->Remove();
    host::ForgetRegistrations();
  }

  // Holds wherever the projector's own axis has been moved: the built rig and the mapped camera
  // must not follow it.
  void ExpectRigInPlace() {
    ExpectNear(projector->Cache()->Global().off, {10, 20, 30});
    ExpectNear(mapped->Global().off, {15, 20, 30});
  }

  host::Document document;
  host::Object* projector;
  host::Object* mapped;
  PlacementState state;
};

TEST_F(ProjectorInScene, AMappedCameraFollowsTheBuiltOne) {
  ExpectRigInPlace();
  EXPECT_EQ(mapped->Data().GetReal(host::param::kFocalLength), 54);

  const Matrix place = mapped->Local();
  mapped->SetPosition(place.off + Vector(5e-5, 0, 0));
  SyncMappedCameras(*projector);
  EXPECT_NE(mapped->Local(), place);  // too little to write
  mapped->Data().Set(param::kCameraNumber, 7);
  // Moves the camera away from its mapped place first, so that a write by the next call would
  // show.
  mapped->SetPosition({});
  SyncMappedCameras(*projector);
  EXPECT_EQ(mapped->Position(), Vector());  // there is no such camera
}

TEST_F(ProjectorInScene, TheAxisMovesAndTheRigStays) {
  // The screen lies 400 in front of the rig, so the axis goes to 10 + 400 = 410 on x.
  SolvePlacement(state, *projector, nullptr, placement_handle::kScreenPoint);
  ExpectNear(projector->Global().off, {410, 20, 30});
  ExpectRigInPlace();

  const auto stored = ReadStoredPlacement(projector->Data());
  ASSERT_TRUE(stored && stored->screen_point);
  // While the axis is away at the screen, the record carries a held rig origin; the return to
  // kProjector below has to clear it.
  EXPECT_EQ(stored->held_rig_origin, stored->position);
  EXPECT_EQ(stored->handle, placement_handle::kScreenPoint);

  SolvePlacement(state, *projector, nullptr, placement_handle::kProjector);
  ExpectNear(projector->Global().off, {10, 20, 30});
  ExpectRigInPlace();
  EXPECT_FALSE(ReadStoredPlacement(projector->Data())->held_rig_origin);

  // Without a record the body is 110 cm deep.
  SolvePlacement(state, *projector, nullptr, placement_handle::kBodyBack);
  // Half of the depth lies behind the rig's origin: 10 - 110 / 2 = -45.
  ExpectNear(projector->Global().off, {-45, 20, 30});
  ExpectRigInPlace();
}

TEST_F(ProjectorInScene, ATypedDistanceMovesItTowardsTheScreen) {
  SolvePlacement(state, *projector, nullptr, placement_handle::kHalfway);
  // Distances that differ by 1e-7 count as equal, so nothing is applied and the call says so.
  EXPECT_FALSE(ApplyTargetPlacement(state, *projector, nullptr, 300, 300 + 1e-7));
  EXPECT_TRUE(ApplyTargetPlacement(state, *projector, nullptr, 300, 400));
  // The screen stays at 10 + 400 = 410, so a distance of 300 puts the projector at 410 - 300 =
  // 110. The throw ratio is kept and the width follows from it: 300 / 2 = 150.
  ExpectNear(projector->Global().off, {110, 20, 30});
  const host::Container& data = projector->Data();
  EXPECT_DOUBLE_EQ(data.GetReal(param::kDistance), 300);
  EXPECT_DOUBLE_EQ(data.GetReal(param::kScreenWidth), 150);
  EXPECT_EQ(data.GetReal(param::kThrowRatio), 2);
}

TEST_F(ProjectorInScene, FreeFromItsTargetOnlyTheDistanceChanges) {
  projector->Data().Set(param::kFreeFromTarget, true);
  EXPECT_TRUE(ApplyTargetPlacement(state, *projector, nullptr, 0.5, std::nullopt));
  // The distance has a lower bound: the 0.5 asked for is stored as 1.
  EXPECT_EQ(projector->Data().GetReal(param::kDistance), 1);
  EXPECT_EQ(projector->Position(), Vector());
}

TEST_F(ProjectorInScene, ItMayBeTurnedButNotScaled) {
  EnsureTagSwitchesOfObject(*projector);
  host::Tag* tag = projector->FindTag(host::type::kProtectionTag);
  EXPECT_EQ(tag->Data().GetInt(host::param::kProtectScale), 1);
  tag->Data().Set(host::param::kProtectRotation, 1);
  // The copy is made while rotation is locked. The second call resets the first protection tag
  // only, and a further one keeps its own settings.
  host::Tag* second = projector->InsertTag(host::CopyOf(*tag), tag);
  EnsureTagSwitchesOfObject(*projector);
  EXPECT_EQ(tag->Data().GetInt(host::param::kProtectRotation), 0);
  EXPECT_EQ(second->Data().GetInt(host::param::kProtectRotation), 1);
}

TEST_F(ProjectorInScene, WithoutACatalogueItKeepsItsName) {
  projector->SetName("Left");
  projector->Data().Set(param::kProjectorId, 3);
  ApplyAutoName(*projector, false);
  EXPECT_EQ(projector->Name(), "Left");
  // No automatic name is recorded either, so the container doesn't claim that "Left" was
  // generated.
  EXPECT_FALSE(projector->Data().Has(param::kAutoName));
}

TEST(ProjectorValues, OnlyChangesAreStored) {
  host::Container data;
  data.Set(param::kScreenWidth, 300.0);
  data.Set(param::kShownShiftH, 0.5);
  const ProjectorParameters before = ReadParameters(data);
  EXPECT_EQ(before.screen_width, 300);
  EXPECT_EQ(before.shown_shift_h, 0.5);
  EXPECT_FALSE(before.shown_shift_v || before.one_shift_serves_all);

  ProjectorParameters after = before;
  EXPECT_FALSE(StoreChanges(data, before, after));
  after.shown_shift_h.reset();
  after.frame_fitted_to = {1, 2, 3};
  after.one_shift_serves_all = false;
  EXPECT_TRUE(StoreChanges(data, before, after));
  // Two entries to begin with, less the shift that was reset, plus the frame size and the switch.
  // The switch is stored although it is false, because an unset optional differs from false.
  EXPECT_EQ(data.Size(), 3u);
  EXPECT_EQ(ReadParameters(data), after);
}

TEST(HandleIcons, ThereAreFive) {
  for (std::size_t i = 0; i < 5; ++i) EXPECT_TRUE(ProjectorUiIcon(i)) << i;
  // Index 5 is one past the last icon and gives none.
  EXPECT_FALSE(ProjectorUiIcon(5));
}

}  // namespace
}  // namespace halvo
