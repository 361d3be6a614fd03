/*
 * Draws the report either as finished pages or as one long sheet with its controls, working in
 * editor units that the pen's scale turns into canvas pixels. A PageView serves a single drawing;
 * what has to last between drawings, such as scroll offsets, content heights, hit regions and
 * scaled pictures, is kept in the view. In edit mode y_ runs down the sheet: the outline walks the
 * flow parts, and the steps it calls move y_ past what they drew, so the order of the calls is the
 * layout.
 */
#include "report/window/page_view.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "report/window/editor_fields.h"
#include "report/window/inspector.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"

namespace halvo {
namespace {

using namespace editor_look;
using enum EditorAction;

constexpr double kWidestPaper = 800;
constexpr double kNarrowestPaper = 480;  // beside the options of a block

// Calls through pen_ take editor units and scale them, while drawing straight on pen_.Canvas()
// needs pixels. That is why only the latter multiply by pen_.Scale().
class PageView {
 public:
  PageView(EditorPen& pen, ReportEditorView& view) : pen_(pen), view_(view) {}

  void DrawPagesMode() {
    const double width = std::min(pen_.Width() - 2 * kMargin, kWidestPaper);
    const double per_point = width / kPageWidth;
    const double page_height = kPageHeight * per_point;
    const auto pages = static_cast<double>(view_.pages.pages.size());
    // One margin stands above the first page and one below every page, so three pages take four
    // margins. The height has to be set before Scrolled uses it as its limit.
    view_.pages_height = kMargin + pages * (page_height + kMargin);
    double y = kBandHeight + kMargin - Scrolled(view_.pages_scroll, view_.pages_height);
    const double x = (pen_.Width() - width) / 2;
    for (const ReportPage& page : view_.pages.pages) {
      const EditorBox box{x, y, x + width, y + page_height};
      if (pen_.IsInSight(box)) {
        const double top = y * pen_.Scale(), scale = per_point * pen_.Scale();
        DrawReportPage(pen_.Canvas(), page, ScaledPictures(page.items, top, scale), x * pen_.Scale(), top,
                       scale);
        pen_.Outline(box, kEdge);
      }
      y += page_height + kMargin;
    }
    DrawScrollBar(view_.pages_scroll, view_.pages_height);
  }

  void DrawEditMode() {
    double paper = pen_.Width() - kInspectorWidth - 3 * kMargin;
    // The three margins are those left of the paper, between paper and options, and right of the
    // options. If less than kNarrowestPaper remains, DrawBlock puts the options above the selected
    // block instead.
    options_beside_ = paper >= kNarrowestPaper;
    // Options above a block take the paper's width, so it may not get narrower than they are, even
    // if it then runs past the window's edge.
    if (!options_beside_) paper = std::max(pen_.Width() - 2 * kMargin, kInspectorWidth);
    paper = std::min(paper, kWidestPaper);
    per_point_ = paper / kPageWidth;
    paper_ = {kMargin, 0, kMargin + paper, 0};
    left_ = kMargin + kPageMargin * per_point_;
    right_ = left_ + kContentWidth * per_point_;

    // The content ends where the last drawing said, unless the report has changed since: then it is drawn
    // twice.
    for (int pass = 0; pass < 2; ++pass) {
      // The first pass limits the offset and sizes the paper with the height of the previous
      // drawing. If the new height differs by half a unit or more, the second pass repeats both
      // with the right one.
      const double before = view_.edit_height;
      const double offset = Scrolled(view_.edit_scroll, view_.edit_height);
      // Regions belong to one pass. Without this the second pass would add its own to those of the
      // first, which may lie at other positions.
      view_.regions.clear();
      pen_.Fill(pen_.Clip(), kDesk);
      y_ = kBandHeight + kMargin - offset;
      pen_.Fill({paper_.left, y_, paper_.right, y_ + view_.edit_height - 2 * kMargin}, kPaper);
      // DrawBlock sets this again when it meets the selected block with its options beside it. If
      // that block is gone, it stays empty and no options are drawn.
      selected_.reset();
      DrawOutline();
      const double inspector_end = selected_
                                       ? DrawInspector(pen_, view_, selected_->section, selected_->block,
                                                       paper_.right + kMargin, selected_->top)
                                       : 0;
      // Adding the offset takes the scrolling out again, so the height is the same wherever the
      // view stands. It includes a margin above and one below, which is why the paper is filled to
      // this height less two margins. Options that reach further down than the report lengthen the
      // content.
      view_.edit_height = std::max(y_, inspector_end) + offset - kBandHeight + kMargin;
      if (std::abs(view_.edit_height - before) < 0.5) break;
    }
    DrawScrollBar(view_.edit_scroll, view_.edit_height);
  }

