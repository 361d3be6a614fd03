/*
 * Translates between the engine's lens throw windows and the JSON of the cases, and reads the name
 * of a mode into an OpticsMode. The list functions call the single-window ones element by element,
 * so order and duplicates are kept. Both directions must use the same keys, or a value written
 * here reads back as its default.
 */
#include "parity/toolkit/throw_windows.h"

#include <stdexcept>

namespace halvo::parity {

OpticsMode ParseOpticsMode(const json& name) {
  const auto text = name.get<std::string>();
  if (text == "SW") return kWidthMode;
  if (text == "L") return kDistanceMode;
  if (text == "Pixel") return kPixelSizeMode;
  if (text == "Lux") return kIlluminanceMode;
  throw std::runtime_error("unknown mode: " + text);
}

json LensThrowWindowToJson(const LensThrowWindow& window) {
  return {{"lens_id", window.lens_id},
          {"tr_min", window.minimum},
          {"tr_max", window.maximum},
          {"fit", window.priority},
          {"is_default", window.is_default},
          {"commercial_min", window.commercial_minimum},
          {"commercial_max", window.commercial_maximum},
          {"formula_min", window.wide_formula},
          {"formula_max", window.tele_formula},
          {"has_formulas", window.has_formulas}};
}

json LensThrowWindowsToJson(const std::vector<LensThrowWindow>& windows) {
  // Starts as an array, since a default json is null: a list without windows must give [] and not
  // null.
  json list = json::array();
  for (const LensThrowWindow& window : windows) list.push_back(LensThrowWindowToJson(window));
  return list;
}

// A case with only lens_id 7 and tr_min 1.2 gives minimum 1.2, maximum 0, priority 0 and both
// flags false. The initializers have to follow the order in which the struct declares its fields.
LensThrowWindow LensThrowWindowFromJson(const json& window) {
  return {.lens_id = IntegerOr(window, "lens_id", 0),
          .minimum = window.value("tr_min", 0.0),
          .maximum = window.value("tr_max", 0.0),
          .priority = IntegerOr(window, "fit", 0),
          .is_default = window.value("is_default", false),
          .commercial_minimum = window.value("commercial_min", 0.0),
          .commercial_maximum = window.value("commercial_max", 0.0),
          .wide_formula = window.value("formula_min", 0.0),
          .tele_formula = window.value("formula_max", 0.0),
          .has_formulas = window.value("has_formulas", false)};
}

std::vector<LensThrowWindow> LensThrowWindowsFromJson(const json& windows) {
  std::vector<LensThrowWindow> list;
  for (const json& window : windows) list.push_back(LensThrowWindowFromJson(window));
  return list;
}

}  // namespace halvo::parity
