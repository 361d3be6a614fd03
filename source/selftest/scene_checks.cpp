/*
 * Compares the report's table for a real scene with the machines that the scene has built.
 * CheckReportOfScene loads the file, evaluates it so that the caches exist, collects the table,
 * logs it, and has CheckRig match each rig's built machines to the table's lines. After that it
 * either renders and hands the document to the report's window, or writes a PDF without pictures.
 * Each stage leaves a progress line, so a run that stops half-way shows how far it came.
 */
#include "selftest/checks.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "host/clock.h"
#include "host/document.h"
#include "host/scene_file.h"
#include "report/document/scene_data.h"
#include "rules/projector/parameters.h"
#include "rules/report/demo_report.h"
#include "rules/report/report_text.h"
#include "scene/rig_search.h"
#include "selftest/output_checks.h"

namespace halvo {
namespace {

std::string Triplet(const Vector3D& point) {
  return FormatTriplet(point.x, point.y, point.z);
}

// A template because projector rows and rig machines are separate types that both have heading,
// pitch and bank.
template <typename Turned>
std::string Angles(const Turned& turned) {
  return FormatTriplet(turned.heading, turned.pitch, turned.bank);
}

std::string Pair(double a, double b, int decimals) {
  return RbFixed(a, decimals) + " / " + RbFixed(b, decimals);
}

std::string CountsOf(const ReportScene& scene) {
  return std::to_string(scene.projectors.size()) + " projector(s), " + std::to_string(scene.cameras.size()) +
         " camera choice(s)";
}

std::string NoteOf(const ReportProjectorRow& row) {
  return row.label + " " + row.name + " | " + row.brand + " " + row.model + " | " + row.lens + " | " +
         std::to_string(row.resolution_x) + "x" + std::to_string(row.resolution_y) + " | lux " +
         RbFixed(row.lux, 0) + " | tilt " + RbFixed(row.tilt, 1) + " | lens " + Triplet(row.lens_exit) +
         " cm | HPB " + Angles(row) + " | shift " + Pair(row.shift_h, row.shift_v, 2) + " % | rig " +
         std::to_string(row.piled) + "x" + std::to_string(row.beside) +
         (row.fits ? " fits" : " does not fit") + (row.image_circle ? "" : ", no image circle");
}

std::string NoteOf(const ReportProjectorRow& row, const ReportRigMachine& machine) {
  // The machine's letter counts from zero, so letter 1 of P1 is written as "P1.b".
  std::string text = "  " + row.label + "." + static_cast<char>('a' + machine.letter) + " slot " +
                     std::to_string(machine.row) + "," + std::to_string(machine.column) + " | offset " +
                     Pair(machine.offset_x, machine.offset_y, 1) + " | lens " + Triplet(machine.lens_exit) +
                     " cm | HPB " + Angles(machine) + " | shift " +
                     Pair(machine.shift_h, machine.shift_v, 2) + " %";
  if (machine.lands_off) text += " | lands " + RbFixed(machine.lands_off_distance, 1) + " cm off";
  if (machine.short_h) text += " H short";
  if (machine.short_v) text += " V short";
  return text;
}

// Whether a machine stands as its rig does, apart from its place.
bool IsParallel(const host::Matrix& local) {
  // Measures how far each axis of the matrix is from the plain unit axis and keeps the largest
  // distance. Scaling shows up as well as turning: an axis of length 1.1 is 0.1 away. The offset
  // isn't looked at.
  const double turned =
      std::max({(local.v1 - host::Vector(1, 0, 0)).Length(), (local.v2 - host::Vector(0, 1, 0)).Length(),
                (local.v3 - host::Vector(0, 0, 1)).Length()});
  return turned < 0.000001;
}

// Tests one machine in three ways: the table's lens exit against the global position in the cache,
// the built object's axes against its rig, and the table's angles for the machine against those
// for the rig.
void CheckMachine(SelfTestResults& results, const ReportProjectorRow& row, const ReportRigMachine& machine,
                  const host::Object& built, const std::string& prefix) {
  const host::Vector at = built.Global().off;
  const Vector3D in_cache{at.x, at.y, at.z};
  // Half a centimetre of distance is allowed, over all three axes together.
  AppendCheckLine(results, (machine.lens_exit - in_cache).Length() < 0.5,
                  prefix + " lens exit is where the cache puts it: table " + Triplet(machine.lens_exit) +
                      " cache " + Triplet(in_cache));
  AppendCheckLine(results, IsParallel(built.Local()), prefix + " stands parallel to the rig");
  // The three differences are judged together as one length: 0.0006 in each gives about 0.00104,
  // which is already too much.
  const Vector3D turned_apart{machine.heading - row.heading, machine.pitch - row.pitch,
                              machine.bank - row.bank};
  AppendCheckLine(
      results, turned_apart.Length() < 0.001,
      prefix + " points where the rig points: table HPB " + Angles(machine) + " rig HPB " + Angles(row));
}

// Every machine that was built must have a line in the table, and stand where that says.
void CheckRig(SelfTestResults& results, const ReportProjectorRow& row, const host::Object& projector) {
  const host::Object* const rig = projector.Cache();
  AppendCheckLine(results, rig != nullptr, row.label + ": the rig has been built");
  // Without a cache there are no children to walk through, so the failed check above stands alone
  // for this rig.
  if (!rig) return;
  std::size_t built = 0;
  for (const host::Object* child = rig->FirstChild(); child; child = child->Next()) {
    // Children that don't carry a unit row aren't machines of the rig and are passed over.
    if (!child->Data().Has(param::kUnitRow)) continue;
    const std::int32_t unit_row = child->Data().GetInt(param::kUnitRow);
    const std::int32_t unit_column = child->Data().GetInt(param::kUnitColumn);
    // Searches from the back, so if two lines name the same slot, the last one is used. "Not
    // found" is therefore rend, not end.
    const auto machine = std::find_if(
        row.machines.rbegin(), row.machines.rend(),
        [&](const ReportRigMachine& other) { return other.row == unit_row && other.column == unit_column; });
    const std::string prefix = row.label + "." + std::to_string(unit_row) + "," + std::to_string(unit_column);
    const bool is_listed = machine != row.machines.rend();
    AppendCheckLine(results, is_listed, prefix + " built machine has a line in the table");
    if (!is_listed) continue;
    CheckMachine(results, row, *machine, *child, prefix);
    // Counts only machines that have a line. One without a line has failed its own check by now.
    ++built;
  }
  // Finds the opposite gap as well: a table line for which nothing was built leaves the count too
  // low.
  AppendCheckLine(results, built == row.machines.size(),
                  row.label + ": one built machine per table line (" + std::to_string(built) + " built, " +
                      std::to_string(row.machines.size()) + " lines)");
}

}  // namespace

void CheckReportOfScene(SelfTestResults& results, const SceneTest& test) {
  const double start = host::Milliseconds();
  // Holds the start time and the test by reference, so it must not be kept beyond this call.
  const auto progress = [&](const std::string& message) {
    WriteProgressLine(test.folder / "report_progress.txt", message, start);
  };
  progress("loading " + test.scene);
  std::string error;
  std::unique_ptr<host::Document> document = host::LoadScene(test.scene, &error);
  AppendCheckLine(results, document != nullptr,
                  "scene loads: " + test.scene + (document || error.empty() ? "" : " (" + error + ")"));
  if (!document) return;
  progress("loaded; building caches");
  // Has to come before the table is collected and the rigs are checked, since CheckRig reads the
  // objects' caches.
  document->Evaluate();
  progress("caches built");

  const ReportScene scene = CollectReportScene(*document);
  AppendNoteLine(results, "scene: " + CountsOf(scene) + ", database " +
                              (scene.database_version.empty() ? "unknown" : scene.database_version));
  for (const ReportProjectorRow& row : scene.projectors) {
    AppendNoteLine(results, NoteOf(row));
    // A projector with fewer than two machines is fully told by its own line.
    if (row.machines.size() < 2) continue;
    for (const ReportRigMachine& machine : row.machines) AppendNoteLine(results, NoteOf(row, machine));
  }
  // Pointers into the document, which still owns the objects. They are used only before the
  // document is handed on.
  const std::vector<host::Object*> projectors = CollectProjectorsUnder(document->FirstObject());
  // Pairs objects and rows by their position, so both collectors have to go through the scene in
  // the same order. The smaller size bounds the loop if the counts differ.
  for (std::size_t i = 0; i < std::min(projectors.size(), scene.projectors.size()); ++i) {
    if (scene.projectors[i].machines.size() > 1) CheckRig(results, scene.projectors[i], *projectors[i]);
  }
  progress("scene read: " + CountsOf(scene));

  if (test.render) {
    ProbeRenders(results, test.folder, *document, scene, progress);
    // The document is given away here, so it is the last step that may need it. The probes above
    // still borrow it.
    OpenWindowOnScene(results, test.folder, std::move(document), progress);
  } else {
    progress("snapshot");
    // The empty braces stand for the pictures: this PDF is made without rendering.
    CheckPdfFile(test.folder, "scene", MakeDemoReport(scene), scene, {}, results, 0, 0);
  }
}

}  // namespace halvo
