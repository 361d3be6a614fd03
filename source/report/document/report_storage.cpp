/*
 * Turns a report into nested containers and back. Writing goes from the report down through
 * sections to blocks, and reading takes the same way with the same entry numbers, so each field
 * needs its line on both sides. The whole tree lies under one number in the data of the scene.
 * Reading doesn't fail on odd values: it clamps them, falls back to defaults or drops the block.
 */
#include "report/document/report_storage.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace halvo {
namespace {

// Numbers of the stored entries. Lists are containers whose entries count from 0.
namespace stored {
// These numbers end up in saved scenes. One that is in use must keep its meaning, and a new field
// takes a number that is still free in its enum.
enum Report { kFormat = 1, kHeader = 2, kSections = 3, kNextId = 4, kCover = 5 };
enum Section { kId = 1, kTitle = 2, kFolded = 3, kNewPage = 4, kBlocks = 5 };
enum Block {
  kBlockId = 1,
  kKind = 2,
  kText = 3,
  kCaption = 4,
  kLayout = 5,
  kRatio = 6,
  kQuality = 7,
  kSourceKeys = 8,
  kPatternBits = 9,
  kSoloBits = 10,
  kColumns = 11,
  kAllPattern = 12,
  kAllSolo = 13,
  kTableSource = 14,
  kExpandStacks = 15,
  kFlagRange = 16,
};
}  // namespace stored

constexpr std::int32_t kFormat = 1;

// Entries get the numbers 0, 1, 2 and so on in the order of the items. What make returns must be
// something that a container can hold.
template <typename Items, typename Make>
host::Container ListOf(const Items& items, Make make) {
  host::Container list;
  std::int32_t index = 0;
  for (const auto& item : items) list.Set(index++, make(item));
  return list;
}

// The index is ignored, so a gap in the numbers does no harm: the entries 0 and 2 become two
// neighbours in the result.
template <typename Read>
void ReadList(const host::Container& list, Read read) {
  for (const auto& [index, value] : list) read(value);
}

// A value of another type gives an empty container, so a damaged entry reads as one without
// fields.
host::Container ContainerOf(const host::Value& value) {
  const auto* const container = std::get_if<host::Shared<host::Container>>(&value);
  return container ? **container : host::Container();
}

// Enums are stored as their integer values, so reordering the enumerators of BlockKind, FrameRatio
// or TableSource would change what saved reports mean.
host::Container Stored(const ReportBlock& block) {
  const auto text = [](const std::string& key) { return host::Value(key); };
  const auto bit = [](bool is_set) { return host::Value(is_set); };
  host::Container data;
  data.Set(stored::kBlockId, block.id);
  data.Set(stored::kKind, static_cast<std::int32_t>(block.kind));
  data.Set(stored::kText, block.text);
  data.Set(stored::kCaption, block.caption);
  data.Set(stored::kLayout, block.layout);
  data.Set(stored::kRatio, static_cast<std::int32_t>(block.ratio));
  data.Set(stored::kQuality, block.quality);
  data.Set(stored::kSourceKeys, ListOf(block.source_keys, text));
  data.Set(stored::kPatternBits, ListOf(block.pattern_bits, bit));
  data.Set(stored::kSoloBits, ListOf(block.solo_bits, bit));
  data.Set(stored::kColumns, block.vpcols);
  data.Set(stored::kAllPattern, block.allpattern);
  data.Set(stored::kAllSolo, block.allsolo);
  data.Set(stored::kTableSource, static_cast<std::int32_t>(block.table_source));
  data.Set(stored::kExpandStacks, block.expandstacks);
  data.Set(stored::kFlagRange, block.flagrange);
  return data;
}

host::Container Stored(const ReportSection& section) {
  host::Container data;
  data.Set(stored::kId, section.id);
  data.Set(stored::kTitle, section.title);
  data.Set(stored::kFolded, section.folded);
  data.Set(stored::kNewPage, section.new_page);
  data.Set(stored::kBlocks,
           ListOf(section.blocks, [](const ReportBlock& block) { return host::MakeValue(Stored(block)); }));
  return data;
}

// The last enumerator must be the highest, and the values from 0 up to it must all be in use. A
// stored -1 becomes the first choice, and a number beyond the last becomes the last.
template <typename Enum>
Enum ReadChoice(const host::Container& data, std::int32_t id, Enum last) {
  return static_cast<Enum>(std::clamp(data.GetInt(id), 0, static_cast<std::int32_t>(last)));
}

// The kind is cast without a check here, so the caller must have tested its range, as ReadSection
// does.
ReportBlock ReadBlock(const host::Container& data) {
  ReportBlock block;
  block.id = data.GetInt(stored::kBlockId);
  block.kind = static_cast<BlockKind>(data.GetInt(stored::kKind));
  block.text = data.GetText(stored::kText);
  block.caption = data.GetText(stored::kCaption);
  block.layout = std::clamp(data.GetInt(stored::kLayout), 0, kFrameLayouts - 1);
  block.ratio = ReadChoice(data, stored::kRatio, FrameRatio::kPanoramic);
  block.quality = data.GetInt(stored::kQuality);
  ReadList(data.GetContainer(stored::kSourceKeys),
           [&](const host::Value& key) { block.source_keys.push_back(host::AsText(key)); });
  ReadList(data.GetContainer(stored::kPatternBits),
           [&](const host::Value& bit) { block.pattern_bits.push_back(host::AsBool(bit)); });
  ReadList(data.GetContainer(stored::kSoloBits),
           [&](const host::Value& bit) { block.solo_bits.push_back(host::AsBool(bit)); });
  // The default of a new block is passed along for scenes that don't have the entry. The clamp
  // comes after it: 0 columns become 1, and 7 become 3.
  block.vpcols = std::clamp(data.GetInt(stored::kColumns, block.vpcols), 1, 3);
  block.allpattern = data.GetBool(stored::kAllPattern, block.allpattern);
  block.allsolo = data.GetBool(stored::kAllSolo);
  block.table_source = ReadChoice(data, stored::kTableSource, TableSource::kRigs);
  block.expandstacks = data.GetBool(stored::kExpandStacks, block.expandstacks);
  block.flagrange = data.GetBool(stored::kFlagRange, block.flagrange);
  return block;
}

ReportSection ReadSection(const host::Container& data) {
  ReportSection section;
  section.id = data.GetInt(stored::kId);
  section.title = data.GetText(stored::kTitle);
  section.folded = data.GetBool(stored::kFolded);
  section.new_page = data.GetBool(stored::kNewPage);
  ReadList(data.GetContainer(stored::kBlocks), [&](const host::Value& value) {
    const host::Container block = ContainerOf(value);
    // -1 stands for a missing kind and fails the test below. This also drops a value that was no
    // container, since ContainerOf gives an empty one for it.
    const std::int32_t kind = block.GetInt(stored::kKind, -1);
    if (kind >= 0 && kind <= static_cast<std::int32_t>(BlockKind::kAllProjectors)) {
      section.blocks.push_back(ReadBlock(block));
    }
  });
  return section;
}

// The position in this array is the number of the stored entry: title is 0 and summary is 5.
// Writing and reading both go by it, so a new text belongs at the end. As a template it gives
// const pointers for writing and mutable ones for reading.
template <typename Report>
auto HeaderTexts(Report& report) {
  return std::array{&report.title, &report.place,   &report.client,
                    &report.dates, &report.version, &report.summary};
}

}  // namespace