 private:
  // Those in sight get pictures in the size in which they are shown, so that drawing again is quick.
  PictureLookup ScaledPictures(const std::vector<PageItem>& items, double top, double pixels_per_point) {
    // Fills the cache for these items, then returns a lookup into it. The top and the scale are in
    // pixels, and the items' own positions are in points from that top.
    for (const PageItem& item : items) {
      if (item.kind != PageItem::kPicture) continue;
      const double y = top + item.y * pixels_per_point;
      // A picture that lies wholly above or below the canvas is not scaled now. The lookup then
      // gives what an earlier drawing left in the cache, or null.
      if (y + item.height * pixels_per_point < 0 || y > pen_.Canvas().Height()) continue;
      const RenderedFrame* const frame = FindRenderedFrame(*view_.queue, item.block, item.frame);
      if (!frame || !frame->picture) continue;
      // The key is the order of the frame that is shown, so a frame rendered under a new order
      // gets an entry of its own and cannot show an older picture.
      std::unique_ptr<host::Bitmap>& scaled = view_.scaled_pictures[frame->shown.order];
      const int width = static_cast<int>(std::lround(item.width * pixels_per_point));
      const int height = static_cast<int>(std::lround(item.height * pixels_per_point));
      // Sizes are compared in whole pixels: a width of 120.4 rounds to 120 and matches a bitmap of
      // 120. A resized window or another scale gives other numbers and the picture is made anew.
      if (scaled && scaled->Width() == width && scaled->Height() == height) continue;
      const auto drawing = host::Canvas::Create(width, height);
      if (!drawing) continue;
      drawing->DrawBitmap(*frame->picture, {0, 0}, {width, height});
      scaled = drawing->ToBitmap();
    }
    // The lookup refers to this PageView and returns pointers owned by the cache, so it is for use
    // during the current drawing and not for keeping.
    return [this](std::int32_t block, std::int32_t frame) -> const host::Bitmap* {
      const RenderedFrame* const rendered = FindRenderedFrame(*view_.queue, block, frame);
      const auto found =
          rendered ? view_.scaled_pictures.find(rendered->shown.order) : view_.scaled_pictures.end();
      return found == view_.scaled_pictures.end() ? nullptr : found->second.get();
    };
  }

  // Holds an offset between the top and the end of the content.
  double Scrolled(double& offset, double content_height) const {
    // The offset is changed in the view itself, so scrolling past the end leaves no surplus to
    // scroll back. With 600 units in sight, content of 1000 allows offsets from 0 to 400. Content
    // of 500 allows only 0, and the inner max keeps the upper limit from falling below the lower.
    offset = std::clamp(offset, 0.0, std::max(0.0, content_height - (pen_.Height() - kBandHeight)));
    return offset;
  }

  void DrawScrollBar(double offset, double content_height) {
    const double seen = pen_.Height() - kBandHeight;
    // Besides hiding a needless bar, this keeps the divisor below above zero.
    if (content_height <= seen) return;
    // The bar is to its track as the part in sight is to the content. With 600 of 1200 units in
    // sight it is 300 long; at the greatest offset, 600, it starts 300 down the track and ends at
    // its bottom. Very long content still gets 30 units.
    const double length = std::max(30.0, seen * seen / content_height);
    const double top = kBandHeight + (seen - length) * offset / (content_height - seen);
    pen_.Fill({pen_.Width() - 9, top + 2, pen_.Width() - 3, top + length - 2}, kFaint, 3);
  }

