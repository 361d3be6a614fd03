/*
 * Sets up a host object from JSON, asks the projector's own functions whether it emits, which
 * colours it has or whether it lights, and returns the answer as JSON. A case makes a fresh
 * object, sets its parameters before the question is put, and drops the object afterwards.
 * Operations not known here go on to RunManagerLotCase, which has the last word on unknown names.
 */
#include <memory>
#include <stdexcept>

#include "parity/projector/manager_lot.h"
#include "parity/replay/lots.h"
#include "projector/state/beam_colour.h"
#include "projector/state/lit_cone.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/manager_state.h"

namespace halvo::parity {
namespace {

// Stands in for a projector where only its parameters count.
std::unique_ptr<host::Object> NewNullObject() {
  auto object = host::NewObject(host::type::kNull);
  if (!object) throw std::runtime_error("no null object");
  return object;
}

json Emits(const json& input) {
  const auto projector = NewNullObject();
  projector->Data().Set(param::kActive, Flag(input, "active"));
  projector->Data().Set(param::kLamp, Flag(input, "lamp"));
  projector->Data().Set(param::kMuted, Flag(input, "muted"));
  return {{"value", ProjectorEmits(*projector)}};
}

std::unique_ptr<host::Object> ProjectorWithColours(const json& input) {
  auto projector = NewNullObject();
  const auto source = input.at("source").get<std::string>();
  // Checked by name because only "Color" makes a difference below: Pattern and Image both turn the
  // slide on, and a misspelt source would pass for one of them.
  if (source != "Pattern" && source != "Image" && source != "Color") {
    throw std::runtime_error("unknown slide source " + source);
  }
  projector->Data().Set(param::kShowsSlide, source != "Color");
  // Both colours are stored whatever the source, which leaves the choice between them to the
  // function asked.
  projector->Data().Set(param::kFlatColour, ToHost(Vector(input, "flat")));
  projector->Data().Set(param::kColour, ToHost(Vector(input, "body")));
  return projector;
}

json ColourToJson(const host::Vector& colour) {
  return {{"rgb", VectorToJson(FromHost(colour))}};
}

// Case files call the colour of a projector's picture that of its beam, and the colour of its light that of
// the screen.
json ColourOfPicture(const json& input) {
  const auto projector = ProjectorWithColours(input);
  projector->Data().Set(param::kSlideOn, Flag(input, "show_slide"));
  if (Flag(input, "has_image")) projector->Data().Set(param::kSlideFile, host::FileName{"slide.png"});
  return ColourToJson(ScreenColour(*projector));
}
// Reads neither "show_slide" nor "has_image", so a case may leave them out.
json ColourOfLight(const json& input) {
  return ColourToJson(BeamColour(*ProjectorWithColours(input)));
}

json SourceLights(const json& input) {
  const auto projector = host::NewObject(kCustomProjectorType);
  if (!projector) throw std::runtime_error("no projector generator");
  host::Container& data = projector->Data();
  const bool has_cone = Flag(input, "cone_evaluated");
  // Stored as an integer, 1 with a cone and 0 without. Without one, the lens lock and the built
  // lens are set as well; with one, they keep the values of a new object.
  data.Set(param::kSource, std::int32_t{has_cone});
  if (!has_cone) {
    data.Set(param::kLensLock, false);
    data.Set(param::kBuiltLens, "0");
  }
  data.Set(param::kActive, Flag(input, "emits"));
  projector->SetEnabled(Flag(input, "deform_mode"));
  // The answer is only whether there is a lit cone; the cone itself is dropped.
  return {{"value", GetLitProjectorCone(*projector).has_value()}};
}

}  // namespace

json CalcParityLotL16(const std::string& operation, const json& input) {
  if (operation == "ProjectorEmits") return Emits(input);
  // The names cross on purpose: BeamColour is answered by ScreenColour() and ScreenColour by
  // BeamColour(). Pairing them by name would swap the two results.
  if (operation == "BeamColour") return ColourOfPicture(input);
  if (operation == "ScreenColour") return ColourOfLight(input);
  if (operation == "SourceLights") return SourceLights(input);
  return RunManagerLotCase(operation, input);
}

}  // namespace halvo::parity
