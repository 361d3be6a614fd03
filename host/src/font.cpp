#include "host/font.h"

#include <cairo-ft.h>

#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>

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

}  // namespace host
