/*
 * Creates reports and blocks, finds blocks and keeps ids apart. Sections and blocks share one
 * counter, next_id. When a report arrives with ids already set, RaiseNextId has to run before the
 * next block is made, or an id could come twice.
 */
#include "rules/report/report_document.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "rules/report/report_scene.h"

namespace halvo {

ReportDocument NewReportDocument() {
  ReportDocument document;
  document.title = "Untitled installation report";
  document.version = "v0.1";
  return document;
}

bool HasContent(const ReportDocument& document) {
  const auto header = [](const ReportDocument& of) {
    return std::tie(of.title, of.place, of.client, of.dates, of.version, of.summary);
  };
  // The tuples only refer to the texts. The new document lives to the end of this expression, so
  // it is still there when they are compared.
  return !document.sections.empty() || header(document) != header(NewReportDocument());
}

ReportBlock NewReportBlock(ReportDocument& document, BlockKind kind) {
  ReportBlock block;
  block.id = document.next_id++;
  block.kind = kind;
  if (kind == BlockKind::kAllProjectors) block.caption = "View from each projector";
  if (kind == BlockKind::kFrames) block.source_keys = {std::string(kTopViewKey)};
  return block;
}

ReportBlock* FindReportBlock(ReportDocument& document, std::int32_t id) {
  for (ReportSection& section : document.sections) {
    for (ReportBlock& block : section.blocks) {
      if (block.id == id) return &block;
    }
  }
  return nullptr;
}

void RaiseNextId(ReportDocument& document) {
  document.next_id = std::max(document.next_id, 1);
  const auto keep_clear_of = [&](std::int32_t id) {
    // The largest possible id is passed over, since id + 1 would overflow. From next_id 1, the ids
    // 3 and 7 lead to 4 and then 8.
    if (id >= document.next_id && id < std::numeric_limits<std::int32_t>::max()) document.next_id = id + 1;
  };
  for (const ReportSection& section : document.sections) {
    keep_clear_of(section.id);
    for (const ReportBlock& block : section.blocks) keep_clear_of(block.id);
  }
}

}  // namespace halvo
