#include "projector/generator/buttons.h"

#include "projector/generator/configuration.h"
#include "projector/generator/preset_files.h"
#include "projector/page/card_settings.h"
#include "rules/projector/parameters.h"

namespace halvo {

bool PressProjectorButton(ProjectorState& state, host::Object& projector, std::int32_t button) {
  switch (button) {
    case param::kShowAllButton:
      SwitchDrawing(state, projector, CountDrawnSwitches(projector).count == 0);
      return true;
    case param::kResetDisplayButton:
      ResetDisplay(state, projector);
      return true;
    case param::kSavePresetButton:
      SaveCustomPreset(projector);
      return true;
    case param::kLoadPresetButton:
      LoadCustomPreset(state, projector);
      return true;
    case param::kOpenPanelButton:
      return OpenConfigurationPanel(&projector);
    default:
      return false;
  }
}

}  // namespace halvo
