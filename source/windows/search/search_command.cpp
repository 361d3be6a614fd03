/*
 * Registers the projector search as a host command whose plugin object opens the search window and
 * passes saved layouts on to it.
 */
#include "windows/search/search_command.h"

#include "drawing/command_icons.h"
#include "host/registration.h"
#include "windows/search/search_dialog.h"

namespace halvo {
namespace {

class SearchCommand final : public host::CommandPlugin {
 public:
  bool Execute(host::Document*) override { return dialog_.Open(kProjectorSearch, {1240, 860}); }
  bool RestoreLayout(int32_t, void* layout) override { return dialog_.Restore(kProjectorSearch, layout); }

 private:
  // A member and not a local of Execute, so what the dialog holds outlasts one opening of the
  // window.
  ProjectorSearchDialog dialog_;
};

}  // namespace

bool RegisterProjectorSearch() {
  // The description takes the bare pointer from icon.get(), so the owner stays in this local until
  // RegisterCommand has returned.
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

}  // namespace halvo
