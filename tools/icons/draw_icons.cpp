// Draws the module's icons into the folder given as the only argument. Every drawing uses a square of
// 64 x 64 units, whatever the size of its picture.
#include <cairo.h>

#include <cmath>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <iostream>
#include <numbers>
#include <string>

namespace {

constexpr double kPi = std::numbers::pi;

struct Colour {
  double r, g, b;
};
// Splits 0xRRGGBB into shares of 1, as cairo takes them: 0xF0D08C gives 240, 208 and 140 over 255,
// about 0.94, 0.82 and 0.55. The shift binds tighter than the mask. Red has no mask, so a value
// above 0xFFFFFF would push it past 1.
constexpr Colour Hex(unsigned rgb) {
  return {(rgb >> 16) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0};
}

constexpr Colour kLight = Hex(0xA9AED6);
constexpr Colour kMid = Hex(0x7F86C8);
constexpr Colour kDark = Hex(0x545A99);
constexpr Colour kInk = Hex(0x1E1C2E);
constexpr Colour kGold = Hex(0xF0D08C);
constexpr Colour kWhite = Hex(0xFFFFFF);

struct Point {
  double x, y;
};

// Owns one cairo image and the context that paints on it. The shape methods return the drawing so
// that calls chain; the colour set by Use stays until the next Use, and later shapes cover earlier
// ones. Each shape ends in a fill or a stroke, which empties cairo's path, so no points carry over
// to the next.
class Drawing {
 public:
  explicit Drawing(int size)
      : image_(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size, size)), pen_(cairo_create(image_)) {
    cairo_scale(pen_, size / 64.0, size / 64.0);
    cairo_set_line_cap(pen_, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(pen_, CAIRO_LINE_JOIN_ROUND);
  }
  ~Drawing() {
    cairo_destroy(pen_);
    cairo_surface_destroy(image_);
  }
  // A copy would release the same surface and context a second time.
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;

  Drawing& Use(Colour c, double opacity = 1) {
    cairo_set_source_rgba(pen_, c.r, c.g, c.b, opacity);
    return *this;
  }
  Drawing& Box(double x, double y, double w, double h, double radius = 0) {
    TraceBox(x, y, w, h, radius);
    cairo_fill(pen_);
    return *this;
  }
  Drawing& Frame(double x, double y, double w, double h, double radius, double line) {
    TraceBox(x, y, w, h, radius);
    return Stroke(line);
  }
  Drawing& Disc(double x, double y, double radius) { return Oval(x, y, radius, radius); }
  // Adds a unit circle while the axes are stretched by rx and ry. The points are fixed as they are
  // added, so the matrix can go back before the fill. A radius of 0 would make the matrix singular
  // and put the context in an error state.
  Drawing& Oval(double x, double y, double rx, double ry) {
    cairo_save(pen_);
    cairo_translate(pen_, x, y);
    cairo_scale(pen_, rx, ry);
    cairo_arc(pen_, 0, 0, 1, 0, 2 * kPi);
    cairo_restore(pen_);
    cairo_fill(pen_);
    return *this;
  }
  // Angles are in radians from the right and run clockwise on screen, because y points down.
  Drawing& Ring(double x, double y, double radius, double line, double from = 0, double to = 2 * kPi) {
    cairo_new_sub_path(pen_);
    cairo_arc(pen_, x, y, radius, from, to);
    return Stroke(line);
  }
  Drawing& Shape(std::initializer_list<Point> points) {
    Trace(points);
    cairo_close_path(pen_);
    cairo_fill(pen_);
    return *this;
  }
  Drawing& Line(std::initializer_list<Point> points, double line) {
    Trace(points);
    return Stroke(line);
  }

  // Replaces an existing file but does not create the folder; without one the result is false.
  bool Save(const std::filesystem::path& path) const {
    return cairo_surface_write_to_png(image_, path.c_str()) == CAIRO_STATUS_SUCCESS;
  }

 private:
  // On an empty path the first cairo_line_to only sets the start point, so no separate move is
  // needed.
  void Trace(std::initializer_list<Point> points) {
    for (const Point& point : points) cairo_line_to(pen_, point.x, point.y);
  }
  // Four quarter circles, clockwise from the top right; cairo links each to the next with a
  // straight edge. With r at 0 they shrink to the corner points. Keep r within half of w and h, or
  // the arcs overlap.
  void TraceBox(double x, double y, double w, double h, double r) {
    cairo_new_sub_path(pen_);
    cairo_arc(pen_, x + w - r, y + r, r, -kPi / 2, 0);
    cairo_arc(pen_, x + w - r, y + h - r, r, 0, kPi / 2);
    cairo_arc(pen_, x + r, y + h - r, r, kPi / 2, kPi);
    cairo_arc(pen_, x + r, y + r, r, kPi, 3 * kPi / 2);
    cairo_close_path(pen_);
  }
  Drawing& Stroke(double line) {
    cairo_set_line_width(pen_, line);
    cairo_stroke(pen_);
    return *this;
  }

  // Declared before pen_, since members are built in this order and the context needs the surface.
  cairo_surface_t* image_;
  cairo_t* pen_;
};

// Parts that several icons show.

void Projector(Drawing& d, double x, double y) {
  d.Use(kMid).Box(x, y, 32, 18, 3);
  d.Use(kDark).Box(x + 4, y + 4, 9, 2, 1).Box(x + 4, y + 8, 9, 2, 1).Box(x + 4, y + 12, 9, 2, 1);
  d.Use(kLight).Disc(x + 24, y + 9, 7);
  d.Use(kInk).Disc(x + 24, y + 9, 4);
}

// The lid comes last to cover the body's top edge. A width of 42 gives ry 7, so h must be at least
// 14 there to keep the straight part from turning negative.
void Database(Drawing& d, double x, double y, double w, double h) {
  const double ry = w / 6;
  d.Use(kDark).Box(x, y + ry, w, h - 2 * ry).Oval(x + w / 2, y + h - ry, w / 2, ry);
  d.Use(kMid).Oval(x + w / 2, y + ry, w / 2, ry);
}

void Rays(Drawing& d, double x, double y) {
  d.Use(kGold).Line({{x, y - 15}, {x, y - 21}}, 3);
  d.Line({{x - 11, y - 11}, {x - 16, y - 16}}, 3).Line({{x + 11, y - 11}, {x + 16, y - 16}}, 3);
}

// Uses the colour already set. The head's two strokes go back from the tip at 45 degrees: from
// (32, 32) to (16, 32) gives ux -7 and uy 0, hence ends at (23, 25) and (23, 39). Equal points
// would divide by zero.
void Arrow(Drawing& d, Point from, Point tip) {
  const double dx = tip.x - from.x, dy = tip.y - from.y;
  const double length = std::sqrt(dx * dx + dy * dy);
  const double ux = dx / length * 7, uy = dy / length * 7;
  d.Line({from, tip}, 4);
  d.Line({{tip.x - ux - uy, tip.y - uy + ux}, tip, {tip.x - ux + uy, tip.y - uy - ux}}, 4);
}

// The icons.

void Catalog(Drawing& d) {
  for (const double y : {12.0, 34.0}) {
    for (const double x : {5.0, 24.0, 43.0}) d.Use(kMid).Box(x, y, 16, 18, 2.5);
  }
  d.Use(kGold).Box(5, 12, 16, 18, 2.5);
  d.Use(kInk).Disc(13, 21, 4);
}

void Search(Drawing& d) {
  // The handle goes first, so the ring hides its round upper end.
  d.Use(kDark).Line({{40, 40}, {55, 55}}, 8);
  d.Use(kLight, 0.25).Disc(26, 26, 17);
  d.Use(kLight).Ring(26, 26, 17, 6);
}

void DatabaseUpdate(Drawing& d) {
  Database(d, 11, 28, 42, 32);
  d.Use(kGold).Box(28, 4, 8, 16).Shape({{19, 18}, {45, 18}, {32, 33}});
}

void Configure(Drawing& d) {
  const Point knobs[] = {{42, 16}, {21, 32}, {46, 48}};
  for (const Point& knob : knobs) {
    d.Use(kDark).Line({{9, knob.y}, {55, knob.y}}, 5);
    d.Use(kLight).Disc(knob.x, knob.y, 7);
    d.Use(kDark).Disc(knob.x, knob.y, 2.5);
  }
}

void Manager(Drawing& d) {
  for (const double y : {10.0, 27.0, 44.0}) {
    d.Use(kDark).Box(5, y, 12, 11, 2);
    d.Use(kMid).Box(22, y + 3, 22, 5, 2.5);
  }
  d.Use(kGold).Line({{49, 16}, {52, 19}, {59, 11}}, 3.5);
  d.Use(kGold).Line({{49, 33}, {52, 36}, {59, 28}}, 3.5);
  d.Use(kDark).Ring(54, 49, 4, 3);
}

void ViewportSetup(Drawing& d) {
  d.Use(kGold, 0.75).Shape({{20, 27}, {49, 15}, {49, 39}});
  d.Use(kMid).Frame(7, 9, 50, 36, 3, 5);
  d.Use(kLight).Disc(19, 27, 5);
  d.Use(kDark).Box(28, 47, 8, 7).Box(19, 53, 26, 5, 2.5);
}

void Report(Drawing& d) {
  d.Use(kLight).Shape({{12, 5}, {40, 5}, {53, 18}, {53, 59}, {12, 59}});
  d.Use(kDark).Shape({{40, 5}, {40, 18}, {53, 18}});
  d.Use(kMid).Box(18, 14, 16, 4, 2).Box(18, 23, 28, 4, 2);
  d.Use(kInk).Box(18, 33, 28, 20, 1.5);
  d.Use(kGold).Shape({{21, 43}, {43, 36}, {43, 50}});
}

void Generator(Drawing& d) {
  // The beam's apex lies under the lens, centred at (28, 33), so the projector must be drawn after
  // it.
  d.Use(kGold, 0.7).Shape({{30, 33}, {62, 14}, {62, 52}});
  Projector(d, 4, 24);
}

void Stack(Drawing& d) {
  Projector(d, 16, 10);
  Projector(d, 16, 36);
  d.Use(kDark).Box(11, 7, 3, 50, 1.5).Box(50, 7, 3, 50, 1.5).Box(11, 31, 42, 2.5, 1);
}

void Sonde(Drawing& d) {
  Rays(d, 32, 26);
  d.Use(kDark).Oval(32, 56, 13, 4);
  d.Use(kMid).Box(29.5, 30, 5, 26);
  d.Use(kLight).Disc(32, 26, 9);
  d.Use(kDark).Disc(32, 26, 4);
}

void LuxMeter(Drawing& d) {
  Rays(d, 32, 26);
  d.Use(kLight).Disc(32, 25, 8);
  // Covers the disc below y 26, which leaves a dome.
  d.Use(kMid).Box(16, 26, 32, 34, 4);
  d.Use(kInk).Box(20, 31, 24, 15, 2);
  d.Use(kGold).Line({{32, 44}, {39, 36}}, 2.5);
  d.Use(kDark).Disc(25, 53, 2.5).Disc(39, 53, 2.5);
}

void TestPattern(Drawing& d) {
  d.Use(kInk).Box(4, 11, 56, 42, 2);
  for (const double x : {18.0, 32.0, 46.0}) d.Use(kDark).Line({{x, 12}, {x, 52}}, 1.5);
  for (const double y : {18.0, 32.0, 46.0}) d.Use(kDark).Line({{5, y}, {59, y}}, 1.5);
  d.Use(kLight).Frame(5, 12, 54, 40, 1, 3).Ring(32, 32, 15, 3);
  d.Use(kGold).Line({{27, 32}, {37, 32}}, 2.5).Line({{32, 27}, {32, 37}}, 2.5);
}

void DatabaseTexture(Drawing& d) {
  Database(d, 4, 6, 34, 40);
  d.Use(kInk).Box(26, 28, 34, 32, 3);
  // i % 3 is the column and i / 3, in whole numbers, the row: 5 lands at (48, 40). Three per row
  // makes odd and even alternate like a chessboard.
  for (int i = 0; i < 9; ++i) {
    d.Use(i % 2 ? kMid : kGold).Box(29 + i % 3 * 9.5, 31 + i / 3 * 9, 9, 8.5);
  }
}

// The handles' icons lie on dark buttons, and their shape alone is used elsewhere: white on nothing.

void ScreenWidth(Drawing& d) {
  d.Use(kWhite).Line({{7, 14}, {7, 50}}, 5).Line({{57, 14}, {57, 50}}, 5);
  Arrow(d, {32, 32}, {16, 32});
  Arrow(d, {32, 32}, {48, 32});
}

void LensShift(Drawing& d) {
  d.Use(kWhite).Frame(23, 25, 18, 14, 1, 4);
  Arrow(d, {32, 18}, {32, 6});
  Arrow(d, {32, 46}, {32, 58});
  Arrow(d, {16, 32}, {5, 32});
  Arrow(d, {48, 32}, {59, 32});
}

void Banking(Drawing& d) {
  // The arc ends near (53.4, 25.5); the arrowhead below has fixed points there and must move with
  // it.
  d.Use(kWhite).Ring(32, 34, 23, 4.5, -kPi * 0.95, -kPi * 0.12);
  d.Line({{44, 24}, {53.5, 26.5}, {57, 17}}, 4.5);
  // Repeats its first point, because Line leaves the path open.
  d.Line({{15, 42}, {46, 30}, {50, 41}, {19, 53}, {15, 42}}, 4);
}

void ProjectorOutline(Drawing& d) {
  d.Use(kWhite).Frame(6, 20, 52, 26, 4, 4.5).Ring(42, 33, 7, 4);
  d.Line({{14, 29}, {25, 29}}, 3.5).Line({{14, 37}, {25, 37}}, 3.5);
  d.Line({{14, 48}, {14, 52}}, 5).Line({{50, 48}, {50, 52}}, 5);
}

void AxisCentre(Drawing& d) {
  d.Use(kWhite).Ring(32, 32, 17, 4.5).Disc(32, 32, 4.5);
  d.Line({{32, 5}, {32, 21}}, 4.5).Line({{32, 43}, {32, 59}}, 4.5);
  d.Line({{5, 32}, {21, 32}}, 4.5).Line({{43, 32}, {59, 32}}, 4.5);
}

// The module's own sign: a lens and its beam.
void Sign(Drawing& d, Colour lens, Colour beam) {
  d.Use(beam).Shape({{22, 32}, {61, 9}, {61, 55}});
  d.Use(lens).Disc(22, 32, 19);
  d.Use(beam).Ring(22, 32, 10, 5);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    std::cerr << "usage: draw_icons FOLDER\n";
    return 2;
  }
  const std::filesystem::path folder = argv[1];
  bool saved = true;
  const auto draw = [&](const std::string& name, int size, const std::function<void(Drawing&)>& shapes) {
    Drawing drawing(size);
    shapes(drawing);
    // Save stands first so that the remaining icons are still written after a failure; the other
    // way round, && would skip it.
    saved = drawing.Save(folder / (name + ".png")) && saved;
  };

