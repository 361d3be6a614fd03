/*
 * Answers which colour the interface has for an id, from a small theme table or from changes laid
 * over it. Lookups hold the mutex of the shared look, which scripts change under the same lock.
 */
#include "interface_look.h"

#include "host/interface_colours.h"

namespace host {
namespace {

struct ThemeColour {
  int32_t id;
  Rgb8 dark, light;
};
constexpr ThemeColour kTheme[] = {
    {interface_colour::kBackground, {43, 43, 45}, {240, 240, 241}},
    {interface_colour::kEditField, {29, 29, 31}, {255, 255, 255}},
    {interface_colour::kSelection, {47, 100, 160}, {184, 212, 245}},
    {interface_colour::kText, {218, 218, 220}, {38, 38, 40}},
    {interface_colour::kEditText, {232, 232, 234}, {20, 20, 22}},
    {interface_colour::kSelectedText, {255, 255, 255}, {10, 20, 40}},
};

}  // namespace

InterfaceLook& TheLook() {
  // Never deleted, so late users at exit still find it.
  static auto& look = *new InterfaceLook;
  return look;
}

std::optional<Rgb8> InterfaceColour(int32_t id) {
  InterfaceLook& look = TheLook();
  const std::lock_guard lock(look.mutex);
  // A changed entry wins even when it holds nothing: the caller then gets no colour instead of the
  // theme's.
  if (const auto changed = look.changed.find(id); changed != look.changed.end()) return changed->second;
  for (const ThemeColour& colour : kTheme) {
    // For kText this gives 218, 218, 220 in the dark theme and 38, 38, 40 in the light one.
    if (colour.id == id) return look.light ? colour.light : colour.dark;
  }
  return std::nullopt;
}

}  // namespace host
