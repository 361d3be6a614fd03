/*
 * Fills a catalogue from the sections of one JSON document. ReadRows walks a section's array and
 * hands each element, wrapped in a RowReader, to a function that copies its members into a new
 * row. Absent sections and members are no error, so a misspelt key shows only as a missing value.
 * Once all lists are filled they are indexed and the catalogue is marked as loaded. Accessories,
 * frames and materials aren't read and stay empty.
 */
#include "projectordatabase/catalogue/catalogue_json.h"

#include <nlohmann/json.hpp>
#include <vector>

#include "projectordatabase/models/json_values.h"

namespace quern {
namespace {

// The members of one JSON object, read into the fields of a new row. An absent member leaves the value that
// a new row has.
class RowReader {
 public:
  // Keeps a reference, so the object must outlive the reader.
  explicit RowReader(const nlohmann::json& object) : object_(object) {}

  // The field's present value is the fallback, so the defaults of the row type hold here too.
  void Read(const char* key, std::int32_t& field) const { field = JsonToInt(Member(key), field); }
  void Read(const char* key, double& field) const { field = JsonToDouble(Member(key), field); }
  void Read(const char* key, std::string& field) const { field = JsonToText(Member(key), {}); }
  // A flag is read as a number, and anything but 0 is true.
  void Read(const char* key, bool& field) const { field = JsonToDouble(Member(key), 0) != 0; }

 private:
  const nlohmann::json* Member(const char* key) const { return JsonMember(&object_, key); }

