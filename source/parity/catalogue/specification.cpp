/*
 * Answers the operations of lot L12: lumens, commercial windows, id parsing, brands, default
 * lenses, spec sheets and what picking a projector changes. CalcParityLotL12 chooses by name. The
 * operations on plain numbers or text need no catalogue, DbScan walks the shared database, and the
 * others use the catalogue that comes with the case, which CaseCatalogue keeps for the next call.
 * The scan and the single cases share the same functions, so a change to one of these shows in
 * both.
 */
#include <array>
#include <charconv>
#include <map>
#include <memory>
#include <stdexcept>
#include <utility>

#include "engine/lens/accessory_choice.h"
#include "parity/projector/gadget_lots.h"
#include "parity/replay/lots.h"
#include "projectordatabase/catalogue/catalogue_json.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/queries.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/spec_resolution.h"
#include "rules/projector/lens_choice.h"
#include "rules/search/lens_rows.h"
#include "rules/windows/info_sheet.h"
#include "rules/windows/spec_texts.h"

namespace halvo::parity {
namespace {

// Callers fill this by position and leave out the tail, so the order of the fields matters:
// {projector} alone means no lens, no quad pixel drive and no frame.
struct SheetRequest {
  quern::RowId projector = 0;
  quern::RowId lens = 0;
  bool quad_pixel = false;
  std::int32_t frame_reference = 0;  // the accessory id of a frame, -1 for the custom frame
};

using InfoTab = std::map<param::Id, std::string>;

// Sets only the projector, the lens and the drive; the frame reference plays no part here. Should
// an id occur twice, the later text wins.
InfoTab InfoTabOf(const quern::ProjectorDatabase& catalogue, const SheetRequest& request) {
  ProjectorParameters p;
  p.projector_id = request.projector;
  p.lens_id = request.lens;
  p.quad_pixel_drive = request.quad_pixel;
  InfoTab tab;
  for (ParameterText& entry : FormatSpecValues(p, &catalogue)) tab[entry.id] = std::move(entry.text);
  return tab;
}

json InfoTabToJson(const InfoTab& tab) {
  json output = json::object();
  for (const auto& [id, text] : tab) output[std::to_string(id)] = text;
  return output;
}

json CardToJson(const SpecSheetCells& card) {
  json cells = json::array();
  for (const SpecCell& cell : card.cells) cells.push_back(json::array({cell.label, cell.value}));
  return {{"found", card.found}, {"cells", cells}};
}

// The numbers of "1920 x 1080" or "1920 x 1080 -> 3840 x 2160 (XPR)"; a size that isn't complete is 0.
std::array<std::int32_t, 4> ReadResolutions(std::string_view text) {
  // Entry i must stand right before number i. In "1920 x 1080 -> 3840 x 2160 (XPR)" all four are
  // found and the rest is ignored.
  constexpr std::string_view kBefore[] = {"", " x ", " -> ", " x "};
  std::array<std::int32_t, 4> numbers{};
  std::size_t read = 0;
  for (; read < numbers.size() && text.starts_with(kBefore[read]); ++read) {
    text.remove_prefix(kBefore[read].size());
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), numbers[read]);
    // Leaves before the counter moves on, so a number that can't be read doesn't count.
    if (error != std::errc()) break;
    text.remove_prefix(end - text.data());
  }
  // Rounds the count down to whole pairs and clears the rest. "1920 x 1080 -> 3840" reads three
  // numbers, 3 / 2 * 2 is 2, and the lone 3840 becomes 0; "1920" alone leaves four zeros.
  for (std::size_t i = read / 2 * 2; i < numbers.size(); ++i) numbers[i] = 0;
  return numbers;
}

// The custom frame must be tested first: its reference is negative and would otherwise end up as
// 0, like any other reference that isn't positive.
std::int32_t FrameChoiceOfReference(std::int32_t frame_reference) {
  if (frame_reference == kCustomFrameReference) return kCustomFrameChoice;
  return frame_reference > 0 ? EncodeAccessoryChoice(frame_reference) : 0;
}

