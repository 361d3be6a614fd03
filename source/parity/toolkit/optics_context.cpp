/*
 * Rebuilds a projector from a case, runs the optics update on it and puts the outcome into the
 * units and names of the cases. The context comes first, with the lens relations and either a
 * database record or typed values; then the user's inputs are laid over its parameters. The light
 * loss preference has to be set before Sources() is called, because that hands the flag on
 * together with a pointer to the record in the context. The solver writes its results into the
 * parameters it is given, so a caller that still needs the inputs passes a copy.
 */
#include "parity/toolkit/optics_context.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "parity/toolkit/throw_windows.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/windows/optics_info.h"

namespace halvo::parity {
namespace {

// A value that is absent or of another kind leaves the field as it is.
template <class Number>
void TakeNumber(const json& row, const char* key, Number& field) {
  if (const auto value = row.find(key); value != row.end() && value->is_number())
    field = value->get<Number>();
}
void TakeText(const json& row, const char* key, std::string& field) {
  if (const auto value = row.find(key); value != row.end() && value->is_string()) field = *value;
}

quern::LensRelation LensRelationFromJson(const json& row) {
  quern::LensRelation relation;
  // A row that is no object gives a relation with its defaults, not a failure.
  if (!row.is_object()) return relation;
  // The row tells this as a number, so it is read into an integer first; 0 and an absent value
  // both mean false.
  std::int32_t is_default = 0;
  TakeNumber(row, "IdProjector", relation.IdProjector);
  TakeNumber(row, "IdLens", relation.IdLens);
  TakeNumber(row, "CommercialRatioMin", relation.CommercialRatioMin);
  TakeNumber(row, "CommercialRatioMax", relation.CommercialRatioMax);
  TakeText(row, "FormulaRatioLWSW", relation.FormulaRatioLWSW);
  TakeText(row, "FormulaRatioLTSW", relation.FormulaRatioLTSW);
  TakeText(row, "FormulaRatioLWL", relation.FormulaRatioLWL);
  TakeText(row, "FormulaRatioLTL", relation.FormulaRatioLTL);
  TakeNumber(row, "IsDefault", is_default);
  TakeNumber(row, "PriorityLensesRange", relation.PriorityLensesRange);
  TakeNumber(row, "LuminosityLossW", relation.LuminosityLossW);
  TakeNumber(row, "LuminosityLossT", relation.LuminosityLossT);
  relation.IsDefault = is_default != 0;
  return relation;
}

// Needs projector_id and lens_id in the record already, since both together select the row.
// Without a match the record keeps its defaults, and relation_found isn't set.
void FillLensOfSpec(const std::vector<quern::LensRelation>& relations, ProjectorSpec& spec) {
  const auto relation = std::ranges::find_if(relations, [&](const quern::LensRelation& row) {
    return row.IdProjector == spec.projector_id && row.IdLens == spec.lens_id;
  });
  if (relation == relations.end()) return;
  spec.relation_found = true;
  const quern::ThrowWindow window = quern::CommercialWindow(*relation);
  spec.tr_min = window.low;
  spec.tr_max = window.high;
  spec.formula_lwsw = relation->FormulaRatioLWSW;
  spec.formula_ltsw = relation->FormulaRatioLTSW;
  spec.formula_lwl = relation->FormulaRatioLWL;
  spec.formula_ltl = relation->FormulaRatioLTL;
  spec.loss_w = relation->LuminosityLossW;
  spec.loss_t = relation->LuminosityLossT;
}

// The names in the cases, by the text that the projector shows.
std::string FeasibilityName(const OpticsInfo& info) {
  const auto shown = std::ranges::find(info.texts, param::kFeasibilityText, &ParameterText::id);
  if (shown == info.texts.end()) return "?";
  // Only this text differs from its name in the cases; the others are passed on as shown.
  return shown->text == "Out of range" ? "OutOfRange" : shown->text;
}

// Light is lux times the area in square metres, and the height follows from the width and the
// matrix. With 500 lux, a width of 400 cm and a matrix of 1920 by 1200 that is 500 * 16 * 1200 /
// 1920 = 5000 lumens.
double LumensOnImage(const OpticsContext& context, double lux, double width) {
  if (!(context.lumens > 0)) return 0;
  const bool found = context.spec.projector_found;
  // A typed matrix may hold 0, so at least 1 is used to keep the division defined.
  const double h = found ? context.spec.matrix_h : std::max(1, context.params.matrix_h);
  const double v = found ? context.spec.matrix_v : std::max(1, context.params.matrix_v);
  return lux * (width / 100 * (width / 100)) * v / h;
}

OpticsContext ParseRecalculation(const json& input) {
  OpticsContext context = ParseOpticsContext(input.at("context"));
  ParseOpticsInputs(input.at("inputs"), context.params);
  return context;
}

}  // namespace

OpticsContext ParseOpticsContext(const json& input) {
  std::vector<quern::LensRelation> relations;
  for (const json& row : input.at("relations")) relations.push_back(LensRelationFromJson(row));
  return ParseOpticsContext(input, relations);
}

OpticsContext ParseOpticsContext(const json& input, const std::vector<quern::LensRelation>& relations) {
  OpticsContext context;

  const std::int32_t projector = Integer(input, "id_projector");
  const bool database_mode = Flag(input, "db_mode");
  // A record counts only in database mode; has_db_data alone leaves the case with typed values.
  const bool found = Flag(input, "has_db_data") && database_mode;
  const bool quad_pixel = IntegerOr(input, "pixel_scale", 1) == 2;
  if (quad_pixel && !found) {
    throw std::runtime_error("C4D doubles the pixels of a loaded database record only");
  }
  context.lumens = Number(input, "lumens");

  ProjectorParameters& p = context.params;
  p.source = database_mode ? 0 : 1;
  p.projector_id = projector;
  // The lens that the user selected. The record below gets built_lens_id instead, and the two may
  // differ.
  p.lens_id = Integer(input, "selected_lens_id");
  p.lens_lock = Flag(input, "lens_locked");
  p.locked_lens_option = Flag(input, "use_formula_range");
  p.throw_ratio_min = Number(input, "custom_tr_min");
  p.throw_ratio_max = Number(input, "custom_tr_max");
  p.quad_pixel_drive = quad_pixel;

  ProjectorSpec& spec = context.spec;
  spec.projector_found = found;
  if (found) {
    spec.projector_id = projector;
    spec.matrix_h = Integer(input, "matrix_h");
    spec.matrix_v = Integer(input, "matrix_v");
    spec.has_quad_pixel_drive = quad_pixel;
    spec.lumens = context.lumens;
    spec.lens_id = Integer(input, "built_lens_id");
    // Comes after both ids are set, because they are what the relation is searched by.
    FillLensOfSpec(relations, spec);
  } else {
    // Without a record, the matrix and the lumens go into the parameters, and the record stays
    // empty apart from projector_found.
    p.matrix_h = Integer(input, "matrix_h");
    p.matrix_v = Integer(input, "matrix_v");
    p.lumens = context.lumens;
  }
  context.relations = relations;
  return context;
}

void ParseOpticsInputs(const json& inputs, ProjectorParameters& p) {
  // The parameter counts one higher than the parsed mode: a parsed 0 is stored as 1.
  p.optics_mode = ParseOpticsMode(inputs.at("mode")) + 1;
  p.screen_width = Number(inputs, "sw_m") * 100;
  p.asked_width = Number(inputs, "sw_request_m") * 100;
  p.distance = Number(inputs, "l_m") * 100;
  p.pixel_size = Number(inputs, "pixel_mm");
  p.lux = Number(inputs, "lux");
  p.throw_ratio = Number(inputs, "throw_ratio");
  p.free_from_target = false;
  p.measured_distance = Number(inputs, "scene_dist_m") * 100;
  // An absent or negative count means that no earlier update left one, which is an empty text; 3
  // becomes "3".
  const std::int32_t covering = IntegerOr(inputs, "previous_lens_count", -1);
  p.built_lens = covering >= 0 ? std::to_string(covering) : "";
}

OpticsContext ParseOpticsCase(const json& input) {
  OpticsContext context = ParseOpticsContext(input.at("context"));
  if (input.contains("inputs")) ParseOpticsInputs(input["inputs"], context.params);
  // Mode and distance follow the inputs, so that they replace what the inputs said about them.
  if (input.contains("mode")) context.params.optics_mode = ParseOpticsMode(input["mode"]) + 1;
  if (input.contains("l_m")) context.params.distance = Number(input, "l_m") * 100;
  context.apply_light_loss = Flag(input.at("context"), "lens_loss_preference");
  return context;
}

json RecalculateOptics(const json& input) {
  OpticsContext context = ParseRecalculation(input);
  const bool target_drag = Flag(input.at("inputs"), "target_drag");
  context.apply_light_loss = Flag(input.at("context"), "lens_loss_preference");
  const ProjectorSources sources = context.Sources();
  // The update works on a copy. The parameters as the case gave them are needed again for the
  // second update and for the range.
  ProjectorParameters shown = context.params;
  const OpticsInfo info = SolveOpticsInfo(shown, sources, nullptr, target_drag);

  // A second update, without a request and a count of lenses, shows which of them an update stores by itself.
  constexpr const char* kUntouched = "777";
  // Starts from the same inputs as the first update. The request is cleared and the count gets a
  // mark, so any other value found afterwards was written by the update.
  ProjectorParameters blank = context.params;
  blank.asked_width = 0;
  blank.built_lens = kUntouched;
  SolveOpticsInfo(blank, sources, nullptr, target_drag);
  const bool stores_request = blank.asked_width != 0;
  const bool counts_lenses = blank.built_lens != kUntouched;

  // The width after the update. The throw ratios in the result are distances divided by it: 300 cm
  // at a width of 200 cm give 1.5.
  const double width = shown.screen_width;
  const ProjectorSpec& spec = context.spec;
  // Without a database record there are no losses of a lens to apply, whatever the preference
  // says.
  const bool loses_light = spec.projector_found && context.apply_light_loss;
  const double loss = loses_light ? LensLightLossPercent(spec.loss_w, spec.loss_t, spec.tr_min, spec.tr_max,
                                                         shown.throw_ratio)
                                        .percent
                                  : 0;
  // Lengths go back to metres. A request that the update doesn't store is given as 0, and a count
  // that it doesn't make as -1. The range is resolved from the original parameters but for the
  // solved width.
  return {{"sw_m", width / 100},
          {"l_m", shown.distance / 100},
          {"throw_ratio", shown.throw_ratio},
          {"pixel_mm", info.calc_block.pixel_mm},
          {"lux", info.calc_block.lux},
          {"height_m", shown.solved_height / 100},
          {"sw_wanted_m", info.calc_block.sw_in_cm / 100},
          {"l_needed_m", info.calc_block.reach_cm / 100},
          {"pixel_request_mm", info.calc_block.pixel_in_mm},
          {"lux_request", info.calc_block.lux_in},
          {"store_sw_request", stores_request},
          {"sw_request_m", stores_request ? shown.asked_width / 100 : 0.0},
          {"tr_min", shown.distance_min / width},
          {"tr_max", shown.distance_max / width},
          {"tr_range_trusted", ResolveOpticsRange(context.params, sources, width).valid},
          {"dist_low_m", shown.distance_min / 100},
          {"dist_high_m", shown.distance_max / 100},
          {"lumens_out", LumensOnImage(context, info.calc_block.lux, width)},
          {"lens_loss_percent", loss},
          {"lens_count", counts_lenses ? BuiltLensId(shown.built_lens) : -1},
          {"status", FeasibilityName(info)},
          {"display_h", shown.used_matrix_h},
          {"display_v", shown.used_matrix_v}};
}

// Runs a single update and keeps two values of its calculation block. It may write into the
// context's own parameters, since nothing reads them afterwards.
CalcBlockResult CalcBlockPass(const json& input) {
  OpticsContext context = ParseRecalculation(input);
  context.apply_light_loss = Flag(input.at("context"), "lens_loss_preference");
  const CalcBlockData block = SolveOpticsInfo(context.params, context.Sources(), nullptr).calc_block;
  return {block.sw_in_cm / 100, block.lux};
}

}  // namespace halvo::parity
