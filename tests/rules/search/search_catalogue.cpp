/*
 * Builds the small catalogue that the search tests share. Helpers append one row each to the
 * tables, and the indexing call comes last, once the tables are filled. Ids are tied together by
 * hand, so a changed id or order of projectors must be followed in the relations below.
 */
#include "rules/search/search_catalogue.h"

namespace halvo {
namespace {

// The returned reference is for filling in the row at once. Adding another projector may move the
// rows, so all fields are set before the next call.
quern::ProjectorRow& AddProjector(quern::ProjectorDatabase& catalogue, const char* label, const char* ref,
                                  quern::RowId brand) {
  quern::ProjectorRow& row = catalogue.Projectors.emplace_back();
  // The size is taken after appending, so ids run from 1 in the order of the calls.
  row.IdProjector = static_cast<quern::RowId>(catalogue.Projectors.size());
  row.Label = label;
  row.Ref = ref;
  row.IdBrand = brand;
  return row;
}

void AddLens(quern::ProjectorDatabase& catalogue, quern::RowId id, const char* label, quern::RowId type,
             double min_f, double max_f) {
  quern::LensRow& row = catalogue.Lenses.emplace_back();
  row.IdLens = id;
  row.Label = label;
  row.IdLensType = type;
  row.MinFValue = min_f;
  row.MaxFValue = max_f;
}

// A fixed ratio is given by its maximum alone, with 0 as the minimum, as for lens 11 at 0.7.
void Fit(quern::ProjectorDatabase& catalogue, quern::RowId projector, quern::RowId lens, double ratio_min,
         double ratio_max, bool is_default = false) {
  quern::LensRelation& row = catalogue.Relations.emplace_back();
  row.IdProjector = projector;
  row.IdLens = lens;
  row.CommercialRatioMin = ratio_min;
  row.CommercialRatioMax = ratio_max;
  row.IsDefault = is_default;
}

void AddAccessory(quern::ProjectorDatabase& catalogue, quern::RowId id, const char* label,
                  const char* model) {
  quern::AccessoryRow& row = catalogue.Accessories.emplace_back();
  row.IdAccessory = id;
  row.Label = label;
  row.Model3DName = model;
}

}  // namespace

std::shared_ptr<quern::ProjectorDatabase> SearchCatalogue() {
  auto catalogue = std::make_shared<quern::ProjectorDatabase>("");
  // Acme and acme differ only in case, so a search for either must find the projectors of both.
  // Big Beam has no projector, and one brand has no name.
  catalogue->Brands = {{1, 0, "Acme"}, {2, 0, "\u00C9clair"}, {3, 0, "acme"}, {4, 0, ""}, {5, 0, "Big Beam"}};
  catalogue->Series = {{7, 1, "Stadium"}};
  catalogue->LampType = {{1, 0, "Laser"}};
  catalogue->LensType = {{1, 0, "Zoom"}, {2, 0, "Fixed"}};

  quern::ProjectorRow& alpha = AddProjector(*catalogue, "Alpha", "A-1", 1);
  alpha.IdSerie = 7;
  alpha.IdLampType = "1";
  alpha.MatrixH = 1920;
  alpha.MatrixV = 1200;
  alpha.LumensNormalISO = 12500;
  alpha.Weight = 24;
  alpha.ChipSizeD = 0.96;
  alpha.VInclination = 10;
  quern::ProjectorRow& beta = AddProjector(*catalogue, "beta", "B-2", 2);
  // Just off 5000, to show that equality on lumens has a small tolerance.
  beta.LumensNormalISO = 5000.004;
  beta.Width = 0.5;
  beta.Height = 0.2;
  beta.Depth = 0.6;
  AddProjector(*catalogue, "", "G-3", 3);
  quern::ProjectorRow& delta = AddProjector(*catalogue, "Delta", "D-4", 1);
  delta.LumensNormalISO = 12499.6;
  delta.Weight = 9.5;
  delta.HasQuadPixelDrive = true;

  AddLens(*catalogue, 10, "ET-Zoom", 1, 1.8, 2.4);
  AddLens(*catalogue, 11, "ET-Short", 2, 0, 2.8);
  // Without name, type or ratio, yet the search tests expect the word lens to find its projector.
  AddLens(*catalogue, 12, "", 0, 0, 0);
  Fit(*catalogue, 1, 10, 1.2, 1.8, true);
  Fit(*catalogue, 1, 11, 0, 0.7);
  Fit(*catalogue, 2, 11, 2, 3);
  Fit(*catalogue, 4, 12, 0, 0);

  AddAccessory(*catalogue, 50, "Rigging frame", "frame-a");
  AddAccessory(*catalogue, 51, "Smoke hood", "hood-b");
  catalogue->ProjectorAccessories = {{1, 50}};
  // Accessory 51 hangs only on projector 1 together with lens 10, whereas 50 also belongs to the
  // projector itself.
  catalogue->RelationAccessories = {{1, 10, 50}, {1, 10, 51}};
  catalogue->RelationAccessoryConflict = {{1, 10, 50, 2}, {1, 11, 50, 1}};
  quern::IndexCatalogueRows(*catalogue);
  return catalogue;
}

}  // namespace halvo
