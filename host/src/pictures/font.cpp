/*
 * Measures text and turns it into coverage masks with FreeType, from a single font file. Text is
 * decoded from UTF-8 into letters whose advances and pictures are cached by size and weight;
 * advances are measured at once, pictures drawn when first needed. Advances come from unscaled
 * metrics, so widths grow evenly with size, and MakeTextMask adds up the same values as
 * TextLength. One mutex guards the face and the cache.
 */
#include "host/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <unordered_map>

#include "interface_look.h"
#include "text_mask.h"
#include "values/utf8.h"

namespace host {
namespace {

constexpr char kFamily[] = "DejaVu Sans";
constexpr char kBold[] = "Bold";

constexpr int kShadesOfPlace = 4;  // glyphs start at quarters of a pixel, so that letters keep their distance

struct Glyph {
  int left = 0, top = 0;  // of the picture, from the pen's place on the base line; top counts upwards
  int width = 0, height = 0;
  std::vector<uint8_t> coverage;
};

// The next character of a text; what can't be one becomes U+FFFD.
char32_t TakeCharacter(std::string_view& text) {
  constexpr char32_t kReplacement = 0xFFFD;
  const auto lead = static_cast<unsigned char>(text.front());
  text.remove_prefix(1);
  if (lead < 0x80) return lead;
  const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
  // Below 0xC2 are stray continuation bytes and overlong forms; above 0xF4 lies beyond Unicode.
  if (lead < 0xC2 || lead > 0xF4) return kReplacement;
  // Keeps the lead's payload bits. For E2 82 AC, more is 2 and the mask 0x0F: 2, then 0x82, then
  // 0x20AC.
  char32_t character = lead & (0x3Fu >> more);
  for (int i = 0; i < more; ++i) {
    // The byte that broke the sequence isn't taken, so it starts the next character.
    if (text.empty() || !ContinuesCharacter(text.front())) return kReplacement;
    character = character << 6 | (static_cast<unsigned char>(text.front()) & 0x3Fu);
    text.remove_prefix(1);
  }
  return character;
}

struct Letter {
  double advance = 0;
  std::array<std::optional<Glyph>, kShadesOfPlace> pictures;  // by how many quarters it is moved to the right
};

// Never destroyed: threads of the module may still measure text while the program ends. FreeType wants one
// thread at a time, so everything here needs the mutex.
class FontFile {
 public:
  std::mutex mutex;

  FontFile() {
    if (FT_Init_FreeType(&library_) || FT_New_Face(library_, HOST_FONT_FILE, 0, &face_)) {
      throw std::runtime_error("the host's font is missing: " HOST_FONT_FILE);
    }
  }

  double Ascent(const Font& font) const { return font.size * face_->ascender / face_->units_per_EM; }
  double LineHeight(const Font& font) const {
    // The descender is negative, so subtracting it adds the depth below the base line.
    return font.size * (face_->ascender - face_->descender) / face_->units_per_EM;
  }

  double CapitalHeight(const Font& font) {
    if (FT_Load_Char(face_, 'H', FT_LOAD_NO_SCALE)) return 0;
    return font.size * static_cast<double>(face_->glyph->metrics.height) / face_->units_per_EM;
  }

  // The letters of a text, which stay until the next call.
  const std::vector<std::pair<char32_t, Letter*>>& Read(std::string_view text, const Font& font) {
    constexpr size_t kMostSizes = 50;
    // Must happen before known is fetched, since it invalidates the pointers from earlier calls.
    if (letters_.size() > kMostSizes) letters_.clear();
    auto& known = letters_[{font.size, font.bold}];
    read_.clear();
    while (!text.empty()) {
      const char32_t character = TakeCharacter(text);
      const auto [letter, is_new] = known.try_emplace(character);
      if (is_new) letter->second.advance = Advance(character, font);
      // A map node doesn't move when others are added, so the pointer stays good while the loop
      // goes on.
      read_.emplace_back(character, &letter->second);
    }
    return read_;
  }
  double Width(std::string_view text, const Font& font) {
    double width = 0;
    for (const auto& [character, letter] : Read(text, font)) width += letter->advance;
    return width;
  }

  const Glyph& Picture(char32_t character, Letter& letter, const Font& font, int shade) {
    std::optional<Glyph>& picture = letter.pictures[static_cast<size_t>(shade)];
    // A failed drawing is kept as an empty glyph and isn't tried again.
    if (!picture) picture = Render(character, font, shade);
    return *picture;
  }

 private:
  // What bold adds to a stem.
  static double Boldness(const Font& font) { return font.size / 18; }

  double Advance(char32_t character, const Font& font) {
    if (FT_Load_Char(face_, character, FT_LOAD_NO_SCALE)) return 0;
    const double ems = static_cast<double>(face_->glyph->metrics.horiAdvance) / face_->units_per_EM;
    // Emboldening widens the strokes, so bold letters move on by as much more: at size 18, one
    // pixel.
    return ems * font.size + (font.bold ? Boldness(font) : 0);
  }

