#include "windows/preferences/projector_prefs_page.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "headless/program.h"
#include "host/application.h"
#include "host/description.h"
#include "host/document.h"
#include "host/registration.h"
#include "paths.h"
#include "shell/prefs_gradient.h"
#include "shell/projector_prefs.h"
#include "windows/background_messages.h"

namespace halvo {
namespace {

class PrefsPageTest : public testing::Test {
 protected:
  PrefsPageTest() {
    host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
    host::SetWorldContainer(kPrefsPage, host::Container());
    EXPECT_TRUE(RegisterProjectorPrefs());
    const auto* page = host::FindRegistration(host::PluginKind::kPreferencesPage, kPrefsPage);
    EXPECT_EQ(page->info.name, "Halvo Engine");
    plugin_ = page->create();
    EXPECT_TRUE(plugin_->Init(node_, false));
  }
  ~PrefsPageTest() override { host::ForgetRegistrations(); }

  void Type(std::int32_t id, host::Value value) { EXPECT_TRUE(plugin_->SetParameter(node_, id, value)); }
  host::Value Shown(std::int32_t id) {
    host::Value value;
    EXPECT_TRUE(plugin_->GetParameter(node_, id, value));
    return value;
  }
  static double Stored(std::int32_t id) { return host::WorldContainer(kPrefsPage)->GetReal(id, -99); }

  host::Document node_;  // stands in for the page's node, which the page doesn't look at
  std::unique_ptr<host::NodePlugin> plugin_;
};

TEST_F(PrefsPageTest, StoresWhatTheUserMeans) {
  const struct {
    std::int32_t id;
    host::Value typed;
    double stored;
    host::Value shown;
  } cases[] = {
      {1000, 30.0, 0.3, 0.3},  {1000, 0.5, 0.5, 0.5}, {1010, 30, 30.0, 30}, {1062, 9.0, 4.0, 4.0},
      {1030, false, 0, false}, {1170, true, 1, true}, {1020, 1, 1, 1},
  };
  for (const auto& c : cases) {
    Type(c.id, c.typed);
    EXPECT_DOUBLE_EQ(Stored(c.id), c.stored) << c.id;
    EXPECT_EQ(Shown(c.id), c.shown) << c.id;
  }
  host::Value value;
  EXPECT_FALSE(plugin_->SetParameter(node_, 1, 2.0));
  EXPECT_FALSE(plugin_->GetParameter(node_, 1, value));
}

TEST_F(PrefsPageTest, TurningTheThrowScalePutsItBackInItsPlace) {
  StoreThrowScalePlace(0.4, 0.4);
  Type(1020, 1);
  EXPECT_EQ(Stored(1023), -1);
  EXPECT_EQ(Stored(1024), -1);
}

TEST_F(PrefsPageTest, TheResetButtonTouchesPlacementsOnly) {
  Type(1000, 0.5);
  StoreThrowScalePlace(0.4, 0.4);
  StoreThrowScaleSize(0.5, 9);
  StoreLumaHudPlacement({0.5, 0.5, 2});
  EXPECT_TRUE(plugin_->OnMessage(node_, host::message::kButton, {.parameter = 1025}));
  EXPECT_EQ(Stored(1023), -1);
  EXPECT_EQ(Stored(1022), 0.9);
  EXPECT_EQ(Stored(1021), 4);
  EXPECT_EQ(Stored(1071), 1);
  EXPECT_EQ(Stored(1072), 1);
  EXPECT_EQ(Stored(1000), 0.5);
}

TEST_F(PrefsPageTest, ANewGradientIsStoredAndCounted) {
  host::Gradient gradient;
  gradient.knots = {{.brightness = 0.8}, {.brightness = 0.1, .position = 1}};
  const std::int32_t before = PrefsChangeCount();
  Type(1031, host::MakeValue(gradient));
  EXPECT_EQ(PrefsChangeCount(), before + 1);
  EXPECT_EQ(ReadPrefsGradient().knots[0].brightness, 0.8);
}

TEST_F(PrefsPageTest, ItsDescriptionShowsEveryPreference) {
  host::Description description;
  plugin_->Describe(node_, description);
  ASSERT_TRUE(description.IsLoaded());
  for (const PrefDescription& shown : PrefDescriptions()) {
    const bool hidden = shown.id == pref::kThrowScaleX || shown.id == pref::kThrowScaleY;
    EXPECT_EQ(description.Find(shown.id) == nullptr, hidden) << shown.id;
  }
  for (const std::int32_t id : {1025, 1031, 1180, 1190, 1191, 1192}) EXPECT_TRUE(description.Find(id)) << id;
}

TEST_F(PrefsPageTest, TestsTheConnectionWhileTheHostStaysUsable) {
  const host::Script user;
  host::MessageData button;
  button.parameter = pref::kTestConnection;
  EXPECT_TRUE(plugin_->OnMessage(node_, host::message::kButton, button));
  EXPECT_THAT(user.Messages(), testing::IsEmpty());
  EXPECT_THAT(AwaitMessages(user), testing::ElementsAre(testing::HasSubstr("Proxy: ")));
  EXPECT_EQ(user.Status(), "");
}

TEST(ConnectionReport, SaysHowTheServerWasReached) {
  quern::ConnectionTestResult result;
  result.message = "The server answers.";
  result.proxy_source = "none";
  EXPECT_EQ(ConnectionReport(result), "The server answers.\n\nProxy: direct");

  result.proxy = "http://anna:secret@proxy.example:3128";
  result.proxy_source = "preferences";
  result.company_certificate = "/etc/company.pem";
  result.detail = "407";
  const std::string report = ConnectionReport(result);
  EXPECT_THAT(report, testing::Not(testing::AnyOf(testing::HasSubstr("anna"), testing::HasSubstr("secret"))));
  EXPECT_THAT(report, testing::HasSubstr("proxy.example:3128 (preferences)\nCompany certificate: "
                                         "/etc/company.pem\n407"));
}

}  // namespace
}  // namespace halvo
