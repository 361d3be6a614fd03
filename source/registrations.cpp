#include "registrations.h"

#include <algorithm>
#include <iterator>

#include "host/ids.h"
#include "projector/state/gadget_data.h"
#include "projector/generator/projector_generator.h"
#include "small_objects/small_objects.h"
#include "report/window/report_dialog.h"
#include "reserved_ids.h"
#include "scene/scene_objects.h"
#include "shader/database_texture_shader.h"
#include "shader/test_pattern_shader.h"
#include "windows/catalog/catalog_command.h"
#include "windows/configuration/projector_config_command.h"
#include "windows/preferences/force_database_download_command.h"
#include "windows/preferences/projector_prefs_page.h"

namespace halvo {
namespace {

using enum CommandIconId;

constexpr std::int32_t kSmallObjectFlags =
    host::plugin_flag::kGenerator | host::plugin_flag::kBuildsWhenChanged;

// A row is a function without arguments that answers whether the host accepted everything. A plug-in takes
// the place of its reserved id by putting its own RegisterX there.
constexpr bool (*kRegistrations[])() = {
    [] {
      return RegisterGadgetData() && ReserveGadget({1070180, "Projector Info Sheet"}) &&
             ReserveGadget({1070178, "Projector Calculation Block"}) &&
             ReserveGadget({1070175, "Projector Throw Ratio Scale"});
    },
    RegisterProjectorGenerator,
    RegisterProjectorPrefs,
    [] {
      return ReserveSceneHook({1069639, "Projector Interaction"}, 3000);
    },
    [] {
      return ReserveTool({1069640, "Lux Meter", "toolluxmeter", 0, ic_lux_meter});
    },
    RegisterOpenBox,
    RegisterLensGenerator,
    RegisterFrameObject,
    [] {
      return ReserveGenerator({kSondeType, "Sonde", "osonde", kSmallObjectFlags, ic_sonde});
    },
    [] {
      return ReserveGenerator(
          {1070176, "Projector Builder", "oprojectorbuilder", host::plugin_flag::kGenerator, ic_generator});
    },
    RegisterProjectorCatalog,
    [] {
      return ReserveCommand({1069548, "Projector Search", "", 0, ic_search});
    },
    RegisterForceDatabaseUpdateCommand,
    RegisterProjectorConfigCommand,
    RegisterTestPatternShader,
    RegisterDatabaseTextureShader,
    [] {
      return ReserveVideoPost({1069770, "Luma Map", "vplumamap"}, 500);
    },
    [] {
      return ReserveCommand({1070098, "Set Up Viewport And Render", "", 0, ic_viewport_setup});
    },
    [] {
      return ReserveCommand({1069967, "Projector Manager", "", 0, ic_manager});
    },
    RegisterInstallationReport,
};

}  // namespace

bool RegisterPlugins() {
  return std::all_of(std::begin(kRegistrations), std::end(kRegistrations),
                     [](const auto& register_plugin) { return register_plugin(); });
}

}  // namespace halvo
