// Whatever a window says can be read in both themes.
#include <gmock/gmock.h>

#include "headless/attribute_page.h"
#include "headless/gestures.h"
#include "headless/program.h"
#include "host/custom_gui.h"
#include "host/description.h"
#include "interaction/hook_stage.h"
#include "paths.h"
#include "windows/commands/commands.h"
#include "windows/configuration/projector_config_dialog.h"
#include "windows/gadgets/gadget_shell.h"
#include "windows/gadgets/projector_gadgets.h"
#include "windows/manager/projector_manager_dialog.h"
#include "windows/search/search_gadgets.h"

namespace halvo {
namespace {

class ReadableTest : public testing::TestWithParam<bool> {
 protected:
  ReadableTest() {
    host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
    stage.User().UseLightTheme(GetParam());
    RegisterProjectorManager();
    RegisterProjectorConfigCommand();
    RegisterProjectorSearch();
    for (const char* group : {"", "Roof", "Roof", "Wall"}) {
      host::Object& projector = *Add(group[0] ? kOrion12 : kHelio16);
      projector.Data().Set(param::kGroupName, group);
    }
    stage.Scene().FirstObject()->Data().Set(param::kActive, false);
    stage.Scene().SetActiveObject(stage.Scene().LastObject());
    stage.Settle();
  }
  ~ReadableTest() override {
    for (const int32_t id : {kProjectorManager, kProjectorConfiguration, kProjectorSearch}) {
      if (host::Dialog* dialog = host::OpenDialog(id)) dialog->Close();
    }
  }

  host::Object* Add(int32_t model) {
    host::Object* projector = stage.Scene().InsertObject(host::NewObject(kCustomProjectorType));
    projector->EditParameter(param::kSource, int32_t{0});
    projector->EditParameter(param::kProjectorId, model);
    stage.Settle();
    projector->SetName("Left");
    return projector;
  }
  static host::Dialog& Open(int32_t command) {
    host::RunCommand(command);
    return *host::OpenDialog(command);
  }
  static void Check(host::Dialog& dialog, std::initializer_list<int32_t> areas) {
    for (const int32_t area : areas) {
      const auto texts = host::ReadArea(dialog, area);
      EXPECT_FALSE(texts.empty()) << area;
      for (const host::Canvas::Text& text : texts) {
        EXPECT_GE(Contrast(text.colour, text.ground), 3) << area << ": " << text.text;
      }
    }
  }

  const bool registered = RegisterProjectorGadgets();
  HookStage stage;
};

TEST_P(ReadableTest, Manager) {
  Check(Open(kProjectorManager),
        {ProjectorManagerDialog::kHeader, ProjectorManagerDialog::kRows, ProjectorManagerDialog::kToolbar});
}

TEST_P(ReadableTest, Panel) {
  Check(Open(kProjectorConfiguration),
        {config::kHeader, config::kSeriesList, config::kModelList, config::kSpecifications});
}

TEST_P(ReadableTest, Search) {
  using namespace search_gadget;
  host::Dialog& search = Open(kProjectorSearch);
  host::Type(search, "lumens>1000");
  Check(search,
        {kTitleBand, kChips, kTabs, kGroupBy, kResults, kSpecificationsBand, kDetail, kLenses, kFooter});
}

TEST_P(ReadableTest, Gadgets) {
  const auto check = [&] {
    host::AttributePage page(stage.Scene(), kCustomProjectorType);
    for (const param::Id id : {param::kCalcBlock, param::kThrowScale, param::kInfoSheet}) {
      Check(*page.Gui(id), {kGadgetArea});
    }
  };
  check();
  for (host::Object* object = stage.Scene().FirstObject(); object; object = object->Next()) {
    object->SetBits(host::bit::kSelected);
  }
  check();  // they differ
}

INSTANTIATE_TEST_SUITE_P(Themes, ReadableTest, testing::Bool(),
                         [](const auto& theme) { return theme.param ? "Light" : "Dark"; });

}  // namespace
}  // namespace halvo
