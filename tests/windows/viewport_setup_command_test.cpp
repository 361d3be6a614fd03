/*
 * Runs the viewport setup command against a headless host and checks the line it prints and the
 * state it leaves. The fixture registers the command and the scene hook, activates a new document
 * and gives both light ceilings a start value. The tests then read back the first console line,
 * the document's data and the host settings.
 */
#include "windows/commands/commands.h"

#include <gmock/gmock.h>

#include "headless/program.h"
#include "host/application.h"
#include "host/console.h"
#include "host/document.h"
#include "host/registration.h"
#include "host/viewport.h"
#include "interaction/projector_scene_hook.h"

namespace halvo {
namespace {

using testing::HasSubstr;

class ViewportSetupTest : public testing::Test {
 protected:
  static constexpr std::int32_t kCommand = 1070098;

  ViewportSetupTest() {
    RegisterViewportSetupCommand();
    RegisterProjectorSceneHook();
    document_ = std::make_unique<host::Document>();
    host::SetActiveDocument(document_.get());
    SetCeilings(8, 8);
  }
  ~ViewportSetupTest() override {
    // The document goes while the registrations still exist; left to the member's own destruction,
    // it would outlive them.
    document_.reset();
    host::ForgetRegistrations();
  }

  // Key 1072 holds the ceiling for viewport lights and 1073 the one for shadow-casting lights.
  static void SetCeilings(std::int32_t lights, std::int32_t shadows) {
    host::Container settings;
    settings.Set(1072, lights);
    settings.Set(1073, shadows);
    host::SetWorldContainer(host::kHostSettings, std::move(settings));
  }
  std::string Run() {
    host::ClearConsole();
    EXPECT_TRUE(host::RunCommand(kCommand));
    return host::ConsoleLines().at(0).text;
  }
  bool IsChecked() {
    return host::FindRegistration(host::PluginKind::kCommand, kCommand)->command->State(document_.get()) &
           host::CommandPlugin::kChecked;
  }

  std::unique_ptr<host::Document> document_;
};

TEST_F(ViewportSetupTest, SaysWhatItChangedAndThenThatAllIsSet) {
  EXPECT_FALSE(IsChecked());
  EXPECT_THAT(Run(),
              HasSubstr("viewport set up for 0 projector(s): shadows -> Colored Layered, high quality -> "
                        "on, shadow map 0 -> 2048, supersampling 0 -> 2x2, shadow-casting lights 8 -> 30 "
                        "(saved), viewport lights 8 -> 30 (saved), render anti-aliasing -> Best. Merged"));
  EXPECT_TRUE(IsChecked());
  EXPECT_THAT(Run(), HasSubstr("shadows already Colored Layered, high quality already on, shadow map already "
                               "2048, supersampling already 2x, shadow-casting lights already 30, viewport "
                               "lights already 30, render anti-aliasing already Best. Merged"));
}

// Shadow map 4096, supersampling 3 and a ceiling of 100 exceed the command's 2048, 2 and 30, so
// they stay, while the shadow ceiling of 10 still rises.
TEST_F(ViewportSetupTest, KeepsWhatIsBetterAlready) {
  host::Container& view = document_->ActiveView().Data();
  view.Set(6222, 4096);
  view.Set(8010, 3);
  SetCeilings(100, 10);
  EXPECT_THAT(Run(),
              HasSubstr("shadow map already 4096, supersampling already 3x, shadow-casting lights 10 -> 30 "
                        "(saved), viewport lights already 100"));
  EXPECT_EQ(view.GetInt(6222), 4096);
  EXPECT_EQ(host::WorldContainer(host::kHostSettings)->GetInt(1072), 100);
}

}  // namespace
}  // namespace halvo