  // Walks the flow parts in order and sets the controls between them. An add bar stands before
  // each block that is drawn and one more after the last block of a section.
  void DrawOutline() {
    const ReportDocument& document = *view_.document;
    y_ += 14;
    if (document.cover) {
      pen_.Text(left_, y_ + 15.5, "Header", kFaint);
      pen_.ButtonsToRight(right_, y_, {{"\u00d7", {.action = kRemoveHeader}}});
    } else {
      pen_.Button(left_, y_, "+ Header", {.action = kAddHeader}, EditorPen::kLink);
    }
    y_ += kBarHeight + 10;

    bool before_sections = true;
    // Holds the section whose closing add bar is still due. The number of sections, which is no
    // valid index, means that none is.
    std::size_t section_ended = document.sections.size();
    // The closing bar carries the number of blocks as its index, one past the last: in a section
    // of three blocks the bars carry 0, 1, 2 and then 3. A section without blocks gets just the
    // bar with 0.
    const auto end_section = [&] {
      if (section_ended >= document.sections.size()) return;
      DrawAddBar(section_ended, document.sections[section_ended].blocks.size());
      section_ended = document.sections.size();
    };
    for (const FlowPart& part : view_.flow.parts) {
      // The parts may be older than the report; they are composed anew soon.
      if (part.kind != FlowPart::kHeader && part.section >= document.sections.size()) continue;
      if (part.kind == FlowPart::kHeader) {
        DrawPart(part);
        continue;
      }
      if (part.kind == FlowPart::kSectionTitle) {
        // A title opens the next section, so the bar of the one before has to come first, while
        // section_ended still names it.
        end_section();
        if (before_sections) DrawAddPageBar();
        before_sections = false;
        section_ended = part.section;
        DrawSectionBar(part.section);
        DrawPart(part);
        continue;
      }
      // The same guard for blocks, needed because DrawBlock takes the block by its index.
      if (part.block >= document.sections[part.section].blocks.size()) continue;
      DrawAddBar(part.section, part.block);
      DrawBlock(part);
    }
    end_section();
    // Without any section title the loop never drew the page break control, so it comes here.
    // Either way it appears once.
    if (before_sections) DrawAddPageBar();
    y_ += 10;
    pen_.Button(left_, y_, "+ Section", {.action = kAddSection, .argument = 0});
    y_ += kBarHeight + 24;
  }

  void DrawAddPageBar() {
    y_ += 8;
    pen_.Button(left_, y_, "+ Page break", {.action = kAddSection, .argument = 1}, EditorPen::kLink);
    y_ += kBarHeight;
  }

  // The index is the place of the block that follows the bar. Button's result moves x on, so the
  // controls stand side by side.
  void DrawAddBar(std::size_t section, std::size_t block) {
    double x = left_;
    const auto add = [&](const char* text, BlockKind kind) {
      x += pen_.Button(x, y_ + 3, text,
                       {.action = kAddBlock,
                        .argument = static_cast<std::int32_t>(kind),
                        .section = section,
                        .block = block},
                       EditorPen::kLink);
    };
    add("+ Text", BlockKind::kText);
    add("+ Frames", BlockKind::kFrames);
    add("+ Table", BlockKind::kTable);
    add("+ All VPs view", BlockKind::kAllProjectors);
    y_ += kBarHeight + 6;
  }

  // The first button names the present state of the section, not what a click would do. The index
  // has to be valid; DrawOutline checks it against the report.
  void DrawSectionBar(std::size_t index) {
    const auto region = [&](EditorAction action, std::int32_t argument = 0) {
      return HitRegion{.action = action, .argument = argument, .section = index};
    };
    y_ += 14;
    const bool breaks = view_.document->sections[index].new_page;
    pen_.Text(left_, y_ + 15.5, "Section", kFaint);
    pen_.ButtonsToRight(right_, y_,
                        {{breaks ? "Starts a page" : "Runs on", region(kBreakPage)},
                         {"\u2191", region(kMoveSection, kUp)},
                         {"\u2193", region(kMoveSection, kDown)},
                         {"\u00d7", region(kRemoveSection)}});
    y_ += kBarHeight + 6;
  }

