#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "host/bitmap.h"
#include "host/location.h"
#include "rules/report/report_document.h"
#include "rules/report/report_pages.h"

namespace halvo {

// The rendered picture of a block's frame, or none.
using PictureLookup = std::function<const host::Bitmap*(std::int32_t block, std::int32_t frame)>;

// Writes the pages as a PDF file with real text. An existing file is only replaced by a complete one. False
// with a sentence for the user.
bool WritePdfReport(const host::Location& file, const ReportPages& pages, const ReportDocument& document,
                    const PictureLookup& pictures, std::string& error);

}  // namespace halvo
