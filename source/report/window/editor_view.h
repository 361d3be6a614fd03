// The report's editor: the report as one endless page with a control beside everything that can be changed,
// or the finished pages. It knows no window; ReportEditorHost stands for the one it lives in.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "drawing/inline_text_edit.h"
#include "report/pages/page_canvas.h"
#include "report/pages/render_queue.h"
#include "rules/report/report_pages.h"

namespace halvo {

enum class EditorCommand : std::int32_t {
  kDemoContent = 0,
  kReload = 1,
  kRenderAll = 2,
  kExportPdf = 3,
  kRenderBlock = 4,
};

class ReportEditorHost {
 public:
  static constexpr std::int32_t kFirstMenuEntry = 900000;

  virtual ~ReportEditorHost() = default;
  // The pictures of the block no longer show what it asks for; -1: all still do.
  virtual void ReportChanged(std::int32_t block) = 0;
  virtual void Command(EditorCommand command, std::int32_t block) = 0;
  virtual void RedrawEditor() = 0;
  // kFirstMenuEntry plus the entry's position, or less when nothing was picked.
  virtual std::int32_t PopupMenu(const std::vector<std::string>& entries) = 0;
};

enum class EditorAction : std::int32_t {
  kNone,
  kEditField,
  kCommand,     // argument: an EditorCommand
  kSetMode,     // argument: an EditorMode
  kAddSection,  // argument: 1 for one that opens a page, at the top
  kRemoveSection,
  kMoveSection,  // argument: -1 up, 1 down (as kUp and kDown)
  kBreakPage,
  kRemoveHeader,
  kAddHeader,
  kSelectBlock,
  kRemoveBlock,
  kMoveBlock,
  kAddBlock,  // argument: a BlockKind
  kLayout,    // argument: the layout
  kRatio,
  kQuality,
  kSource,   // argument: the frame
  kPattern,  // argument: the frame
  kSolo,     // argument: the frame
  kRenderBlock,
  kColumns,  // argument: how many
  kAllPattern,
  kAllSolo,
  kTableSource,
  kExpandStacks,
  kFlagRange,
};
inline constexpr std::int32_t kUp = 0;
inline constexpr std::int32_t kDown = 1;

struct EditorBox {
  double left = 0, top = 0, right = 0, bottom = 0;
  bool Contains(double x, double y) const { return x >= left && x < right && y >= top && y < bottom; }
};

struct HitRegion {
  EditorBox box = {};
  EditorBox clip = {};
  EditorAction action = EditorAction::kNone;
  ReportField field = ReportField::kNone;
  std::int32_t argument = 0;
  // What it acts on, by place in the report; an owner is the id of a field's section or block.
  std::size_t section = 0;
  std::size_t block = 0;
  std::int32_t owner = 0;
};

enum class EditorMode : std::int32_t { kEdit = 0, kPages = 1 };

struct ReportEditorView {
  ReportDocument* document = nullptr;
  const ReportScene* scene = nullptr;
  const ReportRenderQueue* queue = nullptr;
  ReportEditorHost* host = nullptr;

  // What it draws: whoever changes the report composes these anew.
  ReportPages pages = {};
  ReportFlow flow = {};
  // Pictures in the size in which they were last drawn, by the order of their frames.
  std::map<std::int64_t, std::unique_ptr<host::Bitmap>> scaled_pictures = {};

  EditorMode mode = EditorMode::kEdit;
  double edit_scroll = 0;  // pixels at scale 1
  double pages_scroll = 0;
  double edit_height = 0;  // of the whole content, likewise
  double pages_height = 0;
  std::int32_t selected_block = 0;

  ReportField field = ReportField::kNone;  // the one being edited
  std::int32_t field_owner = 0;
  InlineTextEdit text = {};
  std::string text_before = {};
  bool dragging = false;  // a selection in the text

  std::vector<HitRegion> regions = {};
};

void BindReportEditor(ReportEditorView& view, ReportDocument& document, const ReportScene& scene,
                      const ReportRenderQueue& queue, ReportEditorHost& host);
// Composes what the view shows of its report.
void ComposeReportEditor(ReportEditorView& view);

// Also finds anew where everything can be clicked, and holds the scroll offsets in their range.
void DrawReportEditor(ReportEditorView& view, PageCanvas& canvas, int width, int height, double scale);

void ReportEditorClick(ReportEditorView& view, std::int32_t qualifiers, double x, double y);
void DragReportEditor(ReportEditorView& view, double x, double y);
void EndReportEditorDrag(ReportEditorView& view);
void ReportEditorKey(ReportEditorView& view, std::int32_t key, std::int32_t qualifiers,
                     std::string_view typed);
// By pixels at scale 1.
void ScrollReportEditor(ReportEditorView& view, double distance);

// A control by name, for whoever plays the user.
struct ReportEditorActionName {
  std::string_view name;
  EditorAction action;
  ReportField field = ReportField::kNone;
  std::int32_t argument = -1;  // any
};
extern const std::vector<ReportEditorActionName> ReportEditorActions;

// A point at which a click reaches the index-th control of that name. False when it can't be seen.
bool ClickReportEditorAction(const ReportEditorView& view, std::string_view name, std::int32_t index,
                             double& x, double& y);

}  // namespace halvo
