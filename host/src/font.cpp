/*
 * Measures text and turns it into masks of 8-bit coverage, using FreeType and one font file that
 * is loaded on first use. Text is taken apart as UTF-8, one character at a time; widths are kept
 * for each character independent of size, pictures for each character, size, weight and quarter of
 * a pixel. Measuring a text and making its mask hold the font's mutex throughout, because the face
 * and both caches are shared between threads.
 */
#include "host/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <stdexcept>
#include <tuple>

#include "interface_look.h"
#include "text_mask.h"

namespace host {
namespace {

constexpr int kShadesOfPlace = 4;  // glyphs start at quarters of a pixel, so that letters keep their distance

struct Glyph {
  int left = 0, top = 0;  // of the picture, from the pen's place on the base line; top counts upwards
  int width = 0, height = 0;
  std::vector<uint8_t> coverage;
};

// The next character of a text; what can't be one becomes U+FFFD.
char32_t TakeCharacter(std::string_view& text) {
  // The text must not be empty. At least one byte is taken on every path, so loops over a text
  // come to an end.
  constexpr char32_t kReplacement = 0xFFFD;
  const auto lead = static_cast<unsigned char>(text.front());
  text.remove_prefix(1);
  if (lead < 0x80) return lead;
  const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
  // Bytes that can't begin a character, such as a stray continuation byte, are replaced one by
  // one.
  if (lead < 0xC2 || lead > 0xF4) return kReplacement;
  // Keeps the lead byte's payload: five bits with one byte to follow, four with two, three with
  // three. 0xC3 0xA9 gives 3, then 3 * 64 + 0x29 = 0xE9.
  char32_t character = lead & (0x3Fu >> more);
  for (int i = 0; i < more; ++i) {
    // The byte that doesn't fit is left in the text, so a character cut short doesn't swallow the
    // next one.
    if (text.empty() || (static_cast<unsigned char>(text.front()) & 0xC0) != 0x80) return kReplacement;
    character = character << 6 | (static_cast<unsigned char>(text.front()) & 0x3Fu);
    text.remove_prefix(1);
  }
  return character;
}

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
    return font.size * (face_->ascender - face_->descender) / face_->units_per_EM;
  }
  double Width(std::string_view text, const Font& font) {
    double width = 0;
    while (!text.empty()) width += Advance(TakeCharacter(text), font);
    return width;
  }

  double Advance(char32_t character, const Font& font) {
    const auto [known, is_new] = advances_.try_emplace(character);
    // A character that fails to load keeps the zero it was entered with and isn't tried again.
    if (is_new && !FT_Load_Char(face_, character, FT_LOAD_NO_SCALE)) {
      // Unscaled, the advance is in font units. 1024 of 2048 units is half an em, which makes 5.5
      // pixels at size 11.
      known->second = static_cast<double>(face_->glyph->metrics.horiAdvance) / face_->units_per_EM;
    }
    // Bold is added at each use, so one cached width serves both weights.
    return known->second * font.size + (font.bold ? Boldness(font) : 0);
  }

  // `shade`: how many quarters of a pixel it is moved to the right.
  const Glyph& Picture(char32_t character, const Font& font, int shade) {
    constexpr size_t kMost = 20000;  // of all sizes
    // Emptied before the lookup, never after it, so the returned picture is valid at least until
    // the next call.
    if (glyphs_.size() > kMost) glyphs_.clear();
    const auto [known, is_new] = glyphs_.try_emplace({character, font.size, font.bold, shade});
    if (is_new) known->second = Render(character, font, shade);
    return known->second;
  }

 private:
  // What bold adds to a stem.
  static double Boldness(const Font& font) { return font.size / 18; }

