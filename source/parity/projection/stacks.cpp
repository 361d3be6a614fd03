/*
 * Answers questions about stacks of projectors by operation name. RunOperation takes the handler
 * from kOperations; the handler turns its JSON into a StackCase, has Resolve lay it out, and
 * reports the layout or figures drawn from it, such as the machine count and the load. A handler
 * builds its own StackCase and keeps nothing for the next call.
 */
#include "parity/replay/lots.h"
#include "parity/toolkit/stack.h"

namespace halvo::parity {
namespace {

// Has to run before Resolve and, in ResolveStack, after StackCaseFromJson, whose frame values it
// overwrites. has_db_frame follows from the id alone, so 0 or a negative id means no database
// frame.
void ChooseFrame(const json& input, StackCase& stack) {
  stack.settings.frame_choice = Integer(input, "frame_choice_id");
  stack.spec.db_frame_accessory_id = Integer(input, "db_frame_accessory_id");
  stack.spec.has_db_frame = stack.spec.db_frame_accessory_id > 0;
}

json ResolveStack(const json& input) {
  StackCase stack = StackCaseFromJson(input);
  ChooseFrame(input, stack);
  return StackLayoutToJson(stack.Resolve());
}

json StackFrameKindFor(const json& input) {
  StackCase stack;
  stack.settings = {.stacking = true, .units = 2, .units_cross = 1};
  stack.spec.projector_found = Flag(input, "has_database");
  // The projector is either found in the database or custom, so one flag of the input settles
  // both.
  stack.settings.custom_projector = !stack.spec.projector_found;
  ChooseFrame(input, stack);
  const StackLayout layout = stack.Resolve();
  // CUSTOM is tested first and wins over has_frame.
  return {{"kind", layout.frame_is_custom ? "CUSTOM" : layout.has_frame ? "DB" : "NONE"}};
}

StackCase CatalogueStack(bool stacking, std::int32_t units, std::int32_t units_cross) {
  StackCase stack;
  stack.settings = {.stacking = stacking, .units = units, .units_cross = units_cross};
  stack.spec.projector_found = true;
  return stack;
}

json MachineCount(const json& input) {
  const json& frame = input.at("frame");
  const bool enabled = Flag(frame, "enabled");
  const auto [units, units_cross] = InOrder(Integer, frame, "units", "units_cross");
  StackCase stack = CatalogueStack(enabled, units, units_cross);
  stack.spec.datasheet_pitch = frame.value("pitch", 0.0);
  // The cross pitch goes in as the width of the body, times 100: 0.45 becomes 45. The pitch goes
  // in as it is, and either counts as 0 when its key is missing.
  stack.spec.body_size.x = frame.value("cross_pitch", 0.0) * 100;
  const RigLoadTotals totals =
      RigLoad(StackMachineCount(stack.Resolve()), 0, stack.spec.weight_kg, stack.spec.power_w, 0);
  return {{"machines", totals.machines}};
}

json NodeEmits(const json& input) {
  const bool stacked = Flag(input, "stacked");
  // A ratio of zero or less goes on as 1: -0.5 becomes 1, while 1.8 stays 1.8.
  const double ratio = Number(input, "throw_ratio");
  const StackLayout layout = CatalogueStack(stacked, stacked ? 2 : 1, 1).Resolve();
  return {{"emits", RigNodeEmits(IsMultiMachineStack(layout), ratio > 0 ? ratio : 1)}};
}

json TotalsOfRig(const json& input) {
  const StackLayout layout = CatalogueStack(true, Integer(input, "n"), 1).Resolve();
  // The four values are all doubles and matched by position, so a name moved here without its
  // variable would mix them up with no error. RigLoad takes the lumens ahead of the weight and the
  // power.
  const auto [weight, power, lumens, loss] =
      InOrder(Number, input, "unit_weight", "unit_power", "unit_lumens", "loss_pct");
  const RigLoadTotals totals = RigLoad(StackMachineCount(layout), lumens, weight, power, loss);
  return {{"machines", totals.machines},
          {"lumens_published", totals.lumens_published},
          {"rig_lumens", totals.rig_lumens},
          {"loss_percent", totals.loss_percent},
          {"on_screen_lumens", totals.on_screen_lumens},
          {"has_weight", totals.has_weight},
          {"has_power", totals.has_power},
          {"load_published", totals.load_published},
          {"weight_kg", totals.weight_kg},
          {"power_w", totals.power_w}};
}

constexpr Operation kOperations[] = {
    {"MachineCount", MachineCount}, {"ResolveStack", ResolveStack},           {"RigLoad", TotalsOfRig},
    {"RigNodeEmits", NodeEmits},    {"StackFrameKindFor", StackFrameKindFor},
};

}  // namespace

json GeneratorLotL17(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "generator: no L17 function ");
}

}  // namespace halvo::parity
