// Draws the editor and finds where everything in it can be clicked.
#include <algorithm>
#include <cmath>

#include "report/window/editor_fields.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_tables.h"
#include "rules/report/report_text.h"
#include "text/utf8.h"

namespace halvo {
namespace {

using enum EditorAction;

constexpr PageColour kDesk{0.89, 0.90, 0.915};
constexpr PageColour kBand{0.16, 0.18, 0.21};
constexpr PageColour kBandButton{0.27, 0.30, 0.34};
constexpr PageColour kPaper{1, 1, 1};
constexpr PageColour kInk{0.13, 0.15, 0.18};
constexpr PageColour kQuiet{0.45, 0.48, 0.53};
constexpr PageColour kFaint{0.66, 0.69, 0.73};
constexpr PageColour kEdge{0.80, 0.82, 0.85};
constexpr PageColour kAccent{0.0, 0.45, 0.57};
constexpr PageColour kAccentTint{0.87, 0.945, 0.96};

// All below in pixels at scale 1.
constexpr double kBandHeight = 44;
constexpr double kMargin = 24;
constexpr double kInspectorWidth = 320;
constexpr double kWidestPaper = 800;
constexpr double kBarHeight = 22;
constexpr double kTextSize = 12;

class EditorPainter {
 public:
  EditorPainter(ReportEditorView& view, PageCanvas& canvas, int width, int height, double scale)
      : view_(view), canvas_(canvas), width_(width / scale), height_(height / scale), scale_(scale) {}

  void Draw() {
    view_.regions.clear();
    SetClip({0, 0, width_, height_});
    Fill({0, 0, width_, height_}, kDesk);
    SetClip({0, kBandHeight, width_, height_});
    if (view_.mode == EditorMode::kEdit) {
      DrawEditMode();
    } else {
      DrawPagesMode();
    }
    SetClip({0, 0, width_, kBandHeight});
    DrawBand();
    canvas_.Pen().ClearClip();
  }

 private:
  // Everything is laid out at scale 1 and leaves through these.

  void SetClip(const EditorBox& box) {
    clip_ = box;
    canvas_.Pen().SetClip(AreaOf(box));
  }
  host::Canvas::Area AreaOf(const EditorBox& box) const {
    return {box.left * scale_, box.top * scale_, (box.right - box.left) * scale_,
            (box.bottom - box.top) * scale_};
  }
  void Fill(const EditorBox& box, const PageColour& colour, double radius = 0) {
    canvas_.SetColour(colour);
    canvas_.Pen().Fill(AreaOf(box), radius * scale_);
  }
  void Outline(const EditorBox& box, const PageColour& colour, double line_width = 1, double radius = 0) {
    canvas_.SetColour(colour);
    const double half = line_width / 2;
    const EditorBox middle{box.left + half, box.top + half, box.right - half, box.bottom - half};
    canvas_.Pen().Outline(AreaOf(middle), line_width * scale_, false, radius * scale_);
  }
  double TextWidth(const std::string& text, CanvasFont font = CanvasFont::kInterface) {
    return host::TextLength(text, canvas_.Font(font, kTextSize * scale_)) / scale_;
  }
  void Text(double x, double base_line, const std::string& text, const PageColour& colour,
            CanvasFont font = CanvasFont::kInterface) {
    canvas_.SetColour(colour);
    canvas_.Pen().SetFont(canvas_.Font(font, kTextSize * scale_));
    canvas_.Pen().Write(x * scale_, base_line * scale_, text);
  }
  std::string Shortened(std::string text, double width) {
    if (TextWidth(text) <= width) return text;
    while (!text.empty() && TextWidth(text + "\u2026") > width)
      text.resize(quern::PreviousCharacter(text, text.size()));
    return text + "\u2026";
  }
  static bool IsApart(const EditorBox& a, const EditorBox& b) {
    return a.right <= b.left || b.right <= a.left || a.bottom <= b.top || b.bottom <= a.top;
  }

  // Also for what is scrolled out of sight: controls are counted in the order of the report.
  void AddRegion(const EditorBox& box, HitRegion region) {
    const auto scaled = [this](const EditorBox& at) {
      return EditorBox{at.left * scale_, at.top * scale_, at.right * scale_, at.bottom * scale_};
    };
    region.box = scaled(box);
    region.clip = scaled(clip_);
    view_.regions.push_back(region);
  }

