/*
 * Looks up a projector's model in the catalogue and repeats the work only when the catalogue or
 * the request differs from last time.
 */
#include "projector/state/model_cache.h"

#include "scene/projector_values.h"
#include "shell/projector_prefs.h"

namespace halvo {

ProjectorSources ResolvedModel::Sources() const {
  return {.spec = spec.get(),
          .relations = relations,
          .apply_light_loss = CountsLensLightLoss(),
          .follow_window = true};
}

ResolvedModel ModelCache::Resolve(const host::Container& projector) {
  const quern::CatalogueHandle catalogue =
      projector.GetInt(param::kSource) == 0 ? quern::CurrentProjectorDatabase() : nullptr;
  if (!catalogue) {
    // Clears the catalogue handle too, so a later request finds no match and is resolved anew.
    Invalidate();
    return model_;
  }
  const SpecRequest request = SpecRequestOf(ReadParameters(projector));
  if (model_.catalogue == catalogue && request_ == request) return model_;

  const auto spec = std::make_shared<ProjectorSpec>();
  ResolveSpec(*spec, catalogue.get(), request);
  // Compares with the former request, so it must come before request_ is replaced. Another lens
  // alone starts no worker.
  if (spec->projector_found && request.projector_id != request_.projector_id) {
    quern::StartDatabaseWorker(request.projector_id, spec->lens_id);
  }
  request_ = request;
  model_ = {catalogue, spec, NodeLensRelations(catalogue.get(), request.projector_id)};
  return model_;
}

}  // namespace halvo
