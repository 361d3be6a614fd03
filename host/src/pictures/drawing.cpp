/*
 * Draws shapes, text and scaled pictures in fractional coordinates on a white Cairo surface, which
 * ToBitmap copies out. Colour, clip, line width and dashes live on the one pen and carry over from
 * call to call, so methods set what they depend on instead of saving and restoring; Picture is the
 * exception. Fonts are Cairo scaled fonts built from one font file, with bold synthesised from the
 * plain shapes.
 */
#include "host/drawing.h"

#include <cairo-ft.h>

#include <algorithm>
#include <array>
#include <mutex>
#include <numbers>
#include <stdexcept>

#include "host/refusals.h"

namespace host {
namespace {

constexpr char kFamily[] = "DejaVu Sans";
constexpr char kBold[] = "Bold";

// The plain font, and one that is made bolder from it. Never destroyed, like the program's other fonts.
cairo_font_face_t* FaceOf(bool bold) {
  // Runs once, even with several threads. If it throws, the next call tries again.
  static const auto faces = [] {
    std::array<cairo_font_face_t*, 2> made{};
    FT_Library library = nullptr;
    bool opened = !FT_Init_FreeType(&library);
    for (cairo_font_face_t*& face : made) {
      // Each face is opened separately, so that the bold setting below touches the second alone.
      FT_Face shapes = nullptr;
      opened = opened && !FT_New_Face(library, HOST_FONT_FILE, 0, &shapes);
      if (opened) face = cairo_ft_font_face_create_for_ft_face(shapes, 0);
    }
    if (!opened) throw std::runtime_error("the host's font is missing: " HOST_FONT_FILE);
    cairo_ft_font_face_set_synthesize(made[1], CAIRO_FT_SYNTHESIZE_BOLD);
    return made;
  }();
  return faces[bold ? 1 : 0];
}

cairo_scaled_font_t* ScaledFont(const std::shared_ptr<void>& font) {
  return static_cast<cairo_scaled_font_t*>(font.get());
}

void Path(cairo_t* pen, double x, double y, double width, double height, double radius) {
  // At most half the shorter side: radius 8 on 30 by 10 becomes 5, which gives round ends.
  radius = std::min({radius, width / 2, height / 2});
  if (radius <= 0) {
    cairo_rectangle(pen, x, y, width, height);
    return;
  }
  constexpr double kQuarter = std::numbers::pi / 2;
  // Text leaves a current point behind; without this, the first arc would be joined to it by a
  // stray line.
  cairo_new_sub_path(pen);
  cairo_arc(pen, x + width - radius, y + radius, radius, -kQuarter, 0);
  cairo_arc(pen, x + width - radius, y + height - radius, radius, 0, kQuarter);
  cairo_arc(pen, x + radius, y + height - radius, radius, kQuarter, 2 * kQuarter);
  cairo_arc(pen, x + radius, y + radius, radius, 2 * kQuarter, 3 * kQuarter);
  cairo_close_path(pen);
}

// Flush the image before reading through this, and mark it dirty after writing. The row offset is
// computed in ptrdiff_t so that it can't overflow int.
std::uint32_t* PixelRow(cairo_surface_t* image, int y) {
  return reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(image) +
                                          static_cast<std::ptrdiff_t>(y) *
                                              cairo_image_surface_get_stride(image));
}

}  // namespace

std::vector<FontEntry> ListFonts() {
  // The style is what DrawingFont compares with kBold to pick a face, so both must use the same
  // constant.
  return {{kFamily, "Book", kFamily}, {kFamily, kBold, std::string(kFamily) + " " + kBold}};
}

DrawingFont::DrawingFont(const FontEntry& font, double size) {
  cairo_matrix_t scale, identity;
  cairo_matrix_init_scale(&scale, size, size);
  cairo_matrix_init_identity(&identity);
  cairo_font_options_t* options = cairo_font_options_create();
  // Without hinting, shapes and advances aren't fitted to whole pixels, so text keeps its
  // proportions at any size.
  cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
  cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
  // Held as void with its own deleter; copies of the pointer share one scaled font, and the last
  // one frees it.
  scaled_ = std::shared_ptr<void>(
      cairo_scaled_font_create(FaceOf(font.style == kBold), &scale, &identity, options),
      [](void* scaled) { cairo_scaled_font_destroy(static_cast<cairo_scaled_font_t*>(scaled)); });
  cairo_font_options_destroy(options);
}

double DrawingFont::Width(std::string_view text) const {
  cairo_text_extents_t extents;
  // Cairo wants a terminated string, which a view needn't be. A zero byte inside the text would
  // end it early.
  cairo_scaled_font_text_extents(ScaledFont(scaled_), std::string(text).c_str(), &extents);
  // The advance, unlike the width of the ink, counts spaces at the ends.
  return extents.x_advance;
}

double DrawingFont::CapitalHeight() const {
  cairo_text_extents_t extents;
  cairo_scaled_font_text_extents(ScaledFont(scaled_), "H", &extents);
  // The ink of a flat-topped letter, with no hinting to round it.
  return extents.height;
}

struct Drawing::Surface {
  Surface(int width, int height)
      : image(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height)), pen(cairo_create(image)) {
    // A new image surface is black, so the paper is painted first. The source stays white until
    // SetColour is called.
    cairo_set_source_rgb(pen, 1, 1, 1);
    cairo_paint(pen);
  }
  ~Surface() {
    cairo_destroy(pen);
    cairo_surface_destroy(image);
  }

  cairo_surface_t* image;
  cairo_t* pen;
};

