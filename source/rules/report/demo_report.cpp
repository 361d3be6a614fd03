/*
 * Builds a starting report from a scene: a title with today's date as its version, then sections
 * holding a text, a block of pictures and four tables. Sections are appended to the report and
 * blocks go into the last one, so the order of the calls is the order in the report. Each id is
 * drawn from the report's own counter, next_id.
 */
#include "rules/report/demo_report.h"

#include <array>
#include <ctime>

namespace halvo {
namespace {

std::string Today() {
  const std::time_t now = std::time(nullptr);
  std::tm date{};
  localtime_r(&now, &date);
  std::array<char, 64> text;
  // strftime returns the number of characters written, which becomes the length of the string, so
  // the unset rest of the array is never read.
  return {text.data(), std::strftime(text.data(), text.size(), "%Y-%m-%d", &date)};
}

ReportSection& AddSection(ReportDocument& report, const std::string& title, bool new_page) {
  ReportSection section;
  section.id = report.next_id++;
  section.title = title;
  section.new_page = new_page;
  report.sections.push_back(std::move(section));
  return report.sections.back();
}

// The table goes into the last section, so AddSection has to come first.
void AddTable(ReportDocument& report, TableSource source) {
  ReportBlock table = NewReportBlock(report, BlockKind::kTable);
  table.table_source = source;
  report.sections.back().blocks.push_back(std::move(table));
}

}  // namespace

ReportDocument MakeDemoReport(const ReportScene& scene) {
  ReportDocument report = NewReportDocument();
  report.title = "Projection installation";
  report.version = Today();
  // No figures here: the text stays when the scene changes.
  report.summary = "What is installed where, how each machine is set, and what it takes to run it.";

  AddSection(report, "Overview", false);
  ReportBlock text = NewReportBlock(report, BlockKind::kText);
  text.text =
      "Positions are those of the lens, in metres from the origin of the scene, with Y upwards. Put each "
      "machine there first, turn it by the angles given, and then set its lens shift.";
  report.sections.back().blocks.push_back(std::move(text));

  ReportBlock hero = NewReportBlock(report, BlockKind::kFrames);
  hero.caption = scene.projectors.empty() ? "The installation from above, and as the viewport shows it"
                                          : "The installation from above, and what its first projectors see";
  // Where pictures overlap, none could be read in the light of all.
  hero.pattern_bits = hero.solo_bits = {false, true, true};
  // NewReportBlock has already put the view from the top in source_keys, so projectors come after
  // it. Without projectors the keys are top and current view; with one they are top, projector and
  // current view; with more, top and the first two projectors.
  for (std::size_t i = 0; i < 2 && i < scene.projectors.size(); ++i) {
    hero.source_keys.push_back(scene.projectors[i].key);
  }
  // No picture comes twice.
  if (scene.projectors.size() < 2) hero.source_keys.emplace_back(kCurrentViewKey);
  // Layout n has n + 1 frames: two keys give 1, three give 2.
  hero.layout = static_cast<std::int32_t>(hero.source_keys.size()) - 1;
  report.sections.back().blocks.push_back(std::move(hero));

  AddSection(report, "Rigging", false);
  AddTable(report, TableSource::kPlacement);
  AddTable(report, TableSource::kSurfaces);
  AddSection(report, "Equipment", false);
  AddTable(report, TableSource::kInventory);
  AddTable(report, TableSource::kPowerBudget);
  return report;
}

}  // namespace halvo
