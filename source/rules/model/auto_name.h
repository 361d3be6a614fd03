// The names that projectors get from their model and lens, and what becomes of them when these change.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

struct AutoNameParts {
  std::string head;  // brand and model
  std::string model;
  std::string lens;

  friend bool operator==(const AutoNameParts&, const AutoNameParts&) = default;
};

// A model or lens without a label is named by its reference.
struct LabelAndReference {
  std::string_view label;
  std::string_view reference;
};
AutoNameParts MakeAutoNameParts(std::string_view brand, const LabelAndReference& model,
                                const std::optional<LabelAndReference>& lens);

// All parts are empty for a projector that the catalogue doesn't have.
AutoNameParts ComposeAutoName(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                              quern::RowId lens);

std::string JoinAutoName(const AutoNameParts& parts);
AutoNameParts SplitAutoName(std::string_view name);

struct RenameDecision {
  std::string name;
  std::string remember;  // as the last automatic name

  friend bool operator==(const RenameDecision&, const RenameDecision&) = default;
};

// A name that the user has changed keeps its own words; only those of the model and lens follow. Nothing
// happens without a model.
std::optional<RenameDecision> DecideAutoRename(std::string_view current, std::string_view remembered,
                                               const AutoNameParts& fresh);

}  // namespace halvo
