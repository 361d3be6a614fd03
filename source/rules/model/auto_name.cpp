/*
 * Builds a projector's name from catalogue texts and carries changes of model or lens into a name
 * that may have been edited. The remembered automatic name is split back into head and lens, these
 * are compared with the fresh parts, and the old words are replaced in the current name. Joining
 * and splitting therefore have to agree on the separator.
 */
#include "rules/model/auto_name.h"

#include "projectordatabase/catalogue/lookups.h"
#include "text/utf8.h"

namespace halvo {
namespace {

constexpr std::string_view kSeparator = " \u2013 ";  // an en dash
// Accepted when splitting; JoinAutoName writes the en dash.
constexpr std::string_view kTypedSeparator = " - ";

// The result is a view of one of the arguments, so callers copy it into a string.
std::string_view FirstText(const LabelAndReference& names, std::string_view otherwise) {
  if (!names.label.empty()) return names.label;
  return names.reference.empty() ? otherwise : names.reference;
}

}  // namespace

AutoNameParts MakeAutoNameParts(std::string_view brand, const LabelAndReference& model,
                                const std::optional<LabelAndReference>& lens) {
  AutoNameParts parts;
  parts.model = FirstText(model, "Projector");
  parts.head = brand.empty() ? parts.model : std::string(brand) + " " + parts.model;
  if (lens) parts.lens = FirstText(*lens, "Lens");
  return parts;
}

AutoNameParts ComposeAutoName(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                              quern::RowId lens) {
  const quern::ProjectorRow* row = projector > 0 ? quern::FindProjector(catalogue, projector) : nullptr;
  // The empty head makes DecideAutoRename leave the name alone.
  if (!row) return {};
  const quern::LookupRow* brand = quern::FindBrand(catalogue, row->IdBrand);
  const quern::LensRow* lens_row = lens > 0 ? quern::FindLens(catalogue, lens) : nullptr;
  std::optional<LabelAndReference> lens_names;
  if (lens_row) lens_names = {lens_row->Label, lens_row->Ref};
  return MakeAutoNameParts(brand ? std::string_view(brand->Label) : "", {row->Label, row->Ref}, lens_names);
}

std::string JoinAutoName(const AutoNameParts& parts) {
  return parts.lens.empty() ? parts.head : parts.head + std::string(kSeparator) + parts.lens;
}

AutoNameParts SplitAutoName(std::string_view name) {
  for (const std::string_view separator : {kSeparator, kTypedSeparator}) {
    // The last separator counts, so a model may contain one: "A - B - C" splits into "A - B" and
    // "C". The en dash is tried first, wherever a hyphen stands.
    const std::size_t position = name.rfind(separator);
    if (position == std::string_view::npos) continue;
    return {std::string(name.substr(0, position)), "", std::string(name.substr(position + separator.size()))};
  }
  return {std::string(name), "", ""};
}

std::optional<RenameDecision> DecideAutoRename(std::string_view current, std::string_view remembered,
                                               const AutoNameParts& fresh) {
  if (fresh.head.empty()) return std::nullopt;
  const std::string full = JoinAutoName(fresh);
  // An untouched name, or one with nothing remembered, is replaced as a whole.
  if (remembered.empty() || current == remembered) return RenameDecision{full, full};

  const AutoNameParts old = SplitAutoName(remembered);
  RenameDecision decision{std::string(current), full};
  // With "A – L1" remembered and lens L2 now, "My A – L1 left" becomes "My A – L2 left". When the
  // lens is gone, its words stay in the name.
  if (!fresh.lens.empty() && fresh.lens != old.lens) {
    decision.name = quern::ReplaceAll(decision.name, old.lens, fresh.lens);
  }
  if ((!old.lens.empty() || fresh.lens.empty()) && fresh.head != old.head) {
    decision.name = quern::ReplaceAll(decision.name, old.head, fresh.head);
  }
  // The lens may come back: its old words are still in the name.
  if (fresh.lens.empty() && !old.lens.empty()) decision.remember = remembered;
  return decision;
}

}  // namespace halvo