json SpecSheetOf(const quern::ProjectorDatabase& catalogue, const SheetRequest& request) {
  const InfoTab tab = InfoTabOf(catalogue, request);
  const json sheet = GadgetsLotL12("InfoSheet",
                                   {{"id_projector", request.projector},
                                    {"id_lens", request.lens},
                                    {"frame_ref", request.frame_reference},
                                    {"loss_shown", true},
                                    {"live_tr", 1.5},
                                    {"quad_pixel", request.quad_pixel}},
                                   &catalogue);
  // The gadget's sheet takes the frame as a plain reference, but the card needs it encoded as a
  // choice.
  const std::int32_t frame = FrameChoiceOfReference(request.frame_reference);

  // A dash stands for no value and becomes an empty string. An id that the tab lacks makes at()
  // throw, so a dropped line isn't mistaken for a blank one.
  const auto text = [&](param::Id id) { return tab.at(id) == "-" ? std::string() : tab.at(id); };
  const auto [matrix_h, matrix_v, xpr_matrix_h, xpr_matrix_v] = ReadResolutions(text(6022));
  // Most fields are read back from the info tab's texts, so they follow its wording: the quad
  // pixel flag needs exactly "Yes". Whether there is a projector comes from the sheet instead,
  // which then has sections.
  return {{"info_tab", InfoTabToJson(tab)},
          {"sheet", sheet},
          {"card", CardToJson(FormatSpecSheet(&catalogue, request.projector, frame))},
          {"has_projector", !sheet.at("sections").empty()},
          {"brand", text(6010)},
          {"model", text(6011)},
          {"ref", text(6012)},
          {"chip_technology", text(6020)},
          {"lamp_type", text(6021)},
          {"has_quad_pixel_drive", text(6024) == "Yes"},
          {"matrix_h", matrix_h},
          {"matrix_v", matrix_v},
          {"xpr_matrix_h", xpr_matrix_h},
          {"xpr_matrix_v", xpr_matrix_v},
          {"chassis_color", text(6042)},
          {"lens_mounting", text(6043)},
          {"has_lens", !text(6051).empty() || !text(6050).empty()},
          {"lens_name", text(6051)},
          {"lens_type", text(6052)}};
}

json OnProjectorPicked(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                       quern::RowId current_lens) {
  // What a pick must do away with, and a throw ratio that it must not keep.
  ProjectorParameters p;
  p.projector_id = projector;
  p.lens_id = current_lens;
  p.throw_ratio = 1.234;
  p.frame_choice = EncodeAccessoryChoice(7);
  p.accessory_choice = EncodeAccessoryChoice(8);
  p.quad_pixel_drive = true;
  // Works on p in place, so everything below sees the settled values. The spec request must come
  // after it, because it takes the lens that was settled on, not current_lens.
  const bool has_lens = SettleNodeLensChoice(p, &catalogue, true);

  ProjectorSpec spec;
  SpecRequest request;
  request.projector_id = projector;
  request.lens_id = p.lens_id;
  RefreshSpecOptics(spec, &catalogue, request);
  // The throw ratio is reported as 0 without a lens, while tr_after shows what p really holds. The
  // frame counts as reset when its choice names no accessory, but the accessory choice must be
  // exactly 0.
  return {{"has_projector", spec.projector_found},
          {"has_relation", has_lens},
          {"lens_id", p.lens_id},
          {"throw_ratio", has_lens ? p.throw_ratio : 0.0},
          {"tr_after", p.throw_ratio},
          {"frame_after", p.frame_choice},
          {"reset_frame", DecodeAccessoryChoice(p.frame_choice) <= 0},
          {"reset_accessory", p.accessory_choice == 0},
          {"quad_pixel_off", !p.quad_pixel_drive}};
}

json BrandsToJson(const quern::ProjectorDatabase& catalogue) {
  json output{{"ids", json::array()}, {"labels", json::array()}};
  for (const quern::LookupRow& brand : quern::SortedBrands(catalogue)) {
    output["ids"].push_back(brand.id);
    output["labels"].push_back(brand.Label);
  }
  return output;
}

json CommercialWindowToJson(const quern::LensRelation& relation) {
  const quern::ThrowWindow window = quern::CommercialWindow(relation);
  return {{"lo", window.low}, {"hi", window.high}};
}