  const std::pair<const char*, void (*)(Drawing&)> icons[] = {
      {"ic_catalog", Catalog},
      {"ic_search", Search},
      {"ic_db_update", DatabaseUpdate},
      {"ic_configure", Configure},
      {"ic_manager", Manager},
      {"ic_viewport_setup", ViewportSetup},
      {"ic_report", Report},
      {"ic_generator", Generator},
      {"ic_stack", Stack},
      {"ic_sonde", Sonde},
      {"ic_lux_meter", LuxMeter},
      {"ic_test_pattern", TestPattern},
      {"ic_db_texture", DatabaseTexture},
      {"screen-width", ScreenWidth},
      {"lens-shift", LensShift},
      {"banking", Banking},
      {"projector", ProjectorOutline},
      {"axis-centre", AxisCentre},
  };
  for (const auto& [name, shapes] : icons) draw(name, 64, shapes);
  // The sign comes in five sizes and two colourings, with names such as halvo-icone-clair-16.png.
  for (const int size : {16, 24, 32, 48, 64}) {
    const std::string end = "-" + std::to_string(size);
    draw("halvo-icone-sombre" + end, size, [](Drawing& d) { Sign(d, kLight, kGold); });
    draw("halvo-icone-clair" + end, size, [](Drawing& d) { Sign(d, kDark, Hex(0xC08A2E)); });
  }
  if (!saved) std::cerr << "an icon could not be written\n";
  return saved ? 0 : 1;
}
