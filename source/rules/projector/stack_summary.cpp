/*
 * Builds the texts that describe a stack: its arrangement, light output, load, and one row per
 * machine with its lens shift. FormatStackingSummary resolves the model record, layout, image
 * circle and totals once and hands them to the helpers, which only read them. Each text is paired
 * with the id of the parameter that shows it, and the machine rows fill a fixed run of ids.
 */
#include "rules/projector/stack_summary.h"

#include <cmath>

#include "engine/lens/shift_units.h"
#include "engine/stack/shift_rules.h"
#include "engine/texts/number_texts.h"
#include "text/numbers.h"

namespace halvo {
namespace {

using quern::FixedText;

// Both end ids belong to the run, hence the 1.
constexpr std::int32_t kMachineRows = param::kLastMachineText - param::kFirstMachineText + 1;

const char* PitchSourceText(PitchSource source) {
  switch (source) {
    case PitchSource::kDatasheet:
      return "datasheet";
    case PitchSource::kTyped:
      return "typed below";
    case PitchSource::kFrame:
      return "frame";
    case PitchSource::kCustomFrame:
      return "custom frame height";
    default:
      return "body height";
  }
}

std::string Metres(double centimetres) {
  return FixedText(centimetres / 100, 2) + " m";
}

// Expects more than one machine; LayoutText turns a single one away first. The source of the pitch
// is named only where machines are piled up, since it says nothing about the distance across.
std::string ArrangementText(const StackLayout& stack) {
  const std::string apart = Metres(stack.pitch) + " apart (" + PitchSourceText(stack.pitch_source) + ")";
  const std::string across = Metres(stack.cross_pitch) + " across.";
  const std::string units = std::to_string(stack.units);
  const std::string units_cross = std::to_string(stack.units_cross);
  if (stack.units_cross < 2) return units + " machines piled up, " + apart + ".";
  if (stack.units < 2) return units_cross + " machines side by side, " + across;
  return units + " piled up x " + units_cross + " side by side, " + apart + " and " + across;
}

std::string LayoutText(const ProjectorParameters& p, const StackLayout& stack, const ImageCircle& circle) {
  if (!IsMultiMachineStack(stack)) {
    // With stacking off, a limit is mentioned only if there is a frame or the model allows more
    // than one, so a lone machine isn't told that its datasheet gives none.
    const bool has_limit = stack.has_frame || stack.model_max > 1;
    return "Stacking off -- one machine." + (has_limit ? FormatFrameStackLimit(stack) : "");
  }
  const std::string text = ArrangementText(stack) + FormatFrameStackLimit(stack);
  // The notes exclude one another, the gravest first: a shift that can't serve the stack, then an
  // unknown image circle, and only then a gap that was held. An unset flag counts as served.
  if (!p.one_shift_serves_all.value_or(true)) {
    return text +
           " LENS SHIFT CANNOT SPAN THIS FRAME -- the machines stay parallel, so their images do not land on "
           "the same rectangle.";
  }
  if (!ImageCircleIsUsable(circle)) {
    return text +
           " No image circle is published for this model, so the shifts below are what each slot DEMANDS -- "
           "how much of it the lens can actually reach is unknown.";
  }
  return text + (p.gap_held ? " Horizontal gap held to what the lens shift can make up." : "");
}

// For two machines of 10000 lm, with totals of 20000 lm, a loss of 5 % and 19000 lm on screen, the
// line reads "2 x 10000 lm = 20000 lm, less 5.0 % in the lens at TR ... = 19000 lm on screen."
// followed by the remark on black level. Without a loss the sum leads straight to the figure on
// screen.
std::string LightText(const RigLoadTotals& totals, bool stacked, double lumens, double ratio) {
  if (!totals.lumens_published) return "This model's output is not published.";
  const std::string each = FixedText(lumens, 0) + " lm";
  const std::string on_screen = FixedText(totals.on_screen_lumens, 0) + " lm on screen.";
  const std::string loss = ", less " + FixedText(totals.loss_percent, 1) + " % in the lens at TR " +
                           FormatAdaptiveDecimals(number_style::kField, 0, false, ratio) + " = ";
  const bool loses = totals.loss_percent > 0;
  if (!stacked) return loses ? each + " rated" + loss + on_screen : each + " on screen (rated output).";

  const std::string sum = std::to_string(totals.machines) + " x " + each + " = ";
  return sum + (loses ? FixedText(totals.rig_lumens, 0) + " lm" + loss : "") + on_screen +
         " Black level adds up too.";
}

std::string LoadText(const RigLoadTotals& totals, bool stacked) {
  if (!totals.load_published) return "Weight and power draw are not published for this model.";
  std::string text;
  if (totals.has_weight) text += FixedText(totals.weight_kg, 0) + " kg";
  // The comma needs both figures; with one of them missing the other stands alone.
  if (totals.has_weight && totals.has_power) text += ", ";
  if (totals.has_power) text += FixedText(totals.power_w, 0) + " W at 220 V";
  return text + (stacked ? " in the frame." : " for this machine.");
}

std::string SignedPercent(double percent) {
  // Half of the last digit shown: -0.004 would print as a negative zero, and becomes "+0.00 %"
  // instead.
  if (std::abs(percent) < 0.005) percent = 0;  // and not "-0.00"
  return (std::signbit(percent) ? "" : "+") + FixedText(percent, 2) + " %";
}

// Rows and columns count from 1 in the text, and a direction with a single machine is left out of
// the label. "row 2, col 3" has 12 characters and gets 4 blanks, so the shifts begin at the same
// character in each row; a label longer than 16 is kept whole.
std::string MachineText(const ProjectorParameters& p, const StackLayout& stack,
                        const StackCellPlacement& machine) {
  constexpr std::size_t kLabelWidth = 16;
  std::string text;
  if (stack.units > 1) text += "row " + std::to_string(machine.row + 1);
  if (stack.units > 1 && stack.units_cross > 1) text += ", ";
  if (stack.units_cross > 1) text += "col " + std::to_string(machine.column + 1);
  if (text.size() < kLabelWidth) text.resize(kLabelWidth, ' ');

  const auto percent = [&](bool horizontal, double shift) {
    return SignedPercent(ShiftPercent(horizontal, p.used_matrix_h, p.used_matrix_v, shift));
  };
  text += " H " + percent(true, machine.shift.x) + "  V " + percent(false, machine.shift.y);
  if (CellShiftClamped(machine)) {
    const double miss = StackUnitMissDistance(machine, PositiveWidth(p)).distance;
    text += "  lens runs out -- lands " + FixedText(miss, 1) + " cm off";
  }
  return text;
}

std::vector<std::string> MachineTexts(const ProjectorParameters& p, const StackLayout& stack,
                                      const ImageCircle& circle) {
  if (!IsMultiMachineStack(stack)) return {"One machine: the shift on the Optics tab is the whole of it."};
  const double width = PositiveWidth(p);
  // An unset flag is worked out here from the image circle, whereas LayoutText takes it as true.
  const bool spans =
      p.one_shift_serves_all ? *p.one_shift_serves_all : StackFitsImageCircle(stack, circle, width);
  const std::vector<StackCellPlacement> machines =
      StackCellPlacements(stack, circle, spans, width, {p.shift_h, p.shift_v});

  const std::ptrdiff_t count = std::ssize(machines);
  std::vector<std::string> rows;
  for (const StackCellPlacement& machine : machines) {
    // The last row is given up for the remark only when the machines outnumber the rows. If there
    // were 10 rows, 10 machines would all be listed, while 12 would give 9 rows and "... and 3
    // more machines".
    if (std::ssize(rows) == kMachineRows - 1 && count > kMachineRows) {
      rows.push_back("... and " + std::to_string(count - std::ssize(rows)) +
                     " more machines -- see the report for the whole rig.");
      break;
    }
    rows.push_back(MachineText(p, stack, machine));
  }
  return rows;
}

}  // namespace

// A custom frame is tested first, so its answer holds whatever the other fields say. A frame limit
// below 1 counts as not published: 4 on a table and 2 hung give " The frame takes 4 on a table, 2
// hung.", while 0 and 2 give " The frame takes 2 hung."
std::string FormatFrameStackLimit(const StackLayout& stack) {
  if (stack.frame_is_custom) return " A custom frame has no stack limit.";
  if (!stack.has_frame) {
    if (stack.model_max > 1) return " Model max " + std::to_string(stack.model_max) + " without frame.";
    return " The datasheet gives no stack limit.";
  }
  const std::string table = std::to_string(stack.frame_max_table);
  const std::string hung = std::to_string(stack.frame_max_ceiling) + " hung.";
  if (stack.frame_max_table >= 1) {
    return " The frame takes " + table + " on a table" + (stack.frame_max_ceiling >= 1 ? ", " + hung : ".");
  }
  if (stack.frame_max_ceiling >= 1) return " The frame takes " + hung;
  return " The frame's stack limit is not published.";
}

std::vector<ParameterText> FormatStackingSummary(const ProjectorParameters& p,
                                                 const ProjectorSources& sources) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  const StackLayout stack = StackLayoutOf(p, spec);
  const ImageCircle circle = ImageCircleOfNode(p, spec);
  const bool stacked = IsMultiMachineStack(stack);

  // Without a model record the typed lumens are used, and weight and power go in as 0.
  const double lumens = spec ? spec->lumens : p.lumens;
  const RigLoadTotals totals = RigLoad(StackMachineCount(stack), lumens, spec ? spec->weight_kg : 0,
                                       spec ? spec->power_w : 0, LightLossOf(p, sources));

  std::vector<ParameterText> texts = {
      {param::kStackLayoutText, LayoutText(p, stack, circle)},
      {param::kStackLightText, LightText(totals, stacked, lumens, p.throw_ratio)},
      {param::kStackLoadText, LoadText(totals, stacked)}};
  std::vector<std::string> rows = MachineTexts(p, stack, circle);
  // MachineTexts returns no more rows than this, so the resize only adds empty ones. Every row id
  // thus gets a text, and the loop below can index all of them.
  rows.resize(kMachineRows);
  for (std::int32_t i = 0; i < kMachineRows; ++i) {
    texts.push_back({param::kFirstMachineText + i, std::move(rows[static_cast<std::size_t>(i)])});
  }
  return texts;
}

}  // namespace halvo
