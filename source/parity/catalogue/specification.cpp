#include <memory>
#include <stdexcept>
#include <utility>

#include "parity/catalogue/spec_sheets.h"
#include "parity/projector/gadget_lots.h"
#include "parity/replay/lots.h"
#include "projectordatabase/catalogue/catalogue_json.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/search/default_lens.h"

namespace halvo::parity {
namespace {

json Lumens(const json& input) {
  quern::ProjectorRow row;
  row.LumensNormalISO = input.value("lumens_normal_iso", row.LumensNormalISO);
  row.LumensNormalANSI = input.value("lumens_normal_ansi", row.LumensNormalANSI);
  row.LumensEcoISO = input.value("lumens_eco_iso", row.LumensEcoISO);
  row.LumensEcoANSI = input.value("lumens_eco_ansi", row.LumensEcoANSI);
  const double lumens = quern::PublishedLumens(row);
  return {{"lumens", lumens}, {"report_lumens", lumens}};
}

json Window(const json& input) {
  quern::LensRelation relation;
  relation.CommercialRatioMin = Number(input, "commercial_ratio_min");
  relation.CommercialRatioMax = Number(input, "commercial_ratio_max");
  return CommercialWindowToJson(relation);
}

json ForeignKey(const json& input) {
  return {{"id", GadgetsLotL12("ParseId", input, nullptr)},
          {"id_spec_card", quern::ParseId(input.at("text").get<std::string>())}};
}

// Cases bring their own catalogue, mostly the same one as the case before.
const quern::ProjectorDatabase& CaseCatalogue(const std::string& operation, const json& input) {
  static std::unique_ptr<const quern::ProjectorDatabase> catalogue;
  static std::string source;
  const auto document = input.find("database");
  if (!input.is_object() || document == input.end()) {
    throw std::runtime_error(operation + ": the case carries no database");
  }
  std::string text = document->dump();
  if (catalogue && text == source) return *catalogue;

  auto fresh = std::make_unique<quern::ProjectorDatabase>(std::filesystem::path());
  std::string error;
  if (!quern::ImportCatalogueJson(*fresh, text, &error)) throw std::runtime_error("database: " + error);
  catalogue = std::move(fresh);
  source = std::move(text);
  return *catalogue;
}

json DefaultLensOf(const quern::ProjectorDatabase& catalogue, const json& input) {
  const DefaultLens lens = DefaultLensForProjector(catalogue, Integer(input, "id_projector"));
  return {{"id_lens", lens.lens_id}, {"tr_min", lens.throw_ratio}};
}

}  // namespace

json CalcParityLotL12(const std::string& operation, const json& input) {
  if (operation == "PublishedLumens") return Lumens(input);
  if (operation == "CommercialWindowOf") return Window(input);
  if (operation == "ParseForeignKey") return ForeignKey(input);
  if (operation == "DbScan") return SpecSheetDbScan();

  const quern::ProjectorDatabase& catalogue = CaseCatalogue(operation, input);
  if (operation == "BrandsForMenu") return BrandsToJson(catalogue);
  if (operation == "DefaultLensForProjector") return DefaultLensOf(catalogue, input);
  if (operation == "OnProjectorPicked") {
    const std::int32_t projector = Integer(input, "id_projector");
    return OnProjectorPicked(catalogue, projector, IntegerOr(input, "current_lens_id", 0));
  }
  if (operation == "SpecSheetOf") {
    return SpecSheetOf(catalogue, {Integer(input, "id_projector"), IntegerOr(input, "id_lens", 0),
                                   input.value("quad_pixel", false)});
  }
  RefuseOperation("unknown or Blender-only function: ", operation);
}

}  // namespace halvo::parity
