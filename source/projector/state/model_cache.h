// What the catalogue knows of one projector, kept until something that it follows from changes.
#pragma once

#include <memory>

#include "host/container.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/spec_resolution.h"
#include "rules/projector/optics_input.h"

namespace halvo {

// Holds on to what the rules are given, whatever happens to the cache meanwhile.
struct ResolvedModel {
  quern::CatalogueHandle catalogue;           // of a database projector, when there is one
  std::shared_ptr<const ProjectorSpec> spec;  // with the catalogue; it may say that the model wasn't found
  LensThrowList relations;

  // Good for as long as this lives.
  ProjectorSources Sources() const;
};

class ModelCache {
 public:
  // Nothing changed: costs a look at the catalogue's file and a few comparisons.
  ResolvedModel Resolve(const host::Container& projector);
  void Invalidate() { model_ = {}; }

 private:
  SpecRequest request_;
  ResolvedModel model_;
};

}  // namespace halvo