void WriteReportToDocument(host::Document& scene, const ReportDocument& report) {
  host::Container data;
  data.Set(stored::kFormat, kFormat);
  data.Set(stored::kHeader,
           ListOf(HeaderTexts(report), [](const std::string* text) { return host::Value(*text); }));
  data.Set(stored::kSections, ListOf(report.sections, [](const ReportSection& section) {
             return host::MakeValue(Stored(section));
           }));
  data.Set(stored::kNextId, report.next_id);
  data.Set(stored::kCover, report.cover);
  scene.Data().Set(kInstallationReport, std::move(data));
}

bool ReadReportFromDocument(const host::Document& scene, ReportDocument& report) {
  if (!scene.Data().Has(kInstallationReport)) return false;
  const host::Container data = scene.Data().GetContainer(kInstallationReport);
  // Cleared only after the scene is known to hold a report. The sections are appended below and
  // would otherwise follow those already there.
  report = {};
  const host::Container header = data.GetContainer(stored::kHeader);
  std::int32_t index = 0;
  for (std::string* const text : HeaderTexts(report)) *text = header.GetText(index++);
  ReadList(data.GetContainer(stored::kSections),
           [&](const host::Value& section) { report.sections.push_back(ReadSection(ContainerOf(section))); });
  report.next_id = data.GetInt(stored::kNextId, 1);
  report.cover = data.GetBool(stored::kCover, true);
  // Comes last, when both the sections and the stored next id are in the report.
  RaiseNextId(report);
  return true;
}

}  // namespace halvo
