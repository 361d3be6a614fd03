/*
 * Stores the command line's switches and runs the report's checks once for each output folder
 * given. The two entry points can be called in either order: switches read before the program has
 * started wait in the shared settings for ReportSelfTest, while switches read afterwards start the
 * run from the parser. A run collects the outcome of all checks in one SelfTestResults and writes
 * it out at the end.
 */
#include "selftest/report_self_test.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>

#include "rules/report/demo_report.h"
#include "selftest/checks.h"
#include "selftest/results.h"
#include "selftest/sample_scene.h"

namespace halvo {
namespace {

struct ReportTestSettings {
  std::string output_folder;  // empty: no test
  std::string scene_path;
  bool render = false;
  bool program_started = false;
};
// Shared by both entry points. A run empties only output_folder; scene_path and render keep their
// values for a later run.
ReportTestSettings settings;

// "NAME VALUE" or "NAME=VALUE". Moves on to the last argument that it used.
bool ReadOption(std::string_view name, int count, const char* const* arguments, int& at, std::string& value) {
  const std::string_view given = arguments[at];
  // With "-lv_report_test out" at index 1, the value becomes "out" and the index 2, so that the
  // caller's loop goes on at 3. As the last argument, a bare name has no value and falls through
  // to the test below.
  if (given == name && at + 1 < count && arguments[at + 1]) {
    value = arguments[++at];
    return true;
  }
  // The size is compared before the character after the name is read, because a bare name has
  // none. A longer word that merely begins with the name fails on the '='.
  if (!given.starts_with(name) || given.size() == name.size() || given[name.size()] != '=') return false;
  value = given.substr(name.size() + 1);
  return true;
}

}  // namespace

bool ParseReportTestOptions(int count, const char* const* arguments) {
  for (int i = 0; i < count; ++i) {
    // A null entry can't be turned into a string_view, so it is passed over first.
    if (!arguments[i]) continue;
    if (ReadOption("-lv_report_test", count, arguments, i, settings.output_folder)) continue;
    if (ReadOption("-lv_report_scene", count, arguments, i, settings.scene_path)) continue;
    settings.render = settings.render || std::string_view(arguments[i]) == "-lv_report_render";
  }
  // Taken before the run below, which empties the folder.
  const bool is_wanted = !settings.output_folder.empty();
  if (settings.program_started) ReportSelfTest();
  return is_wanted;
}

bool ReportSelfTest() {
  // Set even when there is nothing to run, so that switches parsed later start the test
  // themselves.
  settings.program_started = true;
  if (settings.output_folder.empty()) return false;
  // Emptied first: a later call finds nothing to do.
  const host::Location folder = std::exchange(settings.output_folder, {});
  std::error_code ignored;
  // The error is dropped, so the checks run even if the folder can't be made.
  std::filesystem::create_directories(folder, ignored);

  SelfTestResults results;
  const ReportScene sample = MakeSampleScene();
  ReportEditorSelfTest(results, sample);
  CheckReportTexts(results);
  const ReportDocument demo = MakeDemoReport(sample);
  CheckFrameLayouts(results, demo, sample);
  CheckRigNotes(results);
  CheckReportStorage(results, demo);
  AppendFontLog(results);
  CheckReportPages(results, folder, sample);
  if (!settings.scene_path.empty()) {
    CheckReportOfScene(results, {folder, settings.scene_path, settings.render});
  }
  // Comes after the last check, because the summary that it adds needs the final count of
  // failures.
  WriteResults(results, folder / "report_test.txt");
  return true;
}

}  // namespace halvo