  const nlohmann::json& object_;
};

// Keys and fields don't always share a name, as with "hauteur_stack_sf" and StackHeightWNF. The
// keys belong to the document's format, so renaming a field mustn't change them.
void ReadRow(const RowReader& row, ProjectorRow& item) {
  row.Read("id_projector", item.IdProjector);
  row.Read("id_brand", item.IdBrand);
  row.Read("label", item.Label);
  row.Read("ref", item.Ref);
  row.Read("matrix_h", item.MatrixH);
  row.Read("matrix_v", item.MatrixV);
  row.Read("width", item.Width);
  row.Read("height", item.Height);
  row.Read("depth", item.Depth);
  row.Read("model_name", item.Model3DName);
  row.Read("stack_max", item.StackMaxWNF);
  row.Read("hauteur_stack_sf", item.StackHeightWNF);
  row.Read("chip_technology", item.IdChipTechnology);
  row.Read("chip_size_d", item.ChipSizeD);
  row.Read("chip_size_l", item.ChipSizeL);
  row.Read("lamp_type", item.IdLampType);
  row.Read("lumens_normal_iso", item.LumensNormalISO);
  row.Read("lumens_normal_ansi", item.LumensNormalANSI);
  row.Read("lumens_eco_iso", item.LumensEcoISO);
  row.Read("lumens_eco_ansi", item.LumensEcoANSI);
  row.Read("image_ratio_h", item.ImageRatioH);
  row.Read("image_ratio_v", item.ImageRatioV);
  row.Read("weight", item.Weight);
  row.Read("power_normal_220", item.PowerNormal220);
  row.Read("power_eco_220", item.PowerEco220);
  row.Read("has_quad_pixel_drive", item.HasQuadPixelDrive);
  row.Read("id_pbr_material", item.IdPbrMaterial);
  row.Read("refresh_rate", item.RefreshRate);
  row.Read("contrast_ratio", item.ContrastRatio);
  row.Read("v_inclination", item.VInclination);
  row.Read("h_inclination", item.HInclination);
  row.Read("power_strike_220", item.PowerStrike220);
  row.Read("id_chassis_color", item.IdChassisColor);
  row.Read("id_lens_mounting", item.IdLensMounting);
  row.Read("id_serie", item.IdSerie);
}

void ReadRow(const RowReader& row, LensRow& item) {
  row.Read("id_lens", item.IdLens);
  row.Read("ref", item.Ref);
  row.Read("label", item.Label);
  row.Read("model_name", item.Model3DName);
  row.Read("brand", item.IdBrand);
  row.Read("weight", item.Weight);
  row.Read("id_pbr_material", item.IdPbrMaterial);
  row.Read("id_lens_type", item.IdLensType);
  row.Read("min_f_value", item.MinFValue);
  row.Read("max_f_value", item.MaxFValue);
}

// The light losses come from the relation alone; unlike with a database file, there is no fallback
// to a loss given with the lens. No polygon is read either, so the image circle has no points.
void ReadRow(const RowReader& row, LensRelation& item) {
  row.Read("id_projo", item.IdProjector);
  row.Read("id_lens", item.IdLens);
  row.Read("commercial_ratio_min", item.CommercialRatioMin);
  row.Read("commercial_ratio_max", item.CommercialRatioMax);
  row.Read("formula_ratio_lw_sw", item.FormulaRatioLWSW);
  row.Read("formula_ratio_lt_sw", item.FormulaRatioLTSW);
  row.Read("formula_ratio_lw_l", item.FormulaRatioLWL);
  row.Read("formula_ratio_lt_l", item.FormulaRatioLTL);
  row.Read("is_default", item.IsDefault);
  row.Read("center_lens_x", item.CenterLensX);
  row.Read("center_lens_y", item.CenterLensY);
  row.Read("priority_lenses_range", item.PriorityLensesRange);
  row.Read("luminosity_loss_w", item.LuminosityLossW);
  row.Read("luminosity_loss_t", item.LuminosityLossT);
}

template <class Row, class ReadFields>
void ReadRows(const nlohmann::json& document, const char* section, std::vector<Row>& rows, ReadFields read) {
  const nlohmann::json* elements = JsonMember(&document, section);
  if (!elements || !elements->is_array()) return;
  // An upper bound, as elements that aren't objects are skipped below.
  rows.reserve(elements->size());
  for (const nlohmann::json& element : *elements) {
    // The row is made with its defaults first and then filled in place; the reference is good only
    // until the next row is added.
    if (element.is_object()) read(RowReader(element), rows.emplace_back());
  }
}

void ReadLookups(const nlohmann::json& document, const char* section, const char* id_key,
                 std::vector<LookupRow>& rows) {
  // Leaves parent_id at its default, which is why series, whose rows name a brand, are read by a
  // function of their own.
  ReadRows(document, section, rows, [id_key](const RowReader& row, LookupRow& item) {
    row.Read(id_key, item.id);
    row.Read("label", item.Label);
  });
}

}  // namespace

bool ImportCatalogueJson(ProjectorDatabase& catalogue, std::string_view text, std::string* message) {
  ClearCatalogue(catalogue);
  // ClearCatalogue keeps the path, so it has to be emptied separately.
  catalogue.path.clear();
  // With exceptions turned off, a malformed text gives a discarded value. That isn't an object, so
  // it ends in the same branch as a valid text such as "[1, 2]".
  const nlohmann::json document = nlohmann::json::parse(text, nullptr, false);
  if (!document.is_object()) {
    catalogue.status = 1;
    if (message) *message = "not a JSON object";
    return false;
  }

  ReadLookups(document, "brands", "id_brand", catalogue.Brands);
  ReadRows(document, "series", catalogue.Series, [](const RowReader& row, LookupRow& item) {
    row.Read("id_serie", item.id);
    row.Read("id_brand", item.parent_id);
    row.Read("label", item.Label);
  });
  ReadLookups(document, "chassis_colors", "id_chassis_color", catalogue.ChassisColor);
  ReadLookups(document, "lens_mountings", "id_lens_mounting", catalogue.LensMounting);
  ReadLookups(document, "chip_technologies", "id_chip_technology", catalogue.ChipTechnology);
  ReadLookups(document, "lamp_types", "id_lamp_type", catalogue.LampType);
  ReadLookups(document, "lens_types", "id_lens_type", catalogue.LensType);

  // An overloaded function can't be passed as a template argument; the generic lambda picks the
  // ReadRow that fits the row's type.
  const auto read_row = [](const RowReader& row, auto& item) { ReadRow(row, item); };
  ReadRows(document, "projectors", catalogue.Projectors, read_row);
  ReadRows(document, "lenses", catalogue.Lenses, read_row);
  ReadRows(document, "relations", catalogue.Relations, read_row);

  // Must follow the last section, as rows added later would be missing from the indexes.
  IndexCatalogueRows(catalogue);
  catalogue.loaded = true;
  return true;
}

}  // namespace quern
