/*
 * Converts name parts and model groups to JSON, and answers single questions about ratios,
 * gradient colours, solo flags and group names. The functions don't call each other and keep
 * nothing between calls. Those for solo flags and group names put their input into host objects
 * made for the call, run the rule on them and return what comes of it; a failed host step ends in
 * std::runtime_error.
 */
#include "parity/catalogue/naming_json.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <stdexcept>

#include "host/application.h"
#include "host/document.h"
#include "parity/projector/gadget_lots.h"
#include "rules/projector/parameters.h"
#include "scene/luma_gradient.h"
#include "scene/manager_groups.h"
#include "scene/manager_state.h"

namespace halvo::parity {

json AutoNamePartsToJson(const AutoNameParts& parts) {
  return {{"head", parts.head}, {"model", parts.model}, {"lens", parts.lens}, {"full", JoinAutoName(parts)}};
}

json BrandCatalogueToJson(const ModelGroupList& list) {
  json refs = json::array();
  json group_of = json::array();
  for (const ModelEntry& model : list.models) {
    refs.push_back(model.ref);
    group_of.push_back({model.ref, GroupIndexOfModel(list, model.ref)});
  }
  json groups = json::array();
  for (const ModelGroup& group : list.groups) {
    groups.push_back({{"label", group.label},
                      {"short_label", group.short_label},
                      {"from_series", group.from_series},
                      {"lumens", group.lumens},
                      {"items", group.items}});
  }
  json visible = json::array();
  // The bound is inclusive, so the list has one entry more than there are groups and is never
  // empty.
  for (std::size_t i = 0; i <= list.groups.size(); ++i) {
    visible.push_back(GroupModelIndices(list, static_cast<std::int32_t>(i)));
  }
  return {{"item_refs", refs},
          {"has_all", list.has_all},
          {"groups", groups},
          {"family_count", CountSeriesGroups(list)},
          {"group_of_ref_3", GroupIndexOfModel(list, 3)},
          {"group_of", group_of},
          {"visible", visible},
          {"first_model", FirstModelId(list)}};
}

// Passes the numbers on unrounded and unclamped, unlike CardRatioPart, so zero or negative input
// reaches the gadget lot as it is.
json InfoSheetRatio(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                    double ratio_height) {
  return GadgetsLotL8("InfoSheetRatio", {{"ratio_h", ratio_width},
                                         {"ratio_v", ratio_height},
                                         {"matrix_h", matrix_width},
                                         {"matrix_v", matrix_height}})
      .at("text");
}

// The limits apply after rounding: 0.49 becomes 0, 2.5 becomes 3, and negative values become 0.
// The clamp must come before the cast, which has no defined result for a double that doesn't fit.
std::int32_t CardRatioPart(double ratio) {
  constexpr double kLargest = std::numeric_limits<std::int32_t>::max();
  return static_cast<std::int32_t>(std::min(std::max(0.0, std::round(ratio)), kLargest));
}

// The sampler and the ramp come from the same gradient and the same active document, so the two
// colours differ only by the way they are read.
json SampleDefaultGradient(double t) {
  const host::Gradient gradient = DefaultLumaGradient();
  const auto sampler = host::GradientSampler::Prepare(gradient, host::ActiveDocument());
  const auto ramp = SampleLumaGradient(gradient, host::ActiveDocument());
  if (!sampler || !ramp) throw std::runtime_error("the default Luma gradient could not be rendered");
  const host::Vector colour = sampler->Sample(t);
  return {{"rgb", {colour.x, colour.y, colour.z}}, {"rgb_lut", SampleLumaRamp(*ramp, t)}};
}

// Solo is a matter of the whole group, so all objects must exist and carry their flags before the
// rule runs. An empty input gives an empty result.
std::vector<bool> ReconcileSolo(const std::vector<bool>& solo) {
  std::vector<std::unique_ptr<host::Object>> owned;
  std::vector<host::Object*> projectors;
  for (const bool on : solo) {
    owned.push_back(host::NewObject(host::type::kNull));
    if (!owned.back()) throw std::runtime_error("no null object");
    owned.back()->Data().Set(param::kSolo, on);
    projectors.push_back(owned.back().get());
  }
  ApplySoloToProjectors(projectors);
  std::vector<bool> muted;
  for (const host::Object* projector : projectors) muted.push_back(projector->Data().GetBool(param::kMuted));
  return muted;
}

// Chooses the name against the groups read back from the document, not against the input. The
// count check ignores empty names and compares numbers only, not the names themselves.
std::string UniqueGroupNameInScratchDoc(const std::vector<std::string>& taken, const std::string& wanted) {
  host::Document document;
  ManagerGroups groups;
  for (const std::string& name : taken) groups.push_back({name});
  WriteManagerGroups(document, groups);
  const ManagerGroups stored = ReadManagerGroups(document);
  const auto named = std::ranges::count_if(taken, [](const std::string& name) { return !name.empty(); });
  if (std::ssize(stored) != named) {
    throw std::runtime_error("the group table did not reach the scratch document");
  }
  return UniqueGroupName(stored, wanted);
}

}  // namespace halvo::parity
