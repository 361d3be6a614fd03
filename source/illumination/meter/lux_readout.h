// The readout that a "Sonde" and the Lux Meter draw: a cross at the measured point, and a panel beside it.
#pragma once

#include <string>
#include <vector>

#include "host/object.h"
#include "host/viewport.h"
#include "illumination/scene_lux.h"
#include "rules/light/lux_panel.h"

namespace halvo {

// Laid out anew only when the reading or the options have changed.
class LuxReadout {
 public:
  LuxEvaluator evaluator;

  // The panel keeps clear of the object that marks the point; there may be none.
  void Draw(host::View& view, const host::Vector& point, const LuxPanelOptions& options,
            const host::Object* marker);

 private:
  void BuildHudLines();
  void DrawLuxHud(host::View& view, const host::Vector& point, const host::Object* marker) const;

  LuxPanelOptions options_;
  std::vector<std::string> lines_;
  int width_ = 0;  // pixels, as the rest
  int height_ = 0;
  int line_height_ = 0;
};

}  // namespace halvo
