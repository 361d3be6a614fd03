#include "host/font.h"

#include <cairo-ft.h>

#include <cmath>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>

#include "text_mask.h"

namespace host {
namespace {

// Never destroyed: threads of the module may still measure text while the program ends. FreeType wants
// one thread at a time.
struct InterfaceFont {
  std::mutex mutex;
  FT_Library library = nullptr;
  cairo_font_face_t* face = nullptr;

  InterfaceFont() {
    FT_Face shapes = nullptr;
    if (FT_Init_FreeType(&library) || FT_New_Face(library, HOST_FONT_FILE, 0, &shapes)) {
      throw std::runtime_error("the host's font is missing: " HOST_FONT_FILE);
    }
    face = cairo_ft_font_face_create_for_ft_face(shapes, 0);
  }
};

InterfaceFont& TheFont() {
  static auto& font = *new InterfaceFont;
  return font;
}

struct ScaledFontCloser {
  void operator()(cairo_scaled_font_t* font) const { cairo_scaled_font_destroy(font); }
};
using ScaledFont = std::unique_ptr<cairo_scaled_font_t, ScaledFontCloser>;

ScaledFont Scale(const InterfaceFont& font, double size) {
  cairo_matrix_t scale, identity;
  cairo_matrix_init_scale(&scale, size, size);
  cairo_matrix_init_identity(&identity);
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
  ScaledFont scaled(cairo_scaled_font_create(font.face, &scale, &identity, options));
  cairo_font_options_destroy(options);
  return scaled;
}

}  // namespace

double TextWidth(std::string_view text, double size) {
  InterfaceFont& font = TheFont();
  std::lock_guard lock(font.mutex);
  cairo_text_extents_t extents;
  cairo_scaled_font_text_extents(Scale(font, size).get(), std::string(text).c_str(), &extents);
  return extents.x_advance;
}

double LineHeight(double size) {
  InterfaceFont& font = TheFont();
  std::lock_guard lock(font.mutex);
  cairo_font_extents_t extents;
  cairo_scaled_font_extents(Scale(font, size).get(), &extents);
  return extents.ascent + extents.descent;
}

TextMask MakeTextMask(std::string_view text, double size) {
  TextMask mask;
  mask.width = static_cast<int>(std::ceil(TextWidth(text, size))) + 1;
  mask.height = static_cast<int>(std::ceil(LineHeight(size)));
  InterfaceFont& font = TheFont();
  std::lock_guard lock(font.mutex);
  cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_A8, mask.width, mask.height);
  cairo_t* const pen = cairo_create(surface);
  cairo_set_font_face(pen, font.face);
  cairo_set_font_size(pen, size);
  cairo_font_extents_t extents;
  cairo_font_extents(pen, &extents);
  cairo_move_to(pen, 0, extents.ascent);
  cairo_show_text(pen, std::string(text).c_str());
  cairo_destroy(pen);
  cairo_surface_flush(surface);
  const unsigned char* row = cairo_image_surface_get_data(surface);
  for (int y = 0; row && y < mask.height; ++y, row += cairo_image_surface_get_stride(surface)) {
    mask.coverage.insert(mask.coverage.end(), row, row + mask.width);
  }
  mask.coverage.resize(static_cast<size_t>(mask.width) * static_cast<size_t>(mask.height));
  cairo_surface_destroy(surface);
  return mask;
}

}  // namespace host