  Glyph Render(char32_t character, const Font& font, int shade) {
    // Stays empty when FreeType fails; such a glyph is cached as well and draws nothing.
    Glyph glyph;
    // FreeType takes sizes in 64ths of a point, and at 72 dots per inch a point is a pixel.
    FT_Set_Char_Size(face_, 0, std::lround(font.size * 64), 72, 72);
    // Only heights are fitted to the pixels.
    if (FT_Load_Char(face_, character, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return glyph;
    FT_Outline& outline = face_->glyph->outline;
    if (font.bold) FT_Outline_EmboldenXY(&outline, std::lround(Boldness(font) * 64), 0);
    // The outline is moved before it is rendered, as afterwards only whole pixels are possible.
    // Shade 3 is 48 of 64 units.
    FT_Outline_Translate(&outline, shade * 64 / kShadesOfPlace, 0);
    if (FT_Render_Glyph(face_->glyph, FT_RENDER_MODE_NORMAL)) return glyph;
    const FT_Bitmap& picture = face_->glyph->bitmap;
    glyph.left = face_->glyph->bitmap_left;
    glyph.top = face_->glyph->bitmap_top;
    glyph.width = static_cast<int>(picture.width);
    glyph.height = static_cast<int>(picture.rows);
    for (int y = 0; y < glyph.height; ++y) {
      // The pitch is the distance between rows in bytes. The copy is packed to the glyph's width,
      // which Add relies on.
      const uint8_t* row = picture.buffer + y * picture.pitch;
      glyph.coverage.insert(glyph.coverage.end(), row, row + glyph.width);
    }
    return glyph;
  }

  FT_Library library_ = nullptr;
  FT_Face face_ = nullptr;
  std::map<char32_t, double> advances_;  // in ems
  std::map<std::tuple<char32_t, double, bool, int>, Glyph> glyphs_;
};

FontFile& TheFont() {
  static auto& font = *new FontFile;
  return font;
}

void Add(const Glyph& glyph, int x, int y, TextMask& mask) {
  // Clipped to the mask on all sides: with y at -2 the first two rows are skipped.
  for (int row = std::max(0, -y); row < std::min(glyph.height, mask.height - y); ++row) {
    for (int column = std::max(0, -x); column < std::min(glyph.width, mask.width - x); ++column) {
      uint8_t& pixel = mask.coverage[static_cast<size_t>((y + row) * mask.stride + x + column)];
      // Neighbouring glyphs may share pixels. Their coverage adds up and stops at 255; 200 and 100
      // would otherwise wrap to 44.
      const int sum = pixel + glyph.coverage[static_cast<size_t>(row * glyph.width + column)];
      pixel = static_cast<uint8_t>(std::min(sum, 255));
    }
  }
}

}  // namespace

Font::Font(FontId id)
    : size((id == FontId::kCaption ? 9 : 11) * InterfaceScale()),
      bold(id == FontId::kTitle || id == FontId::kEmphasis) {}

double InterfaceScale() {
  return TheLook().scale;
}

int TextWidth(std::string_view text, const Font& font) {
  const std::lock_guard lock(TheFont().mutex);
  return static_cast<int>(std::lround(TheFont().Width(text, font)));
}

int FontHeight(const Font& font) {
  // Takes no lock, because MakeTextMask calls this while it holds the mutex, which can't be locked
  // twice by one thread. It only reads measures of the face that stay the same after loading.
  return static_cast<int>(std::lround(TheFont().LineHeight(font)));
}

TextMask MakeTextMask(std::string_view text, const Font& font) {
  FontFile& file = TheFont();
  const std::lock_guard lock(file.mutex);
  TextMask mask;
  // Room on both sides for what reaches beyond the advances: 3 pixels each at size 11. The
  // negative left tells where the mask begins, seen from the pen's start.
  const int overhang = static_cast<int>(std::ceil(font.size / 4));  // an italic-like foot, a bold stem
  mask.left = -overhang;
  mask.width = static_cast<int>(std::ceil(file.Width(text, font))) + 2 * overhang;
  mask.height = FontHeight(font) + 1;
  // Rows are rounded up to a multiple of four bytes: a width of 13 gives 16.
  mask.stride = (mask.width + 3) / 4 * 4;
  mask.coverage.resize(static_cast<size_t>(mask.stride) * static_cast<size_t>(mask.height));

  const int base_line = static_cast<int>(std::lround(file.Ascent(font)));
  double pen = overhang;
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text);
    // A pen at 3.3 gives 13 quarters: pixel 3, shade 1. The pen starts at the overhang and not
    // below zero, so the remainder is a valid shade.
    const int quarters = static_cast<int>(std::lround(pen * kShadesOfPlace));
    const Glyph& glyph = file.Picture(character, font, quarters % kShadesOfPlace);
    Add(glyph, quarters / kShadesOfPlace + glyph.left, base_line - glyph.top, mask);
    // The pen itself is not rounded, so that errors don't add up along the text.
    pen += file.Advance(character, font);
  }
  return mask;
}

}  // namespace host
