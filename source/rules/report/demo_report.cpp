#include "rules/report/demo_report.h"

#include <array>
#include <ctime>

#include "rules/report/report_text.h"

namespace halvo {
namespace {

std::string Today() {
  const std::time_t now = std::time(nullptr);
  std::tm date{};
  localtime_r(&now, &date);
  std::array<char, 64> text;
  return {text.data(), std::strftime(text.data(), text.size(), "%Y-%m-%d", &date)};
}

// "3 machines", "1 machine".
std::string Counted(std::size_t count, const std::string& what) {
  return std::to_string(count) + " " + what + (count == 1 ? "" : "s");
}

std::string Summary(const ReportScene& scene) {
  std::size_t machines = 0;
  for (const ReportProjectorRow& row : scene.projectors)
    machines += static_cast<std::size_t>(row.MachineCount());
  std::string text = Counted(scene.projectors.size(), "projector");
  if (machines > scene.projectors.size()) text += ", " + Counted(machines, "machine") + " with their stacks";
  return text + ".";
}

ReportSection& AddSection(ReportDocument& report, const std::string& title, bool new_page) {
  ReportSection section;
  section.id = report.next_id++;
  section.title = title;
  section.new_page = new_page;
  report.sections.push_back(std::move(section));
  return report.sections.back();
}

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
  report.summary = Summary(scene);

  AddSection(report, "Overview", false);
  ReportBlock text = NewReportBlock(report, BlockKind::kText);
  text.text =
      "Positions are those of the lens, in metres from the origin of the scene, with Y upwards. Put each "
      "machine there first, turn it by the angles given, and then set its lens shift.";
  report.sections.back().blocks.push_back(std::move(text));

  ReportBlock hero = NewReportBlock(report, BlockKind::kFrames);
  hero.caption = "The installation from above, and what its first projectors see";
  hero.layout = kFrameLayouts - 1;
  hero.pattern_bits = {false, true, true};
  for (std::size_t i = 0; i < 2 && i < scene.projectors.size(); ++i) {
    hero.source_keys.push_back(scene.projectors[i].key);
  }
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
