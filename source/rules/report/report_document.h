// An installation report as its editor writes it: plain values, that a scene document stores.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace halvo {

enum class BlockKind : std::int32_t { kText = 0, kFrames = 1, kTable = 2, kAllProjectors = 3 };
enum class TableSource : std::int32_t {
  kInventory = 0,
  kPlacement = 1,
  kSurfaces = 2,
  kPowerBudget = 3,
  kRigs = 4
};
enum class FrameRatio : std::int32_t { kFromProjector = 0, k16To9 = 1, k4To3 = 2, kPanoramic = 3 };

inline constexpr std::int32_t kFrameLayouts = 3;  // one; two side by side; one large and two small
inline constexpr std::int32_t kRealisticQuality = 1;

// Only what its kind needs means anything; the rest is kept all the same.
struct ReportBlock {
  std::int32_t id = 0;  // unique in the report
  BlockKind kind = BlockKind::kText;
  std::string text = {};
  std::string caption = {};
  std::int32_t layout = 0;
  FrameRatio ratio = FrameRatio::kFromProjector;
  std::int32_t quality = 0;                   // kRealisticQuality, else as the viewport shows it
  std::vector<std::string> source_keys = {};  // what each frame looks through; may be shorter than the frames
  std::vector<bool> pattern_bits = {};        // per frame; false where it ends early
  std::vector<bool> solo_bits = {};
  std::int32_t vpcols = 2;  // columns of a view from all projectors, 1 to 3
  bool allpattern = true;
  bool allsolo = false;
  TableSource table_source = TableSource::kInventory;
  bool expandstacks = true;  // a line for each machine of a rig
  bool flagrange = true;     // lens shifts out of reach in red
};

struct ReportSection {
  std::int32_t id = 0;
  std::string title = {};
  std::vector<ReportBlock> blocks = {};
  bool folded = false;  // kept for the file's sake
  bool new_page = false;
};

struct ReportDocument {
  std::string title = {};
  std::string place = {};
  std::string client = {};
  std::string dates = {};
  std::string version = {};
  std::string summary = {};
  std::vector<ReportSection> sections = {};
  std::int32_t next_id = 1;
  bool cover = true;
};

ReportDocument NewReportDocument();
// Whether there is anything that isn't in a new one.
bool HasContent(const ReportDocument& document);

// Takes the document's next id. The block is in no section yet.
ReportBlock NewReportBlock(ReportDocument& document, BlockKind kind);

// None when there is no such block. Valid until the report changes.
ReportBlock* FindReportBlock(ReportDocument& document, std::int32_t id);

// Brings `next_id` above every id in use.
void RaiseNextId(ReportDocument& document);

}  // namespace halvo