  enum class Look { kPlain, kOnBand, kChosen, kLink };

  // Returns its width. A width of 0 fits the text.
  double Button(double x, double y, const std::string& text, const HitRegion& region,
                Look look = Look::kPlain, double width = 0) {
    if (width == 0) width = std::max(TextWidth(text) + 16, kBarHeight);
    const EditorBox box{x, y, x + width, y + kBarHeight};
    AddRegion(box, region);
    if (IsApart(box, clip_)) return width;
    PageColour ink = kInk;
    if (look == Look::kOnBand) {
      Fill(box, kBandButton, 3);
      ink = kPaper;
    } else if (look == Look::kChosen) {
      Fill(box, kAccent, 3);
      ink = kPaper;
    } else if (look == Look::kPlain) {
      Fill(box, kPaper, 3);
      Outline(box, kEdge, 1, 3);
    } else {
      ink = kQuiet;
    }
    const std::string shown = Shortened(text, width - 8);
    Text(x + (width - TextWidth(shown)) / 2, y + 15.5, shown, ink);
    return width;
  }

  // A row of buttons that ends at the right.
  void ButtonsToRight(double right, double y, std::vector<std::pair<std::string, HitRegion>> buttons,
                      Look look = Look::kPlain) {
    double width = 0;
    for (const auto& [text, region] : buttons) width += std::max(TextWidth(text) + 16, kBarHeight) + 4;
    double x = right - width + 4;
    for (const auto& [text, region] : buttons) x += Button(x, y, text, region, look) + 4;
  }

  void Checkbox(double x, double y, const std::string& text, bool is_on, const HitRegion& region) {
    const EditorBox box{x, y, x + 24 + TextWidth(text), y + kBarHeight};
    AddRegion(box, region);
    if (IsApart(box, clip_)) return;
    const EditorBox mark{x, y + 4, x + 14, y + 18};
    Fill(mark, is_on ? kAccent : kPaper, 2);
    if (!is_on) Outline(mark, kFaint, 1, 2);
    if (is_on) {
      canvas_.SetColour(kPaper);
      canvas_.Pen().Line((x + 3) * scale_, (y + 11) * scale_, (x + 6) * scale_, (y + 14.5) * scale_,
                         1.8 * scale_);
      canvas_.Pen().Line((x + 6) * scale_, (y + 14.5) * scale_, (x + 11) * scale_, (y + 7.5) * scale_,
                         1.8 * scale_);
    }
    Text(x + 20, y + 15.5, text, kInk);
  }

  void DrawBand() {
    Fill({0, 0, width_, kBandHeight}, kBand);
    Text(kMargin, 27, "Installation Report", kPaper, CanvasFont::kInterfaceBold);
    const auto command = [](EditorCommand which) {
      return HitRegion{.action = kCommand, .argument = static_cast<std::int32_t>(which)};
    };
    const auto mode = [&](EditorMode which) { return view_.mode == which ? Look::kChosen : Look::kOnBand; };
    double x = kMargin + TextWidth("Installation Report", CanvasFont::kInterfaceBold) + 28;
    x += Button(x, 11, "Edit", {.action = kSetMode, .argument = 0}, mode(EditorMode::kEdit), 64) + 2;
    Button(x, 11, "Pages", {.action = kSetMode, .argument = 1}, mode(EditorMode::kPages), 64);
    ButtonsToRight(width_ - kMargin, 11,
                   {{"Demo content", command(EditorCommand::kDemoContent)},
                    {"Reload scene", command(EditorCommand::kReload)},
                    {"Create all renders", command(EditorCommand::kRenderAll)},
                    {"Export PDF\u2026", command(EditorCommand::kExportPdf)}},
                   Look::kOnBand);
  }

