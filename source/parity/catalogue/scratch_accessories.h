// A catalogue with one projector, one lens and the accessories that a case describes. The database gives the
// accessories ids of its own; cases and their results speak of the case's ids.
#pragma once

#include <map>
#include <memory>

#include "parity/toolkit/operations.h"
#include "projectordatabase/catalogue/catalogue.h"

namespace halvo::parity {

class ScratchAccessories {
 public:
  // `links` describes the accessories of the projector.
  explicit ScratchAccessories(const json& links);

  const quern::ProjectorDatabase& catalogue() const { return *catalogue_; }
  quern::RowId projector() const { return projector_; }
  quern::RowId lens() const { return lens_; }

  quern::RowId RowOf(std::int32_t case_id) const;
  std::int32_t ChoiceOfRow(std::int32_t case_choice) const;
  // Gives an answer the case's ids back.
  void RestoreCaseAccessoryIds(json& answer) const;

 private:
  void AddRows(const std::filesystem::path& path, const json& links);
  void CheckReadBack(const json& links) const;
  std::int32_t CaseIdOf(quern::RowId row) const;

  std::shared_ptr<const quern::ProjectorDatabase> catalogue_;
  quern::RowId projector_ = 0;
  quern::RowId lens_ = 0;
  std::map<std::int32_t, quern::RowId> rows_;  // by the case's ids
  std::map<quern::RowId, std::int32_t> case_ids_;
};

}  // namespace halvo::parity
