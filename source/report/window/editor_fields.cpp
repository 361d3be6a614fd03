/*
 * Finds the string behind each field of the report and runs the keyboard editing of one field at a
 * time. BeginFieldEdit copies the string into the view, keys change that copy, and WriteThrough
 * carries each change into the document and tells the host. Ending an edit therefore has nothing
 * left to save, while Escape has to put the earlier text back. Moves between lines and CaretAt
 * wrap the text with the same style and width, so they agree on where lines begin.
 */
#include "report/window/editor_fields.h"

#include <algorithm>
#include <cmath>

#include "rules/report/report_text.h"
#include "text/utf8.h"

namespace halvo {
namespace {

// Points into the document's vector, so the result holds only until sections are added, removed or
// moved.
ReportSection* FindSection(ReportDocument& document, std::int32_t id) {
  const auto found = std::find_if(document.sections.begin(), document.sections.end(),
                                  [id](const ReportSection& section) { return section.id == id; });
  return found == document.sections.end() ? nullptr : &*found;
}

// The report follows every key.
void WriteThrough(ReportEditorView& view) {
  // The string is looked up anew for each write, because its section or block may be gone by now;
  // then nothing is written.
  std::string* const text = FieldText(*view.document, view.field, view.field_owner);
  // Keys that only move the caret leave the text equal, and the host isn't told of a change.
  if (!text || *text == view.text.text) return;
  *text = view.text.text;
  view.host->ReportChanged(-1);
}

// Points into view.flow and is lost when the flow is composed anew. Null when the flow has no area
// for the edited field, and then the line keys are handled like any others.
const FieldArea* EditedArea(const ReportEditorView& view) {
  for (const FlowPart& part : view.flow.parts) {
    for (const FieldArea& area : part.fields) {
      if (area.field == view.field && area.owner == view.field_owner) return &area;
    }
  }
  return nullptr;
}

void MoveCaret(InlineTextEdit& edit, std::size_t offset, std::int32_t qualifiers) {
  edit.caret = static_cast<std::int32_t>(offset);
  // With Shift the anchor stays behind and the selection grows; without it anchor and caret meet,
  // which leaves nothing selected.
  if (!(qualifiers & host::kShift)) edit.anchor = edit.caret;
}

// In a text of several lines, Home, End and the arrows know the lines. False for any other key.
bool MoveBetweenLines(ReportEditorView& view, std::int32_t pressed, std::int32_t qualifiers) {
  InlineTextEdit& edit = view.text;
  const auto caret = static_cast<std::size_t>(std::clamp<std::int32_t>(edit.caret, 0, std::ssize(edit.text)));
  const FieldArea* const area = EditedArea(view);
  if (!area) return false;
  const std::vector<TextSpan> lines =
      WrapTextSpans(edit.text, area->style.bold, area->style.size, area->width);
  // Picks the last line that begins at or before the caret. A caret exactly where a wrapped line
  // begins counts to that line, not to the end of the one above.
  std::size_t line = 0;
  while (line + 1 < lines.size() && lines[line + 1].begin <= caret) ++line;
  const TextSpan at = lines[line];
  const double x = MeasureTextWidth(std::string_view(edit.text).substr(at.begin, caret - at.begin),
                                    area->style.bold, area->style.size);
  const double y = (static_cast<double>(line) + 0.5) * area->line_height;
  switch (pressed) {
    case key::kHome:
      MoveCaret(edit, at.begin, qualifiers);
      return true;
    case key::kEnd:
      MoveCaret(edit, at.begin + at.length, qualifiers);
      return true;
    case key::kUp:
      // On the first line this y is negative; CaretAt clamps it, so the caret stays on that line.
      MoveCaret(edit, static_cast<std::size_t>(CaretAt(*area, edit.text, x, y - area->line_height)),
                qualifiers);
      return true;
    case key::kDown:
      MoveCaret(edit, static_cast<std::size_t>(CaretAt(*area, edit.text, x, y + area->line_height)),
                qualifiers);
      return true;
    default:
      return false;
  }
}

}  // namespace

std::string* FieldText(ReportDocument& document, ReportField field, std::int32_t owner) {
  // Only section titles and block texts have an owner to look up; for the report's own fields the
  // owner is ignored.
  ReportSection* const section = field == ReportField::kSection ? FindSection(document, owner) : nullptr;
  ReportBlock* const block = field == ReportField::kText || field == ReportField::kCaption
                                 ? FindReportBlock(document, owner)
                                 : nullptr;
  switch (field) {
    case ReportField::kTitle:
      return &document.title;
    case ReportField::kPlace:
      return &document.place;
    case ReportField::kClient:
      return &document.client;
    case ReportField::kDates:
      return &document.dates;
    case ReportField::kVersion:
      return &document.version;
    case ReportField::kSummary:
      return &document.summary;
    case ReportField::kSection:
      return section ? &section->title : nullptr;
    case ReportField::kText:
      return block ? &block->text : nullptr;
    case ReportField::kCaption:
      return block ? &block->caption : nullptr;
    case ReportField::kNone:
      break;
  }
  return nullptr;
}

std::string_view FieldPlaceholder(ReportField field) {
  switch (field) {
    case ReportField::kTitle:
      return "Title";
    case ReportField::kSummary:
      return "Summary";
    case ReportField::kSection:
      return "Section title";
    case ReportField::kText:
      return "Text";
    case ReportField::kCaption:
      return "Caption";
    default:
      return "\u2013";
  }
}

// Decides what Return does in a field and whether the line keys are tried at all.
bool HoldsSeveralLines(ReportField field) {
  return field == ReportField::kSummary || field == ReportField::kText;
}

void BeginFieldEdit(ReportEditorView& view, ReportField field, std::int32_t owner) {
  const std::string* const text = FieldText(*view.document, field, owner);
  // A field that is gone leaves the current edit as it was.
  if (!text) return;
  view.field = field;
  view.field_owner = owner;
  view.text_before = *text;
  // Assigns a whole new edit, so members not named here fall back to their defaults and nothing
  // carries over from the field edited before.
  view.text = {.active = true, .text = *text};
}

void EndFieldEdit(ReportEditorView& view) {
  view.field = ReportField::kNone;
  view.field_owner = 0;
  view.text = {};
  view.text_before.clear();
  view.dragging = false;
}

// Takes the line from y, then adds up character widths until x lies left of a character's middle.
// With characters 6 wide, x = 14 passes the middles at 3 and 9 and stops before the one at 15, so
// the caret goes after the second character. The result is a byte offset into the text.
std::int32_t CaretAt(const FieldArea& area, std::string_view text, double x, double y) {
  const std::vector<TextSpan> lines = WrapTextSpans(text, area.style.bold, area.style.size, area.width);
  const double last = static_cast<double>(lines.size()) - 1;
  // Points above the field take the first line and points below it the last, so a drag may leave
  // the field.
  const TextSpan line =
      lines[static_cast<std::size_t>(std::clamp(std::floor(y / area.line_height), 0.0, last))];
  const std::size_t end = line.begin + line.length;
  std::size_t at = line.begin;
  for (double left = 0; at < end;) {
    // Steps by whole UTF-8 characters, so the caret can't land inside a sequence of several bytes.
    const std::size_t next = quern::NextCharacter(text, at);
    const double width = MeasureTextWidth(text.substr(at, next - at), area.style.bold, area.style.size);
    if (x < left + width / 2) break;
    left += width;
    at = next;
  }
  return static_cast<std::int32_t>(at);
}

void ReportEditorKey(ReportEditorView& view, std::int32_t pressed, std::int32_t qualifiers,
                     std::string_view typed) {
  if (view.field == ReportField::kNone) return;
  const bool several_lines = HoldsSeveralLines(view.field);
  if (pressed == key::kEscape) {
    // The order matters: WriteThrough copies view.text into the document and needs view.field to
    // find the string, and EndFieldEdit clears both.
    view.text.text = view.text_before;
    WriteThrough(view);
    EndFieldEdit(view);
  } else if (pressed == key::kReturn) {
    // Return breaks the line only in fields of several lines; there Ctrl+Return ends the edit, as
    // plain Return does in the others.
    if (several_lines && !(qualifiers & host::kCtrl)) {
      InlineTextEditInsert(view.text, "\n");
      WriteThrough(view);
    } else {
      EndFieldEdit(view);
    }
  } else if (!several_lines || !MoveBetweenLines(view, pressed, qualifiers)) {
    // Reached when the key was no line move. MoveBetweenLines changes only caret and anchor, so it
    // needs no write.
    InlineTextEditKey(view.text, pressed, qualifiers, typed);
    WriteThrough(view);
  }
  view.host->RedrawEditor();
}

}  // namespace halvo