  // Pictures in the size in which they are shown, so that drawing again is quick.
  void UpdatePictures(double pixels_per_point) {
    if (!view_.rebuild_pictures && view_.picture_scale == pixels_per_point) return;
    view_.scaled_pictures.clear();
    view_.rebuild_pictures = false;
    view_.picture_scale = pixels_per_point;
    const auto add = [&](const std::vector<PageItem>& items) {
      for (const PageItem& item : items) {
        const host::Bitmap* const picture = item.kind == PageItem::kPicture
                                                ? RenderedFrameImage(*view_.queue, item.block, item.frame)
                                                : nullptr;
        const int width = static_cast<int>(std::lround(item.width * pixels_per_point));
        const int height = static_cast<int>(std::lround(item.height * pixels_per_point));
        const auto drawing = picture ? host::Canvas::Create(width, height) : nullptr;
        if (!drawing) continue;
        drawing->DrawBitmap(*picture, {0, 0}, {width, height});
        view_.scaled_pictures[{item.block, item.frame}] = drawing->ToBitmap();
      }
    };
    if (view_.mode == EditorMode::kEdit) {
      for (const FlowPart& part : view_.flow.parts) add(part.items);
    } else {
      for (const ReportPage& page : view_.pages.pages) add(page.items);
    }
  }
  PictureLookup ScaledPictures() const {
    return [this](std::int32_t block, std::int32_t frame) -> const host::Bitmap* {
      const auto found = view_.scaled_pictures.find({block, frame});
      return found == view_.scaled_pictures.end() ? nullptr : found->second.get();
    };
  }

  // Holds an offset between the top and the end of the content.
  double Scrolled(double& offset, double content_height) const {
    offset = std::clamp(offset, 0.0, std::max(0.0, content_height - (height_ - kBandHeight)));
    return offset;
  }

  void DrawPagesMode() {
    const double width = std::min(width_ - 2 * kMargin, kWidestPaper);
    const double per_point = width / kPageWidth;
    const double page_height = kPageHeight * per_point;
    const auto pages = static_cast<double>(view_.pages.pages.size());
    view_.pages_height = kMargin + pages * (page_height + kMargin);
    double y = kBandHeight + kMargin - Scrolled(view_.pages_scroll, view_.pages_height);
    UpdatePictures(per_point * scale_);
    const double x = (width_ - width) / 2;
    for (const ReportPage& page : view_.pages.pages) {
      const EditorBox box{x, y, x + width, y + page_height};
      if (!IsApart(box, clip_)) {
        DrawReportPage(canvas_, page, ScaledPictures(), x * scale_, y * scale_, per_point * scale_);
        Outline(box, kEdge);
      }
      y += page_height + kMargin;
    }
    DrawScrollBar(view_.pages_scroll, view_.pages_height);
  }

  void DrawScrollBar(double offset, double content_height) {
    const double seen = height_ - kBandHeight;
    if (content_height <= seen) return;
    const double length = std::max(30.0, seen * seen / content_height);
    const double top = kBandHeight + (seen - length) * offset / (content_height - seen);
    Fill({width_ - 9, top + 2, width_ - 3, top + length - 2}, kFaint, 3);
  }

  void DrawEditMode() {
    const double paper = std::clamp(width_ - kInspectorWidth - 3 * kMargin, 200.0, kWidestPaper);
    per_point_ = paper / kPageWidth;
    paper_ = {kMargin, 0, kMargin + paper, 0};
    left_ = kMargin + kPageMargin * per_point_;
    right_ = left_ + kContentWidth * per_point_;
    UpdatePictures(per_point_ * scale_);

    // The content ends where the last drawing said, unless the report has changed since: then it is drawn
    // twice.
    for (int pass = 0; pass < 2; ++pass) {
      const double before = view_.edit_height;
      const double offset = Scrolled(view_.edit_scroll, view_.edit_height);
      view_.regions.clear();
      Fill(clip_, kDesk);
      y_ = kBandHeight + kMargin - offset;
      Fill({paper_.left, y_, paper_.right, y_ + view_.edit_height - 2 * kMargin}, kPaper);
      inspector_bottom_ = 0;
      selected_ = {};
      DrawOutline();
      const double paper_end = y_;
      DrawInspector();
      view_.edit_height = std::max(paper_end, inspector_bottom_) + offset - kBandHeight + kMargin;
      if (std::abs(view_.edit_height - before) < 0.5) break;
    }
    DrawScrollBar(view_.edit_scroll, view_.edit_height);
  }