std::unique_ptr<Drawing> Drawing::Create(int width, int height) {
  if (width < 1 || height < 1 || IsRefused(Resource::kCanvas)) return nullptr;
  std::unique_ptr<Drawing> drawing(new Drawing);
  drawing->surface_ = std::make_unique<Surface>(width, height);
  // Too large a size, for example, leaves an error on the pen rather than a null pointer.
  if (cairo_status(drawing->surface_->pen) != CAIRO_STATUS_SUCCESS) return nullptr;
  return drawing;
}

Drawing::~Drawing() = default;

void Drawing::SetColour(double red, double green, double blue) {
  cairo_set_source_rgb(surface_->pen, red, green, blue);
}

void Drawing::Fill(double x, double y, double width, double height, double corner_radius) {
  Path(surface_->pen, x, y, width, height, corner_radius);
  cairo_fill(surface_->pen);
}

void Drawing::Outline(double x, double y, double width, double height, double line_width, bool dashed,
                      double corner_radius) {
  const std::array<double, 2> dashes = {3 * line_width + 1, 2 * line_width + 1};
  // A count of zero switches dashes off, which matters because an earlier dashed outline would
  // otherwise still apply. Width 2 gives 7 on and 5 off.
  cairo_set_dash(surface_->pen, dashes.data(), dashed ? 2 : 0, 0);
  cairo_set_line_width(surface_->pen, line_width);
  Path(surface_->pen, x, y, width, height, corner_radius);
  cairo_stroke(surface_->pen);
}

void Drawing::Line(double from_x, double from_y, double to_x, double to_y, double line_width) {
  // Clears dashes that an Outline may have left on the pen.
  cairo_set_dash(surface_->pen, nullptr, 0, 0);
  cairo_set_line_width(surface_->pen, line_width);
  cairo_move_to(surface_->pen, from_x, from_y);
  cairo_line_to(surface_->pen, to_x, to_y);
  cairo_stroke(surface_->pen);
}

void Drawing::Text(const DrawingFont& font, double x, double base_line, std::string_view text) {
  cairo_set_scaled_font(surface_->pen, ScaledFont(font.scaled_));
  // y is the base line, not the top; the letters take the pen's current colour.
  cairo_move_to(surface_->pen, x, base_line);
  cairo_show_text(surface_->pen, std::string(text).c_str());
}

void Drawing::Picture(const Bitmap& picture, double x, double y, double width, double height) {
  cairo_surface_t* const image =
      cairo_image_surface_create(CAIRO_FORMAT_RGB24, picture.Width(), picture.Height());
  // If the copy can't be made, nothing is drawn.
  if (cairo_surface_status(image) == CAIRO_STATUS_SUCCESS) {
    for (int line = 0; line < picture.Height(); ++line) {
      const std::uint8_t* from = picture.Row(line).data();
      std::uint32_t* const to = PixelRow(image, line);
      for (int i = 0; i < picture.Width(); ++i, from += 3) {
        // The format has no alpha, so the picture's own alpha plane is ignored and it covers what
        // lies below.
        to[i] = static_cast<std::uint32_t>(from[0] << 16 | from[1] << 8 | from[2]);
      }
    }
    cairo_surface_mark_dirty(image);
    cairo_save(surface_->pen);
    // From here on one unit is one pixel of the picture, which is why the source sits at 0, 0 and
    // the rectangle has the picture's size.
    cairo_translate(surface_->pen, x, y);
    cairo_scale(surface_->pen, width / picture.Width(), height / picture.Height());
    cairo_set_source_surface(surface_->pen, image, 0, 0);
    cairo_pattern_set_filter(cairo_get_source(surface_->pen), CAIRO_FILTER_GOOD);
    // Otherwise the edges would blend with the emptiness outside the picture.
    cairo_pattern_set_extend(cairo_get_source(surface_->pen), CAIRO_EXTEND_PAD);
    cairo_rectangle(surface_->pen, 0, 0, picture.Width(), picture.Height());
    cairo_fill(surface_->pen);
    // Brings back the colour and the transform for later calls.
    cairo_restore(surface_->pen);
  }
  // Outside the test, since a failed surface may be destroyed too.
  cairo_surface_destroy(image);
}

void Drawing::SetClip(double x, double y, double width, double height) {
  // Clips only ever intersect, so the earlier one is removed first.
  cairo_reset_clip(surface_->pen);
  cairo_rectangle(surface_->pen, x, y, std::max(width, 0.0), std::max(height, 0.0));
  cairo_clip(surface_->pen);
}

void Drawing::ClearClip() {
  cairo_reset_clip(surface_->pen);
}

std::unique_ptr<Bitmap> Drawing::ToBitmap() const {
  cairo_surface_flush(surface_->image);
  auto bitmap = Bitmap::Create(cairo_image_surface_get_width(surface_->image),
                               cairo_image_surface_get_height(surface_->image));
  // A refused bitmap skips the copy and is returned as null.
  for (int y = 0; bitmap && y < bitmap->Height(); ++y) {
    const std::uint32_t* const from = PixelRow(surface_->image, y);
    std::uint8_t* to = bitmap->Row(y).data();
    for (int x = 0; x < bitmap->Width(); ++x) {
      *to++ = static_cast<std::uint8_t>(from[x] >> 16);
      *to++ = static_cast<std::uint8_t>(from[x] >> 8);
      *to++ = static_cast<std::uint8_t>(from[x]);
    }
  }
  return bitmap;
}

}  // namespace host
