#include <stdexcept>

#include "parity/projector/custom_projector.h"
#include "parity/replay/lots.h"
#include "rules/model/custom_preset.h"
#include "rules/pictures/colour.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/scene_objects.h"
#include "shader/test_pattern_parameters.h"

namespace halvo::parity {
namespace {

host::Container ParametersOfNew(std::int32_t type) {
  const auto object = host::NewObject(type);
  if (!object) throw std::runtime_error("cannot allocate object " + std::to_string(type));
  return object->Data();
}

TestPatternSettings NewTestCard() {
  host::Container card;
  WriteTestPatternDefaults(card);
  return ReadTestPatternParameters(card);
}

json FrameDefaults(const json&) {
  const host::Container frame = ParametersOfNew(kFrameObjectType);
  return {{"width", frame.GetReal(frame_param::kWidth) * 0.01},
          {"height", frame.GetReal(frame_param::kHeight) * 0.01},
          {"depth", frame.GetReal(frame_param::kDepth) * 0.01},
          {"thickness", frame.GetReal(frame_param::kTube) * 0.01}};
}

json LensDefaults(const json&) {
  const host::Container lens = ParametersOfNew(kLensGeneratorType);
  return {{"lens",
           {{"type", lens.GetInt(lens_param::kType)},
            {"diameter", lens.GetReal(lens_param::kDiameter) * 0.01},
            {"l1", lens.GetReal(lens_param::kL1) * 0.01},
            {"l2", lens.GetReal(lens_param::kL2) * 0.01},
            {"l3", lens.GetReal(lens_param::kL3) * 0.01},
            {"rotation_deg", 0.0}}},
          {"segments", lens.GetInt(lens_param::kSegments)},
          {"bend_segments", lens.GetInt(lens_param::kBendSegments)}};
}

json HeightOfFreeText(const json& input) {
  const std::int32_t i = Integer(input, "i");
  if (i < 0 || i > 2) throw std::runtime_error("no custom text " + std::to_string(i));
  return {{"value", NewTestCard().custom_texts[i].y}};
}

json OfEveryPicture(double ImageSlot::*field) {
  const TestPatternSettings card = NewTestCard();
  return {{"value", {card.images[0].*field, card.images[1].*field, card.images[2].*field}}};
}

constexpr Operation kOperations[] = {
    {"SafeFileStem",
     [](const json& input) -> json {
       return {{"text", SanitizeFileName(input.at("name").get<std::string>())}};
     }},
    {"SRGBToLinear",
     [](const json& input) -> json {
       return {{"value", SRGBToLinear(Number(input, "c"))}};
     }},
    {"SRGBToLinearExact",
     [](const json& input) -> json {
       return {{"value", SRGBToLinearExact(Number(input, "c"))}};
     }},
    {"DefaultCustomTextY", HeightOfFreeText},
    {"FrameObjectDefaults", FrameDefaults},
    {"ProceduralLensDefaults", LensDefaults},
    {"kDefCustomTextX",
     [](const json&) -> json {
       return {{"value", NewTestCard().custom_texts[0].x}};
     }},
    {"kDefImageX", [](const json&) { return OfEveryPicture(&ImageSlot::x); }},
    {"kDefImageY", [](const json&) { return OfEveryPicture(&ImageSlot::y); }},
    {"CustomProjectorDefaults", CustomProjectorDefaults},
    {"FieldsToCustomPreset", FieldsToCustomPreset},
    {"CustomPresetToFields", CustomPresetToFields},
    {"ImageAspect",
     [](const json& input) -> json {
       const auto [width, height] = InOrder(Integer, input, "h", "v");
       return {{"value", MatrixAspect(width, height)}};
     }},
    {"kDefaultMatrixH",
     [](const json&) -> json {
       return {{"value", NewCustomProjector().matrix_h}};
     }},
    {"kDefaultMatrixV",
     [](const json&) -> json {
       return {{"value", NewCustomProjector().matrix_v}};
     }},
};

}  // namespace

json CalcParityLotL15(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "generator: no L15 function ");
}

}  // namespace halvo::parity