  // Draws one block with its frame, its bar of controls and its content. DrawOutline has already
  // checked both indices.
  void DrawBlock(const FlowPart& part) {
    constexpr double kPadding = 8;
    const ReportBlock& block = view_.document->sections[part.section].blocks[part.block];
    const bool is_selected = block.id == view_.selected_block;
    // The options come first and push the block down, so this has to happen before the box is
    // measured from y_.
    if (is_selected && !options_beside_)
      y_ = DrawInspector(pen_, view_, part.section, part.block, left_, y_) + kPadding;
    // This sum has to equal what the steps below add to y_: the bar and its gap of 8, the part,
    // and the padding. If one is changed without the other, the outline no longer encloses the
    // content.
    const double height = kBarHeight + 8 + part.height * per_point_ + kPadding;
    const EditorBox box{left_ - kPadding, y_, right_ + kPadding, y_ + height};
    const auto region = [&](EditorAction action, std::int32_t argument = 0) {
      return HitRegion{.action = action, .argument = argument, .section = part.section, .block = part.block};
    };
    // The region of the whole block is registered before those of its buttons and fields, which
    // lie inside it. It is also registered when the block is out of sight, as is the case for
    // fields.
    pen_.AddRegion(box, region(kSelectBlock));
    if (pen_.IsInSight(box)) {
      if (is_selected) pen_.Fill({box.left, y_, box.right, y_ + kBarHeight + 4}, kAccentTint, 4);
      pen_.Outline(box, is_selected ? kAccent : kEdge, is_selected ? 1.5 : 1, 4);
      // Indexed by the value of BlockKind, so the names have to keep the order of its enumerators,
      // and a new kind needs an entry here.
      constexpr std::array<const char*, 4> kNames = {"Text", "Frames", "Table", "All VPs view"};
      pen_.Text(left_, y_ + 17, kNames[static_cast<std::size_t>(block.kind)], is_selected ? kAccent : kQuiet);
    }
    pen_.ButtonsToRight(right_ + kPadding - 3, y_ + 2,
                        {{"\u2191", region(kMoveBlock, kUp)},
                         {"\u2193", region(kMoveBlock, kDown)},
                         {"\u00d7", region(kRemoveBlock)}},
                        EditorPen::kLink);
    // Only noted here. DrawEditMode draws the options after the whole outline, level with the top
    // of this block.
    if (is_selected && options_beside_) selected_ = {part.section, part.block, y_};
    y_ += kBarHeight + 8;
    DrawPart(part);
    y_ += kPadding;
  }

  // Draws the items of a part, then its fields, and moves y_ by the part's height whether it is in
  // sight or not. Otherwise everything below would shift while scrolling.
  void DrawPart(const FlowPart& part) {
    const EditorBox box{left_, y_, right_, y_ + part.height * per_point_};
    if (pen_.IsInSight(box)) {
      const double top = y_ * pen_.Scale(), scale = per_point_ * pen_.Scale();
      DrawPageItems(pen_.Canvas(), part.items, ScaledPictures(part.items, top, scale), left_ * pen_.Scale(),
                    top, scale);
    }
    // Field areas count from the top of the part, so they are drawn before y_ moves on.
    for (const FieldArea& area : part.fields) DrawField(area);
    y_ += part.height * per_point_;
  }

