// A catalogue projector with two lenses and a frame, and the parameters of a projector that uses it.
#pragma once

#include "projectordatabase/catalogue/catalogue.h"
#include "rules/projector/optics_input.h"

namespace halvo {

constexpr quern::RowId kModel = 3;
constexpr quern::RowId kWide = 10;  // 0.8 to 1.2
constexpr quern::RowId kTele = 11;  // 2 to 4
constexpr quern::RowId kFrame = 5;

inline quern::ProjectorDatabase SampleCatalogue() {
  quern::ProjectorDatabase catalogue("sample");
  catalogue.Brands = {{1, 0, "Acme"}};
  catalogue.ChipTechnology = {{4, 0, "3-chip"}};
  quern::ProjectorRow& projector = catalogue.Projectors.emplace_back();
  projector.IdProjector = kModel;
  projector.IdBrand = 1;
  projector.Ref = "X1";
  // The key is text here, while the ChipTechnology row above holds the number 4; the two have to
  // agree.
  projector.IdChipTechnology = "4";
  projector.MatrixH = 1920;
  projector.MatrixV = 1200;
  projector.LumensNormalISO = 5000;
  projector.Weight = 20;
  quern::LensRow lens;
  lens.IdLens = kWide;
  lens.Ref = "W-10";
  lens.Label = "Wide";
  lens.MaxFValue = 2.5;
  catalogue.Lenses = {lens};
  quern::LensRelation relation;
  relation.IdProjector = kModel;
  relation.IdLens = kWide;
  // The bounds are stored in reverse, 1.2 before 0.8, so a reader of the catalogue has to order
  // them to get the range noted at kWide.
  relation.CommercialRatioMin = 1.2;
  relation.CommercialRatioMax = 0.8;
  relation.IsDefault = true;
  catalogue.Relations = {relation};
  // The list already holds its own copy of the wide lens, so the object can be reused; IsDefault
  // must be cleared below or both lenses would be the default.
  relation.IdLens = kTele;
  relation.CommercialRatioMin = 2;
  relation.CommercialRatioMax = 4;
  relation.IsDefault = false;
  catalogue.Relations.push_back(relation);
  catalogue.Accessories = {{kFrame, "Cage", "FR-5", 0, 0, "", 0, -1}};
  catalogue.AccessoryFrame = {{kFrame, 1, 4, -1, 0.5}};
  catalogue.ProjectorAccessories = {{kModel, kFrame}};
  IndexCatalogueRows(catalogue);
  return catalogue;
}

// Written out by hand, not read from SampleCatalogue, so a change to ids, matrix, lumens or ratios
// must be made in both.
inline ProjectorSpec SampleSpec() {
  ProjectorSpec spec;
  spec.projector_found = true;
  spec.relation_found = true;
  spec.projector_id = kModel;
  spec.lens_id = kWide;
  spec.matrix_h = 1920;
  spec.matrix_v = 1200;
  spec.lumens = 5000;
  spec.tr_min = 0.8;
  spec.tr_max = 1.2;
  spec.body_size = {50, 20, 60};
  // 1200 / 1920, the height of the picture in picture widths.
  spec.aspect_vh = 0.625;
  // Half a picture of travel to each side.
  spec.image_circle = {{-1, -0.625}, {1, -0.625}, {1, 0.625}, {-1, 0.625}};
  return spec;
}

// The numbers fit together: distance 500 / ratio 1 = width 500. The matrix of 1000 x 500 is not
// the one in SampleSpec.
inline ProjectorParameters SampleParameters() {
  ProjectorParameters p;
  p.projector_id = kModel;
  p.lens_id = kWide;
  p.optics_mode = 1;
  p.screen_width = 500;
  p.asked_width = 500;
  p.distance = 500;
  p.throw_ratio = 1;
  p.matrix_h = 1000;
  p.matrix_v = 500;
  p.lumens = 100;
  p.throw_ratio_min = 0.8;
  p.throw_ratio_max = 1.5;
  return p;
}

}  // namespace halvo
