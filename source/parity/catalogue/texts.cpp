/*
 * Answers text, axis, colour and naming operations: each takes a JSON input and gives back a JSON
 * result. CalcParityLotL8 passes the requested name and the kOperations table to RunOperation, and
 * the table ties each name to a small adapter that reads fields, calls an engine or rules function
 * and wraps what comes back. Several adapters hand part or all of their input to GadgetsLotL8
 * instead. ComposeName works through a database copy in a fixed order: look up, write, close,
 * reload. Requests that cannot be replayed here throw instead of returning an approximation.
 */
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/texts/axis_ticks.h"
#include "engine/texts/color_scales.h"
#include "engine/texts/number_texts.h"
#include "parity/catalogue/naming.h"
#include "parity/projector/gadget_lots.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/scratch_files.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/writer/projector_database_writer.h"
#include "rules/test_card/canvas_layout.h"
#include "rules/windows/spec_texts.h"

namespace halvo::parity {
namespace {

json LogTicks(const json& input) {
  const auto [low, high] = InOrder(Number, input, "lo", "hi");
  // The same input is answered twice, once by the direct call and once through GadgetsLotL8. If
  // that second result has no "ticks" key, ticks_am is null.
  return {{"ticks", LogAxisTicks(low, high)},
          {"ticks_am", GadgetsLotL8("LogAxisTicks", input).value("ticks", json())}};
}

json ThrowRatioText(const json& input) {
  // Only the "Gauge" style is formatted here; any other style goes on with its input unchanged.
  if (Text(input, "style") != "Gauge") return GadgetsLotL8("FormatThrowRatio", input);
  return {{"text", FormatAdaptiveDecimals(number_style::kTick, 0, false, Number(input, "tr"))}};
}

json RatioText(const json& input) {
  // Leaving the flag out counts as true, so the card text is produced only for an explicit false.
  const bool as_gauge = input.value("eight_five_as_sixteen_ten", true);
  const auto [ratio_h, ratio_v] = InOrder(Number, input, "ratio_h", "ratio_v");
  const auto [matrix_h, matrix_v] = InOrder(Integer, input, "matrix_h", "matrix_v");
  if (!as_gauge) {
    // Matrix sizes are raised to at least 1, so 0 x 0 reaches CardRatioText as 1 x 1.
    return {{"text", CardRatioText(CardRatioPart(ratio_h), CardRatioPart(ratio_v), std::max(matrix_h, 1),
                                   std::max(matrix_v, 1))}};
  }
  const std::string info = FormatImageRatio(matrix_h, matrix_v, ratio_h, ratio_v);
  // A lone "-" becomes an empty string in text but stays as it is in info, so a caller can still
  // tell the two forms apart.
  return {{"text", info == "-" ? "" : info},
          {"info", info},
          {"sheet", InfoSheetRatio(matrix_h, matrix_v, ratio_h, ratio_v)}};
}

json Rename(const json& input) {
  const json& given = input.at("fresh");
  // The middle part is left empty; only head and lens come from the input, and each falls back to
  // an empty string when its key is absent.
  const AutoNameParts fresh{given.value("head", ""), {}, given.value("lens", "")};
  const auto [current, remembered] = InOrder(Text, input, "current", "remembered");
  const auto decision = DecideAutoRename(current, remembered, fresh);
  // No decision is reported as JSON null, which differs from a decision whose name is empty.
  if (!decision) return nullptr;
  return {{"name", decision->name}, {"remember", decision->remember}};
}

json BuildBrandCatalogue(const json& input) {
  std::vector<ModelEntry> models;
  for (const json& item : input.at("items")) {
    // Series and lumens are optional and become an empty string and 0. Entries keep the order of
    // the input items, and the finished vector is then moved into the group list.
    models.push_back(
        {Integer(item, "ref"), Text(item, "name"), item.value("series", ""), item.value("lumens", 0.0)});
  }
  return BrandCatalogueToJson(ModelGroupList(std::move(models)));
}

// Of the last brand with that label; 0 when there is none.
quern::RowId FindBrandByLabel(const std::filesystem::path& path, const std::string& label) {
  const auto catalogue = LoadScratchCatalogue(path);
  quern::RowId brand = 0;
  for (const quern::LookupRow& row : quern::BrandRows(*catalogue)) {
    // There is no early exit, so a later match overwrites an earlier one: matching rows with ids 3
    // and 8, in that order, give 8. An empty label matches nothing, not even a row whose own label
    // is empty.
    if (!label.empty() && row.Label == label) brand = row.id;
  }
  return brand;
}

json ComposeName(const json& input) {
  const std::filesystem::path path = CopyDatabase();
  const std::string brand_label = input.value("brand_label", "");
  // This lookup loads its own catalogue from the copy and drops it before the writer is created.
  quern::RowId brand = FindBrandByLabel(path, brand_label);

  std::string error;
  // Each step shares one error string, which the writer calls fill through its address and the
  // check then receives along with the name of the step.
  const auto check = [&](bool succeeded, const char* step) { CheckScratchStep(succeeded, step, error); };
  quern::ProjectorDatabaseWriter writer(path);
  check(writer.OpenForWriting(&error), "open");
  // A brand is inserted only when a label was given and not found. Without a label, brand stays 0
  // and the projector and lens rows are written with that 0.
  if (!brand_label.empty() && brand == 0) {
    brand = writer.InsertBrand(brand_label, &error);
    check(brand > 0, "brand");
  }
  quern::ProjectorRow projector;
  projector.IdBrand = brand;
  projector.Label = input.value("projector_label", "");
  projector.Ref = input.value("projector_ref", "");
  const quern::RowId projector_id = writer.InsertProjector(projector, &error);
  check(projector_id > 0, "projector");

  // Stays 0 unless has_lens is true, and that 0 is what ComposeAutoName then receives for the
  // lens.
  quern::RowId lens_id = 0;
  if (input.value("has_lens", false)) {
    quern::LensRow lens;
    lens.IdBrand = brand;
    lens.Label = input.value("lens_label", "");
    lens.Ref = input.value("lens_ref", "");
    lens_id = writer.InsertLens(lens, &error);
    check(lens_id > 0, "lens");
  }
  // The writer is closed before the file is loaded again. The reload is needed because the
  // catalogue used for the brand lookup was read before these rows existed.
  writer.CloseWriter();
  return AutoNamePartsToJson(ComposeAutoName(*LoadScratchCatalogue(path), projector_id, lens_id));
}

json GradientAt(const json& input) {
  // The knots are compared as a JSON value with one fixed name, so an array of knots is refused
  // just like a different name.
  if (input.at("knots") != "LumaDefaultGradient") {
    throw std::runtime_error("C4D only renders its own default ramp");
  }
  return SampleDefaultGradient(Number(input, "t"));
}

json LumaRange(const json& input) {
  const auto [peak, minimum, maximum] = InOrder(Number, input, "peak_lux", "min_lux", "max_lux");
  const auto [low, high] = LuxScaleRange(Flag(input, "auto_range"), peak, minimum, maximum);
  // Both inner values are numbers, so the braces build a two-element array and not a key with its
  // value.
  return {{"range", {low, high}}};
}

// The elements of an array, the values of an object, any other single value, or nothing.
template <typename T>
std::vector<T> Elements(const json& values) {
  std::vector<T> elements;
  // The conversion throws when an element has another JSON type, so a number among the solo flags
  // fails the whole request.
  for (const json& value : values) elements.push_back(value.get<T>());
  return elements;
}

json GroupName(const json& input) {
  const auto taken = Elements<std::string>(input.at("taken"));
  return {{"text", UniqueGroupNameInScratchDoc(taken, Text(input, "wanted"))}};
}

// Keeping the name in the table gives the caller this specific reason instead of the message for
// an unknown function.
json NoLuxStatistics(const json&) {
  throw std::runtime_error("not replayable: C4D has no lux statistics (the engine took Blender's)");
}

// The key is the requested name and may differ from the adapter's, as with "SampleGradient" and
// GradientAt. Lambdas that return a braced list spell out the json return type, because it cannot
// be deduced from braces.
constexpr Operation kOperations[] = {
    {"ThrowRatioSpectralColor",
     [](const json& input) -> json {
       return {{"rgb", VectorToJson(ThrowRatioSpectralColor(Number(input, "tr")))}};
     }},
    {"LensWindowMidTr",
     [](const json& input) -> json {
       const auto [minimum, maximum] = InOrder(Number, input, "tr_min", "tr_max");
       return {{"value", LensWindowMidTr(minimum, maximum)}};
     }},
    {"LogAxisTicks", LogTicks},
    {"EvenAxisTicks", [](const json& input) { return GadgetsLotL8("EvenAxisTicks", input); }},
    {"TrScaleGraduation", [](const json& input) { return GadgetsLotL8("TrScaleGraduation", input); }},
    {"FormatThrowRatio", ThrowRatioText},
    {"FormatImageRatio", RatioText},
    {"SplitAutoName",
     [](const json& input) { return AutoNamePartsToJson(SplitAutoName(Text(input, "name"))); }},
    {"RenameWithAutoName", Rename},
    {"ComposeAutoName", ComposeName},
    {"BuildBrandCatalogue", BuildBrandCatalogue},
    {"SampleGradient", GradientAt},
    {"LumaRange", LumaRange},
    {"FormatLux",
     [](const json& input) -> json {
       return {{"text", FormatLuxText(Number(input, "lux"))}};
     }},
    {"ReconcileSolo",
     [](const json& input) -> json {
       return {{"muted", ReconcileSolo(Elements<bool>(input.at("solo")))}};
     }},
    {"UniqueGroupName", GroupName},
    {"ComputeLuxStats", NoLuxStatistics},
    {"DbScan", [](const json&) { return NamingDbScan(); }},
};

}  // namespace

json CalcParityLotL8(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown L8 function ");
}

}  // namespace halvo::parity
