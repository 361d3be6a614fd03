/*
 * Holds the menu commands for the catalogue, the search, the configuration panel, the manager and
 * the database update, each with the function that registers it. The catalogue command runs a
 * modal window and acts on its result at once. Search and manager keep their dialog as a member,
 * since the window stays in use after Execute returns, and RestoreLayout reopens it under the same
 * id. The update command hands its work to ReportFromBackground and shows no window of its own.
 */
#include "windows/commands/commands.h"

#include <memory>
#include <string>

#include "drawing/command_icons.h"
#include "host/application.h"
#include "host/registration.h"
#include "networkconfig/database_update.h"
#include "networkconfig/settings.h"
#include "projector/generator/configuration.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/search/lens_rows.h"
#include "windows/catalog/add_projector.h"
#include "windows/catalog/catalog_dialog.h"
#include "windows/configuration/projector_config_dialog.h"
#include "windows/manager/projector_manager_dialog.h"
#include "windows/preferences/background_report.h"
#include "windows/search/search_dialog.h"

namespace halvo {
namespace {

class CatalogCommand final : public host::CommandPlugin {
 public:
  bool Execute(host::Document* document) override {
    CatalogDialog dialog;
    dialog.OpenModal(kProjectorCatalog, {380, 460});
    const CatalogRow* row = dialog.Chosen();
    // Closing the window without a choice is no failure, so the command reports success and adds
    // nothing.
    if (!row || !document) return true;

    // Only the brand and the model come from the row. The lens and its throw ratio are looked up
    // in the catalogue and stay 0 when there is none, which CreateProjectorInDocument takes as not
    // chosen.
    PickedProjector pick{.brand_id = row->brand_id, .projector_id = row->projector_id};
    if (const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase()) {
      const DefaultLens lens = DefaultLensForProjector(*catalogue, row->projector_id);
      pick.lens_id = lens.lens_id;
      pick.throw_ratio = lens.throw_ratio;
    }
    CreateProjectorInDocument(*document, ComposeProjectorObjectName(pick), pick);
    return true;
  }
};

class SearchCommand final : public host::CommandPlugin {
 public:
  bool Execute(host::Document*) override { return dialog_.Open(kProjectorSearch, {1240, 860}); }
  bool RestoreLayout(int32_t, void* layout) override { return dialog_.Restore(kProjectorSearch, layout); }

 private:
  // The dialog lives as long as the command object. As a local variable of Execute it would be
  // destroyed while its window is still open.
  ProjectorSearchDialog dialog_;
};

class ProjectorConfigCommand final : public host::CommandPlugin {
 public:
  // The null argument means that no particular projector is passed; the panel is opened and
  // restored through free functions, so this command holds no dialog.
  bool Execute(host::Document*) override { return OpenProjectorConfigDialog(nullptr); }
  bool RestoreLayout(int32_t, void* layout) override { return RestoreProjectorConfigDialog(layout); }
};

class ProjectorManagerCommand final : public host::CommandPlugin {
 public:
  // Opening and restoring must use the same id, or a saved layout would not find its window.
  bool Execute(host::Document*) override { return dialog_.Open(kProjectorManager, {500, 560}); }
  bool RestoreLayout(int32_t, void* layout) override { return dialog_.Restore(kProjectorManager, layout); }

 private:
  ProjectorManagerDialog dialog_;
};

// Returns the text to show in either case: the error from ForceUpdate when it fails, or the new
// version when it succeeds. No event is posted after a failure, since no new catalogue has come.
std::string UpdateDatabase(const ShowProgress& show_progress) {
  std::string version, error;
  bool needs_newer_module = false;
  if (!quern::ForceUpdate(version, error, needs_newer_module, show_progress)) return error;
  host::PostChangeEvent();  // windows and scenes take up the new catalogue
  // A database set in the network settings can stay in use even after a successful update. The
  // path of the current catalogue tells: if it equals the configured one, the message adds that
  // this database goes first, so the user knows why the new version may not show. With no
  // catalogue at all the note is left out.
  const std::string own = quern::CurrentNetworkSettings().database;
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  const bool is_own_used = catalogue && catalogue->path == own;
  return "The projector database has been updated to version " + version + "." +
         (is_own_used ? "\n\nThe database of your company goes before it: " + own : "");
}

class ForceDatabaseUpdateCommand final : public host::CommandPlugin {
 public:
  // The function is passed on without being called here; the text it returns is what gets
  // reported.
  bool Execute(host::Document*) override { return ReportFromBackground(UpdateDatabase); }
};

}  // namespace

bool RegisterProjectorCatalog() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_catalog);
  return host::RegisterCommand({.id = kProjectorCatalog,
                                .name = "Projector Catalog",
                                .help = "Search the catalog and add a projector with its default lens",
                                .icon = icon.get()},
                               std::make_unique<CatalogCommand>());
}

bool RegisterProjectorSearch() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_search);
  return host::RegisterCommand(
      {.id = kProjectorSearch,
       .name = "Projector Search",
       .help = "Search the projector database with field queries (brand=Panasonic, lumens>25000, weight<80, "
               "throw<0.8, quad=yes, ...), group the results the way you read them, compare as many models "
               "as you pin spec against spec, and add the one you picked to the scene with its lens.",
       .icon = icon.get()},
      std::make_unique<SearchCommand>());
}

bool RegisterProjectorConfigCommand() {
  // Hands over the function that opens the panel, so that configuration code can open it without
  // going through this command. This happens before registration and stays in force even if the
  // host refuses the command.
  SetConfigurationPanel(OpenProjectorConfigDialog);
  const auto icon = LoadCommandIcon(CommandIconId::ic_configure);
  return host::RegisterCommand(
      {.id = kProjectorConfiguration,
       .name = "Projector Configuration",
       .flags = 0x20000000,
       .help = "Open the floating Projector Configuration panel for the selected projector",
       .icon = icon.get()},
      std::make_unique<ProjectorConfigCommand>());
}

bool RegisterProjectorManager() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_manager);
  return host::RegisterCommand(
      {.id = kProjectorManager,
       .name = "Projector Manager",
       .help =
           "Every projector in the scene on one list: what each one sees, whether it is active, whether its "
           "lamp is on, whether it projects its slide or a flat colour -- plus lock, solo and groups.",
       .icon = icon.get()},
      std::make_unique<ProjectorManagerCommand>());
}

bool RegisterForceDatabaseUpdateCommand() {
  // The icon stays owned by this function and the plugin info holds only a plain pointer to it, so
  // it must live until the registration call is done.
  const auto icon = LoadCommandIcon(CommandIconId::ic_db_update);
  host::PluginInfo info;
  info.id = 1069365;
  info.name = "Force Database Update";
  info.icon = icon.get();
  return host::RegisterCommand(info, std::make_unique<ForceDatabaseUpdateCommand>());
}

}  // namespace halvo
