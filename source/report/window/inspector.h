#pragma once

#include "report/window/editor_pen.h"

namespace halvo {

// The options of a block, in a card beside it. Returns where the card ends.
double DrawInspector(EditorPen& pen, const ReportEditorView& view, std::size_t section, std::size_t block,
                     double x, double top);

}  // namespace halvo