  Glyph Render(char32_t character, const Font& font, int shade) {
    Glyph glyph;
    // FreeType counts in 64ths of a point, and at 72 dpi a point is a pixel.
    FT_Set_Char_Size(face_, 0, std::lround(font.size * 64), 72, 72);
    // Only heights are fitted to the pixels.
    if (FT_Load_Char(face_, character, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return glyph;
    FT_Outline& outline = face_->glyph->outline;
    if (font.bold) FT_Outline_EmboldenXY(&outline, std::lround(Boldness(font) * 64), 0);
    // A quarter is 16 of the 64 units, so shade 3 moves the outline by 48, before it becomes
    // pixels.
    FT_Outline_Translate(&outline, shade * 64 / kShadesOfPlace, 0);
    if (FT_Render_Glyph(face_->glyph, FT_RENDER_MODE_NORMAL)) return glyph;
    const FT_Bitmap& picture = face_->glyph->bitmap;
    glyph.left = face_->glyph->bitmap_left;
    glyph.top = face_->glyph->bitmap_top;
    glyph.width = static_cast<int>(picture.width);
    glyph.height = static_cast<int>(picture.rows);
    for (int y = 0; y < glyph.height; ++y) {
      // Rows in FreeType's buffer may be padded; the copy is packed to the glyph's width.
      const uint8_t* row = picture.buffer + y * picture.pitch;
      glyph.coverage.insert(glyph.coverage.end(), row, row + glyph.width);
    }
    return glyph;
  }

  FT_Library library_ = nullptr;
  FT_Face face_ = nullptr;
  std::map<std::pair<double, bool>, std::unordered_map<char32_t, Letter>> letters_;
  std::vector<std::pair<char32_t, Letter*>> read_;
};

FontFile& TheFont() {
  static auto& font = *new FontFile;
  return font;
}

void Add(const Glyph& glyph, int x, int y, TextMask& mask) {
  // The bounds cut off whatever falls outside the mask, on all four sides.
  for (int row = std::max(0, -y); row < std::min(glyph.height, mask.height - y); ++row) {
    for (int column = std::max(0, -x); column < std::min(glyph.width, mask.width - x); ++column) {
      uint8_t& pixel = mask.coverage[static_cast<size_t>((y + row) * mask.stride + x + column)];
      const int sum = pixel + glyph.coverage[static_cast<size_t>(row * glyph.width + column)];
      // Neighbouring letters can overlap: 200 and 100 stop at 255 instead of wrapping to 44.
      pixel = static_cast<uint8_t>(std::min(sum, 255));
    }
  }
}

}  // namespace

Font::Font(FontId id)
    : size((id == FontId::kCaption ? 9 : 11) * InterfaceScale()),
      bold(id == FontId::kTitle || id == FontId::kEmphasis) {}

// em is taken as it is; the interface's scale applies to the FontId fonts above.
Font::Font(const FontEntry& listed, double em) : size(em), bold(listed.style == kBold) {}

std::vector<FontEntry> ListFonts() {
  return {{kFamily, "Book", kFamily}, {kFamily, kBold, std::string(kFamily) + " " + kBold}};
}

double InterfaceScale() {
  return TheLook().scale;
}

double TextLength(std::string_view text, const Font& font) {
  const std::lock_guard lock(TheFont().mutex);
  return TheFont().Width(text, font);
}

int TextWidth(std::string_view text, const Font& font) {
  return static_cast<int>(std::lround(TextLength(text, font)));
}

double CapitalHeight(const Font& font) {
  const std::lock_guard lock(TheFont().mutex);
  return TheFont().CapitalHeight(font);
}

int FontHeight(const Font& font) {
  // Takes no lock, because MakeTextMask calls it while holding the mutex, which can't be locked
  // twice.
  return static_cast<int>(std::lround(TheFont().LineHeight(font)));
}

TextMask MakeTextMask(std::string_view text, const Font& font, double start) {
  FontFile& file = TheFont();
  const std::lock_guard lock(file.mutex);
  const double width = file.Width(text, font);
  TextMask mask;
  const int overhang = static_cast<int>(std::ceil(font.size / 4));  // letters reach beyond their advance
  mask.advance = static_cast<int>(std::lround(width));
  mask.left = -overhang;
  // Room for the overhang on both sides: at size 11 it is 3, so a width of 20.4 from 0.3 gives 21
  // + 6 = 27.
  mask.width = static_cast<int>(std::ceil(width + start)) + 2 * overhang;
  mask.height = FontHeight(font) + 1;
  // Rounded up to a multiple of four, as Cairo's A8 surfaces need: 27 becomes 28.
  mask.stride = (mask.width + 3) / 4 * 4;
  mask.coverage.resize(static_cast<size_t>(mask.stride) * static_cast<size_t>(mask.height));

  mask.base_line = static_cast<int>(std::lround(file.Ascent(font)));
  double pen = overhang + start;
  for (const auto& [character, letter] : file.Read(text, font)) {
    // The nearest quarter: a pen at 7.3 gives 29, which is pixel 7 and shade 1.
    const int quarters = static_cast<int>(std::lround(pen * kShadesOfPlace));
    const Glyph& glyph = file.Picture(character, *letter, font, quarters % kShadesOfPlace);
    Add(glyph, quarters / kShadesOfPlace + glyph.left, mask.base_line - glyph.top, mask);
    // The pen itself is never rounded, so errors don't add up along the text.
    pen += letter->advance;
  }
  return mask;
}

}  // namespace host
