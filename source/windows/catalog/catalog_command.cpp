/*
 * Registers the command that lets a user pick a projector from a modal catalogue window and adds
 * it to the document. Execute reads the chosen row, looks up the default lens and leaves naming
 * and creation to the functions of add_projector.h.
 */
#include "windows/catalog/catalog_command.h"

#include "drawing/command_icons.h"
#include "host/registration.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/search/lens_rows.h"
#include "windows/catalog/add_projector.h"
#include "windows/catalog/catalog_dialog.h"

namespace halvo {
namespace {

class CatalogCommand final : public host::CommandPlugin {
 public:
  bool Execute(host::Document* document) override {
    CatalogDialog dialog;
    dialog.OpenModal(kProjectorCatalog, {380, 460});
    // The row points into the dialog's own list, so the dialog must outlive its use.
    const CatalogRow* row = dialog.Chosen();
    if (!row || !document) return true;

    PickedProjector pick{.brand_id = row->brand_id, .projector_id = row->projector_id};
    // Without a catalogue the pick keeps lens 0 and ratio 0, and the projector is added without a
    // lens choice.
    if (const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase()) {
      const DefaultLens lens = DefaultLensForProjector(*catalogue, row->projector_id);
      pick.lens_id = lens.lens_id;
      pick.throw_ratio = lens.throw_ratio;
    }
    CreateProjectorInDocument(*document, ComposeProjectorObjectName(pick), pick);
    return true;
  }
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

}  // namespace halvo
