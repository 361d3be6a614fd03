/*
 * Arranges the projectors of a brand into groups for a picker: one per series, one for each model
 * without a series, and "All" in front. BuildBrandModelGroups collects the entries from the
 * catalogue, and the ModelGroupList constructor sorts, groups and labels them. Groups refer to
 * models by position in the sorted list, so the models must not be reordered afterwards.
 * BuildModelRows adds the group in which the current model is found.
 */
#include "rules/model/model_groups.h"

#include <algorithm>
#include <numeric>
#include <string_view>
#include <tuple>
#include <unordered_map>

#include "projectordatabase/catalogue/lookups.h"
#include "text/utf8.h"

namespace halvo {
namespace {

// Items are positions in models, in its order. Series A, no series and A again give one group with
// 0 and 2 and another with 1.
std::vector<ModelGroup> GroupBySeries(const std::vector<ModelEntry>& models) {
  std::vector<ModelGroup> groups;
  // The keys view the series strings inside models, so they stay valid while groups grows and
  // moves its elements.
  std::unordered_map<std::string_view, std::size_t> group_of_series;
  for (std::size_t i = 0; i < models.size(); ++i) {
    const ModelEntry& model = models[i];
    const bool in_series = !model.series.empty();
    std::size_t position = groups.size();
    // A new series is entered with the position its group is about to get, so a position equal to
    // groups.size() below means that the group has yet to be created. A known series returns its
    // earlier position.
    if (in_series) position = group_of_series.try_emplace(model.series, position).first->second;
    if (position == groups.size()) {
      groups.push_back({in_series ? model.series : model.name, "", in_series, 0, {}});
    }
    ModelGroup& group = groups[position];
    group.lumens = std::max(group.lumens, model.lumens);
    group.items.push_back(static_cast<std::int32_t>(i));
  }
  return groups;
}

std::vector<std::int32_t> EveryIndex(std::size_t count) {
  std::vector<std::int32_t> indices(count);
  std::iota(indices.begin(), indices.end(), 0);
  return indices;
}

// Both ends of the text count as boundaries, which is what lets the loops in CommonEndsOf stop at
// the latest when an end has shrunk to 0.
constexpr bool StartsCharacter(std::string_view text, std::size_t position) {
  return position == 0 || position >= text.size() || !quern::ContinuesCharacter(text[position]);
}

struct CommonEnds {
  std::size_t prefix = 0;
  std::size_t suffix = 0;
};

// In whole characters.
CommonEnds CommonEndsOf(const std::vector<ModelGroup*>& series) {
  const std::string_view first = series.front()->label;
  // Starts with the whole first label and shrinks with each label compared. The two ends are
  // measured independently and may overlap, as in "AA" and "AAA", where both are 2; the caller has
  // to check their sum against the labels.
  CommonEnds ends{first.size(), first.size()};
  for (const ModelGroup* group : series) {
    const std::string_view label = group->label;
    const auto from_start = std::ranges::mismatch(first, label).in1 - first.begin();
    const auto from_end =
        std::mismatch(first.rbegin(), first.rend(), label.rbegin(), label.rend()).first - first.rbegin();
    ends.prefix = std::min(ends.prefix, static_cast<std::size_t>(from_start));
    ends.suffix = std::min(ends.suffix, static_cast<std::size_t>(from_end));
  }
  // The comparison goes byte by byte and can stop inside a UTF-8 character: "é" and "è" share
  // their first byte. Each end is therefore shortened until it cuts no character in any label.
  const auto cuts_character = [&](auto position_in) {
    return std::ranges::any_of(series, [&](const ModelGroup* group) {
      return !StartsCharacter(group->label, position_in(group->label));
    });
  };
  while (cuts_character([&](const std::string&) { return ends.prefix; })) --ends.prefix;
  while (cuts_character([&](const std::string& label) { return label.size() - ends.suffix; })) --ends.suffix;
  return ends;
}

void ShortenSeriesLabels(std::vector<ModelGroup>& groups) {
  std::vector<ModelGroup*> series;
  for (ModelGroup& group : groups) {
    if (group.from_series) series.push_back(&group);
  }
  // A lone series would have its whole label in common with itself.
  if (series.size() < 2) return;
  const auto [prefix, suffix] = CommonEndsOf(series);
  const std::size_t common = prefix + suffix;
  // Every label must keep something after the cut, or none is shortened. "X-10 Line" and "X-25
  // Line" share 2 bytes in front and 5 behind, which leaves "10" and "25".
  if (common == 0 ||
      !std::ranges::all_of(series, [&](const ModelGroup* group) { return group->label.size() > common; })) {
    return;
  }
  constexpr std::string_view kJoints = " -_";
  for (ModelGroup* group : series) {
    const std::string_view middle =
        std::string_view(group->label).substr(prefix, group->label.size() - common);
    const std::size_t first = middle.find_first_not_of(kJoints);
    // Nothing but joints is left, so the full label stays as the short one.
    if (first == std::string_view::npos) continue;
    group->short_label = middle.substr(first, middle.find_last_not_of(kJoints) - first + 1);
  }
}

}  // namespace

ModelGroupList::ModelGroupList(std::vector<ModelEntry> entries) : models(std::move(entries)) {
  // Brightest first, then by name. This has to happen before the grouping, which records
  // positions.
  std::ranges::stable_sort(
      models, {}, [](const ModelEntry& m) { return std::tuple(-m.lumens, std::string_view(m.name)); });
  const bool any_series =
      std::ranges::any_of(models, [](const ModelEntry& model) { return !model.series.empty(); });
  if (!any_series) return;

  groups = GroupBySeries(models);
  // A single group would hold the same models as the full list, so no groups are offered.
  if (groups.size() < 2) {
    groups.clear();
    return;
  }
  // Models without a series come before the series, since false sorts before true; within each
  // kind the brightest group leads.
  std::ranges::stable_sort(groups, {}, [](const ModelGroup& g) {
    return std::tuple(g.from_series, -g.lumens, std::string_view(g.label));
  });
  // Inserted after the sort so that it stays at position 0, where GroupIndexOfModel expects it.
  groups.insert(groups.begin(), {"All", "", false, 0, EveryIndex(models.size())});
  has_all = true;
  for (ModelGroup& group : groups) group.short_label = group.label;
  ShortenSeriesLabels(groups);
}

ModelGroupList BuildBrandModelGroups(const quern::ProjectorDatabase& catalogue, quern::RowId brand) {
  if (brand <= 0) return {};
  std::vector<ModelEntry> entries;
  for (const quern::ProjectorRow& row : catalogue.Projectors) {
    if (row.IdBrand != brand) continue;
    ModelEntry& entry = entries.emplace_back();
    entry.ref = row.IdProjector;
    entry.name = !row.Label.empty() ? row.Label : !row.Ref.empty() ? row.Ref : "Projector";
    if (const quern::LookupRow* series = quern::FindSeries(catalogue, row.IdSerie)) {
      entry.series = series->Label;
    }
    // A negative ISO value gives way to the ANSI one, and if that is negative too the result is 0.
    // An ISO value of 0 is kept.
    entry.lumens = row.LumensNormalISO >= 0 ? row.LumensNormalISO : std::max(0.0, row.LumensNormalANSI);
  }
  return ModelGroupList(std::move(entries));
}

std::int32_t CountSeriesGroups(const ModelGroupList& list) {
  return static_cast<std::int32_t>(std::ranges::count_if(list.groups, &ModelGroup::from_series));
}

std::int32_t GroupIndexOfModel(const ModelGroupList& list, quern::RowId projector) {
  if (projector == 0) return 0;
  // Skips "All", which holds every model and would otherwise match first. A model that isn't found
  // gets 0, the same as no model.
  for (std::size_t i = list.has_all ? 1 : 0; i < list.groups.size(); ++i) {
    const bool has_model = std::ranges::any_of(list.groups[i].items, [&](std::int32_t item) {
      return list.models[static_cast<std::size_t>(item)].ref == projector;
    });
    if (has_model) return static_cast<std::int32_t>(i);
  }
  return 0;
}

std::vector<std::int32_t> GroupModelIndices(const ModelGroupList& list, std::int32_t group) {
  // A position without a group yields all models, which also covers a list that has no groups,
  // where the selected group is 0.
  const bool is_group = group >= 0 && group < std::ssize(list.groups);
  return is_group ? list.groups[static_cast<std::size_t>(group)].items : EveryIndex(list.models.size());
}

quern::RowId FirstModelId(const ModelGroupList& list) {
  // Every group has models, and "All" begins with the first of them.
  return list.models.empty() ? 0 : list.models.front().ref;
}

ModelRows BuildModelRows(const quern::ProjectorDatabase* catalogue, quern::RowId brand, quern::RowId model) {
  ModelRows rows{{}, 0, model};
  // Without a catalogue or a brand the list is empty, but the model passed in is still kept in the
  // result.
  if (!catalogue || brand <= 0) return rows;
  rows.list = BuildBrandModelGroups(*catalogue, brand);
  rows.selected_group = GroupIndexOfModel(rows.list, model);
  return rows;
}

}  // namespace halvo
