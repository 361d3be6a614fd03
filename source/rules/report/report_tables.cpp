/*
 * Builds the five tables of a report from the projectors of a scene, with the figures already
 * written as texts. MakeReportTable picks a builder by the block's source; the builder sets its
 * columns, adds rows in scene order and ends with what the legend has to explain. Cells don't know
 * their column, so they must be pushed in the order of the columns. The placement and rig tables
 * share their position columns, notes and shift marks, and the block's flagrange and expandstacks
 * decide whether they mark shifts and list single machines.
 */
#include "rules/report/report_tables.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>
#include <utility>

#include "engine/texts/number_texts.h"
#include "rules/report/report_text.h"

namespace halvo {
namespace {

// Printed where a figure is missing, so that a missing one can't be read as zero.
constexpr char kUnknown[] = "\u2013";
constexpr char kTimes[] = " \u00d7 ";
// The one at which the database has its power figures.
constexpr double kMainsVolts = 220;

// Writes a decimal comma: a 12.0 from RbFixed becomes "12,0".
std::string Figure(double value, int decimals) {
  std::string text = RbFixed(value, decimals);
  std::replace(text.begin(), text.end(), '.', ',');
  return text;
}

// Only a negative value, such as the scene's -1, counts as unknown; 0 is printed as a figure.
std::string CountOrUnknown(double value) {
  return value < 0 ? kUnknown : FormatGroupedNumber(value);
}

// Here 0 counts as unknown too, as it does for lux. 1250 cm becomes "12,50".
std::string MetresOrUnknown(double centimetres) {
  return centimetres > 0 ? Figure(centimetres / 100, 2) : kUnknown;
}

std::string LuxOrUnknown(double lux) {
  return lux > 0 ? FormatGroupedNumber(lux) : kUnknown;
}

// Width by height as they stand in the room. The scene has them as the machine sees them, so a
// picture of 400 by 225 cm from a machine on its side becomes "2,25 × 4,00".
std::string PictureSize(const ReportProjectorRow& row) {
  if (row.image_width <= 0 || row.image_height <= 0) return kUnknown;
  double across = row.image_width, up = row.image_height;
  if (row.stands_on_side) std::swap(across, up);
  return Figure(across / 100, 2) + kTimes + Figure(up / 100, 2);
}

std::string Pixels(const ReportProjectorRow& row) {
  if (row.resolution_x <= 0 || row.resolution_y <= 0) return kUnknown;
  return std::to_string(row.resolution_x) + kTimes + std::to_string(row.resolution_y);
}

// Sets the space only between two texts that are there, so a missing brand or name leaves no stray
// one.
std::string Join(std::string_view first, std::string_view second) {
  std::string text(first);
  if (!first.empty() && !second.empty()) text += ' ';
  return text += second;
}

// Nothing is known of the beam of a projector that is off.
std::string NameOf(const ReportProjectorRow& row) {
  return Join(row.label, row.name) + (row.active && row.emits ? "" : " (off)");
}

// Gives "P1.a" for letter 0 of P1. The remainder keeps the sign within a to z: 25 is "z", and 26
// is "a" again.
std::string NameOf(const ReportProjectorRow& row, const ReportRigMachine& machine) {
  return row.label + "." + static_cast<char>('a' + machine.letter % 26);
}

// Goes by the list of machines, which is empty for a single projector, and not by piled and
// beside.
bool IsRig(const ReportProjectorRow& row) {
  return row.machines.size() > 1;
}

double Radians(double degrees) {
  return degrees * std::numbers::pi / 180;
}

// Rolled machines take their pile along: what was above each other is then side by side.
bool PileLies(const ReportProjectorRow& row) {
  // True when the roll is nearer to a quarter turn than to upright or upside down, to either side.
  // A bank of 90° compares 1 with 0 and lies; 30° compares 0.5 with 0.87 and doesn't.
  return std::abs(std::sin(Radians(row.bank))) > std::abs(std::cos(Radians(row.bank)));
}

// Words the rig as one sees it in the room. Two piled and one beside give "2 piled up", but "2
// side by side" at a bank of 90°. Two piled and three beside give "2 piled up × 3 side by side".
std::string RigSize(const ReportProjectorRow& row) {
  std::int32_t piled = row.piled, beside = row.beside;
  if (PileLies(row)) std::swap(piled, beside);
  const auto count = [](std::int32_t machines, const char* how) { return std::to_string(machines) + how; };
  // Machines that look at the floor or the ceiling all hang at one height.
  const bool looks_along_plumb_line = std::abs(std::sin(Radians(row.pitch))) > 0.9;
  // The sine passes 0.9 at a pitch of about 64°, up or down; from there on nothing is called piled
  // up.
  const char* const pile = looks_along_plumb_line ? " side by side" : " piled up";
  if (beside < 2) return count(piled, pile);
  if (piled < 2) return count(beside, " side by side");
  // Looking up or down, both directions are side by side, and the words stand once, at the end: "2
  // × 3 side by side".
  return count(piled, looks_along_plumb_line ? "" : pile) + kTimes + count(beside, " side by side");
}

// "2 machines (2 piled up) can't share one picture: b lands 12,0 cm off it."
std::string RigNote(const ReportProjectorRow& row) {
  // Either sign is enough to say no. When fits is false but no machine lands off, the sentence
  // ends without naming one.
  const bool shares = row.fits && std::none_of(row.machines.begin(), row.machines.end(),
                                               [](const auto& machine) { return machine.lands_off; });
  std::string text = std::to_string(row.machines.size()) + " machines (" + RigSize(row) +
                     (shares ? ") share one picture" : ") can't share one picture");
  // A colon before the first machine that lands off, commas before the others.
  std::string separator = ": ";
  for (const ReportRigMachine& machine : row.machines) {
    if (!machine.lands_off) continue;
    text += separator + static_cast<char>('a' + machine.letter % 26) + " lands " +
            Figure(machine.lands_off_distance, 1) + " cm off it";
    separator = ", ";
  }
  return text + ".";
}

// Under every table of lens shifts.
constexpr char kShiftLegend[] =
    "Lens shift: 100 % moves the picture by half its size in that direction, H to the machine's own right "
    "(seen from behind), V to its own top.";

// Three cells in the order of kPositionColumns, from centimetres to metres.
void AddPosition(std::vector<TableCell>& cells, const Vector3D& centimetres) {
  for (const double length : {centimetres.x, centimetres.y, centimetres.z}) {
    cells.push_back({Figure(length / 100, 2)});
  }
}

// Serves both a projector's row and a machine of a rig, since both have these three angles; their
// order is that of the columns Heading, Pitch and Bank.
template <typename Turned>
void AddAngles(std::vector<TableCell>& cells, const Turned& turned) {
  for (const double angle : {turned.heading, turned.pitch, turned.bank}) cells.push_back({Figure(angle, 1)});
}

// Knows whether a table marks lens shifts out of reach, and whether it had to.
class ShiftMarks {
 public:
  explicit ShiftMarks(bool wanted) : wanted_(wanted) {}

