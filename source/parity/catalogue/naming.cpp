/*
 * Builds one JSON answer from the names and ratio texts of the shared catalogue and from fixed
 * grids of input. NamingDbScan drives it: it makes the throw ratios and spans once, hands them to
 * the grid functions and gathers the results. The functions after the unnamed namespace answer for
 * a single input, and several grids call them cell by cell. Some lists carry no inputs and can be
 * matched by position alone, so the order of loops and tables is part of the result.
 */
#include "parity/catalogue/naming.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <stdexcept>

#include "engine/texts/axis_ticks.h"
#include "engine/texts/color_scales.h"
#include "engine/texts/number_texts.h"
#include "host/application.h"
#include "host/document.h"
#include "parity/projector/gadget_lots.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"
#include "rules/test_card/canvas_layout.h"
#include "rules/windows/spec_texts.h"
#include "scene/luma_gradient.h"
#include "scene/manager_groups.h"
#include "scene/manager_state.h"

namespace halvo::parity {
namespace {

// These run ahead of the real ids, as lens ids and as brand ids, so a projector without lenses
// still gets three names.
constexpr quern::RowId kUnknownIds[] = {0, -1, 999999};

// Writes the image ratio by three routes from the same four numbers. Only the card route gets
// whole ratio parts and a matrix of at least 1 by 1; the others get the raw values.
json ProjectorTexts(const quern::ProjectorDatabase& catalogue, const quern::ProjectorRow& row) {
  std::vector<quern::RowId> lenses(std::begin(kUnknownIds), std::end(kUnknownIds));
  for (const quern::LensRow* lens : quern::LensesOfProjector(catalogue, row.IdProjector)) {
    lenses.push_back(lens->IdLens);
  }
  json names = json::array();
  for (const quern::RowId lens : lenses) {
    json parts = AutoNamePartsToJson(ComposeAutoName(catalogue, row.IdProjector, lens));
    parts["lens_id"] = lens;
    names.push_back(std::move(parts));
  }
  return {{"id", row.IdProjector},
          {"brand", row.IdBrand},
          {"names", std::move(names)},
          {"info_ratio", FormatImageRatio(row.MatrixH, row.MatrixV, row.ImageRatioH, row.ImageRatioV)},
          {"card_ratio", CardRatioText(CardRatioPart(row.ImageRatioH), CardRatioPart(row.ImageRatioV),
                                       std::max(row.MatrixH, 1), std::max(row.MatrixV, 1))},
          {"sheet_ratio", InfoSheetRatio(row.MatrixH, row.MatrixV, row.ImageRatioH, row.ImageRatioV)}};
}

json CatalogueTexts(const quern::ProjectorDatabase& catalogue) {
  json projectors = json::array();
  for (const quern::ProjectorRow& row : quern::ProjectorRows(catalogue)) {
    projectors.push_back(ProjectorTexts(catalogue, row));
  }
  std::vector<quern::RowId> brands(std::begin(kUnknownIds), std::end(kUnknownIds));
  for (const quern::LookupRow& brand : quern::BrandRows(catalogue)) brands.push_back(brand.id);
  json catalogues = json::array();
  for (const quern::RowId brand : brands) {
    json models = BrandCatalogueToJson(BuildModelRows(&catalogue, brand, 0).list);
    models["brand"] = brand;
    catalogues.push_back(std::move(models));
  }
  return {{"projectors", std::move(projectors)}, {"catalogues", std::move(catalogues)}};
}

using Span = std::array<double, 2>;

// The curve is geometric, from 0.05 to 250 in 400 steps of about 2.15 percent each, so small
// ratios are sampled as densely as large ones. Step 200 gives about 3.54.
std::vector<double> ThrowRatios() {
  std::vector<double> ratios;
  for (int i = 0; i <= 400; ++i) ratios.push_back(0.05 * std::pow(5000.0, i / 400.0));
  // Among these are zero, a negative and values close to 1, 10 and 100, where rounding can add a
  // digit: 9.9999 to two decimals reads 10.00.
  for (const double ratio :
       {0.0, -1.0, 0.3, 0.5, 0.995, 0.9995, 1.0, 9.995, 9.9999, 10.0, 99.95, 99.99, 100.0, 15.0}) {
    ratios.push_back(ratio);
  }
  return ratios;
}

// Pairs each of 24 ends from 0.2 to 30 with every end, itself included. The 576 spans therefore
// contain reversed ones and ones of zero width.
std::vector<Span> ThrowRatioSpans() {
  std::vector<double> ends;
  for (int k = 0; k <= 23; ++k) ends.push_back(0.2 * std::pow(150.0, k / 23.0));
  std::vector<Span> spans;
  for (const double a : ends) {
    for (const double b : ends) spans.push_back({a, b});
  }
  for (const Span& span : std::initializer_list<Span>{
           {0, 2}, {2, 0}, {0, 0}, {1.43, 2.1}, {0.8, 1}, {1, 1}, {0.5, 8}, {1.2, 3.6}, {1.2, 3.6000001}}) {
    spans.push_back(span);
  }
  return spans;
}

json ImageRatioTexts() {
  struct Image {
    double ratio_h;
    double ratio_v;
    std::int32_t matrix_h;
    std::int32_t matrix_v;
  };
  constexpr Image kImages[] = {
      {16, 10, 1920, 1200}, {0, 0, 1920, 1200}, {0, 0, 1920, 1080}, {0, 0, 4096, 2160},    {0, 0, 1400, 1050},
      {17, 9, 4096, 2160},  {16.4, 9.6, 0, 0},  {2.5, 1.5, 0, 0},   {-3, 2, 1024, 768},    {4, 0, 1280, 800},
      {0, 0, 0, 0},         {0, 0, 0, 1080},    {0, 0, 3840, 0},    {0.49, 0.49, 640, 400}};
  json texts = json::array();
  for (const Image& image : kImages) {
    // The casts cut the fraction off, where CardRatioPart rounds: 16.4 and 9.6 arrive as 16 and 9,
    // not 16 and 10, and -3 stays negative. Exchanging one for the other changes the results.
    const std::string card =
        CardRatioText(static_cast<std::int32_t>(image.ratio_h), static_cast<std::int32_t>(image.ratio_v),
                      std::max(image.matrix_h, 1), std::max(image.matrix_v, 1));
    texts.push_back({FormatImageRatio(image.matrix_h, image.matrix_v, image.ratio_h, image.ratio_v), card,
                     InfoSheetRatio(image.matrix_h, image.matrix_v, image.ratio_h, image.ratio_v)});
  }
  return texts;
}

// What becomes of every name, with every remembered one, when the model or the lens changes.
void AddRenames(json& output) {
  // Each of the ten names is both current and remembered, against eight fresh results, which makes
  // 800 entries. Two names differ only in hyphen and en dash, so the dashes must stay as typed.
  constexpr const char* kNames[] = {"",
                                    "Panasonic PT-RQ50K",
                                    "Panasonic PT-RQ50K – ET-D3QS400",
                                    "Panasonic PT-RQ50K – ET-D3QS400.1",
                                    "Panasonic PT-RQ50K - ET-D3QS400",
                                    "ET-D3QS400 Panasonic PT-RQ50K – ET-D3QS400",
                                    "cour PT-RQ50K",
                                    "Panasonic PT-RQ50K – ET-D3QS401",
                                    "X - Y – Z",
                                    "A"};
  constexpr std::array<const char*, 2> kFresh[] = {{"", ""},
                                                   {"", "ET-D3QS500"},
                                                   {"Panasonic PT-RQ50K", ""},
                                                   {"Panasonic PT-RQ50K", "ET-D3QS400"},
                                                   {"Panasonic PT-RQ50K", "ET-D3QS500"},
                                                   {"Panasonic PT-RQ35K", "ET-D3QS400"},
                                                   {"Panasonic PT-RQ35K", ""},
                                                   {"Panasonic PT-RQ35K", "ET-D3QS500"}};
  // The first reference must survive the insertion of the second member. That holds for a JSON
  // object kept in a std::map, but not for one kept in a vector.
  json& renames = output["renames"] = json::array();
  json& splits = output["splits"] = json::array();
  for (const char* current : kNames) {
    for (const char* remembered : kNames) {
      for (const auto& [head, lens] : kFresh) {
        const auto decision = DecideAutoRename(current, remembered, {head, "", lens});
        // No decision becomes null instead of being left out, so entry i of both lists speaks of
        // the same combination.
        renames.push_back(decision ? json::array({decision->name, decision->remember}) : json());
        splits.push_back(AutoNamePartsToJson(SplitAutoName(remembered)));
      }
    }
  }
}

json GridTexts(const std::vector<double>& ratios, const std::vector<Span>& spans) {
  json output{{"colours", json::array()},
              {"gauge", json::array()},
              {"mids", json::array()},
              {"log_ticks", json::array()},
              {"ratios", ImageRatioTexts()}};
  for (const double ratio : ratios) {
    output["colours"].push_back(VectorToJson(ThrowRatioSpectralColor(ratio)));
    output["gauge"].push_back(FormatAdaptiveDecimals(number_style::kTick, 0, false, ratio));
  }
  for (const auto& [low, high] : spans) {
    output["mids"].push_back(LensWindowMidTr(low, high));
    output["log_ticks"].push_back(LogAxisTicks(low, high));
  }
  AddRenames(output);
  return output;
}

// Takes 105 samples from -0.02 to 1.02, so two lie beyond each end of the range from 0 to 1.
json GradientColours() {
  json colours = json::array();
  for (int i = -2; i <= 102; ++i) colours.push_back(SampleDefaultGradient(i * 0.01));
  return colours;
}

// Runs 5 x 3 x 3 x 2 = 90 combinations, among them a minimum that equals or exceeds the maximum,
// such as 200 and 100.
json DisplayRanges() {
  json ranges = json::array();
  for (const double peak : {-1.0, 0.0, 0.5, 850.0, 5000.0}) {
    for (const double minimum : {0.0, 100.0, 200.0}) {
      for (const double maximum : {0.0, 100.0, 1000.0}) {
        for (const bool auto_range : {false, true}) {
          const auto [low, high] = LuxScaleRange(auto_range, peak, minimum, maximum);
          ranges.push_back({{"in", {peak, minimum, maximum, auto_range}}, {"out", {low, high}}});
        }
      }
    }
  }
  return ranges;
}

// Goes through every pattern of zero to four flags, 1 + 2 + 4 + 8 + 16 = 31 in all. Bit i of the
// mask is flag i: with three flags, mask 5 gives on, off, on.
json SoloPatterns() {
  json patterns = json::array();
  for (unsigned count = 0; count <= 4; ++count) {
    for (unsigned mask = 0; mask < 1U << count; ++mask) {
      std::vector<bool> solo;
      for (unsigned i = 0; i < count; ++i) solo.push_back((mask >> i & 1U) != 0);
      patterns.push_back({{"solo", solo}, {"muted", ReconcileSolo(solo)}});
    }
  }
  return patterns;
}

// The taken lists include a gap in the numbering and a numbered name without its base. Each
// question gets its own document, so no name carries over.
json GroupNames() {
  const std::vector<std::string> taken_lists[] = {
      {}, {"Group"}, {"Stage", "Stage.1"}, {"Stage", "Stage.2"}, {"Stage.1"}, {"Façade", "Group", "Group.1"}};
  json names = json::array();
  for (const auto& taken : taken_lists) {
    for (const char* wanted : {"", "Group", "Stage", "Stage.1", "Façade"}) {
      names.push_back(
          {{"taken", taken}, {"wanted", wanted}, {"name", UniqueGroupNameInScratchDoc(taken, wanted)}});
    }
  }
  return names;
}

}  // namespace

json AutoNamePartsToJson(const AutoNameParts& parts) {
  return {{"head", parts.head}, {"model", parts.model}, {"lens", parts.lens}, {"full", JoinAutoName(parts)}};
}

json BrandCatalogueToJson(const ModelGroupList& list) {
  json refs = json::array();
  json group_of = json::array();
  for (const ModelEntry& model : list.models) {
    refs.push_back(model.ref);
    group_of.push_back({model.ref, GroupIndexOfModel(list, model.ref)});
  }
  json groups = json::array();
  for (const ModelGroup& group : list.groups) {
    groups.push_back({{"label", group.label},
                      {"short_label", group.short_label},
                      {"from_series", group.from_series},
                      {"lumens", group.lumens},
                      {"items", group.items}});
  }
  json visible = json::array();
  // Asks for one index more than there are groups: 0 to 3 for three groups, and index 0 even when
  // there are none.
  for (std::size_t i = 0; i <= list.groups.size(); ++i) {
    visible.push_back(GroupModelIndices(list, static_cast<std::int32_t>(i)));
  }
  return {{"item_refs", refs},
          {"has_all", list.has_all},
          {"groups", groups},
          {"family_count", CountSeriesGroups(list)},
          {"group_of_ref_3", GroupIndexOfModel(list, 3)},
          {"group_of", group_of},
          {"visible", visible},
          {"first_model", FirstModelId(list)}};
}

// Asks the L8 gadget lot by operation name; an answer without a text makes at() throw. The
// parameters come matrix first and all are numbers, so swapped pairs would still compile.
json InfoSheetRatio(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                    double ratio_height) {
  return GadgetsLotL8("InfoSheetRatio", {{"ratio_h", ratio_width},
                                         {"ratio_v", ratio_height},
                                         {"matrix_h", matrix_width},
                                         {"matrix_v", matrix_height}})
      .at("text");
}

// Rounds, then clamps, then converts, because converting a double beyond the integer's range is
// undefined: 9.6 gives 10, -3 gives 0 and 3e9 gives 2147483647. NaN gives 0, since std::max
// returns its first argument when the comparison fails; with the arguments swapped it would reach
// the cast.
std::int32_t CardRatioPart(double ratio) {
  constexpr double kLargest = std::numeric_limits<std::int32_t>::max();
  return static_cast<std::int32_t>(std::min(std::max(0.0, std::round(ratio)), kLargest));
}

// Reads the colour at t twice, from the host's sampler and from the ramp. Both are prepared anew
// on each call and checked before either is used.
json SampleDefaultGradient(double t) {
  const host::Gradient gradient = DefaultLumaGradient();
  const auto sampler = host::GradientSampler::Prepare(gradient, host::ActiveDocument());
  const auto ramp = SampleLumaGradient(gradient, host::ActiveDocument());
  if (!sampler || !ramp) throw std::runtime_error("the default Luma gradient could not be rendered");
  const host::Vector colour = sampler->Sample(t);
  return {{"rgb", {colour.x, colour.y, colour.z}}, {"rgb_lut", SampleLumaRamp(*ramp, t)}};
}

// Gives each flag a null object of its own, applies solo to the whole group at once and reads the
// mute flags back in input order. The owning list must live until that read, as the other holds
// bare pointers.
std::vector<bool> ReconcileSolo(const std::vector<bool>& solo) {
  std::vector<std::unique_ptr<host::Object>> owned;
  std::vector<host::Object*> projectors;
  for (const bool on : solo) {
    owned.push_back(host::NewObject(host::type::kNull));
    if (!owned.back()) throw std::runtime_error("no null object");
    owned.back()->Data().Set(param::kSolo, on);
    projectors.push_back(owned.back().get());
  }
  ApplySoloToProjectors(projectors);
  std::vector<bool> muted;
  for (const host::Object* projector : projectors) muted.push_back(projector->Data().GetBool(param::kMuted));
  return muted;
}

std::string UniqueGroupNameInScratchDoc(const std::vector<std::string>& taken, const std::string& wanted) {
  host::Document document;
  ManagerGroups groups;
  for (const std::string& name : taken) groups.push_back({name});
  WriteManagerGroups(document, groups);
  const ManagerGroups stored = ReadManagerGroups(document);
  // Empty names aren't expected back: of "Stage", "" and "Stage.1", two must return. Without this
  // check, a table that was never stored would make every wanted name look free.
  const auto named = std::ranges::count_if(taken, [](const std::string& name) { return !name.empty(); });
  if (std::ssize(stored) != named) {
    throw std::runtime_error("the group table did not reach the scratch document");
  }
  return UniqueGroupName(stored, wanted);
}

json NamingDbScan() {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  if (!catalogue) throw std::runtime_error("no shared database");

  // The local grids and the gadget lot both get these two lists, so they work on the same inputs
  // in the same order.
  const std::vector<double> ratios = ThrowRatios();
  const std::vector<Span> spans = ThrowRatioSpans();
  const std::vector<double> lux{-5,  0,      0.04,   0.05,   0.06,    12.34, 99.94, 99.95,  99.96,
                                100, 1234.5, 9999.4, 9999.5, 9999.96, 10000, 12345, 1000000};
  std::vector<std::string> lux_text;
  // Text i belongs to lux value i. FormatLuxText is passed as a function, so adding an overload
  // would break this call.
  std::ranges::transform(lux, std::back_inserter(lux_text), FormatLuxText);
  return {{"db", CatalogueTexts(*catalogue)},
          {"pg", GridTexts(ratios, spans)},
          {"am", GadgetsLotL8("Grid", {{"trs", ratios}, {"spans", spans}})},
          {"gradient", GradientColours()},
          {"lux", lux},
          {"lux_text", lux_text},
          {"ranges", DisplayRanges()},
          {"solo", SoloPatterns()},
          {"groups", GroupNames()}};
}

}  // namespace halvo::parity
