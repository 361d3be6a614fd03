/*
 * Finds the lens a projector starts with and its smallest throw ratio, taking the ratio from the
 * projector's default relation when the lens id isn't above 0, and 0 without a relation.
 */
#include "rules/search/default_lens.h"

#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/queries.h"

namespace halvo {

DefaultLens DefaultLensForProjector(const quern::ProjectorDatabase& catalogue, quern::RowId projector) {
  const quern::RowId lens = quern::DefaultLensIdOfProjector(catalogue, projector);
  const quern::LensRelation* relation = lens > 0 ? quern::FindRelation(catalogue, projector, lens)
                                                 : quern::DefaultRelationOfProjector(catalogue, projector);
  return {lens, relation ? relation->CommercialRatioMin : 0};
}

}  // namespace halvo
