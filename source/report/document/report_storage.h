// The report lies in the scene document that it is about.
#pragma once

#include <cstdint>

#include "host/document.h"
#include "rules/report/report_document.h"

namespace halvo {

inline constexpr std::int32_t kInstallationReport = 1070268;

// Replaces what was stored.
void WriteReportToDocument(host::Document& scene, const ReportDocument& report);

// False, with the report left as it is, when the scene holds none. What a damaged file says is brought into
// its bounds, and blocks of an unknown kind are left out.
bool ReadReportFromDocument(const host::Document& scene, ReportDocument& report);

}  // namespace halvo
