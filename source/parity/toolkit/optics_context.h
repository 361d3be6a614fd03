// A projector whose optics a case describes, and what the module makes of them.
#pragma once

#include "parity/toolkit/operations.h"
#include "rules/projector/optics_input.h"

namespace halvo::parity {

// Lengths are metres outside and centimetres in the parameters.
struct OpticsContext {
  ProjectorParameters params;
  ProjectorSpec spec;
  LensThrowList relations;
  double lumens = 0;  // of the projector, wherever it has them from
  bool apply_light_loss = false;

  // Lasts as long as the context.
  ProjectorSources Sources() const {
    return {.spec = &spec,
            .relations = relations,
            .apply_light_loss = apply_light_loss,
            .solve_without_record = true};
  }
};

// The projector and its lenses. "lens_loss_preference" stands for the user's preference; without it there is
// no light loss.
OpticsContext ParseOpticsContext(const json& context);
// With lenses that the context doesn't tell.
OpticsContext ParseOpticsContext(const json& context, const std::vector<quern::LensRelation>& lenses);

// What the user has asked for so far.
void ParseOpticsInputs(const json& inputs, ProjectorParameters& params);

// The key "context" with, where they are given, "inputs" and then "mode" and "l_m". Needs the preference.
OpticsContext ParseOpticsCase(const json& input);

// Everything that an optics update shows. A case has a "context" and "inputs".
json RecalculateOptics(const json& input);

struct CalcBlockResult {
  double wanted_width_m = 0;
  double lux = 0;
};
CalcBlockResult CalcBlockPass(const json& input);

}  // namespace halvo::parity
