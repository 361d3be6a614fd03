// From a projector's parameters to what the optics calculate with.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/lens/custom_shift.h"
#include "engine/lens/optics.h"
#include "engine/stack/projector_spec.h"
#include "engine/stack/stack_layout.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// What the rules need beside the parameters. Lasts as long as the calls that it is given to.
struct ProjectorSources {
  const ProjectorSpec* spec = nullptr;  // of a catalogue model, if resolved; ignored for a custom projector
  LensThrowList relations;              // of the projector's lenses; keep the list, it holds parsed formulas
  bool apply_light_loss = false;        // the user's preference
  bool follow_window = false;           // as in OpticsState; scenes want it
  bool keep_lens = false;               // as in OpticsState
  // Solve the optics of a catalogue model by its custom range while its record is missing. No scene wants
  // that.
  bool solve_without_record = false;
};

// The record that applies: null for a custom projector, and for a model that wasn't found.
const ProjectorSpec* FoundSpec(const ProjectorParameters& p, const ProjectorSpec* spec);

// A catalogue model whose record is missing for now: nothing says which throw ratios its lenses make.
bool LacksRecord(const ProjectorParameters& p, const ProjectorSources& sources);

// The lenses that a solve needs; none for a custom projector.
LensThrowList NodeLensRelations(const quern::ProjectorDatabase* catalogue, quern::RowId projector);

// An OpticsMode from its parameter.
constexpr std::int32_t EngineMode(std::int32_t optics_mode) {
  return optics_mode >= 2 && optics_mode <= 4 ? optics_mode - 1 : kWidthMode;
}

// The number of lenses that cover the throw ratio, from its text: -1 for an empty text, 0 for one without a
// number. At 0 no lens is shown and no light leaves.
std::int32_t BuiltLensId(std::string_view built_lens);

// A stack calculates with the light of all its machines.
OpticsState BuildOpticsState(const ProjectorParameters& p, const ProjectorSources& sources,
                             double lumens_factor = 1);

// Hold keeps the ratio as it is while the screen point is dragged.
OpticsRequest BuildOpticsRequest(const ProjectorParameters& p, bool hold = false);
// The image as it is stored, without asking what the lens can do.
OpticsRequest RequestStoredImage(const ProjectorParameters& p);

// A window for each lens of the projector at a width in centimetres.
std::vector<LensThrowWindow> NodeLensThrowWindows(const ProjectorParameters& p,
                                                  const LensThrowList& relations, std::int32_t matrix_h,
                                                  std::int32_t matrix_v, double width);

// The throw ratios that the projector may use at a width.
ThrowRatioRange ResolveOpticsRange(const ProjectorParameters& p, const ProjectorSources& sources,
                                   double width);

// What the lens takes of the light at the present throw ratio, in percent; 0 unless the user has it counted.
double LightLossOf(const ProjectorParameters& p, const ProjectorSources& sources);

StackLayout StackLayoutOf(const ProjectorParameters& p, const ProjectorSpec* spec);

CustomShiftTravel CustomShiftTravelRaw(const ProjectorParameters& p);
ImageCircle ImageCircleOfNode(const ProjectorParameters& p, const ProjectorSpec* spec);

// At least a hundredth of a millimetre, to divide by.
constexpr double PositiveWidth(const ProjectorParameters& p) {
  return p.screen_width > 0.001 ? p.screen_width : 0.001;
}

}  // namespace halvo