  // Adds two cells, H before V, each with its own mark: a lens may reach far enough one way and
  // not the other.
  void Add(std::vector<TableCell>& cells, double shift_h, double shift_v, bool short_h, bool short_v) {
    cells.push_back({Figure(shift_h, 1), Mark(short_h)});
    cells.push_back({Figure(shift_v, 1), Mark(short_v)});
  }
  // Returns whether the cell is marked and remembers it for Explain. When marks aren't wanted it
  // does neither, so the legend never explains a red that isn't there.
  bool Mark(bool out_of_reach) {
    used_ = used_ || (wanted_ && out_of_reach);
    return wanted_ && out_of_reach;
  }
  // Has to be called after the last row; before that it can't know whether a mark was used.
  void Explain(ReportTable& table) const {
    if (used_) {
      table.legend.push_back(
          "In red: the lens can't shift far enough, so this machine's picture lands off the shared one.");
    }
  }

 private:
  bool wanted_;
  bool used_ = false;
};

const std::vector<TableColumn> kPositionColumns = {
    {"Lens position, m", "X"}, {"Lens position, m", "Y up"}, {"Lens position, m", "Z"}};

void Append(std::vector<TableColumn>& columns, const std::vector<TableColumn>& more) {
  columns.insert(columns.end(), more.begin(), more.end());
}

// Gives each projector a line, and each rig a note below it, then a line for each machine if the
// block's expandstacks is set. A full line has 12 cells: the name, three for the position, three
// angles, two shifts, and throw, picture and lux.
ReportTable PlacementTable(const ReportBlock& block, const ReportScene& scene) {
  ReportTable table{.title = "Placement", .columns = {{"", "Projector", true}}, .rows = {}, .legend = {}};
  Append(table.columns, kPositionColumns);
  Append(table.columns, {{"Turned by, \u00b0", "Heading"},
                         {"Turned by, \u00b0", "Pitch"},
                         {"Turned by, \u00b0", "Bank"},
                         {"Lens shift, %", "H"},
                         {"Lens shift, %", "V"},
                         {"", "Throw, m"},
                         {"", "Picture, m"},
                         {"", "Lux"}});
  // One object for the whole table, so that a mark in any row brings the explanation once.
  ShiftMarks marks(block.flagrange);
  for (const ReportProjectorRow& row : scene.projectors) {
    TableRow line{.cells = {{NameOf(row)}}};
    AddPosition(line.cells, row.lens_exit);
    AddAngles(line.cells, row);
    // Takes the member to look at, so that H and V share the search; a projector without machines
    // gives false.
    const auto any_short = [&](bool ReportRigMachine::*is_short) {
      return std::any_of(row.machines.begin(), row.machines.end(),
                         [&](const ReportRigMachine& machine) { return machine.*is_short; });
    };
    // Without lines of their own, the machines speak through the rig's.
    const bool folded = !block.expandstacks;
    // With machine lines below, the rig's own line passes false, and red stands only at the
    // machines that fall short.
    marks.Add(line.cells, row.shift_h, row.shift_v, folded && any_short(&ReportRigMachine::short_h),
              folded && any_short(&ReportRigMachine::short_v));
    line.cells.push_back({MetresOrUnknown(row.distance)});
    line.cells.push_back({PictureSize(row)});
    line.cells.push_back({LuxOrUnknown(row.lux)});
    table.rows.push_back(std::move(line));
    if (!IsRig(row)) continue;

    table.rows.push_back({TableRow::kNote, {{RigNote(row)}}});
    for (const ReportRigMachine& machine : row.machines) {
      if (!block.expandstacks) break;
      TableRow unit{.kind = TableRow::kMachine, .cells = {{NameOf(row, machine)}}};
      AddPosition(unit.cells, machine.lens_exit);
      AddAngles(unit.cells, machine);
      marks.Add(unit.cells, machine.shift_h, machine.shift_v, machine.short_h, machine.short_v);
      // A machine fills nine cells. Throw, picture and lux are given for the rig as a whole, so
      // the last three stay blank here.
      unit.cells.resize(table.columns.size());
      table.rows.push_back(std::move(unit));
    }
  }
  marks.Explain(table);
  table.legend.emplace_back(kShiftLegend);
  if (std::ranges::any_of(scene.projectors, IsRig)) {
    table.legend.push_back(std::string("A line for several machines gives their middle") +
                           (block.expandstacks ? "; each machine has its own line below it." : "."));
  }
  table.legend.push_back(
      "Heading 0\u00b0 looks along +Z, and grows to the left; pitch grows upwards; bank grows clockwise, "
      "seen from behind the machine. Pictures: width \u00d7 height.");
  return table;
}

// Lists only projectors with more than one machine; a scene without rigs gives columns but no
// rows. Eleven cells make a full line.
ReportTable RigTable(const ReportBlock& block, const ReportScene& scene) {
  ReportTable table{.title = "Rigs",
                    .columns = {{"", "Machine", true},
                                {"Slot", "Row"},
                                {"Slot", "Column"},
                                {"From the rig's middle, cm", "Right"},
                                {"From the rig's middle, cm", "Up"}},
                    .rows = {},
                    .legend = {}};
  Append(table.columns, kPositionColumns);
  Append(table.columns, {{"Lens shift, %", "H"}, {"Lens shift, %", "V"}, {"", "Lands off, cm"}});
  ShiftMarks marks(block.flagrange);
  for (const ReportProjectorRow& row : scene.projectors) {
    if (!IsRig(row)) continue;
    // The four blanks keep the place of slot and offset, which the rig itself doesn't have;
    // without them the position would slip to the left.
    TableRow line{.cells = {{NameOf(row)}, {}, {}, {}, {}}};
    AddPosition(line.cells, row.lens_exit);
    // The rig's own shift is never marked in this table; red is left to the lines of the machines.
    marks.Add(line.cells, row.shift_h, row.shift_v, false, false);
    // Adds the blank for "Lands off", which the note below answers in words.
    line.cells.resize(table.columns.size());
    table.rows.push_back(std::move(line));
    table.rows.push_back({TableRow::kNote, {{RigNote(row)}}});
    for (const ReportRigMachine& machine : row.machines) {
      if (!block.expandstacks) break;
      std::int32_t slot_row = machine.row, slot_column = machine.column;
      // Swaps under the same condition as RigSize, so that slots agree with the note. At a bank of
      // 90° the machine in row 1, column 0 is shown as row 1, column 2, since the printed numbers
      // start at 1.
      if (PileLies(row)) std::swap(slot_row, slot_column);
      TableRow unit{.kind = TableRow::kMachine,
                    .cells = {{NameOf(row, machine)},
                              {std::to_string(slot_row + 1)},
                              {std::to_string(slot_column + 1)},
                              {Figure(machine.offset_x, 1)},
                              {Figure(machine.offset_y, 1)}}};
      AddPosition(unit.cells, machine.lens_exit);
      marks.Add(unit.cells, machine.shift_h, machine.shift_v, machine.short_h, machine.short_v);
      // The distance is marked like a shift and so also brings the explanation of the red, even if
      // no shift cell was marked.
      unit.cells.push_back({machine.lands_off ? Figure(machine.lands_off_distance, 1) : kUnknown,
                            marks.Mark(machine.lands_off)});
      table.rows.push_back(std::move(unit));
    }
  }
  marks.Explain(table);
  // Without rigs there are no shifts to explain.
  if (!table.rows.empty()) table.legend.emplace_back(kShiftLegend);
  return table;
}

// "P1 - P4, P7": neighbours are written as one.
std::string Labels(const ReportScene& scene, const std::vector<std::size_t>& rows) {
  // Takes places in the scene's list, in rising order, as both callers collect them. Runs are
  // found by place and not by label, so places 0, 1, 2 and 3 become the labels of the first and
  // the last with a dash between them.
  std::string text;
  // Each round writes one run and goes on behind its last place.
  for (std::size_t first = 0, last = 0; first < rows.size(); first = ++last) {
    while (last + 1 < rows.size() && rows[last + 1] == rows[last] + 1) ++last;
    // A run of two is written as two labels, "P1, P2": taking last back to first lets the next
    // round start at the second one.
    if (last < first + 2) last = first;
    if (first > 0) text += ", ";
    text += scene.projectors[rows[first]].label;
    if (last > first) text += " \u2013 " + scene.projectors[rows[last]].label;
  }
  return text;
}

// Groups first and writes afterwards, since a line needs its number of machines and its users
// complete. Lines stand in the order in which each kind first appears in the scene.
ReportTable InventoryTable(const ReportScene& scene) {
  // Projectors of one model with one lens share a line.
  struct Item {
    // Points into the scene, which outlives the table's making; its figures stand for the whole
    // group.
    const ReportProjectorRow* first;
    std::int32_t machines;
    std::vector<std::size_t> used_by;  // rows of the scene
  };
  // Compares by reference, without copying the texts. The figures belong to the kind as well, so
  // two custom projectors of one name but with different lumens get a line each. Name, group and
  // place in the scene play no part.
  const auto kind_of = [](const ReportProjectorRow& row) {
    return std::tie(row.custom, row.brand, row.model, row.lens, row.lumens, row.resolution_x,
                    row.resolution_y, row.throw_min, row.throw_max, row.power_w);
  };
  std::vector<Item> items;
  std::int32_t machines = 0;
  for (std::size_t i = 0; i < scene.projectors.size(); ++i) {
    const ReportProjectorRow& row = scene.projectors[i];
    // Counts machines and not projectors: a rig of 2 piled and 3 beside adds 6.
    machines += row.MachineCount();
    const auto same = std::find_if(items.begin(), items.end(),
                                   [&](const Item& item) { return kind_of(*item.first) == kind_of(row); });
    if (same == items.end()) {
      items.push_back({&row, row.MachineCount(), {i}});
    } else {
      same->machines += row.MachineCount();
      same->used_by.push_back(i);
    }
  }

  ReportTable table{.title = "Projector inventory",
                    .columns = {{"", "Projector", true},
                                {"", "Lens", true},
                                {"", "Machines"},
                                {"", "Light, lm"},
                                {"", "Pixels"},
                                {"", "Throw ratio"},
                                {"", "Power, W"},
                                {"", "Used by", true}},
                    .rows = {},
                    .legend = {}};
  for (const Item& item : items) {
    const ReportProjectorRow& row = *item.first;
    // The ends are compared as printed: 1.501 and 1.502 are both "1,50" and give one figure
    // instead of a range from 1,50 to 1,50.
    const std::string shortest = Figure(row.throw_min, 2), longest = Figure(row.throw_max, 2);
    const std::string throw_ratio = row.throw_max <= 0    ? kUnknown
                                    : shortest == longest ? longest
                                                          : shortest + " \u2013 " + longest;
    table.rows.push_back({TableRow::kPlain,
                          {{Join(row.brand, row.model)},
                           {row.lens.empty() ? kUnknown : row.lens},
                           {std::to_string(item.machines)},
                           {CountOrUnknown(row.lumens)},
                           {Pixels(row)},
                           {throw_ratio},
                           {CountOrUnknown(row.power_w)},
                           {Labels(scene, item.used_by)}}});
  }
  // Only machines are added up; the blanks keep the row as long as the others.
  table.rows.push_back({TableRow::kTotal, {{"Total"}, {}, {std::to_string(machines)}, {}, {}, {}, {}, {}}});
  if (!scene.database_version.empty()) {
    table.legend.push_back("Figures from the projector database " + scene.database_version + ".");
  }
  return table;
}

ReportTable SurfaceTable(const ReportScene& scene) {
  ReportTable table{.title = "Projection surfaces",
                    .columns = {{"", "Projector", true},
                                {"", "Picture, m"},
                                {"", "Area, m\u00b2"},
                                {"", "Pixel, mm"},
                                {"", "Throw, m"},
                                {"", "Lux"}},
                    .rows = {},
                    .legend = {}};
  // Surfaces are named by the groups of the projectors that light them.
  const bool has_names = std::any_of(scene.projectors.begin(), scene.projectors.end(),
                                     [](const ReportProjectorRow& row) { return !row.group.empty(); });
  // Has to go with the cell put in front of each line below, or all cells would stand one column
  // off.
  if (has_names) table.columns.insert(table.columns.begin(), {"", "Surface", true});
  for (const ReportProjectorRow& row : scene.projectors) {
    const bool lands = row.image_width > 0 && row.image_height > 0;
    // A picture of 400 by 250 cm has 400 × 250 / 10000 = 10,0 m². With 2000 pixels across, one
    // pixel is 400 × 10 / 2000 = 2,00 mm wide. Width and resolution are both the machine's own, so
    // a rolled machine needs no swap here. Without pixels the dash also spares a division by zero.
    TableRow line{
        .cells = {
            {NameOf(row)},
            {PictureSize(row)},
            {lands ? Figure(row.image_width * row.image_height / 10000, 1) : kUnknown},
            {lands && row.resolution_x > 0 ? Figure(row.image_width * 10 / row.resolution_x, 2) : kUnknown},
            {MetresOrUnknown(row.distance)},
            {LuxOrUnknown(row.lux)}}};
    if (has_names) line.cells.insert(line.cells.begin(), {row.group.empty() ? kUnknown : row.group});
    table.rows.push_back(std::move(line));
  }
  return table;
}

// Gives each projector a line, also those of one model, and adds up the power of those with a
// published figure.
ReportTable PowerTable(const ReportScene& scene) {
  ReportTable table{.title = "Power budget",
                    .columns = {{"", "Projector", true},
                                {"", "Model", true},
                                {"", "Machines"},
                                {"Power, W", "Each"},
                                {"Power, W", "Together"},
                                {"", "Current at 220 V, A"}},
                    .rows = {},
                    .legend = {}};
  double total = 0;
  std::int32_t machines = 0;
  std::vector<std::size_t> unpublished;
  for (std::size_t i = 0; i < scene.projectors.size(); ++i) {
    const ReportProjectorRow& row = scene.projectors[i];
    // A published 0 counts as known, and only a negative figure is left out.
    const bool known = row.power_w >= 0;
    // The scene's figure is for one machine: three machines of 1100 W make 3300 W, which is 15,0 A
    // at 220 V.
    const double power = known ? row.power_w * row.MachineCount() : 0;
    total += power;
    // Counted with or without a known power, so the total line may have more machines than its
    // watts stand for; the legend names the projectors left out.
    machines += row.MachineCount();
    if (!known) unpublished.push_back(i);
    table.rows.push_back({TableRow::kPlain,
                          {{NameOf(row)},
                           {Join(row.brand, row.model)},
                           {std::to_string(row.MachineCount())},
                           {CountOrUnknown(row.power_w)},
                           {known ? FormatGroupedNumber(power) : kUnknown},
                           {known ? Figure(power / kMainsVolts, 1) : kUnknown}}});
  }
  // The current comes from the summed watts and not from the rounded figures above, so it may
  // differ a little from their sum.
  table.rows.push_back({TableRow::kTotal,
                        {{"Total"},
                         {},
                         {std::to_string(machines)},
                         {},
                         {FormatGroupedNumber(total)},
                         {Figure(total / kMainsVolts, 1)}}});
  if (!unpublished.empty()) {
    table.legend.push_back("Not in the total, for want of a published figure: " + Labels(scene, unpublished) +
                           ".");
  }
  return table;
}

}  // namespace

// Only the placement and rig tables need the block's options; the others depend on the scene
// alone.
ReportTable MakeReportTable(const ReportBlock& block, const ReportScene& scene) {
  switch (block.table_source) {
    case TableSource::kInventory:
      return InventoryTable(scene);
    case TableSource::kPlacement:
      return PlacementTable(block, scene);
    case TableSource::kSurfaces:
      return SurfaceTable(scene);
    case TableSource::kPowerBudget:
      return PowerTable(scene);
    case TableSource::kRigs:
      return RigTable(block, scene);
  }
  // Reached only by a value outside the listed sources, which gives a table without title, columns
  // or rows. With no default in the switch, a compiler can warn when a new source is not handled.
  return {};
}

// Names the source itself, while the title that a table gets when its block has no caption is set
// by its builder. A value outside the list gives an empty text.
std::string TableSourceName(TableSource source) {
  switch (source) {
    case TableSource::kInventory:
      return "Database: projector inventory";
    case TableSource::kPlacement:
      return "Scene: placement (positions, shift, lux)";
    case TableSource::kSurfaces:
      return "Scene: projection surfaces";
    case TableSource::kPowerBudget:
      return "Calculated: power budget";
    case TableSource::kRigs:
      return "Scene: rigs (a line per machine)";
  }
  return {};
}

}  // namespace halvo
