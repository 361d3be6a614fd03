// The models of one brand as lists show them: by series, the brightest first.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

struct ModelEntry {
  quern::RowId ref = 0;
  std::string name;
  std::string series;  // empty for a model without one
  double lumens = 0;

  friend bool operator==(const ModelEntry&, const ModelEntry&) = default;
};

struct ModelGroup {
  std::string label;
  std::string short_label;          // without what all series of the brand have in common
  bool from_series = false;         // not so for "All" and for a model without a series
  double lumens = 0;                // of the brightest model; 0 for "All"
  std::vector<std::int32_t> items;  // positions in the list's models
};

struct ModelGroupList {
  ModelGroupList() = default;
  explicit ModelGroupList(std::vector<ModelEntry> entries);

  std::vector<ModelEntry> models;
  std::vector<ModelGroup> groups;  // none when there is nothing to choose between
  bool has_all = false;            // the first group is "All"
};

ModelGroupList BuildBrandModelGroups(const quern::ProjectorDatabase& catalogue, quern::RowId brand);

std::int32_t CountSeriesGroups(const ModelGroupList& list);

// Never "All"; 0 when no group has the model.
std::int32_t GroupIndexOfModel(const ModelGroupList& list, quern::RowId projector);

// Every model for an index that isn't a group's.
std::vector<std::int32_t> GroupModelIndices(const ModelGroupList& list, std::int32_t group);

// 0 for an empty list.
quern::RowId FirstModelId(const ModelGroupList& list);

// A brand's list with what is selected in it.
struct ModelRows {
  ModelGroupList list;
  std::int32_t selected_group = 0;
  quern::RowId selected_model = 0;
};

ModelRows BuildModelRows(const quern::ProjectorDatabase* catalogue, quern::RowId brand, quern::RowId model);

}  // namespace halvo
