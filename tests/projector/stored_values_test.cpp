// A scene file may hold any value.
#include <gtest/gtest.h>

#include <limits>
#include <utility>

#include "files.h"
#include "headless/program.h"
#include "host/console.h"
#include "host/scene_file.h"
#include "stage.h"

namespace halvo {
namespace {

class StoredValues : public testing::Test {
 protected:
  // The console outlives a single test, so older lines would otherwise count against this one.
  StoredValues() { host::ClearConsole(); }

  // Evaluates and draws; fails with the first error that the host had to stop.
  static void Show(host::Document& document) {
    document.Evaluate();
    document.ActiveView().Draw();
    const auto lines = host::ConsoleLines();
    if (!lines.empty()) ADD_FAILURE() << lines.front().text;
    // Emptied after each look, so that a loop calling Show reports an error only at the value that
    // caused it.
    host::ClearConsole();
  }

  Stage stage_;
  host::Document document_;
};

TEST_F(StoredValues, ExtremeNumbersStopNoBuildAndNoDrawing) {
  ProjectorOnStage projector(document_, kOrion12);
  // A full copy, put back after every try, so that only one value at a time is extreme.
  const host::Container sound = projector->Data();
  // Both ranges include their last id: 13 and 305 ids with three values each make 954 builds.
  for (const auto& [first, last] : {std::pair{2002, 2014}, {5001, 5305}}) {
    for (std::int32_t id = first; id <= last; ++id) {
      for (const double extreme : {1e308, -1e308, std::numeric_limits<double>::quiet_NaN()}) {
        SCOPED_TRACE(testing::Message() << id << " = " << extreme);
        // Written past EditParameter, as a loaded file would do it, so the change has to be marked
        // by hand.
        projector->Data().Set(id, extreme);
        projector->MarkChanged(host::change::kData);
        Show(document_);
        projector->Data() = sound;
      }
    }
  }
}

TEST_F(StoredValues, APointOutOfReachCountsAsNone) {
  ProjectorOnStage projector(document_, kOrion12);
  // Set in the projector's state and taken through a file, so that loading has to cope with the
  // point. The screen must still come out with a positive width.
  StateOf(*projector)->placement.screen_point = Vector3D{1e308, 0, 0};
  const test::TemporaryFolder folder;
  ASSERT_TRUE(host::SaveScene(document_, folder / "far.scene"));
  const auto loaded = host::LoadScene(folder / "far.scene");
  ASSERT_TRUE(loaded);
  Show(*loaded);
  EXPECT_GT(loaded->FirstObject()->Data().GetReal(param::kScreenWidth), 0);
}

TEST_F(StoredValues, AProjectorOutOfReachStopsNoBuild) {
  ProjectorOnStage projector(document_, kOrion12);
  projector->SetPosition({1e308, 1e308, 0});
  Show(document_);
  // Back at the origin it must build again, so nothing of the far position may linger.
  projector->SetPosition({});
  Show(document_);
}

TEST_F(StoredValues, AColourThatIsNotStoredIsWhite) {
  ProjectorOnStage projector(document_);
  projector->Data().Remove(param::kColour);
  // A missing entry must read as 1 in all three channels, not as the zero of an empty vector,
  // which would be black.
  EXPECT_EQ(projector->GetParameter(param::kColour), host::Value(host::Vector(1)));
}

TEST_F(StoredValues, APictureAsThinAsAThreadIsDrawnAtOnce) {
  ProjectorOnStage projector(document_);
  projector.Edit(param::kMatrixH, int32_t{1});
  projector.Edit(param::kMatrixV, int32_t{1'000'000});
  // Selected, so that the view draws what belongs to the active object too. A line for each of the
  // million rows would go far beyond the limit below.
  document_.SetActiveObject(&*projector);
  Show(document_);
  EXPECT_LT(document_.ActiveView().Primitives().size(), 20'000u);
}

TEST_F(StoredValues, AStackWithoutEndIsHeld) {
  ProjectorOnStage projector(document_, kOrion12);
  projector->Data().Set(param::kStacking, true);
  projector->Data().Set(param::kStackUnits, int32_t{100'000});
  projector->MarkChanged(host::change::kData);
  Show(document_);
  // The limit is written back to the stored data, so 100,000 reads as 64 afterwards.
  EXPECT_EQ(projector->Data().GetInt(param::kStackUnits), 64);
}

}  // namespace
}  // namespace halvo
