/*
 * Brings viewport, host and render settings up to what projector masks need and prints to the
 * console what was changed. The command takes one snapshot of the old values, writes the targets
 * and builds its report from that snapshot, so the snapshot has to be read before the first write.
 * The menu's check mark comes from a fresh snapshot measured against the same targets. The two
 * light ceilings follow the number of projectors in the document, so a setup that was complete can
 * stop being so when projectors are added.
 */
#include "windows/commands/commands.h"

#include <algorithm>

#include "drawing/command_icons.h"
#include "host/application.h"
#include "host/console.h"
#include "host/document.h"
#include "host/registration.h"
#include "host/viewport.h"
#include "scene/projector_registry.h"

namespace halvo {
namespace {

// Of a view.
constexpr std::int32_t kShadows = 6221;
constexpr std::int32_t kFineShadows = 1071;
constexpr std::int32_t kShadowMap = 6222;
constexpr std::int32_t kSupersampling = 8010;
// Of the host's own settings.
constexpr std::int32_t kMostLights = 1072;
constexpr std::int32_t kMostShadows = 1073;
// Of render settings.
constexpr std::int32_t kAntiAliasing = 5002;

constexpr std::int32_t kColouredLayers = 3;
constexpr std::int32_t kLargeMap = 2048;
constexpr std::int32_t kTwoByTwo = 2;
constexpr std::int32_t kBest = 2;

constexpr char kHelp[] =
    "Set this viewport's shadows to Colored Layered at high quality with a 2048 map, and raise Cinema 4D's "
    "ceilings on viewport lights and on shadow-casting lights to cover every projector. Merged shadows "
    "cannot "
    "keep one projector's mask apart from another's, and a light past the ceiling gets no mask at all, so "
    "beams "
    "bleed through each other's enclosures. Also sets the render's anti-aliasing to Best: Geometry gives a "
    "projected slide one sample per pixel, and the test card's thin strokes fray.";

// The values as they were at one moment. ReadSetup fills the fields by position, so their order
// here and there has to match.
struct Setup {
  std::int32_t shadows, map, supersampling, most_lights, most_shadows, anti_aliasing;
  bool fine_shadows;
};

// Host settings that cannot be had count as ceilings of zero, and a missing anti-aliasing value as
// -1, which differs from kBest and so reads as not yet set.
Setup ReadSetup(const host::Document& document) {
  const host::Container& view = document.ActiveView().Data();
  const auto settings = host::WorldContainer(host::kHostSettings);
  return {view.GetInt(kShadows),
          view.GetInt(kShadowMap),
          view.GetInt(kSupersampling),
          settings ? settings->GetInt(kMostLights) : 0,
          settings ? settings->GetInt(kMostShadows) : 0,
          document.ActiveRenderSettings().Data().GetInt(kAntiAliasing, -1),
          view.GetBool(kFineShadows)};
}

// A document without a registry counts as having no projectors.
std::int32_t ProjectorCount(host::Document* document) {
  const ProjectorRegistry* registry = FindProjectorSceneHook(document);
  return registry ? static_cast<std::int32_t>(registry->Size()) : 0;
}

// Never below 30: 12 projectors give 30, 45 give 45.
std::int32_t LightsNeeded(host::Document* document) {
  return std::max(30, ProjectorCount(document));
}

// Raises and never lowers. With 30 needed, old ceilings of 8 lights and 50 shadows become 30 and
// 50; if both suffice already, nothing is written.
void RaiseCeilings(const Setup& old, std::int32_t lights) {
  const auto settings = host::WorldContainer(host::kHostSettings);
  if (!settings || (old.most_lights >= lights && old.most_shadows >= lights)) return;
  // A copy of the whole container is changed and handed back, so the host's other settings keep
  // their values.
  host::Container raised = *settings;
  raised.Set(kMostLights, std::max(old.most_lights, lights));
  raised.Set(kMostShadows, std::max(old.most_shadows, lights));
  host::SetWorldContainer(host::kHostSettings, std::move(raised));
}

std::string Number(std::int32_t value) {
  return std::to_string(value);
}

// With 30 needed, an old 8 reads "8 -> 30 (saved)" and an old 50 reads "already 50".
std::string Ceiling(std::int32_t old, std::int32_t needed) {
  return old < needed ? Number(old) + " -> " + Number(needed) + " (saved)" : "already " + Number(old);
}

// The list fills the @ marks in order, so the shadow ceiling has to stay ahead of the light
// ceiling, as in the sentence.
void Report(const Setup& old, std::int32_t projectors, std::int32_t lights) {
  const std::string map = Number(old.map), samples = Number(old.supersampling);
  host::WriteConsole(
      "viewport",
      "[Projector] viewport set up for @ projector(s): shadows @, high quality @, shadow map @, "
      "supersampling @, "
      "shadow-casting lights @, viewport lights @, render anti-aliasing @. Merged shadows cannot keep one "
      "projector's mask apart from another's, and a light past the ceiling gets no mask at all, so beams "
      "bleed "
      "through each other's enclosures. Geometry anti-aliasing gives a projected slide one sample per pixel, "
      "so "
      "the test card's thin strokes fray in the render.",
      {Number(projectors), old.shadows == kColouredLayers ? "already Colored Layered" : "-> Colored Layered",
       old.fine_shadows ? "already on" : "-> on",
       old.map >= kLargeMap ? "already " + map : map + " -> " + Number(kLargeMap),
       old.supersampling >= kTwoByTwo ? "already " + samples + "x" : samples + " -> 2x2",
       Ceiling(old.most_shadows, lights), Ceiling(old.most_lights, lights),
       old.anti_aliasing == kBest ? "already Best" : "-> Best"});
}

void SetUpViewportAndRender(host::Document& document) {
  const Setup old = ReadSetup(document);
  host::Container& view = document.ActiveView().Data();
  view.Set(kShadows, kColouredLayers);
  view.Set(kFineShadows, std::int32_t{1});
  // A finer setting of the user's survives: a 4096 map stays, a 1024 one becomes 2048.
  view.Set(kShadowMap, std::max(old.map, kLargeMap));
  view.Set(kSupersampling, std::max(old.supersampling, kTwoByTwo));

  const std::int32_t lights = LightsNeeded(&document);
  RaiseCeilings(old, lights);
  // No undo step is opened when the render settings are right already, so running the command
  // twice leaves no empty step. The old state is recorded before the parameter changes; view and
  // host settings are not part of the step.
  if (old.anti_aliasing != kBest) {
    host::RenderSettings& settings = document.ActiveRenderSettings();
    document.StartUndo();
    document.AddUndo(host::UndoType::kParameters, settings);
    settings.SetParameter(kAntiAliasing, kBest);
    document.EndUndo();
  }
  Report(old, ProjectorCount(&document), lights);
  host::PostChangeEvent();
}

class ViewportSetupCommand final : public host::CommandPlugin {
 public:
  bool Execute(host::Document* document) override {
    if (document) SetUpViewportAndRender(*document);
    return true;
  }

  // Computed anew at each call. With ceilings of 30, a 31st projector takes the check mark away
  // until the command runs again.
  int State(host::Document* document) override {
    if (!document) return kEnabled;
    const Setup now = ReadSetup(*document);
    const std::int32_t lights = LightsNeeded(document);
    const bool done = now.shadows == kColouredLayers && now.fine_shadows && now.map >= kLargeMap &&
                      now.supersampling >= kTwoByTwo && now.most_lights >= lights &&
                      now.most_shadows >= lights && now.anti_aliasing == kBest;
    return kEnabled | (done ? kChecked : 0);
  }
};

}  // namespace

bool RegisterViewportSetupCommand() {
  // Held in a local so that the icon outlives the registration call, which gets a bare pointer.
  const auto icon = LoadCommandIcon(CommandIconId::ic_viewport_setup);
  return host::RegisterCommand(
      {.id = 1070098, .name = "Set Up Viewport And Render", .help = kHelp, .icon = icon.get()},
      std::make_unique<ViewportSetupCommand>());
}

}  // namespace halvo
