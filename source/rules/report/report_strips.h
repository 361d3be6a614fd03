// The report as strips across the page: what a page break must not cut. Pages and the editor stack the same
// strips.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "rules/report/page_items.h"
#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"

namespace halvo {

// What there is of a frame's picture. A missing lookup means kNone for every frame.
enum FrameState : int { kNoPicture = 0, kQueued = 1, kRendered = 2 };
using FrameStateLookup = std::function<int(std::int32_t block, std::int32_t frame)>;

// The texts that the editor edits where they stand.
enum class ReportField : std::int32_t {
  kNone = 0,
  kTitle,
  kPlace,
  kClient,
  kDates,
  kVersion,
  kSummary,
  kSection,
  kText,
  kCaption,
};

// Where a text of the report stands, and how.
struct FieldArea {
  ReportField field = ReportField::kNone;
  std::int32_t owner = 0;  // the id of the section or block; 0 for the header
  double x = 0;
  double y = 0;
  double width = 0;
  double height = 0;
  PagePen::Style style = {};
  double line_height = 0;
};

struct Strip {
  double gap = 0;  // above it, unless it begins a page
  double height = 0;
  std::vector<PageItem> items = {};  // from the strip's corner, which lies on the page's margin
  std::vector<FieldArea> fields = {};
  bool keeps_next = false;                 // stays on the page of the strip that follows
  std::shared_ptr<const Strip> head = {};  // comes first when the strip begins a page
};

struct StripContext {
  const ReportScene& scene;
  const FrameStateLookup* states = nullptr;
  bool editing = false;  // empty texts keep their place
};

std::vector<Strip> HeaderStrips(const ReportDocument& document, const StripContext& context);
std::vector<Strip> SectionTitleStrips(const ReportSection& section, const StripContext& context);
std::vector<Strip> BlockStrips(const ReportBlock& block, const StripContext& context);

}  // namespace halvo
