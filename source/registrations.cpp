/*
 * Runs through one table of registration functions from top to bottom and tells whether all of
 * them succeeded. A plug-in joins by a row of its own, and the place of the row decides when it is
 * registered.
 */
#include "registrations.h"

#include <algorithm>
#include <iterator>

#include "illumination/luma/luma_video_post.h"
#include "illumination/meter/meter.h"
#include "interaction/projector_scene_hook.h"
#include "projector/generator/projector_generator.h"
#include "report/window/report_dialog.h"
#include "shader/database_texture_shader.h"
#include "shader/test_pattern_shader.h"
#include "small_objects/small_objects.h"
#include "windows/commands/commands.h"
#include "windows/gadgets/projector_gadgets.h"
#include "windows/preferences/projector_prefs_page.h"

namespace halvo {
namespace {

// A row is a function without arguments that answers whether the host accepted everything.
constexpr bool (*kRegistrations[])() = {
    RegisterProjectorGadgets,
    RegisterProjectorGenerator,
    RegisterProjectorPrefs,
    RegisterProjectorSceneHook,
    RegisterLuxMeter,
    RegisterOpenBox,
    RegisterLensGenerator,
    RegisterFrameObject,
    RegisterSonde,
    RegisterProjectorBuilder,
    RegisterProjectorCatalog,
    RegisterProjectorSearch,
    RegisterForceDatabaseUpdateCommand,
    RegisterProjectorConfigCommand,
    RegisterTestPatternShader,
    RegisterDatabaseTextureShader,
    RegisterLumaMapVideoPost,
    RegisterViewportSetupCommand,
    RegisterProjectorManager,
    RegisterInstallationReport,
};

}  // namespace

// std::all_of ends at the first false, so the rows below it are not called. If the fifth row, the
// lux meter, is refused, four are registered and fifteen are not tried.
bool RegisterPlugins() {
  return std::all_of(std::begin(kRegistrations), std::end(kRegistrations),
                     [](const auto& register_plugin) { return register_plugin(); });
}

}  // namespace halvo
