// Loads the module's library, as the host does.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstdlib>

#include "files.h"
#include "headless/module_loader.h"
#include "headless/program.h"
#include "headless/refusals.h"
#include "host/application.h"
#include "host/clock.h"
#include "host/console.h"
#include "host/registration.h"
#include "paths.h"

namespace host {
namespace {

// Serves both as the id of the registered page and as the key of the container that holds its
// settings.
constexpr std::int32_t kPrefsPage = 1070099;

class ModuleTest : public testing::Test {
 protected:
  ModuleTest() {
    std::string error;
    module_ = LoadedModule::Load(HALVO_BINARY_DIR "/module/halvo_engine_module.so", error);
    EXPECT_TRUE(module_) << error;
    // Emptied after loading, so that the lines a test reads date from Start or later.
    ClearConsole();
  }
  // A destructor's body runs before the members are destroyed, so the registrations are forgotten
  // while module_ still holds the library they came from.
  ~ModuleTest() override { ForgetRegistrations(); }

  std::unique_ptr<LoadedModule> module_;
};

TEST_F(ModuleTest, RegistersAllItsPlugins) {
  ASSERT_TRUE(module_->Start());
  const std::pair<PluginKind, std::vector<std::int32_t>> expected[] = {
      {PluginKind::kGui, {1070180, 1070178, 1070175}},
      {PluginKind::kGenerator, {1067157, 1067570, 1068748, 1067521, 1069767, 1070176}},
      {PluginKind::kPreferencesPage, {kPrefsPage}},
      {PluginKind::kSceneHook, {1069639}},
      {PluginKind::kTool, {1069640}},
      {PluginKind::kCommand, {1068745, 1069548, 1069365, 1069549, 1070098, 1069967, 1070268}},
      {PluginKind::kShader, {1069758, 1069828}},
      {PluginKind::kVideoPost, {1069770}},
  };
  // The vectors are compared whole: an id that is missing, added or registered in another order
  // fails. New plugins therefore have to be entered here at the place where they are registered.
  for (const auto& [kind, ids] : expected) {
    std::vector<std::int32_t> found;
    for (const Registration* registration : Registrations(kind)) found.push_back(registration->info.id);
    EXPECT_EQ(found, ids) << static_cast<int>(kind);
  }
  for (const std::int32_t id : {1067157, 1069640, 1069767, 1070176, 1068745, 1069758, 1069828, 1070268}) {
    EXPECT_TRUE(IconOf(id)) << id;
  }
}

TEST_F(ModuleTest, StopsAtTheFirstRefusal) {
  // Works for as long as it is in scope, so it has to be made before Start. The generators come
  // before the preferences page and the scene hook after it, which is why the first is found and
  // the second is not.
  const RegistrationRefusal refusal(PluginKind::kPreferencesPage, kPrefsPage);
  EXPECT_FALSE(module_->Start());
  EXPECT_TRUE(FindRegistration(PluginKind::kGenerator, 1067157));
  EXPECT_FALSE(FindRegistration(PluginKind::kSceneHook, 1069639));
  ASSERT_FALSE(ConsoleLines().empty());
  // The path is written before the registrations, so it is there even when the start fails.
  EXPECT_THAT(ConsoleLines()[0].text, testing::StartsWith("Plugin path: "));
}

TEST_F(ModuleTest, AnswersTheHostsMessages) {
  ASSERT_TRUE(module_->Start());
  // A false answer is not an error here: it is also what a number the module does not know gets,
  // such as 12345 below.
  EXPECT_TRUE(module_->Send(0));
  EXPECT_TRUE(module_->Send(module_message::kInitResources));
  EXPECT_FALSE(module_->Send(module_message::kWindDown));
  EXPECT_FALSE(module_->Send(module_message::kCommandLine));
  EXPECT_FALSE(module_->SendCommandLine({"host", "scene"}));
  EXPECT_FALSE(module_->Send(12345));
}

TEST_F(ModuleTest, TheUpdateCheckObeysThePreference) {
  ASSERT_TRUE(module_->Start());
  // A copy is changed and stored again, and this happens before the message that sets off the
  // check, which reads the preference.
  Container preferences = *WorldContainer(kPrefsPage);
  preferences.Set(1090, 0.0);
  SetWorldContainer(kPrefsPage, preferences);
  EXPECT_FALSE(module_->Send(module_message::kProgramStarted));

  const auto is_skipped = [] {
    const auto lines = ConsoleLines();
    return std::any_of(lines.begin(), lines.end(), [](const ConsoleLine& line) {
      return line.text == "[Projector] update check skipped: switched off in the preferences";
    });
  };
  // The line may arrive after Send has returned, so it is polled for. The limit of 1000 rounds
  // lets the test fail instead of hanging.
  for (int i = 0; i < 1000 && !is_skipped(); ++i) Sleep(5);
  EXPECT_TRUE(is_skipped());
}

// The shell changes into the folder first, so a relative output path would be taken from there.
// Both output streams go to the one file. The folder and the output are put in single quotes and
// must not contain any; the command has to bring its own quotes. A program ended by a signal gives
// -1, so a crash is not mistaken for exit code 0.
int RunIn(const std::filesystem::path& folder, const std::string& command, const std::string& output) {
  const int status =
      std::system(("cd '" + folder.string() + "' && " + command + " > '" + output + "' 2>&1").c_str());
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

// Ends in a space, so that arguments can be appended directly.
constexpr char kProgram[] = "'" HALVO_BINARY_DIR "/app/halvo-host' ";

// The program that loads the module, as a user starts it. It leaves its pictures in a folder of its own:
// tests run side by side.
int RunProgram(const std::string& arguments, const std::string& output = "/dev/null") {
  // The temporary folder object lives until the end of the full expression, that is, until the
  // program has finished.
  return RunIn(test::TemporaryFolder().path, kProgram + arguments, output);
}

TEST(HalvoHost, FailsWhenARunThatWasAskedForDidNotTakePlace) {
  EXPECT_EQ(RunProgram(""), 0) << "the sample scene";
  EXPECT_NE(RunProgram("missing.scene"), 0);
  EXPECT_NE(RunProgram("-lv_calc_parity L1"), 0) << "the files are missing";
}

TEST(HalvoHost, SaysWhatAnOptionNeeds) {
  const test::TemporaryFolder folder;
  EXPECT_NE(RunProgram("-lv_report_test", folder / "said"), 0);
  EXPECT_THAT(test::ReadText(folder / "said"),
              testing::HasSubstr("-lv_report_test has to be followed by FOLDER\n"));
}

TEST(HalvoHost, RefusesWhatItWouldIgnore) {
  const test::TemporaryFolder folder;
  const std::string hall = "'" HALVO_SOURCE_DIR "/res/scenes/hall.scene' ";
  // The second option is known, but only together with -lv_report_test; alone it would have no
  // effect and is refused. The third case names two scenes where one can be opened. The
  // std::string is needed because two character arrays cannot be added.
  const std::pair<std::string, std::string> cases[] = {
      {kProgram + std::string("-lv_nonsense"), "no option -lv_nonsense"},
      {kProgram + std::string("-lv_report_render"), "no option -lv_report_render"},
      {kProgram + hall + "second.scene", "without second.scene"},
      {"'" HALVO_SOURCE_DIR "/run' -nonsense", "no option -nonsense"},
  };
  for (const auto& [command, said] : cases) {
    EXPECT_NE(RunIn(folder.path, command, folder / "said"), 0) << command;
    EXPECT_THAT(test::ReadText(folder / "said"), testing::HasSubstr(said));
  }
}

TEST(HalvoHost, NeverWritesOverWhatTheSceneReads) {
  const test::TemporaryFolder folder;
  std::filesystem::create_directory(folder / "tex");
  // Three ways to a clash: a scene that uses a-render.png, a scene that is itself named like a
  // picture, and a scene that gives c.png a path on a foreign drive while a c.png lies in the
  // folder it is run from.
  test::WriteFile(folder / "a.scene", "halvo-host-scene 1\nnew 1067157 {set {4012 f\"a-render.png\"}}\n");
  test::WriteFile(folder / "b.png", "halvo-host-scene 1\n");
  test::WriteFile(folder / "tex" / "c.png", "a picture");
  test::WriteFile(folder / "c.scene", "halvo-host-scene 1\nobject 5140 {data {1 {2 f\"D:\\\\c.png\"}}}\n");
  test::WriteFile(folder / "a-render.png", "a picture");
  const std::pair<std::filesystem::path, std::string> cases[] = {
      {folder.path, "a.scene"}, {folder.path, "b.png"}, {folder / "tex", "../c.scene"}};
  for (const auto& [place, scene] : cases) {
    const auto files = [&] {
      // Counts the direct entries only; a default-made iterator is the end.
      return std::distance(std::filesystem::directory_iterator(place), std::filesystem::directory_iterator());
    };
    const auto before = files();
    EXPECT_NE(RunIn(place, kProgram + scene, "/dev/null"), 0) << scene;
    EXPECT_EQ(files(), before) << scene;
  }
  // The count cannot tell whether a file was replaced, so the contents are compared too.
  EXPECT_EQ(test::ReadText(folder / "a-render.png"), "a picture");
}

TEST(HalvoHost, TriesTheDatabaseOfTheCompanyFirst) {
  const test::TemporaryFolder folder;
  test::WriteFile(folder / "halvo.json", R"({"database": "own.db"})");
  test::WriteFile(folder / "own.db", "damaged");
  // The started program inherits the environment. It runs in another folder, so finding own.db
  // shows that the name is taken relative to the configuration file.
  setenv("HALVO_CONFIG", (folder / "halvo.json").c_str(), 1);
  EXPECT_EQ(RunProgram("", folder / "said"), 0);
  EXPECT_THAT(test::ReadText(folder / "said"),
              testing::HasSubstr((folder / "own.db").string() + " cannot be read; in its place: "));
  // Damaged and absent databases give different messages, but in both cases the program goes on
  // with another one and exits with 0.
  std::filesystem::remove(folder / "own.db");
  EXPECT_EQ(RunProgram("", folder / "said"), 0);
  unsetenv("HALVO_CONFIG");
  EXPECT_THAT(test::ReadText(folder / "said"),
              testing::HasSubstr("there is no database " + (folder / "own.db").string()));
}

TEST(HalvoHost, ReplaysCalculationsOnRequest) {
  const test::TemporaryFolder folder;
  const std::string out = folder / "replayed.json";
  // After the run that succeeds, each call spoils one thing: the place for the results, the lot,
  // the file of cases, and the function named in it. The temporary paths are passed without
  // quotes, so they must not contain spaces.
  EXPECT_EQ(
      RunProgram("-lv_calc_parity adapter '" HALVO_SOURCE_DIR "/tests/parity/cases/adapter.json' " + out), 0);
  EXPECT_TRUE(std::filesystem::exists(out));
  EXPECT_NE(RunProgram("-lv_calc_parity adapter '" HALVO_SOURCE_DIR
                       "/tests/parity/cases/adapter.json' /no/folder/x"),
            0);
  EXPECT_NE(RunProgram("-lv_calc_parity L9 '" HALVO_SOURCE_DIR "/tests/parity/cases/adapter.json' " + out),
            0);
  EXPECT_NE(RunProgram("-lv_calc_parity adapter missing.json " + out), 0);
  test::WriteFile(folder / "wrong.json", R"({"cases": [{"function": "Nothing"}]})");
  EXPECT_NE(RunProgram("-lv_calc_parity adapter " + (folder / "wrong.json").string() + ' ' + out), 0);
}

TEST(HalvoHost, AReplayLeavesNoScratchFiles) {
  // The results go to the first folder and TMPDIR points to the second, so whatever is left in the
  // second is scratch.
  const test::TemporaryFolder folder, temporary;
  test::WriteFile(folder / "names.json", R"({"cases": [{"function": "ComposeAutoName"}]})");
  setenv("TMPDIR", temporary.path.c_str(), 1);
  EXPECT_EQ(RunProgram("-lv_calc_parity L8 " + (folder / "names.json").string() + ' ' +
                       (folder / "out.json").string()),
            0);
  unsetenv("TMPDIR");
  EXPECT_TRUE(std::filesystem::is_empty(temporary.path));
}

TEST(HalvoHost, ChecksTheInstallationReportOnRequest) {
  const test::TemporaryFolder folder;
  // Ends in "=", so the scene has to follow without a space.
  const std::string run = "-lv_report_test " + folder.path.string() + " -lv_report_scene=";
  EXPECT_EQ(RunProgram(run + "'" HALVO_SOURCE_DIR "/res/scenes/hall.scene' -lv_report_render"), 0)
      << test::ReadText(folder / "report_test.txt") << test::ReadText(folder / "dialog_test.txt");
  EXPECT_TRUE(std::filesystem::exists(folder / "dialog.pdf"));
  EXPECT_NE(RunProgram(run + "missing.scene", folder / "said"), 0);
  // A failed check is told twice: the program's output names the report, and the report ends with
  // the number of failures.
  EXPECT_THAT(test::ReadText(folder / "said"), testing::HasSubstr((folder / "report_test.txt").string()));
  EXPECT_TRUE(test::ReadText(folder / "report_test.txt").ends_with("\n\n1 FAILURE(S)\n"));
}

}  // namespace
}  // namespace host