// Collects a sheet without a lens, one per lens, one with the custom frame and one per accessory:
// two lenses and three accessories give 1 + 2 + 1 + 3 = 7. Picks start from no lens, from each
// lens and from at most one lens that doesn't fit.
json ProjectorSheets(const quern::ProjectorDatabase& catalogue, const quern::ProjectorRow& row) {
  const quern::RowId projector = row.IdProjector;
  const DefaultLens default_lens = DefaultLensForProjector(catalogue, projector);
  const double lumens = quern::PublishedLumens(row);
  const auto gadget_id = [&](const std::string& text) {
    return GadgetsLotL12("ParseId", {{"text", text}}, &catalogue);
  };

  json windows = json::array();
  json picks = json::array({OnProjectorPicked(catalogue, projector, 0)});
  json sheets = json::array({SpecSheetOf(catalogue, {projector})});
  const std::vector<const quern::LensRow*> lenses = quern::LensesOfProjector(catalogue, projector);
  // The test comes first because front() on an empty list is undefined; 0 then stands for no lens.
  const quern::RowId first_lens = lenses.empty() ? 0 : lenses.front()->IdLens;
  for (const quern::LensRow* lens : lenses) {
    if (const auto* relation = quern::FindRelation(catalogue, projector, lens->IdLens)) {
      windows.push_back({lens->IdLens, relation->CommercialRatioMin, relation->CommercialRatioMax,
                         CommercialWindowToJson(*relation)});
    }
    picks.push_back(OnProjectorPicked(catalogue, projector, lens->IdLens));
    sheets.push_back(SpecSheetOf(catalogue, {projector, lens->IdLens, true}));
  }
  // Looks for the first lens that has no relation to this projector and stops there, even if its
  // id isn't positive and gives no pick.
  for (const quern::LensRow& lens : quern::LensRows(catalogue)) {
    if (quern::FindRelation(catalogue, projector, lens.IdLens)) continue;
    if (lens.IdLens > 0) picks.push_back(OnProjectorPicked(catalogue, projector, lens.IdLens));
    break;
  }
  sheets.push_back(SpecSheetOf(catalogue, {projector, first_lens, false, kCustomFrameReference}));
  // Every accessory of the projector is tried as a frame reference, whether or not it is a frame.
  for (const quern::ProjectorAccessoryRow* link : quern::AccessoriesOfProjector(catalogue, projector)) {
    sheets.push_back(SpecSheetOf(catalogue, {projector, first_lens, false, link->IdAccessory}));
  }

  // The four ids under "fk" are chip and lamp as the gadget lot parses them, then chip and lamp as
  // the catalogue code does.
  return {{"id", projector},
          {"chip_text", row.IdChipTechnology},
          {"lamp_text", row.IdLampType},
          {"lumens", lumens},
          {"report_lumens", lumens},
          {"fk",
           {gadget_id(row.IdChipTechnology), gadget_id(row.IdLampType), quern::ParseId(row.IdChipTechnology),
            quern::ParseId(row.IdLampType)}},
          {"catalog", {default_lens.lens_id, default_lens.throw_ratio}},
          {"windows", std::move(windows)},
          {"picks", std::move(picks)},
          {"sheets", std::move(sheets)}};
}

// Everything about every projector of the current catalogue.
json SpecSheetDbScan() {
  constexpr quern::RowId kUnknownProjector = 999999;
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  if (!catalogue) throw std::runtime_error("the shared database is not loaded");
  json models = json::array();
  for (const quern::ProjectorRow& row : quern::ProjectorRows(*catalogue)) {
    models.push_back(ProjectorSheets(*catalogue, row));
  }
  // The entry for the unknown id holds its sheet first and its pick second.
  return {
      {"brands", BrandsToJson(*catalogue)},
      {"models", std::move(models)},
      {"unknown_model",
       {SpecSheetOf(*catalogue, {kUnknownProjector}), OnProjectorPicked(*catalogue, kUnknownProjector, 0)}}};
}

// A key that the case leaves out keeps the default of an empty row.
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
  // Holds one catalogue and the text it came from. The returned reference is good only until a
  // call brings another database, and nothing locks the two statics, so calls mustn't overlap.
  static std::unique_ptr<const quern::ProjectorDatabase> catalogue;
  static std::string source;
  const auto document = input.find("database");
  if (!input.is_object() || document == input.end()) {
    throw std::runtime_error(operation + ": the case carries no database");
  }
  std::string text = document->dump();
  if (catalogue && text == source) return *catalogue;

  // Imports into a new object and replaces the old one only on success. A failed import thus
  // leaves the catalogue and its text as a matching pair for the next case.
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

// The first four operations must come before CaseCatalogue, which throws when a case has no
// database. For the same reason an unknown operation is refused by name only if its case carries
// one.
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
  // This must not return, as the function has no value to give after it.
  RefuseOperation("unknown or Blender-only function: ", operation);
}

}  // namespace halvo::parity
