#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace host {

// The fonts that the host offers to windows, by its own numbers. They grow with the interface.
enum class FontId : int32_t { kPlain = 1, kTitle = 2, kBody = 4, kEmphasis = 5, kCaption = 7 };

// A font that can be written in.
struct FontEntry {
  std::string family;
  std::string style;
  std::string display_name;
};
std::vector<FontEntry> ListFonts();

// The host's interface font, DejaVu Sans, at an em in pixels. Bold is made from the plain shapes.
struct Font {
  double size = 11;
  bool bold = false;

  Font(FontId id);
  explicit Font(double em, bool is_bold = false) : size(em), bold(is_bold) {}
  Font(const FontEntry& listed, double em);
};

// In whole pixels, as the interface counts them. What isn't UTF-8 counts as a replacement character.
int TextWidth(std::string_view text, const Font& font);
int FontHeight(const Font& font);
// In pixels, not rounded.
double TextLength(std::string_view text, const Font& font);
double CapitalHeight(const Font& font);

// 2 on a screen of 200 %. The fonts and the host's own gadgets follow it; a module scales what it draws by
// the width of a digit.
double InterfaceScale();

}  // namespace host