  void DrawOutline() {
    const ReportDocument& document = *view_.document;
    y_ += 14;
    if (document.cover) {
      Text(left_, y_ + 15.5, "Header", kFaint);
      ButtonsToRight(right_, y_, {{"\u00d7", {.action = kRemoveHeader}}});
    } else {
      Button(left_, y_, "+ Header", {.action = kAddHeader}, Look::kLink);
    }
    y_ += kBarHeight + 10;

    bool before_sections = true;
    std::size_t section_ended = document.sections.size();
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
        end_section();
        if (before_sections) DrawAddPageBar();
        before_sections = false;
        section_ended = part.section;
        DrawSectionBar(part.section);
        DrawPart(part);
        continue;
      }
      if (part.block >= document.sections[part.section].blocks.size()) continue;
      DrawAddBar(part.section, part.block);
      DrawBlock(part);
    }
    end_section();
    if (before_sections) DrawAddPageBar();
    y_ += 10;
    Button(left_, y_, "+ Section", {.action = kAddSection, .argument = 0});
    y_ += kBarHeight + 24;
  }

  void DrawAddPageBar() {
    y_ += 8;
    Button(left_, y_, "+ Page break", {.action = kAddSection, .argument = 1}, Look::kLink);
    y_ += kBarHeight;
  }

  void DrawAddBar(std::size_t section, std::size_t block) {
    double x = left_;
    const auto add = [&](const char* text, BlockKind kind) {
      x += Button(x, y_ + 3, text,
                  {.action = kAddBlock,
                   .argument = static_cast<std::int32_t>(kind),
                   .section = section,
                   .block = block},
                  Look::kLink);
    };
    add("+ Text", BlockKind::kText);
    add("+ Frames", BlockKind::kFrames);
    add("+ Table", BlockKind::kTable);
    add("+ All VPs view", BlockKind::kAllProjectors);
    y_ += kBarHeight + 6;
  }

  void DrawSectionBar(std::size_t index) {
    const auto region = [&](EditorAction action, std::int32_t argument = 0) {
      return HitRegion{.action = action, .argument = argument, .section = index};
    };
    y_ += 14;
    const bool breaks = view_.document->sections[index].new_page;
    Text(left_, y_ + 15.5, "Section", kFaint);
    ButtonsToRight(right_, y_,
                   {{breaks ? "Starts a page" : "Runs on", region(kBreakPage)},
                    {"\u2191", region(kMoveSection, kUp)},
                    {"\u2193", region(kMoveSection, kDown)},
                    {"\u00d7", region(kRemoveSection)}});
    y_ += kBarHeight + 6;
  }

  void DrawBlock(const FlowPart& part) {
    constexpr double kPadding = 8;
    const ReportBlock& block = view_.document->sections[part.section].blocks[part.block];
    const bool is_selected = block.id == view_.selected_block;
    const double height = kBarHeight + 8 + part.height * per_point_ + kPadding;
    const EditorBox box{left_ - kPadding, y_, right_ + kPadding, y_ + height};
    const auto region = [&](EditorAction action, std::int32_t argument = 0) {
      return HitRegion{.action = action, .argument = argument, .section = part.section, .block = part.block};
    };
    AddRegion(box, region(kSelectBlock));
    if (!IsApart(box, clip_)) {
      if (is_selected) Fill({box.left, y_, box.right, y_ + kBarHeight + 4}, kAccentTint, 4);
      Outline(box, is_selected ? kAccent : kEdge, is_selected ? 1.5 : 1, 4);
      constexpr std::array<const char*, 4> kNames = {"Text", "Frames", "Table", "All VPs view"};
      Text(left_, y_ + 17, kNames[static_cast<std::size_t>(block.kind)], is_selected ? kAccent : kQuiet);
    }
    ButtonsToRight(right_ + kPadding - 3, y_ + 2,
                   {{"\u2191", region(kMoveBlock, kUp)},
                    {"\u2193", region(kMoveBlock, kDown)},
                    {"\u00d7", region(kRemoveBlock)}},
                   Look::kLink);
    if (is_selected) {
      selected_ = {&block, part.section, part.block, y_};
    }
    y_ += kBarHeight + 8;
    DrawPart(part);
    y_ += kPadding;
  }

  void DrawPart(const FlowPart& part) {
    const EditorBox box{left_, y_, right_, y_ + part.height * per_point_};
    if (!IsApart(box, clip_)) {
      DrawPageItems(canvas_, part.items, ScaledPictures(), left_ * scale_, y_ * scale_, per_point_ * scale_);
    }
    for (const FieldArea& area : part.fields) DrawField(area);
    y_ += part.height * per_point_;
  }

