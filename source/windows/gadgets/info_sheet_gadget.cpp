/*
 * Builds the datasheet from the shown record, the selection and the catalogue, and paints it.
 * ShowRecord gathers a request, has a sheet filled from it and hands the sheet to the area, which
 * keeps it, measures it and redraws. Painting uses that kept sheet alone and asks neither the
 * scene nor the catalogue. The request and catalogue last used stay in the gadget, so that
 * SceneChanged can tell whether a new sheet is due.
 */
#include "windows/gadgets/info_sheet_gadget.h"

#include <algorithm>
#include <cmath>

#include "host/application.h"
#include "host/document.h"
#include "rules/projector/parameters.h"
#include "shell/projector_prefs.h"
#include "windows/panes/list_colours.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {
namespace {

// Lengths at 100 %. SheetHeight adds them up and the drawing steps by them, each scaled singly
// before it is multiplied or added, so that rounding comes out alike on both sides.
constexpr int kHead = 44, kBand = 19, kRow = 38, kFoot = 6, kNotice = 90;

int RowsOf(const InfoSheetSection& section) {
  // Two cells share a row, rounded up: 5 cells take (5 + 1) / 2 = 3 rows.
  return (static_cast<int>(section.cells.size()) + 1) / 2;
}

// The selected projectors that have this model and lens.
std::vector<const host::Object*> SelectedOfModel(const InfoSheetData& shown) {
  std::vector<const host::Object*> projectors;
  const host::Document* document = host::ActiveDocument();
  if (!document) return projectors;
  for (const host::Object* object : document->SelectedObjects()) {
    const host::Container& data = object->Data();
    // Other objects and other models can be selected too; only projectors that match both ids
    // count.
    if (object->Type() == kCustomProjectorType && data.GetInt(param::kProjectorId) == shown.id_projector &&
        data.GetInt(param::kLensId) == shown.id_lens) {
      projectors.push_back(object);
    }
  }
  return projectors;
}

}  // namespace

host::Size InfoSheetArea::MinSize() {
  return {ScalePx(320), SheetHeight(true)};
}

int InfoSheetArea::SheetHeight(bool scaled) const {
  const auto size = [scaled](int length) { return scaled ? ScalePx(length) : length; };
  // Draw makes the same test. The two must agree, or a notice would be painted into the height of
  // a sheet.
  if (several_models_ || sheet_.sections.empty()) return size(kNotice);
  int height = size(kHead) + size(kFoot);
  for (const InfoSheetSection& section : sheet_.sections)
    height += size(kBand) + RowsOf(section) * size(kRow);
  return height;
}

bool InfoSheetArea::Show(InfoSheet sheet, bool several_models) {
  // Measured before the members are replaced, since the height follows from them.
  const int before = SheetHeight(true);
  sheet_ = std::move(sheet);
  several_models_ = several_models;
  const bool other_height = SheetHeight(true) != before;
  if (other_height) LayoutChanged();
  // Needed even at an unchanged height: two models can have equally many rows and different
  // figures.
  Redraw();
  return other_height;
}

void InfoSheetArea::Draw(host::Canvas& canvas) {
  FillBox(canvas, {0, 0, Width(), Height()}, LoadGadgetPalette().background);
  if (several_models_ || sheet_.sections.empty()) return DrawNotice(canvas);
  DrawHeader(canvas);
  int y = ScalePx(kHead);
  // DrawSection moves y on to the end of its section, where the next one starts.
  for (const InfoSheetSection& section : sheet_.sections) DrawSection(canvas, section, y);
}

void InfoSheetArea::DrawNotice(host::Canvas& canvas) const {
  const GadgetPalette palette = LoadGadgetPalette();
  const int x = ScalePx(12);
  // Several models come first: the reason for an empty sheet is shown only when there is one
  // model.
  if (!several_models_) {
    DrawTextAt(canvas, host::FontId::kBody, {x, ScalePx(18)}, sheet_.empty_reason, palette.dim,
               Width() - 2 * x);
    return;
  }
  DrawTextAt(canvas, host::FontId::kEmphasis, {x, ScalePx(20)}, "Multiple projectors selected",
             palette.label);
  DrawTextAt(canvas, host::FontId::kBody, {x, ScalePx(42)},
             "They are different models, so there is no one datasheet to show.", palette.dim,
             Width() - 2 * x);
}

void InfoSheetArea::DrawHeader(host::Canvas& canvas) const {
  const GadgetPalette palette = LoadGadgetPalette();
  // One pixel short of the header's height, which leaves room for the line below it.
  FillBox(canvas, {0, 0, Width(), ScalePx(kHead) - 1}, palette.Mixed(0.09));
  FillBox(canvas, {0, ScalePx(kHead) - 1, Width(), 1},
          Mix(palette.background, gadget_colour::kOutline, 0.55));

  const bool framed = !sheet_.frame_caption.empty();
  const int half = Width() / 2;
  const auto draw = [&](int x, int width, const std::string& title, const std::string& below) {
    DrawTextAt(canvas, host::FontId::kEmphasis, {x, ScalePx(6)}, title, palette.strong, width);
    DrawTextAt(canvas, host::FontId::kPlain, {x, ScalePx(23)}, below, palette.label, width);
  };
  // With a frame the header has two columns. At a width of 380 and 100 %, half is 190: the first
  // runs from 12 to 184, the second from 196 to 368.
  draw(ScalePx(12), framed ? half - ScalePx(18) : Width() - ScalePx(24), sheet_.title, sheet_.subtitle);
  if (framed) {
    draw(half + ScalePx(6), Width() - half - ScalePx(18), sheet_.frame_caption, sheet_.frame_name);
  }
}

