/*
 * Turns JSON cases into calls to the rules for throw-ratio scales, info sheets and the calculation
 * block, and turns their results back into JSON. The three entry points compare the operation with
 * the names they know, then call the rule directly or through a helper that reads the input and
 * shapes the answer. Nothing is kept between calls, so they can come in any order.
 */
#include "parity/projector/gadget_lots.h"

#include <cmath>
#include <stdexcept>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "engine/texts/axis_ticks.h"
#include "engine/texts/number_texts.h"
#include "parity/toolkit/operations.h"
#include "projectordatabase/catalogue/lookups.h"
#include "rules/windows/info_sheet.h"
#include "rules/windows/throw_scale_texts.h"

namespace halvo::parity {
namespace {

json GraduationToJson(const ScaleGraduation& graduation) {
  return {{"ticks", graduation.ticks},
          {"even_step", graduation.even_step},
          {"step_decimals", graduation.step_decimals},
          {"labels", graduation.labels}};
}

json EvenTicks(double low, double high) {
  const AxisTicks axis = EvenAxisTicks(low, high);
  json output{{"ticks", axis.values}, {"step", axis.step}};
  // The decimals come from the graduation, not from the even ticks, and only for spans up to a
  // factor of three: 1 to 3 has the key, 1 to 3.5 does not. Readers must treat it as optional.
  if (high <= 3 * low) output["decimals"] = TrScaleGraduation(low, high).step_decimals;
  return output;
}

json RatioText(const json& input) {
  const auto style = Text(input, "style");
  const double ratio = Number(input, "tr");
  // Compact and Field take no notice of the keys "decimals" and "trim"; only Fixed reads them,
  // with two untrimmed decimals when they are missing.
  if (style == "Compact") return {{"text", FormatAdaptiveDecimals(number_style::kCompact, 0, false, ratio)}};
  if (style == "Field") return {{"text", FormatAdaptiveDecimals(number_style::kField, 0, false, ratio)}};
  if (style == "Fixed") {
    return {{"text", FormatAdaptiveDecimals(number_style::kFixed, IntegerOr(input, "decimals", 2),
                                            input.value("trim", false), ratio)}};
  }
  throw std::runtime_error("am_gadgets has no TR style " + style);
}

json TextsOfRatio(double ratio) {
  json fixed = json::array();
  for (std::int32_t decimals = 0; decimals <= 4; ++decimals) {
    // The index in the list is the number of decimals, and a pair holds the untrimmed text, then
    // the trimmed one: fixed[2][1] has two decimals, trimmed. Because the list is an array, the
    // two strings are appended as a nested array; on a JSON object, the same call would add a key
    // and its value.
    fixed.push_back({FormatAdaptiveDecimals(number_style::kFixed, decimals, false, ratio),
                     FormatAdaptiveDecimals(number_style::kFixed, decimals, true, ratio)});
  }
  return {{"compact", FormatAdaptiveDecimals(number_style::kCompact, 0, false, ratio)},
          {"field", FormatAdaptiveDecimals(number_style::kField, 0, false, ratio)},
          {"fixed", fixed}};
}

json Grid(const json& input) {
  json output{{"graduation", json::array()}, {"log_ticks", json::array()}, {"texts", json::array()}};
  // A span is a pair of low and high. Its results stand at the same index in "graduation" and
  // "log_ticks", while "texts" follows the order of "trs".
  for (const json& span : input.at("spans")) {
    const auto low = span.at(0).get<double>();
    const auto high = span.at(1).get<double>();
    output["graduation"].push_back(GraduationToJson(TrScaleGraduation(low, high)));
    output["log_ticks"].push_back(LogAxisTicks(low, high));
  }
  for (const json& ratio : input.at("trs")) output["texts"].push_back(TextsOfRatio(ratio.get<double>()));
  return output;
}

json InfoSheetToJson(const InfoSheet& sheet) {
  json sections = json::array();
  for (const InfoSheetSection& section : sheet.sections) {
    json cells = json::array();
    // Pairs in an array keep the order of the sheet and let two cells share a caption, which the
    // keys of an object could not.
    for (const InfoSheetCell& cell : section.cells) cells.push_back(json::array({cell.caption, cell.text}));
    sections.push_back({{"caption", section.title}, {"cells", cells}});
  }
  return {
      {"title", sheet.title},          {"subtitle", sheet.subtitle},         {"frame", sheet.frame_caption},
      {"frame_ref", sheet.frame_name}, {"empty_reason", sheet.empty_reason}, {"sections", sections}};
}

// The numbers go to the rules as they are, and FloorInput counts on the two lengths, SW and L,
// coming before Pixel and Lux.
std::int32_t ParseCalcBlockMode(const std::string& name) {
  if (name == "SW") return 0;
  if (name == "L") return 1;
  if (name == "Pixel") return 2;
  if (name == "Lux") return 3;
  throw std::runtime_error("unknown mode: " + name);
}

// Here, as below, lengths are metres outside and centimetres inside.
json FloorInput(const json& input) {
  const std::int32_t mode = ParseCalcBlockMode(Text(input, "mode"));
  const double value = Number(input, "value");
  const bool length = mode <= 1;
  // A pixel size or an illuminance is no length, so it goes in and comes out unconverted.
  if (!length) return FloorCalcBlockInput(mode, value, kCentimetres);
  // Scaled on the way in and back on the way out: 2.5 m is floored as 250 cm, and the result is
  // divided into metres again.
  return FloorCalcBlockInput(mode, value * kCentimetres, kCentimetres) / kCentimetres;
}

json Honour(const json& input) {
  const std::int32_t mode = ParseCalcBlockMode(Text(input, "mode"));
  const auto [width, distance, pixel, lux] = InOrder(Number, input, "sw_m", "l_m", "pixel_mm", "lux");
  const auto [wanted_width, wanted_pixel, wanted_lux] =
      InOrder(Number, input, "sw_in_m", "pixel_in_mm", "lux_in");
  // Only the widths and the distance are converted. Pixel sizes stay in millimetres and
  // illuminances as they are, both here and in the answer.
  const HonouredRequest honoured =
      HonourRequest(mode, width * kCentimetres, distance * kCentimetres, pixel, lux,
                    wanted_width * kCentimetres, wanted_pixel, wanted_lux, kCentimetres);
  // One NaN among the four results makes the whole answer null, so a reader never gets a partly
  // filled one. JSON has no NaN of its own.
  if (std::isnan(honoured.width) || std::isnan(honoured.distance) || std::isnan(honoured.pixel_size) ||
      std::isnan(honoured.illuminance)) {
    return nullptr;
  }
  return {{"applies", honoured.width_driven},
          {"request_width_m", honoured.width / kCentimetres},
          {"distance_m", honoured.distance / kCentimetres},
          {"pixel_mm", honoured.pixel_size},
          {"lux", honoured.illuminance}};
}

}  // namespace

json GadgetsLotL8(const std::string& operation, const json& input) {
  if (operation == "LogAxisTicks" || operation == "EvenAxisTicks" || operation == "TrScaleGraduation") {
    // The three scale operations share their limits, which are read once before the names are told
    // apart.
    const auto [low, high] = InOrder(Number, input, "lo", "hi");
    if (operation == "LogAxisTicks") return {{"ticks", LogAxisTicks(low, high)}};
    if (operation == "EvenAxisTicks") return EvenTicks(low, high);
    return GraduationToJson(TrScaleGraduation(low, high));
  }
  if (operation == "InfoSheetRatio") {
    return {{"text", ImageRatioSlashText(Integer(input, "matrix_h"), Integer(input, "matrix_v"),
                                         Number(input, "ratio_h"), Number(input, "ratio_v"))}};
  }
  if (operation == "FormatThrowRatio") return RatioText(input);
  if (operation == "Grid") return Grid(input);
  throw std::runtime_error("am_gadgets: no L8 function " + operation);
}

json GadgetsLotL12(const std::string& operation, const json& input,
                   const quern::ProjectorDatabase* catalogue) {
  if (operation == "ParseId") return quern::ParseId(Text(input, "text"));
  if (operation == "InfoSheet") {
    // Only the projector's id is required. A missing lens or frame reference goes in as 0, a
    // missing live ratio as 0.0 and a missing switch as false.
    return InfoSheetToJson(FillInfoSheet({.projector_id = Integer(input, "id_projector"),
                                          .lens_id = IntegerOr(input, "id_lens", 0),
                                          .frame_reference = IntegerOr(input, "frame_ref", 0),
                                          .loss_shown = input.value("loss_shown", false),
                                          .live_throw_ratio = input.value("live_tr", 0.0),
                                          .live_several = input.value("live_several", false),
                                          .quad_pixel = input.value("quad_pixel", false)},
                                         catalogue));
  }
  throw std::runtime_error("am_gadgets: no L12 function " + operation);
}

json GadgetsLotL13(const std::string& operation, const json& input) {
  // A ratio has no unit, so it needs none of the conversion FloorInput does.
  if (operation == "FloorThrowRatioInput") return FloorThrowRatioInput(Number(input, "tr"));
  if (operation == "FloorCalcBlockInput") return FloorInput(input);
  if (operation == "HonourRequest") return Honour(input);
  throw std::runtime_error("am_gadgets: no L13 function " + operation);
}

}  // namespace halvo::parity
