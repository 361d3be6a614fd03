// What the editor's controls do to the report.
#include <algorithm>
#include <utility>

#include "host/questions.h"
#include "report/window/editor_fields.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_tables.h"

namespace halvo {
namespace {

using enum EditorAction;

// The region on top at a point.
const HitRegion* RegionAt(const ReportEditorView& view, double x, double y) {
  // Searched from the back, since a region added later lies on top. The point must also be inside
  // the clip, or a part that is scrolled out of sight would still take the click.
  const auto found = std::find_if(view.regions.rbegin(), view.regions.rend(), [&](const HitRegion& region) {
    return region.box.Contains(x, y) && region.clip.Contains(x, y);
  });
  return found == view.regions.rend() ? nullptr : &*found;
}

// The position of the picked entry, or -1.
std::int32_t Pick(ReportEditorView& view, const std::vector<std::string>& entries) {
  // The menu answers with numbers that start at kFirstMenuEntry. Whatever falls outside the
  // entries after the subtraction counts as nothing picked.
  const std::int32_t picked = view.host->PopupMenu(entries) - ReportEditorHost::kFirstMenuEntry;
  return picked >= 0 && picked < std::ssize(entries) ? picked : -1;
}

// The list is only as long as the last frame ever flipped, and missing bits count as false.
// Flipping frame 3 of an empty list gives false, false, false, true. The frame must not be
// negative, as the cast would make it a huge index.
void Flip(std::vector<bool>& bits, std::int32_t frame) {
  const auto index = static_cast<std::size_t>(frame);
  if (bits.size() <= index) bits.resize(index + 1);
  bits[index] = !bits[index];
}

ReportSection NewSection(ReportDocument& document, bool new_page) {
  ReportSection section;
  // Sections take their ids from the document's counter, so adding one changes the document even
  // before it is inserted.
  section.id = document.next_id++;
  section.title = "New section";
  section.new_page = new_page;
  return section;
}

// Nothing brings back what was typed.
bool MayRemove(const ReportBlock& block) {
  if (!block.text.empty()) return host::AskYesNo("Remove this text?");
  // A throwaway document: a block is made only to read the caption that its kind starts with, and
  // the real document has no part in it.
  ReportDocument any;
  const bool has_own_caption =
      !block.caption.empty() && block.caption != NewReportBlock(any, block.kind).caption;
  // An empty caption, or one that still is the default, is removed without a question.
  return !has_own_caption || host::AskYesNo("Remove the block \"" + block.caption + "\"?");
}

// Swaps an item with its neighbour. False at the end of the list.
template <typename Item>
bool Move(std::vector<Item>& items, std::size_t index, std::int32_t direction) {
  // Moving up from index 0 wraps round to the largest size_t, which the check below turns down
  // like a step past the end.
  const std::size_t other = direction == kUp ? index - 1 : index + 1;
  if (index >= items.size() || other >= items.size()) return false;
  std::swap(items[index], items[other]);
  return true;
}

// Changes a block as a control asks. `drops_pictures` tells whether its pictures then show something else.
bool EditBlock(ReportEditorView& view, ReportBlock& block, const HitRegion& region, bool& drops_pictures) {
  // Holds for the first switch and is reset before the second, so a new case must go into the one
  // that fits it. The caller reads it only when the result is true.
  drops_pictures = true;
  std::int32_t picked = 0;
  switch (region.action) {
    case kLayout:
      block.layout = region.argument;
      return true;
    case kRatio:
      picked = Pick(view, {"From projector", "16:9", "4:3", "Panoramic"});
      // The position in the menu is the enum's value, so the entries must stay in the order of
      // FrameRatio.
      if (picked >= 0) block.ratio = static_cast<FrameRatio>(picked);
      return picked >= 0;
    case kQuality:
      picked = Pick(view, {"Viewport", "Realistic"});
      // Stored as the position itself: 0 for Viewport, 1 for Realistic.
      if (picked >= 0) block.quality = picked;
      return picked >= 0;
    case kSource: {
      std::vector<std::string> labels;
      // One label for each camera in the same order, so that the picked position is also the
      // camera's index.
      for (const ReportCameraChoice& camera : view.scene->cameras) labels.push_back(camera.label);
      picked = Pick(view, labels);
      if (picked < 0) return false;
      // Frames before it keep what they show today.
      for (std::int32_t frame = 0; frame <= region.argument; ++frame) {
        // A frame without an entry gets the key that it resolves to now. With an empty list and
        // argument 2, keys for frames 0, 1 and 2 are stored, and the last is then overwritten by
        // the picked camera.
        if (std::ssize(block.source_keys) <= frame) {
          block.source_keys.push_back(FrameSourceKey(block, *view.scene, frame));
        }
      }
      block.source_keys[static_cast<std::size_t>(region.argument)] =
          view.scene->cameras[static_cast<std::size_t>(picked)].key;
      return true;
    }
    case kPattern:
      Flip(block.pattern_bits, region.argument);
      return true;
    case kSolo:
      Flip(block.solo_bits, region.argument);
      return true;
    case kColumns:
      block.vpcols = region.argument;
      return true;
    case kAllPattern:
      block.allpattern = !block.allpattern;
      return true;
    case kAllSolo:
      block.allsolo = !block.allsolo;
      return true;
    default:
      break;
  }
  // From here on the frames' pictures stay valid.
  drops_pictures = false;
  switch (region.action) {
    case kTableSource: {
      std::vector<std::string> names;
      // Counts from 0 to kRigs, so that a position in the menu is the value of the source. A
      // source added behind kRigs would not be offered.
      for (std::int32_t i = 0; i <= static_cast<std::int32_t>(TableSource::kRigs); ++i) {
        names.push_back(TableSourceName(static_cast<TableSource>(i)));
      }
      picked = Pick(view, names);
      if (picked >= 0) block.table_source = static_cast<TableSource>(picked);
      return picked >= 0;
    }
    case kExpandStacks:
      block.expandstacks = !block.expandstacks;
      return true;
    case kFlagRange:
      block.flagrange = !block.flagrange;
      return true;
    default:
      return false;
  }
}

// Changes the order and number of sections and blocks. False when nothing changed.
bool EditOutline(ReportEditorView& view, const HitRegion& region) {
  ReportDocument& document = *view.document;
  std::vector<ReportSection>& sections = document.sections;
  switch (region.action) {
    case kRemoveHeader:
    case kAddHeader:
      // Both actions share this line: adding sets the cover, removing clears it.
      document.cover = region.action == kAddHeader;
      return true;
    case kAddSection:
      // A nonzero argument puts the section first and on a page of its own; 0 appends it without a
      // page break.
      if (region.argument) {
        sections.insert(sections.begin(), NewSection(document, true));
      } else {
        sections.push_back(NewSection(document, false));
      }
      return true;
    default:
      break;
  }

  // The report may have changed since the controls were drawn.
  if (region.section >= sections.size()) return false;
  ReportSection& section = sections[region.section];
  std::vector<ReportBlock>& blocks = section.blocks;
  switch (region.action) {
    case kRemoveSection:
      // An empty section goes without a question.
      if (!blocks.empty() &&
          !host::AskYesNo("Remove the section \"" + section.title + "\" with everything in it?")) {
        return false;
      }
      // section and blocks refer into this vector and must not be used after the erase.
      sections.erase(sections.begin() + static_cast<std::ptrdiff_t>(region.section));
      return true;
    case kMoveSection:
      return Move(sections, region.section, region.argument);
    case kBreakPage:
      section.new_page = !section.new_page;
      return true;
    case kAddBlock: {
      ReportBlock block = NewReportBlock(document, static_cast<BlockKind>(region.argument));
      // Selected before the block is moved into the list.
      view.selected_block = block.id;
      // A position past the end appends: in a section with 2 blocks, 5 becomes 2.
      const std::size_t at = std::min(region.block, blocks.size());
      blocks.insert(blocks.begin() + static_cast<std::ptrdiff_t>(at), std::move(block));
      return true;
    }
    case kRemoveBlock:
      // The position may be out of date, just as the section's may.
      if (region.block >= blocks.size()) return false;
      if (!MayRemove(blocks[region.block])) return false;
      blocks.erase(blocks.begin() + static_cast<std::ptrdiff_t>(region.block));
      return true;
    case kMoveBlock:
      return Move(blocks, region.block, region.argument);
    default:
      return false;
  }
}

void PlaceCaret(ReportEditorView& view, const HitRegion& region, double x, double y, bool extend) {
  for (const FlowPart& part : view.flow.parts) {
    for (const FieldArea& area : part.fields) {
      // The owner counts too, because the same field, such as a caption, can occur once for each
      // block.
      if (area.field != view.field || area.owner != view.field_owner) continue;
      // The region is in window coordinates, the area in those of the layout. A region 300 wide
      // for an area 200 wide gives 1.5, so a click 75 from the left edge falls at 50 in the area.
      const double scale = (region.box.right - region.box.left) / area.width;
      view.text.caret =
          CaretAt(area, view.text.text, (x - region.box.left) / scale, (y - region.box.top) / scale);
      // When extending, the anchor stays where it was and the selection runs from there to the new
      // caret.
      if (!extend) view.text.anchor = view.text.caret;
      return;
    }
  }
}

// Looked up anew each time, since drawing replaces the regions. Null when the edited field has no
// region at the moment.
const HitRegion* EditedRegion(const ReportEditorView& view) {
  const auto found = std::find_if(view.regions.begin(), view.regions.end(), [&](const HitRegion& region) {
    return region.action == kEditField && region.field == view.field && region.owner == view.field_owner;
  });
  return found == view.regions.end() ? nullptr : &*found;
}

void Run(ReportEditorView& view, const HitRegion& region) {
  ReportDocument& document = *view.document;
  switch (region.action) {
    case kNone:
    // Fields are handled by ReportEditorClick, and a click on nothing does nothing here.
    case kEditField:
      return;
    case kCommand:
      view.host->Command(static_cast<EditorCommand>(region.argument), -1);
      return;
    case kSetMode:
      view.mode = static_cast<EditorMode>(region.argument);
      return;
    default:
      break;
  }

  // Null when the region has no block or the report has changed since it was drawn. The pointer
  // leads into the vectors that EditOutline changes, so it is used after that call only if the
  // call returned false and so left them alone.
  ReportBlock* const block = region.section < document.sections.size() &&
                                     region.block < document.sections[region.section].blocks.size()
                                 ? &document.sections[region.section].blocks[region.block]
                                 : nullptr;
  if (region.action == kSelectBlock) {
    // A block that is gone clears the selection.
    view.selected_block = block ? block->id : 0;
  } else if (region.action == kRenderBlock) {
    if (block) view.host->Command(EditorCommand::kRenderBlock, block->id);
  } else if (EditOutline(view, region)) {
    // EditOutline also returns false when the user declines. EditBlock then doesn't know the
    // action either, so no change is reported.
    view.host->ReportChanged(-1);
  } else if (bool drops_pictures = false; block && EditBlock(view, *block, region, drops_pictures)) {
    // The block's id goes along only when its pictures no longer fit; -1 names no block.
    view.host->ReportChanged(drops_pictures ? block->id : -1);
  }
}

// The overloads let the table below hold commands and block kinds in the same integer field.
constexpr std::int32_t Argument(EditorCommand command) {
  return static_cast<std::int32_t>(command);
}
constexpr std::int32_t Argument(BlockKind kind) {
  return static_cast<std::int32_t>(kind);
}

}  // namespace

// Names by which ClickReportEditorAction finds a control. Actions that occur in several entries,
// such as kMoveSection, are told apart by their argument, and the edit fields by their field.
const std::vector<ReportEditorActionName> ReportEditorActions = {
    {"demo", kCommand, ReportField::kNone, Argument(EditorCommand::kDemoContent)},
    {"reload", kCommand, ReportField::kNone, Argument(EditorCommand::kReload)},
    {"render_all", kCommand, ReportField::kNone, Argument(EditorCommand::kRenderAll)},
    {"export", kCommand, ReportField::kNone, Argument(EditorCommand::kExportPdf)},
    {"mode", kSetMode},
    {"field_title", kEditField, ReportField::kTitle},
    {"field_place", kEditField, ReportField::kPlace},
    {"field_client", kEditField, ReportField::kClient},
    {"field_dates", kEditField, ReportField::kDates},
    {"field_version", kEditField, ReportField::kVersion},
    {"field_summary", kEditField, ReportField::kSummary},
    {"field_section", kEditField, ReportField::kSection},
    {"field_text", kEditField, ReportField::kText},
    {"field_caption", kEditField, ReportField::kCaption},
    {"header_remove", kRemoveHeader},
    {"header_add", kAddHeader},
    {"add_section_end", kAddSection, ReportField::kNone, 0},
    {"add_page_top", kAddSection, ReportField::kNone, 1},
    {"sec_remove", kRemoveSection},
    {"sec_up", kMoveSection, ReportField::kNone, kUp},
    {"sec_down", kMoveSection, ReportField::kNone, kDown},
    {"sec_break", kBreakPage},
    {"blk_select", kSelectBlock},
    {"blk_remove", kRemoveBlock},
    {"blk_up", kMoveBlock, ReportField::kNone, kUp},
    {"blk_down", kMoveBlock, ReportField::kNone, kDown},
    {"add_text", kAddBlock, ReportField::kNone, Argument(BlockKind::kText)},
    {"add_frames", kAddBlock, ReportField::kNone, Argument(BlockKind::kFrames)},
    {"add_table", kAddBlock, ReportField::kNone, Argument(BlockKind::kTable)},
    {"add_allvps", kAddBlock, ReportField::kNone, Argument(BlockKind::kAllProjectors)},
    {"layout", kLayout},
    {"ratio", kRatio},
    {"quality", kQuality},
    {"source", kSource},
    {"pattern", kPattern},
    {"solo", kSolo},
    {"render_block", kRenderBlock},
    {"vpcols", kColumns},
    {"allpattern", kAllPattern},
    {"allsolo", kAllSolo},
    {"table_source", kTableSource},
    {"expandstacks", kExpandStacks},
    {"flagrange", kFlagRange},
};

// Only pointers are kept, so the document, scene, queue and host must outlive the view or its next
// binding.
void BindReportEditor(ReportEditorView& view, ReportDocument& document, const ReportScene& scene,
                      const ReportRenderQueue& queue, ReportEditorHost& host) {
  view.document = &document;
  view.scene = &scene;
  view.queue = &queue;
  view.host = &host;
  // Pictures scaled for the former queue must not show up for the new one.
  view.scaled_pictures.clear();
  EndFieldEdit(view);
}

void ReportEditorClick(ReportEditorView& view, std::int32_t qualifiers, double x, double y) {
  const HitRegion* const hit = RegionAt(view, x, y);
  // A copy: what the click does may draw the view anew.
  const HitRegion region = hit ? *hit : HitRegion();
  // Compared before EndFieldEdit runs, while the view still tells which field is being edited.
  const bool same_field = region.action == EditorAction::kEditField && region.field == view.field &&
                          region.owner == view.field_owner;
  // Any other click ends the edit first, so that Run never works with a field still open. A click
  // in the same field keeps it open and only moves the caret.
  if (!same_field) EndFieldEdit(view);
  if (region.action == EditorAction::kEditField) {
    // Must come before PlaceCaret, which searches for the field that the view is editing.
    if (!same_field) BeginFieldEdit(view, region.field, region.owner);
    // Shift extends a selection only within the same field; in a new one there is no earlier
    // anchor to extend from.
    PlaceCaret(view, region, x, y, same_field && (qualifiers & host::kShift));
    view.dragging = true;
  } else {
    Run(view, region);
  }
  // Redrawn even after a click on nothing, since that may have ended an edit.
  view.host->RedrawEditor();
}

void DragReportEditor(ReportEditorView& view, double x, double y) {
  const HitRegion* const region = view.dragging ? EditedRegion(view) : nullptr;
  if (!region) return;
  // Always extends, so the anchor stays where the click put it.
  PlaceCaret(view, *region, x, y, true);
  view.host->RedrawEditor();
}

void EndReportEditorDrag(ReportEditorView& view) {
  view.dragging = false;
}

void ScrollReportEditor(ReportEditorView& view, double distance) {
  (view.mode == EditorMode::kEdit ? view.edit_scroll : view.pages_scroll) += distance;
  view.host->RedrawEditor();
}

// Doesn't click, but gives a point where a click would reach the control. The index counts the
// matching regions from 0 in the order they were added. Use x and y only when the result is true,
// as failed tries are written to them as well.
bool ClickReportEditorAction(const ReportEditorView& view, std::string_view name, std::int32_t index,
                             double& x, double& y) {
  const auto entry =
      std::find_if(ReportEditorActions.begin(), ReportEditorActions.end(),
                   [name](const ReportEditorActionName& action) { return action.name == name; });
  if (entry == ReportEditorActions.end()) return false;
  for (const HitRegion& region : view.regions) {
    if (region.action != entry->action || region.field != entry->field) continue;
    // A negative argument in the table fits any region with that action and field.
    if (entry->argument >= 0 && region.argument != entry->argument) continue;
    // Counts down over the matches: with index 2 the first two are passed over and the third is
    // taken.
    if (index-- != 0) continue;

    // The part of the box inside the clip, 1 smaller on each side to keep off the border. A box
    // from 10 to 50 with a clip from 30 on leaves 31 to 49.
    const EditorBox seen{std::max(region.box.left, region.clip.left) + 1,
                         std::max(region.box.top, region.clip.top) + 1,
                         std::min(region.box.right, region.clip.right) - 1,
                         std::min(region.box.bottom, region.clip.bottom) - 1};
    // Scrolled out of sight, or too small to hit. Later regions aren't tried in its place.
    if (seen.right <= seen.left || seen.bottom <= seen.top) return false;
    // Other controls may lie on top of it.
    constexpr std::array<double, 5> kTries = {0.5, 0.95, 0.05, 0.75, 0.25};
    // Begins in the middle and tries up to 25 points. In a part 100 wide these lie at 50, 95, 5,
    // 75 and 25.
    for (const double down : kTries) {
      for (const double across : kTries) {
        x = seen.left + across * (seen.right - seen.left);
        y = seen.top + down * (seen.bottom - seen.top);
        // Addresses can be compared because both lead into view.regions, which nothing changes in
        // between.
        if (RegionAt(view, x, y) == &region) return true;
      }
    }
    return false;
  }
  return false;
}

}  // namespace halvo