void InfoSheetArea::DrawSection(host::Canvas& canvas, const InfoSheetSection& section, int& y) const {
  const GadgetPalette palette = LoadGadgetPalette();
  const host::Font caption = host::FontId::kCaption;
  const int band = ScalePx(kBand), row = ScalePx(kRow), half = Width() / 2, inset = ScalePx(6);
  FillBox(canvas, {0, y, Width(), band}, palette.Mixed(0.05));
  DrawTextFrom(canvas, caption, ScalePx(12), y + band / 2, section.title, palette.label);
  y += band;

  for (std::size_t i = 0; i < section.cells.size(); ++i) {
    const InfoSheetCell& cell = section.cells[i];
    const bool right = i % 2 == 1;
    // Cells run across, then down: cell 3 lies in row 3 / 2 = 1, and as 3 is odd, in the right
    // half.
    const int top = y + static_cast<int>(i / 2) * row, x = (right ? half : 0) + inset;
    // The left cell draws the line across the full width, so that a last row with one cell has it
    // whole. The divider comes with the right cell.
    if (!right) FillBox(canvas, {0, top, Width(), 1}, palette.grid);
    if (right) FillBox(canvas, {half, top, 1, row}, palette.grid);
    const int room = half - 2 * inset;
    DrawTextAt(canvas, caption, {x, top + ScalePx(4)}, cell.caption, palette.label, room);
    const host::Point below{x, top + ScalePx(17)};
    if (cell.text.empty()) {
      DrawTextAt(canvas, host::FontId::kBody, below, "N.C", palette.dim, room);
    } else {
      DrawTextAt(canvas, host::FontId::kEmphasis, below, cell.text, palette.strong, room);
    }
  }
  // By the same row count that SheetHeight uses, odd cell included.
  y += RowsOf(section) * row;
}

InfoSheetRequest InfoSheetGadget::Request() const {
  const InfoSheetData& shown = Shown();
  InfoSheetRequest request{.projector_id = shown.id_projector,
                           .lens_id = shown.id_lens,
                           .frame_reference = shown.frame_ref,
                           .loss_shown = CountsLensLightLoss()};
  // The selection is not searched then, and the fields not set above keep their initial values.
  if (IsMixed() || shown.id_projector <= 0) return request;
  const std::vector<const host::Object*> projectors = SelectedOfModel(shown);
  for (const host::Object* projector : projectors) {
    const double ratio = projector->Data().GetReal(param::kThrowRatio);
    // Each ratio is compared with the one before it, with a tolerance for rounding. For 1.5, 1.5
    // and 2.0 the third sets live_several, and live_throw_ratio ends as 2.0, that of the last
    // projector.
    const double before = std::exchange(request.live_throw_ratio, ratio);
    if (before > 0 && std::abs(before - ratio) > 1e-6) request.live_several = true;
  }
  // all_of is true for an empty range, so an empty selection has to be ruled out first.
  request.quad_pixel =
      !projectors.empty() && std::ranges::all_of(projectors, [](const host::Object* projector) {
        return projector->Data().GetBool(param::kQuadPixelDrive);
      });
  return request;
}

void InfoSheetGadget::ShowRecord() {
  // Both are stored before the sheet is filled, as SceneChanged compares against exactly what this
  // sheet was made from.
  request_ = Request();
  catalogue_ = quern::CurrentProjectorDatabase();
  InfoSheet sheet;
  // When mixed, the sheet stays empty and the area shows its notice instead.
  if (!IsMixed()) {
    sheet = FillInfoSheet(request_, catalogue_.get());
    // Asked before the catalogue, so a projector without a model gets this reason even while no
    // catalogue is loaded.
    if (request_.projector_id < 1) {
      sheet.empty_reason = "No model selected -- this projector is not from the database.";
    } else if (!catalogue_) {
      sheet.empty_reason = "The projector database is not loaded.";
    }
  }
  // PreferredSize is derived from the area's height, so the host has to lay out anew only when
  // that has changed.
  if (area_.Show(std::move(sheet), IsMixed())) SendLayoutChanged();
}

void InfoSheetGadget::SceneChanged() {
  // The request is built afresh from the selection, and an equal one ends here without refilling
  // or redrawing the sheet.
  if (Request() != request_ || quern::CurrentProjectorDatabase() != catalogue_) ShowRecord();
}

}  // namespace halvo
