// A projector with everything that can hang on it.
#pragma once

#include "projectordatabase/catalogue/catalogue.h"
#include "projectordatabase/catalogue/models.h"

namespace halvo {

constexpr quern::RowId kProjector = 1;
constexpr quern::RowId kLens = 2;

constexpr quern::RowId kFrame = 5;      // collides with the lens
constexpr quern::RowId kHalfFrame = 6;  // neither a name nor a type
constexpr quern::RowId kCap = 7;
constexpr quern::RowId kCollidingCap = 8;
constexpr quern::RowId kFilter = 9;      // shadowed by the lens
constexpr quern::RowId kHood = 10;       // collides with the lens, without a label
constexpr quern::RowId kCapHolder = 11;  // neither a name nor a cap
constexpr quern::RowId kMissing = 12;    // has no row of its own

// Builds the rows first, then the index, then the parsed models. The accessories differ in which
// of label, reference, type, model and material they lack, so that each fallback has a row to run
// on.
inline quern::ProjectorDatabase CatalogueWithAccessories() {
  quern::ProjectorDatabase catalogue("sample");
  // The odd capitals of the first type and the longer name of the third tell a comparison of the
  // whole name without regard to case from one that looks for a prefix.
  catalogue.AccessoryType = {{1, 0, "CaP"}, {2, 0, "Filter"}, {3, 0, "Cap holder"}};
  catalogue.FrameType = {{1, 0, "full frame"}};
  catalogue.PbrMaterial.resize(2);
  catalogue.PbrMaterial[0].IdPbrMaterial = 3;
  catalogue.PbrMaterial[0].Label = "Steel";
  catalogue.PbrMaterial[1].IdPbrMaterial = 4;  // without a name

  const auto add = [&](quern::RowId id, const char* label, const char* ref, quern::RowId type,
                       const char* model, quern::RowId material) {
    catalogue.Accessories.push_back({id, label, ref, type, 0, model, material, 12.5});
  };
  add(kFrame, "Cage", "FR-5", 1, "cage", 3);
  add(kHalfFrame, "", "", 0, "", 0);
  add(kCap, "Cover", "CP-7", 1, "", 4);
  add(kCollidingCap, "Wide cover", "CP-8", 1, "", 0);
  add(kFilter, "Red", "FL-9", 2, "preset", 0);
  add(kHood, "", "HD-10", 0, "cage", 3);
  add(kCapHolder, "", "", 3, "unknown", 0);
  // Frame type 9 has no row in FrameType, so the half frame refers to a type that can't be
  // resolved.
  catalogue.AccessoryFrame = {{kFrame, 1, 3, -1, 0.62}, {kHalfFrame, 9, 1, 1, 0.4}};
  // The last column tells the kinds of conflict apart: 2 stands for a collision and 1 for a
  // shadowed accessory.
  catalogue.RelationAccessoryConflict = {{kProjector, kLens, kFrame, 2},
                                         {kProjector, kLens, kCollidingCap, 2},
                                         {kProjector, kLens, kFilter, 1},
                                         {kProjector, kLens, kHood, 2}};
  // Relies on the ids from kFrame to kMissing being consecutive. The last one gets a link although
  // no accessory was added for it.
  for (quern::RowId id = kFrame; id <= kMissing; ++id)
    catalogue.ProjectorAccessories.push_back({kProjector, id});
  IndexCatalogueRows(catalogue);

  auto& models = catalogue.model_cache->models;
  quern::ParsedModel3D cage;
  cage.vertices = {{-1, 0, 2}, {1, 0.5, 2}, {0, 0, -1}};
  // The -1 in the fourth place marks a triangle.
  cage.faces = {{0, 1, 2, -1}};
  quern::ParsedModel3D preset;
  preset.procedural = true;
  models["cage"] = std::make_unique<const quern::ParsedModel3D>(cage);
  models["preset"] = std::make_unique<const quern::ParsedModel3D>(preset);
  // A null entry is a name that is in the cache without a model behind it.
  models["unknown"] = nullptr;
  return catalogue;
}

}  // namespace halvo
