#pragma once

#include "report/window/editor_pen.h"

namespace halvo {

// The report below the editor's band: as one endless page with its controls, or as finished pages.
void DrawPageView(EditorPen& pen, ReportEditorView& view);

}  // namespace halvo
