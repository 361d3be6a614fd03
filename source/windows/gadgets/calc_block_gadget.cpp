/*
 * Draws a calculator block in the view and turns mouse and keys into changes of its data. The
 * mode, 1 to 4, says which quantity is given; mode - 1 indexes the tables for its tab, record
 * field, steps and row order. Clicks, drags and typed numbers all end in SetInput() or SetMode(),
 * which change a copy of the shown data and pass it to Enter(). The results are computed afresh at
 * each drawing. A mixed selection shows a note and takes no input.
 */
#include "windows/gadgets/calc_block_gadget.h"

#include <algorithm>
#include <array>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "host/interface_colours.h"
#include "text/numbers.h"
#include "windows/panes/list_colours.h"

namespace halvo {
namespace {

// The first four follow the order of the modes and of kInputs, and arrays below are indexed by
// them. The height comes last because it is never the given one.
enum Quantity { kWidth, kDistance, kPixelSize, kIlluminance, kHeight };

// How one of the four is given. Lengths are centimetres in the record and metres for the user.
struct InputRule {
  const char* tab;
  // Lets one piece of code read and write whichever field the mode selects.
  double CalcBlockData::*field;
  double drag_step;   // for each pixel
  double arrow_step;  // for each click on an end of the field
  // Record value for one unit as typed: a width of 2.5 metres is stored as 250 centimetres, while
  // pixel size and lux are stored as typed.
  double unit;
  int decimals;  // while it is typed
};
constexpr std::array<InputRule, 4> kInputs{{
    {"SW", &CalcBlockData::sw_in_cm, 1, 10, kCentimetres, 2},
    {"L", &CalcBlockData::l_cm, 1, 10, kCentimetres, 2},
    {"Pixel", &CalcBlockData::pixel_in_mm, 0.005, 0.05, 1, 3},
    {"Lux", &CalcBlockData::lux_in, 5, 10, 1, 0},
}};

constexpr std::array<const char*, 5> kLabels{"Screen width", "Distance from target", "Pixel size",
                                             "Illuminance", "Screen height"};

// The given one first, and the height always below the width.
constexpr std::array<std::array<Quantity, 5>, 4> kRows{{
    {kWidth, kHeight, kDistance, kPixelSize, kIlluminance},
    {kDistance, kWidth, kHeight, kPixelSize, kIlluminance},
    {kPixelSize, kDistance, kWidth, kHeight, kIlluminance},
    {kIlluminance, kDistance, kWidth, kHeight, kPixelSize},
}};

std::string FormatCalcValue(Quantity quantity, double value) {
  switch (quantity) {
    case kPixelSize:
      return quern::FixedText(value, 2) + " mm";
    case kIlluminance:
      return quern::FixedText(value, 0) + " lux";
    default:
      // Width, distance and height are all lengths in centimetres.
      return quern::FixedText(value / kCentimetres, 2) + " m";
  }
}

double InScene(const CalcBlockData& block, Quantity quantity) {
  // In the order of Quantity, with the height at the end.
  const double values[] = {block.sw_cm, block.l_cm, block.pixel_mm, block.lux, block.sh_cm};
  return values[quantity];
}

// What is given; the nearest for a mode that doesn't exist.
Quantity InputOf(const CalcBlockData& block) {
  // Mode 0 is treated as 1 and gives the width, mode 7 as 4 and gives the illuminance, so the
  // tables are never indexed out of range.
  return static_cast<Quantity>(std::clamp(block.mode, 1, 4) - 1);
}
const InputRule& RuleOf(const CalcBlockData& block) {
  return kInputs[InputOf(block)];
}

// Four strips one pixel thick, all inside the box, so that neighbours aren't painted over.
void Outline(host::Canvas& canvas, const Box& box, host::Rgb8 colour) {
  FillBox(canvas, {box.x, box.y, box.width, 1}, colour);
  FillBox(canvas, {box.x, box.Bottom() - 1, box.width, 1}, colour);
  FillBox(canvas, {box.x, box.y, 1, box.height}, colour);
  FillBox(canvas, {box.Right() - 1, box.y, 1, box.height}, colour);
}

}  // namespace

void CalcBlockGadget::SetMode(std::int32_t mode) {
  // A mixed selection has no single block to start from, and choosing the present mode again would
  // enter an unchanged block.
  if (IsMixed() || mode == Shown().mode) return;
  CalcBlockData block = Shown();
  block.mode = mode;
  Enter(block, false);
}

double CalcBlockGadget::Input() const {
  return Shown().*RuleOf(Shown()).field;
}

void CalcBlockGadget::SetInput(double value, bool in_drag) {
  if (IsMixed() || !HasMode()) return;
  CalcBlockData block = Shown();
  // The mode goes in unclamped here, so this counts on the HasMode() check above.
  block.*RuleOf(block).field = FloorCalcBlockInput(block.mode - 1, value, kCentimetres);
  Enter(block, in_drag);
}

host::Size CalcBlockArea::MinSize() {
  // Unscaled, the height adds up from 26 for the tabs, 28 for the input, 18 for the head and five
  // rows of 24, which makes 192. A change to one of these has to be carried over here.
  return {ScalePx(150), ScalePx(192)};
}

int CalcBlockArea::LabelWidth() const {
  int widest = host::TextWidth("INPUT", host::FontId::kBody);
  for (const char* label : kLabels) widest = std::max(widest, host::TextWidth(label, host::FontId::kBody));
  // Labels get at most half the width, but never less than 40. Unscaled, with a widest text of 110
  // the result is 126 in a width of 300, 100 in 200, and 40 in 60.
  return std::max(ScalePx(40), std::min(widest + ScalePx(16), Width() / 2));
}

Box CalcBlockArea::Tab(int mode) const {
  const int labels = LabelWidth(), width = (Width() - labels) / 4, gap = ScalePx(2);
  const int left = labels + (mode - 1) * width;
  // The last tab takes what the division leaves over: with a width of 303 and labels of 100, tabs
  // are 50 apart and the fourth runs from 250 to 303.
  const int right = mode == 4 ? Width() : left + width;
  return {left + gap, ScalePx(3), right - left - 2 * gap, ScalePx(20)};
}

Box CalcBlockArea::Field() const {
  const int labels = LabelWidth(), gap = ScalePx(2);
  // The same middle as in DrawResults(), so the field stands above the right column.
  const int left = labels + (Width() - labels) / 2;
  return {left + gap, ScalePx(29), Width() - left - 2 * gap, ScalePx(22)};
}

void CalcBlockArea::Draw(host::Canvas& canvas) {
  const GadgetPalette palette = LoadGadgetPalette();
  FillBox(canvas, {0, 0, Width(), Height()}, palette.background);
  if (gadget_.IsMixed()) {
    DrawTextFrom(canvas, host::FontId::kBody, ScalePx(8), ScalePx(13), "Selection differs", palette.dim);
    return;
  }
  DrawTabs(canvas);
  DrawInput(canvas);
  DrawResults(canvas);
}

void CalcBlockArea::DrawTabs(host::Canvas& canvas) const {
  const GadgetPalette palette = LoadGadgetPalette();
  DrawTextFrom(canvas, host::FontId::kCaption, ScalePx(8), ScalePx(13), "INPUT", palette.label);
  for (int mode = 1; mode <= 4; ++mode) {
    // Compared unclamped: a mode that doesn't exist lights no tab, although the input row shows
    // the nearest quantity.
    const bool active = mode == gadget_.Shown().mode;
    const Box tab = Tab(mode);
    FillBox(canvas, tab,
            active ? Mix(palette.background, gadget_colour::kAccent, 0.22) : palette.Mixed(0.09));
    DrawTextAround(canvas, host::FontId::kBody, tab.x + tab.width / 2, tab.y + tab.height / 2,
                   kInputs[static_cast<std::size_t>(mode - 1)].tab,
                   active ? Mix(palette.text, gadget_colour::kOutline, 0.5) : palette.label,
                   tab.width - ScalePx(6));
    Outline(canvas, tab, active ? palette.outline : palette.dim);
  }
}

void CalcBlockArea::DrawInput(host::Canvas& canvas) {
  using namespace host::interface_colour;
  const GadgetPalette palette = LoadGadgetPalette();
  const auto theme = [](int32_t id, host::Rgb8 otherwise) {
    // Falls back to a fixed colour where the interface has none for this id.
    return host::InterfaceColour(id).value_or(otherwise);
  };
  const Box row{0, ScalePx(26), Width(), ScalePx(28)};
  FillBox(canvas, row, Mix(palette.background, gadget_colour::kAccent, 0.14));
  FillBox(canvas, {0, row.y, ScalePx(2), row.height}, gadget_colour::kAccent);

  const Quantity quantity = InputOf(gadget_.Shown());
  const host::Font strong = host::FontId::kEmphasis;
  const int centre_y = row.y + row.height / 2;
  DrawTextFrom(canvas, host::FontId::kBody, ScalePx(8), centre_y, kLabels[quantity], palette.strong,
               LabelWidth() - ScalePx(12));

  const Box field = Field();
  FillBox(canvas, field, theme(kEditField, {8, 8, 10}));
  // While a number is typed the field draws itself, so the formatted value and the arrows are left
  // out.
  if (field_.IsOpen()) {
    const host::Rgb8 focus = theme(kSelection, {51, 115, 242});
    field_.Draw(canvas, field,
                {.font = strong,
                 .text = theme(kEditText, palette.strong),
                 .selection = focus,
                 .selected_text = theme(kSelectedText, {255, 255, 255}),
                 .margin = 5});
    DrawRoundedFrame(canvas, field, focus);
    return;
  }
  // Under the pointer the value moves left to make room for the right arrow, and its greatest
  // width shrinks so that it keeps clear of the left one.
  const int inset = ScalePx(6), arrow = hover_ ? ScalePx(12) : 0;
  DrawTextUpTo(canvas, strong, field.Right() - inset - arrow, centre_y,
               FormatCalcValue(quantity, gadget_.Input()), palette.strong,
               field.width - (hover_ ? ScalePx(34) : ScalePx(8)));
  if (hover_) {
    DrawTextFrom(canvas, strong, field.x + inset, centre_y, "<", palette.strong);
    DrawTextUpTo(canvas, strong, field.Right() - inset, centre_y, ">", palette.strong);
  }
  Outline(canvas, field, palette.outline);
}

void CalcBlockArea::DrawResults(host::Canvas& canvas) const {
  const GadgetPalette palette = LoadGadgetPalette();
  const CalcBlockData& block = gadget_.Shown();
  const int labels = LabelWidth(), middle = labels + (Width() - labels) / 2;

  const Box head{0, ScalePx(54), Width(), ScalePx(18)};
  const int head_y = head.y + head.height / 2;
  DrawTextUpTo(canvas, host::FontId::kCaption, middle - ScalePx(8), head_y, "FROM SCENE", palette.label,
               middle - labels - ScalePx(12));
  DrawTextUpTo(canvas, host::FontId::kCaption, Width() - ScalePx(8), head_y, "TO HONOUR IT", palette.label,
               Width() - middle - ScalePx(12));
  FillBox(canvas, {0, head.Bottom() - 1, Width(), 1}, palette.grid);

  const Quantity given = InputOf(block);
  // Takes the scene's own values next to the requested ones and gives back what each quantity
  // would have to be to meet the request.
  const HonouredRequest honoured =
      HonourRequest(given, block.sw_cm, block.l_cm, block.pixel_mm, block.lux, block.sw_in_cm,
                    block.pixel_in_mm, block.lux_in, kCentimetres);
  // Four entries, without the height: index kHeight would lie past the end, which is why the
  // height is ruled out before this is read.
  const double results[] = {honoured.width, honoured.distance, honoured.pixel_size, honoured.illuminance};

  const int height = ScalePx(24);
  int y = head.Bottom();
  for (const Quantity quantity : kRows[given]) {
    // The first row needs no line of its own, as the head already ends in one.
    if (y > head.Bottom()) FillBox(canvas, {0, y, Width(), 1}, palette.Mixed(0.075));
    DrawTextFrom(canvas, host::FontId::kBody, ScalePx(8), y + height / 2, kLabels[quantity], palette.label,
                 labels - ScalePx(12));
    DrawFigure(canvas, {labels, y, middle - labels, height},
               FormatCalcValue(quantity, InScene(block, quantity)));
    // A distance is honoured by moving the projector, and the height follows the width.
    const bool follows = given == kDistance || quantity == kHeight;
    // An empty text becomes a dash. The results are looked up just in the other case, so the
    // height never indexes them.
    DrawFigure(canvas, {middle, y, Width() - middle, height},
               follows ? "" : FormatCalcValue(quantity, results[quantity]));
    y += height;
  }
}

void CalcBlockArea::DrawFigure(host::Canvas& canvas, const Box& cell, const std::string& text) const {
  const GadgetPalette palette = LoadGadgetPalette();
  const int centre_y = cell.y + cell.height / 2;
  if (text.empty()) {
    DrawTextAround(canvas, host::FontId::kBody, cell.x + cell.width / 2, centre_y, "-", palette.dim);
    return;
  }
  DrawTextUpTo(canvas, host::FontId::kEmphasis, cell.Right() - ScalePx(8), centre_y, text, palette.strong,
               cell.width - ScalePx(12));
}

bool CalcBlockArea::Input(const host::InputEvent& event) {
  if (gadget_.IsMixed()) return false;
  if (event.kind == host::InputEvent::kKey) return field_.Key(event);
  if (!event.IsPress()) return false;

  const Box field = Field();
  const bool in_row = event.y >= ScalePx(26) && event.y < ScalePx(54);
  const bool in_field = in_row && event.x >= field.x && event.x < field.Right();
  if (field_.IsOpen()) {
    if (in_field) {
      field_.Press(event);
      return true;
    }
    // A press elsewhere ends the typing before it acts itself, so that the number is entered while
    // its own mode is still the present one.
    field_.Enter();
  }
  if (event.y < ScalePx(26)) {
    const int labels = LabelWidth();
    if (event.x < labels || event.x >= Width()) return false;
    // The space is split into quarters without regard to the gaps between tabs. With labels of 100
    // and a width of 300, x = 249 gives 149 * 4 / 200 = 2, which is mode 3.
    gadget_.SetMode(std::min(3, (event.x - labels) * 4 / (Width() - labels)) + 1);
    return true;
  }
  if (!in_field || !gadget_.HasMode()) return false;

  const int end = ScalePx(12);
  const double step = RuleOf(gadget_.Shown()).arrow_step;
  // The ends are tested before the double click, so that two quick clicks on an arrow are two
  // steps and don't open the field.
  if (event.x < field.x + end) {
    gadget_.SetInput(gadget_.Input() - step, false);
  } else if (event.x >= field.Right() - end) {
    gadget_.SetInput(gadget_.Input() + step, false);
  } else if (event.double_click) {
    StartTyping();
  } else {
    DragValue(event);
  }
  return true;
}

void CalcBlockArea::DragValue(const host::InputEvent& press) {
  const double start = gadget_.Input(), step = RuleOf(gadget_.Shown()).drag_step;
  bool moved = false;
  int last = press.x;
  host::MouseDrag drag(press);
  while (drag.Next()) {
    if (drag.x == last) continue;
    last = drag.x;
    moved = true;
    // Reckoned from the start value rather than added up, so the value follows the pointer back
    // even after it was held at a limit. A width of 300 dragged 25 pixels to the right becomes
    // 325.
    gadget_.SetInput(start + (last - press.x) * step, true);
  }
  // Closes the drag with one last entry outside it; after Escape that is the start value. A press
  // without movement enters nothing.
  if (moved) gadget_.SetInput(drag.escaped ? start : start + (last - press.x) * step, false);
}

void CalcBlockArea::StartTyping() {
  const InputRule& rule = RuleOf(gadget_.Shown());
  // Shown in the user's unit: 250 centimetres start as "2.50".
  field_.Start(quern::FixedText(gadget_.Input() / rule.unit, rule.decimals));
}

void CalcBlockArea::EnterTyped(double number) {
  // The inverse of StartTyping(), by the rule of the mode that is present when the number arrives.
  gadget_.SetInput(number * RuleOf(gadget_.Shown()).unit, false);
}

std::optional<host::Cursor> CalcBlockArea::CursorAt(int x, int y) {
  const bool drags = !gadget_.IsMixed() && !field_.IsOpen() && gadget_.HasMode() && Field().Contains(x, y);
  return drags ? std::optional(host::Cursor::kResizeAcross) : std::nullopt;
}

void CalcBlockArea::Tick() {
  // While typing, the tick belongs to the field, and the hover state stays as it was.
  if (field_.IsOpen()) return field_.Tick();
  const auto pointer = Pointer();
  const bool hover =
      pointer && !gadget_.IsMixed() && gadget_.HasMode() && Field().Contains(pointer->x, pointer->y);
  // Redraws just when the pointer enters or leaves the field, not at every tick.
  if (hover == hover_) return;
  hover_ = hover;
  Redraw();
}

}  // namespace halvo