  // Makes a field clickable and draws what the page items lack: a hint in an empty field, or the
  // text with selection and caret while it is edited.
  void DrawField(const FieldArea& area) {
    const EditorBox box{left_ + area.x * per_point_, y_ + area.y * per_point_,
                        left_ + (area.x + area.width) * per_point_, y_ + (area.y + area.height) * per_point_};
    pen_.AddRegion(box, {.action = kEditField, .field = area.field, .owner = area.owner});
    if (!pen_.IsInSight(box)) return;
    const double size = area.style.size * per_point_ * pen_.Scale();
    const auto base_line = [&](std::size_t line) {
      const double middle = (static_cast<double>(line) + 0.5) * area.line_height + area.style.size * 0.36;
      return (box.top + middle * per_point_) * pen_.Scale();
    };
    // Field and owner both have to match, since the same kind of field occurs in many blocks. A
    // field that isn't edited already has its text from the page items.
    if (view_.field != area.field || view_.field_owner != area.owner) {
      const std::string* const text = FieldText(*view_.document, area.field, area.owner);
      // A table without a caption has its own.
      const bool has_own = area.field == ReportField::kCaption && IsTable(area.owner);
      if (text && text->empty() && !has_own) {
        pen_.Canvas().SetColour(kFaint);
        pen_.Canvas().PageText(box.left * pen_.Scale(), base_line(0), FieldPlaceholder(area.field),
                               area.style.bold, size);
      }
      return;
    }

    // Covers the text that the page items drew, because the edited text may differ from it until
    // the part is composed again.
    pen_.Fill({box.left - 4, box.top - 1, box.right + 4, box.bottom + 1}, kPaper, 2);
    pen_.Outline({box.left - 4, box.top - 1, box.right + 4, box.bottom + 1}, kAccent, 1.5, 2);
    const InlineTextEdit& edit = view_.text;
    // The caret may stand before or after the anchor, depending on the direction of the selection.
    // Given a list, std::minmax returns values, so nothing refers to the temporaries.
    const auto [from, to] =
        std::minmax({static_cast<std::size_t>(edit.caret), static_cast<std::size_t>(edit.anchor)});
    const auto caret = static_cast<std::size_t>(edit.caret);
    const std::vector<TextSpan> lines =
        WrapTextSpans(edit.text, area.style.bold, area.style.size, area.width);
    const std::string_view text = edit.text;
    for (std::size_t i = 0; i < lines.size(); ++i) {
      const TextSpan line = lines[i];
      const std::size_t end = line.begin + line.length;
      const double top = box.top + static_cast<double>(i) * area.line_height * per_point_;
      const double bottom = top + area.line_height * per_point_;
      // Turns an offset in the text into a position on this line by measuring the text before it.
      // Offsets outside the line are held at its ends, so a selection across several lines fills
      // each line just as far as it reaches.
      const auto x_of = [&](std::size_t offset) {
        const std::size_t length = std::clamp(offset, line.begin, end) - line.begin;
        return box.left + per_point_ * MeasureTextWidth(text.substr(line.begin, length), area.style.bold,
                                                        area.style.size);
      };
      if (from < end && to > line.begin) pen_.Fill({x_of(from), top, x_of(to), bottom}, kAccentTint);
      pen_.Canvas().SetColour(area.style.colour);
      pen_.Canvas().PageText(box.left * pen_.Scale(), base_line(i), text.substr(line.begin, line.length),
                             area.style.bold, size);
      // Wrapping may leave characters between two lines that belong to neither. With lines at 0 to
      // 5 and from 6 on, a caret at 5 shows at the end of the first and one at 6 at the start of
      // the second. Looking at the next line's beginning makes sure that only one line shows it.
      const bool is_here = caret >= line.begin && (i + 1 == lines.size() || caret < lines[i + 1].begin);
      if (is_here) pen_.Fill({x_of(caret) - 0.5, top + 1, x_of(caret) + 1, bottom - 1}, kAccent);
    }
  }

  // An id that is no longer in the report counts as no table.
  bool IsTable(std::int32_t id) const {
    const ReportBlock* const block = FindReportBlock(*view_.document, id);
    return block && block->kind == BlockKind::kTable;
  }

  struct Selected {
    std::size_t section, block;
    double top;
  };

  EditorPen& pen_;
  ReportEditorView& view_;
  double per_point_ = 1;
  EditorBox paper_;
  double left_ = 0, right_ = 0;  // of the report's content
  double y_ = 0;                 // how far it is drawn
  bool options_beside_ = true;   // else they stand above their block
  std::optional<Selected> selected_;
};

}  // namespace

void DrawPageView(EditorPen& pen, ReportEditorView& view) {
  PageView page(pen, view);
  if (view.mode == EditorMode::kEdit) {
    page.DrawEditMode();
  } else {
    page.DrawPagesMode();
  }
}

}  // namespace halvo