  void DrawField(const FieldArea& area) {
    const EditorBox box{left_ + area.x * per_point_, y_ + area.y * per_point_,
                        left_ + (area.x + area.width) * per_point_, y_ + (area.y + area.height) * per_point_};
    AddRegion(box, {.action = kEditField, .field = area.field, .owner = area.owner});
    if (IsApart(box, clip_)) return;
    const double size = area.style.size * per_point_ * scale_;
    const auto base_line = [&](std::size_t line) {
      const double middle = (static_cast<double>(line) + 0.5) * area.line_height + area.style.size * 0.36;
      return (box.top + middle * per_point_) * scale_;
    };
    if (view_.field != area.field || view_.field_owner != area.owner) {
      const std::string* const text = FieldText(*view_.document, area.field, area.owner);
      // A table without a caption has its own.
      const bool has_own = area.field == ReportField::kCaption && IsTable(area.owner);
      if (text && text->empty() && !has_own) {
        canvas_.SetColour(kFaint);
        canvas_.PageText(box.left * scale_, base_line(0), FieldPlaceholder(area.field), area.style.bold,
                         size);
      }
      return;
    }

    Fill({box.left - 4, box.top - 1, box.right + 4, box.bottom + 1}, kPaper, 2);
    Outline({box.left - 4, box.top - 1, box.right + 4, box.bottom + 1}, kAccent, 1.5, 2);
    const InlineTextEdit& edit = view_.text;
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
      const auto x_of = [&](std::size_t offset) {
        const std::size_t length = std::clamp(offset, line.begin, end) - line.begin;
        return box.left + per_point_ * MeasureTextWidth(text.substr(line.begin, length), area.style.bold,
                                                        area.style.size);
      };
      if (from < end && to > line.begin) Fill({x_of(from), top, x_of(to), bottom}, kAccentTint);
      canvas_.SetColour(area.style.colour);
      canvas_.PageText(box.left * scale_, base_line(i), text.substr(line.begin, line.length), area.style.bold,
                       size);
      const bool is_here = caret >= line.begin && (i + 1 == lines.size() || caret < lines[i + 1].begin);
      if (is_here) Fill({x_of(caret) - 0.5, top + 1, x_of(caret) + 1, bottom - 1}, kAccent);
    }
  }

  bool IsTable(std::int32_t id) const {
    const ReportBlock* const block = FindReportBlock(*view_.document, id);
    return block && block->kind == BlockKind::kTable;
  }

  // The options of the selected block, in a card beside it.
  void DrawInspector() {
    if (!selected_.block) return;
    const ReportBlock& block = *selected_.block;
    const double x = paper_.right + kMargin;
    // The card's height is only known after its contents: they are laid out once without being seen.
    const EditorBox clip = clip_;
    const std::size_t regions = view_.regions.size();
    SetClip({0, 0, 0, 0});
    const double height = DrawOptions(block, x + 14, selected_.top + 12) - selected_.top + 8;
    view_.regions.resize(regions);
    SetClip(clip);
    const EditorBox card{x, selected_.top, x + kInspectorWidth, selected_.top + height};
    Fill(card, kPaper, 5);
    Outline(card, kAccent, 1.5, 5);
    DrawOptions(block, x + 14, selected_.top + 12);
    inspector_bottom_ = card.bottom;
  }

  HitRegion Option(EditorAction action, std::int32_t argument = 0) const {
    return {.action = action, .argument = argument, .section = selected_.section, .block = selected_.index};
  }

  // A menu that shows what is chosen.
  double Menu(double x, double y, const std::string& label, const std::string& chosen,
              const HitRegion& region) {
    const double indent = label.empty() ? 0 : 64;
    Text(x, y + 15.5, label, kQuiet);
    Button(x + indent, y, chosen + "  \u25be", region, Look::kPlain, kInspectorWidth - 28 - indent);
    return y + kBarHeight + 6;
  }

  // Returns where they end.
  double DrawOptions(const ReportBlock& block, double x, double y) {
    constexpr double kStep = kBarHeight + 4;
    const auto heading = [&](const std::string& text) {
      Text(x, y + 12, text, kInk, CanvasFont::kInterfaceBold);
      y += 22;
    };
    if (block.kind == BlockKind::kText) {
      heading("Text");
      Text(x, y + 12, "Click into the text to write.", kQuiet);
      return y + 22;
    }
    if (block.kind == BlockKind::kTable) {
      heading("Table");
      y = Menu(x, y, "", TableSourceName(block.table_source), Option(kTableSource));
      if (block.table_source == TableSource::kPlacement || block.table_source == TableSource::kRigs) {
        Checkbox(x, y, "One line per machine of a rig", block.expandstacks, Option(kExpandStacks));
        Checkbox(x, y + kStep, "Flag shifts out of lens range", block.flagrange, Option(kFlagRange));
        y += 2 * kStep;
      }
      return y;
    }

    const bool shows_all = block.kind == BlockKind::kAllProjectors;
    heading(shows_all ? "All VPs view" : "Frames");
    constexpr double kThird = (kInspectorWidth - 28 - 12) / 3;
    constexpr std::array<const char*, kFrameLayouts> kLayouts = {"1", "2", "1 + 2"};
    constexpr std::array<const char*, 3> kColumnNames = {"1 column", "2 columns", "3 columns"};
    for (std::int32_t i = 0; i < 3; ++i) {
      const bool is_chosen = i == (shows_all ? block.vpcols - 1 : block.layout);
      const char* const name = (shows_all ? kColumnNames : kLayouts)[static_cast<std::size_t>(i)];
      Button(x + i * (kThird + 6), y, name, shows_all ? Option(kColumns, i + 1) : Option(kLayout, i),
             is_chosen ? Look::kChosen : Look::kPlain, kThird);
    }
    y += kBarHeight + 8;
    constexpr std::array<const char*, 4> kRatios = {"From projector", "16:9", "4:3", "Panoramic"};
    y = Menu(x, y, "Ratio", kRatios[static_cast<std::size_t>(block.ratio)], Option(kRatio));
    y = Menu(x, y, "Quality", block.quality == kRealisticQuality ? "Realistic" : "Viewport",
             Option(kQuality));
    if (shows_all) {
      Checkbox(x, y, "Show test pattern", block.allpattern, Option(kAllPattern));
      Checkbox(x, y + kStep, "Only this projector", block.allsolo, Option(kAllSolo));
      y += 2 * kStep;
    }
    for (std::int32_t frame = 0; !shows_all && frame < BlockFrameCount(block, *view_.scene); ++frame) {
      const std::string key = FrameSourceKey(block, *view_.scene, frame);
      const ReportCameraChoice* const camera = FindCamera(*view_.scene, key);
      y = Menu(x, y + 4, "Frame " + std::to_string(frame + 1),
               camera ? camera->short_label : "Missing camera", Option(kSource, frame));
      if (!IsProjectorKey(key)) continue;
      Checkbox(x, y - 2, "Show test pattern", FrameShowsTestPattern(block, *view_.scene, frame),
               Option(kPattern, frame));
      Checkbox(x + 150, y - 2, "Only this projector", FrameIsSolo(block, *view_.scene, frame),
               Option(kSolo, frame));
      y += kStep;
    }
    Button(x, y + 6, "Create render", Option(kRenderBlock), Look::kChosen, kInspectorWidth - 28);
    return y + kBarHeight + 12;
  }

  struct Selected {
    const ReportBlock* block = nullptr;
    std::size_t section = 0;
    std::size_t index = 0;
    double top = 0;
  };

  ReportEditorView& view_;
  PageCanvas& canvas_;
  double width_, height_;
  double scale_;
  EditorBox clip_;
  double per_point_ = 1;
  EditorBox paper_;
  double left_ = 0, right_ = 0;  // of the report's content
  double y_ = 0;
  Selected selected_;
  double inspector_bottom_ = 0;
};

}  // namespace

void ComposeReportEditor(ReportEditorView& view) {
  const FrameStateLookup states = StatesOf(*view.queue);
  view.pages = ComposeReportPages(*view.document, *view.scene, states);
  view.flow = LayoutReportFlow(*view.document, *view.scene, states);
  view.scaled_pictures.clear();
  view.rebuild_pictures = true;
}

void DrawReportEditor(ReportEditorView& view, PageCanvas& canvas, int width, int height, double scale) {
  EditorPainter(view, canvas, width, height, scale).Draw();
}

}  // namespace halvo
