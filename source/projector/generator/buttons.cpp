/*
 * Carries out the button presses on a projector's page: switching the drawing, resetting the
 * display, opening the panel, and saving or loading a custom preset. A save goes from the
 * parameters through CustomPresetOf to text that replaces the file. A load reads and parses the
 * whole text before the projector is touched, then applies it within one undo step and settles
 * optics and slides after it.
 */
#include "projector/generator/buttons.h"

#include <cstdlib>
#include <exception>

#include "host/document.h"
#include "host/questions.h"
#include "projector/generator/configuration.h"
#include "projector/page/card_settings.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_update.h"
#include "projector/state/projector_update.h"
#include "rules/model/custom_parameters.h"
#include "rules/model/parameter_ranges.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// The environment variable names the file without a question.
std::optional<host::Location> AskPresetFile(const host::FileQuestion& question) {
  // A variable that is set but empty counts as not set, and the question is asked.
  const char* given = std::getenv("LV_PRESET_FILE");
  return given && *given ? host::Location(given) : host::AskForFile(question);
}

std::string PathText(const host::Location& file) {
  // The UTF-8 bytes are copied one by one, because u8string gives char8_t text, which doesn't
  // convert to std::string by itself.
  const std::u8string path = file.u8string();
  return {path.begin(), path.end()};
}

bool WritePreset(const host::Object& projector, const host::Location& file) {
  try {
    const auto preset = CustomPresetOf(ReadParameters(projector.Data()), projector.Name());
    return host::ReplaceFile(file, WriteCustomProjectorPreset(preset));
  } catch (const std::exception&) {
    return false;  // the name isn't text
  }
}

// Nothing for what can't be a preset, however large it is.
std::optional<std::string> ReadPreset(const host::Location& file) {
  constexpr std::uintmax_t kLargest = 4194304;
  std::error_code error;
  if (host::KindOf(file) != host::ItemKind::kFile) return std::nullopt;
  // Sets error instead of throwing. The size counts only without an error; otherwise the read
  // below decides.
  const std::uintmax_t size = std::filesystem::file_size(file, error);
  if (!error && (size == 0 || size > kLargest)) return std::nullopt;
  const auto bytes = host::ReadFile(file);
  // Tested again on the bytes themselves, as the size can be unknown or have changed since.
  // 4194304 bytes pass, 4194305 don't.
  if (!bytes || bytes->empty() || bytes->size() > kLargest) return std::nullopt;
  return std::string(bytes->begin(), bytes->end());
}

// Custom projectors to and from files that the user chooses. The user is told of every failure, which leaves
// the projector, or the file that was there before, as it was.
void SaveCustomPreset(const host::Object& projector) {
  // Cleaning can leave nothing of a name. The dialog then gets no default, instead of a bare
  // ".json".
  const std::string name = SanitizeFileName(projector.Name());
  const auto file = AskPresetFile({.save = true,
                                   .title = "Save Custom Projector Preset",
                                   .extension = "json",
                                   .default_name = name.empty() ? "" : name + ".json"});
  if (!file) return;
  if (WritePreset(projector, *file)) return host::ShowStatus("Saved " + PathText(*file));
  host::ShowMessage("The preset was not saved: the file could not be written.\n\n" + PathText(*file) +
                    "\n\nCheck that you are allowed to write in this folder and that the file is not open "
                    "elsewhere.");
}

void LoadCustomPreset(Projector projector) {
  const auto file = AskPresetFile({.title = "Load Custom Projector Preset"});
  if (!file) return;
  const auto text = ReadPreset(*file);
  if (!text) {
    return host::ShowMessage(
        "The preset was not loaded: the file could not be read, or is not a preset.\n\n" + PathText(*file));
  }
  CustomProjectorPreset preset;
  std::string error;
  if (!ParseCustomProjectorPreset(*text, preset, &error)) {
    return host::ShowMessage("The preset was not loaded: " + error + ".\n\n" + PathText(*file) +
                             "\n\nThe projector was left as it was.");
  }

  host::Document* document = projector->GetDocument();
  // Without a document there is nowhere to record an undo step, and the preset is applied all the
  // same.
  if (document) {
    document->StartUndo();
    document->AddUndo(host::UndoType::kWholeObject, *projector);
  }
  // Both steps work on one set of parameters: the preset's values go in first and are then held in
  // range, since a file can carry values beyond the limits.
  ApplyRule(projector->Data(), [&](ProjectorParameters& p) {
    ApplyCustomPreset(p, preset);
    HoldParametersInRange(p);
  });
  if (document) document->EndUndo();
  ScheduleViewUpdate(projector);
  SettleProjector(projector);
  ApplySlideData(projector);
  host::ShowStatus("Loaded " + PathText(*file));
}

}  // namespace

bool PressProjectorButton(Projector projector, std::int32_t button) {
  switch (button) {
    case param::kShowAllButton:
      // With 2 switches drawn the count isn't 0, so false is passed and the drawing goes off. Only
      // from 0 is it switched on.
      SwitchDrawing(projector, CountDrawnSwitches(*projector).count == 0);
      return true;
    case param::kResetDisplayButton:
      ResetDisplay(projector);
      return true;
    case param::kSavePresetButton:
      SaveCustomPreset(*projector);
      return true;
    case param::kLoadPresetButton:
      LoadCustomPreset(projector);
      return true;
    case param::kOpenPanelButton:
      // The panel's own answer is passed on, so this known button can still give false, as it does
      // while no panel is set.
      return OpenConfigurationPanel(&projector.object);
    default:
      return false;
  }
}

}  // namespace halvo
