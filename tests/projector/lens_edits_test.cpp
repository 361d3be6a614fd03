// Lenses that the user picks and locks.
#include <gmock/gmock.h>

#include "engine/lens/lens_menu.h"
#include "projectordatabase/catalogue/queries.h"
#include "stage.h"

namespace halvo {
namespace {

class LensEditsTest : public testing::Test {
 protected:
  Stage stage_;
  host::Document document_;
};

TEST_F(LensEditsTest, ALockedLensMakesWhatItCan) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  for (std::int32_t model = 3; model <= 8; ++model) {
    for (const quern::LensRow* lens : LensMenuOfProjector(*catalogue, model, false)) {
      ProjectorOnStage projector(document_, model);
      projector.Edit(param::kLensId, lens->IdLens);
      projector.Edit(param::kLensLock, true);
      projector.Edit(param::kOpticsMode, 1);
      for (const double width : {50.0, 5000.0}) {
        projector.Edit(param::kScreenWidth, width);
        const double made = projector.Real(param::kScreenWidth);
        EXPECT_EQ(projector.Text(param::kFeasibilityText), "Feasible")
            << model << ' ' << lens->Label << ' ' << width << ' ' << projector.Real(param::kThrowRatio);
        projector.Edit(param::kScreenWidth, width);
        EXPECT_NEAR(projector.Real(param::kScreenWidth), made, 1e-6 * made) << "the same again";
      }
      projector->Remove();
    }
  }
}

TEST_F(LensEditsTest, TheNameFollowsThePickedLens) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kLensLock, true);
  projector.Edit(param::kLensId, 1);
  const std::string before = projector->Name();
  projector.Edit(param::kLensId, 2);
  EXPECT_NE(projector->Name(), before);
  projector.Edit(param::kLensId, 1);
  EXPECT_EQ(projector->Name(), before);
}

}  // namespace
}  // namespace halvo
