// The report's texts while the user writes in them.
#pragma once

#include <cstddef>

#include "report/window/editor_view.h"

namespace halvo {

// None when the report has no such section or block any more.
std::string* FieldText(ReportDocument& document, ReportField field, std::int32_t owner);
std::string_view FieldPlaceholder(ReportField field);
bool HoldsSeveralLines(ReportField field);

void BeginFieldEdit(ReportEditorView& view, ReportField field, std::int32_t owner);
void EndFieldEdit(ReportEditorView& view);

// The caret's place in the text for a point, in points from the corner of the field.
std::int32_t CaretAt(const FieldArea& area, std::string_view text, double x, double y);

}  // namespace halvo
