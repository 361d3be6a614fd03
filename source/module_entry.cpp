/*
 * Ties the module to the host's start, end and messages. StartModule settles the plugin root
 * first, because the database candidates and the update setup are built from it, and registers the
 * plugins last. The harness table carries the command line from one message to a later one:
 * ReadCommandLine fills its flags, and RunHarnesses acts on them once the program has started.
 * Only after that does the update check begin, on a detached thread.
 */
#include "module_entry.h"

#include <openssl/crypto.h>

#include <algorithm>
#include <span>
#include <string_view>
#include <system_error>
#include <thread>
#include <vector>

#include "host/application.h"
#include "host/border.h"
#include "host/console.h"
#include "host/main_loop.h"
#include "host/module.h"
#include "networkconfig/database_update.h"
#include "networkconfig/settings.h"
#include "parity/replay/calc_parity.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "registrations.h"
#include "report/window/report_export.h"
#include "selftest/report_self_test.h"
#include "shell/late_message.h"
#include "shell/plugin_root.h"
#include "shell/projector_prefs.h"
#include "shell/texture_ramdisk.h"
#include "windows/preferences/projector_prefs_page.h"

namespace halvo {
namespace {

constexpr char kTestChannelFlag[] = "halvo_test_channel";

// Something that runs once after the start when the command line asks for it, and keeps what it read there.
struct Harness {
  std::string_view option;
  std::string_view arguments;  // what has to follow it
  bool (*parse)(int count, const char* const* arguments);
  bool (*run)();  // true when a run took place
  bool is_asked_for = false;
  bool has_arguments = false;
};

// The report test has to stay first: IsOfUse looks at index 0 to decide whether the detail options
// count.
Harness harnesses[] = {
    {"-lv_report_test", "FOLDER", ParseReportTestOptions, ReportSelfTest},
    {"-lv_report_pdf", "FILE.pdf", ParseReportExportOption, RunReportExport},
    {"-lv_calc_parity", "LOT CASES.json RESULT.json", parity::ParseCalcParityOption,
     parity::CalcParityRunner},
};

// These say more about the first one.
constexpr std::string_view kReportTestDetails[] = {"-lv_report_scene", "-lv_report_render"};

// Matches the bare option or one with a value after an equals sign: "-lv_report_pdf=a.pdf"
// matches, "-lv_report_pdfs" doesn't. An exact match has already returned true, so the index
// behind the option lies within the given text.
bool IsOption(std::string_view option, std::string_view given) {
  return given == option || (given.starts_with(option) && given[option.size()] == '=');
}

// Relies on the is_asked_for flags, so the table must be filled before this is called.
// "-lv_report_scene" alone is of no use; together with "-lv_report_test" it is.
bool IsOfUse(std::string_view given) {
  const auto is_it = [given](std::string_view option) { return IsOption(option, given); };
  return std::ranges::any_of(harnesses, is_it, &Harness::option) ||
         (harnesses[0].is_asked_for && std::ranges::any_of(kReportTestDetails, is_it));
}

void ReadCommandLine(const host::CommandLine& line) {
  std::vector<std::string_view> given;
  for (const char* argument : std::span(line.arguments, static_cast<std::size_t>(line.count))) {
    if (argument && std::string_view(argument).starts_with("-lv_")) given.emplace_back(argument);
  }
  for (Harness& harness : harnesses) {
    harness.is_asked_for = std::ranges::any_of(
        given, [&](std::string_view argument) { return IsOption(harness.option, argument); });
    // Gets the whole command line, since the filtered list lacks values such as FOLDER that don't
    // carry the prefix.
    harness.has_arguments = harness.parse(line.count, line.arguments);
  }
  // Needs a loop of its own: a detail option may stand before the one it belongs to, and the flags
  // are complete only now.
  for (const std::string_view option : given) {
    if (IsOfUse(option)) continue;
    host::WriteConsole("command line", "There is no option @, or it lacks the one that it belongs to",
                       {option});
    host::ReportFailedRun();
  }
}

void RunHarnesses() {
  for (const Harness& harness : harnesses) {
    // Each harness is run, asked for or not, and its result tells whether anything took place. No
    // run counts as a failure only when the option was given.
    if (harness.run() || !harness.is_asked_for) continue;
    host::ReportFailedRun();
    if (harness.has_arguments) continue;  // it has said itself what went wrong
    host::WriteConsole("command line", "@ has to be followed by @", {harness.option, harness.arguments});
  }
}

void WriteDatabaseLine(const std::string& line) {
  host::WriteConsole("database", "@", {line});
}

// Where the projector database may lie, the best place first: handed out by the company, installed by an
// update, else what a source tree has.
void InitDatabaseLocation() {
  const std::filesystem::path installed = "modules/common_quern/data/db/projectors.db.enc";
  const quern::NetworkSettings settings = quern::CurrentNetworkSettings();
  std::error_code error;
  // A missing file is only reported here; its path still goes first among the candidates. With the
  // error code a path that can't be examined counts as missing instead of throwing.
  if (!settings.database.empty() && !std::filesystem::is_regular_file(settings.database, error)) {
    WriteDatabaseLine("[Projector] there is no database " + settings.database + ", which " +
                      settings.deployment_file + " names");
  }
  std::vector<std::filesystem::path> candidates{settings.database};
  if (!PluginRootPath().empty()) candidates.push_back(PluginRootPath() / installed);
  candidates.push_back(quern::DefaultProjectorDatabasePath());
  candidates.push_back(SourceTreePath() / installed);
  quern::SharedDatabaseService().SetDatabaseCandidates(std::move(candidates));
  quern::SharedDatabaseService().SetLog(WriteDatabaseLine);
  quern::SetCurrentWork(host::Operation::Current);
}

void SetUpDatabaseUpdates() {
  // The update check may still use OpenSSL when the program ends, so OpenSSL must not clean up by then.
  OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
  quern::SetUpDatabaseUpdates({.module_root = PluginRootPath(),
                               .channel = host::IsFlagSet(kTestChannelFlag),
                               .log = WriteDatabaseLine,
                               .notify = [](const std::string& notice) {
                                 // The notice is copied into the job, which may run after the
                                 // reference given here has ended.
                                 host::PostJob([notice] { ShowMessageAfterMouseUp(notice); });
                               }});
}

void StartUpdateCheck() {
  try {
    // The preference is read on the calling thread, before the new one starts, so the thread holds
    // just a plain value.
    std::thread([is_switched_on = PrefCheckForUpdates()] {
      quern::StartupUpdateCheckThread(is_switched_on);
      host::PostChangeEvent();  // windows and scenes take up a catalogue that has arrived
    }).detach();
  } catch (const std::system_error& error) {
    host::WriteConsole("update", "[Projector] update check skipped: @", {error.what()});
  }
}

}  // namespace

bool StartModule() {
  const host::Location folder = host::ModuleFolder();
  host::WriteConsole("module", "Plugin path: @", {folder.string()});
  SetPluginRootPath(folder.string());
  InitDatabaseLocation();
  SetUpDatabaseUpdates();
  const host::Location user_files = host::StartupWriteFolder();
  if (!user_files.empty()) DeleteFormerTextures(user_files / "halvo_gobo");
  return RegisterPlugins();
}

// Nothing is left to do at this point: the texture RAM disk is released at the wind-down message.
void EndModule() {}

// Only message 0 and resources that were set up successfully give true; the other messages are
// acted on and still answer false, as unknown ones do.
bool HandleModuleMessage(std::int32_t id, void* data) {
  switch (id) {
    case 0:
      return true;
    case host::module_message::kInitResources:
      return host::InitModuleResources();
    case host::module_message::kWindDown:
      ReleaseTextureRamDisk();
      return false;
    case host::module_message::kCommandLine:
      if (data) ReadCommandLine(*static_cast<const host::CommandLine*>(data));
      return false;
    case host::module_message::kProgramStarted:
      RunHarnesses();
      PushNetworkPreferences();
      StartUpdateCheck();
      return false;
    default:
      return false;
  }
}

}  // namespace halvo

host::ModuleEvents host::GetModuleEvents() {
  return {halvo::StartModule, halvo::EndModule, halvo::HandleModuleMessage};
}
