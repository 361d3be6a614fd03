/*
 * Reads a catalogue from a SQLite file of any supported age. LoadProjectorDatabase clears the
 * catalogue, has LoadCatalogueTables check the schema and copy table after table, then builds the
 * indexes and adds the manifest. All tables are read through one Source, which prepares the
 * statements, appends the rows and remembers the first damage. Tables whose columns changed over
 * time have a list of column sets, tried from newest to oldest until one prepares. Lenses must be
 * read before relations, because older files keep the light loss with the lens and ReadRelations
 * passes it on.
 */
#include "projectordatabase/catalogue/loader.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <system_error>
#include <unordered_map>
#include <utility>
#include <vector>

#include "projectordatabase/file/database_file.h"
#include "projectordatabase/file/sqlite.h"
#include "projectordatabase/install/database_candidates.h"
#include "text/numbers.h"

namespace quern {
namespace {

// The columns of the row that a statement stands on.
class Columns {
 public:
  explicit Columns(sqlite3_stmt* statement) : statement_(statement) {}

  // SQLite defines the type only as long as the column hasn't been converted, so this has to be
  // asked before the value is read.
  bool IsNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }
  // SQLite turns a null into 0 here.
  std::int32_t Int(int column) const { return sqlite3_column_int(statement_, column); }
  std::int32_t Int(int column, std::int32_t when_null) const {
    return IsNull(column) ? when_null : Int(column);
  }
  double Real(int column, double when_null) const {
    return IsNull(column) ? when_null : sqlite3_column_double(statement_, column);
  }
  std::string Text(int column) const {
    // The text must be fetched before its length, as fetching may convert the value and so change
    // the length. The copy is needed because SQLite's pointer dies with the next step.
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
    return text ? std::string(text, sqlite3_column_bytes(statement_, column)) : std::string();
  }

 private:
  sqlite3_stmt* statement_;
};

// The file, and the first thing that was found wrong with it.
class Source {
 public:
  explicit Source(sqlite3* database) : database_(database) {}

  const std::string& Damage() const { return damage_; }

  // Null when the file lacks the table or one of the columns.
  DatabaseStatement Prepare(const std::string& select) {
    DatabaseStatement statement = PrepareStatement(database_, select);
    // SQLITE_ERROR is what a missing table or column gives, which is normal for an older file. Any
    // other code, such as that of a corrupt page, means damage.
    if (!statement && sqlite3_errcode(database_) != SQLITE_ERROR) NoteDamage();
    return statement;
  }

  // Appends a row for each row of the statement; a null statement has none. What was read before the rows
  // break off stays.
  template <class Row, class ReadRow>
  void ReadRows(const DatabaseStatement& statement, std::vector<Row>& rows, ReadRow read) {
    if (!statement) return;
    const Columns columns(statement.get());
    int step;
    while ((step = sqlite3_step(statement.get())) == SQLITE_ROW) read(columns, rows.emplace_back());
    // Anything but SQLITE_DONE means that the rows broke off. Loading goes on with the other
    // tables, and the message ends up in the catalogue's damage.
    if (step != SQLITE_DONE) NoteDamage();
  }

 private:
  void NoteDamage() {
    // Only the first message is kept. It is copied at once, since the next call on the connection
    // may replace it.
    if (damage_.empty()) damage_ = sqlite3_errmsg(database_);
  }

  sqlite3* database_;
  std::string damage_;
};

// A table that the file lacks leaves its list empty, without damage.
template <class Row, class ReadRow>
void ReadTable(Source& source, const char* select, std::vector<Row>& rows, ReadRow read) {
  source.ReadRows(source.Prepare(select), rows, read);
}

void ReadLookups(Source& source, const char* select, std::vector<LookupRow>& rows) {
  ReadTable(source, select, rows, [](const Columns& columns, LookupRow& row) {
    row.id = columns.Int(0);
    row.Label = columns.Text(1);
  });
}

// Files of every age are read: the newest columns are tried first, and a column that the file doesn't have
// makes the statement fail to prepare.

constexpr int kAbsent = -1;

// What differs between the ages of the projector table: two column names, the extra columns, and
// where each of these stands in the result. Numbers count from 0; the fixed part of the statement
// takes 0 to 31, so extra columns begin at 32.
struct ProjectorColumns {
  const char* stack_max;
  const char* stack_height;
  const char* newer;
  int chassis_color;
  int lens_mounting;
  int series;
};

// The richest set must come first: a newer file would satisfy a poorer one as well and silently
// lose its extra columns. A number depends on the set, as IdLensMounting is column 33 after
// IdChassisColor but 32 when it stands alone.
constexpr ProjectorColumns kProjectorColumns[] = {
    {"StackMaxWNF", "StackHeightWNF", ", IdChassisColor, IdLensMounting, IdSerie", 32, 33, 34},
    {"StackMaxWNF", "StackHeightWNF", ", IdChassisColor, IdLensMounting", 32, 33, kAbsent},
    {"StackMaxWNF", "StackHeightWNF", ", IdLensMounting", kAbsent, 32, kAbsent},
    {"StackMaxWNF", "StackHeightWNF", "", kAbsent, kAbsent, kAbsent},
    {"StackMax", "HauteurStackSF", "", kAbsent, kAbsent, kAbsent},
};

// The two stack columns keep their places, 10 and 31, under either name, so ReadProjector needs no
// case for them. A new column belongs at the end, in the newer part; put anywhere else, it would
// shift the numbers there.
std::string ProjectorSelect(const ProjectorColumns& set) {
  return std::string(
             "SELECT IdProjector, IdBrand, Label, Ref, MatrixH, MatrixV, Width, Height, Depth, "
             "Model3DName, ") +
         set.stack_max +
         ", IdChipTechnology, ChipSizeD, IdLampType, LumensNormalISO, LumensNormalANSI, LumensEcoISO, "
         "LumensEcoANSI, ImageRatioH, ImageRatioV, Weight, PowerNormal220, PowerEco220, HasQuadPixelDrive, "
         "IdPbrMaterial, RefreshRate, ContrastRatio, VInclination, HInclination, PowerStrike220, "
         "ChipSizeL, " +
         set.stack_height + set.newer + " FROM Projectors ORDER BY Ref";
}

// The numbers follow the order in ProjectorSelect. A null becomes -1 for values such as lumens,
// weight and power, which keeps it apart from a real 0; for the dimensions and image ratios it
// becomes 0.
void ReadProjector(const Columns& columns, const ProjectorColumns& set, ProjectorRow& row) {
  row.IdProjector = columns.Int(0);
  row.IdBrand = columns.Int(1);
  row.Label = columns.Text(2);
  row.Ref = columns.Text(3);
  row.MatrixH = columns.Int(4);
  row.MatrixV = columns.Int(5);
  row.Width = columns.Real(6, 0);
  row.Height = columns.Real(7, 0);
  row.Depth = columns.Real(8, 0);
  row.Model3DName = columns.Text(9);
  row.StackMaxWNF = columns.Int(10);
  row.IdChipTechnology = columns.Text(11);
  row.ChipSizeD = columns.Real(12, -1);
  row.IdLampType = columns.Text(13);
  row.LumensNormalISO = columns.Real(14, -1);
  row.LumensNormalANSI = columns.Real(15, -1);
  row.LumensEcoISO = columns.Real(16, -1);
  row.LumensEcoANSI = columns.Real(17, -1);
  row.ImageRatioH = columns.Real(18, 0);
  row.ImageRatioV = columns.Real(19, 0);
  row.Weight = columns.Real(20, -1);
  row.PowerNormal220 = columns.Real(21, -1);
  row.PowerEco220 = columns.Real(22, -1);
  row.HasQuadPixelDrive = columns.Int(23) != 0;
  row.IdPbrMaterial = columns.Int(24);
  row.RefreshRate = columns.Real(25, -1);
  row.ContrastRatio = columns.Int(26, -1);
  row.VInclination = columns.Real(27, -1);
  row.HInclination = columns.Real(28, -1);
  row.PowerStrike220 = columns.Real(29, -1);
  row.ChipSizeL = columns.Real(30, -1);
  row.StackHeightWNF = columns.Real(31, -1);
  // A column that the file lacks leaves the row's default, while a null in a column that exists
  // gives 0.
  if (set.chassis_color != kAbsent) row.IdChassisColor = columns.Int(set.chassis_color);
  if (set.lens_mounting != kAbsent) row.IdLensMounting = columns.Int(set.lens_mounting);
  if (set.series != kAbsent) row.IdSerie = columns.Int(set.series);
}

void ReadProjectors(Source& source, std::vector<ProjectorRow>& rows) {
  for (const ProjectorColumns& set : kProjectorColumns) {
    const DatabaseStatement statement = source.Prepare(ProjectorSelect(set));
    if (!statement) continue;
    source.ReadRows(statement, rows,
                    [&set](const Columns& columns, ProjectorRow& row) { ReadProjector(columns, set, row); });
    // Stops at the first set that prepares, even if it gave no rows. Going on would append the
    // same projectors again from the poorer sets.
    return;
  }
}

// How much light a lens takes at its wide and its tele end. Older files have it with the lens, newer ones
// with each relation.
struct LensLoss {
  double wide = -1;
  double tele = -1;
};
using LensLosses = std::unordered_map<RowId, LensLoss>;

// The fixed columns are 0 to 6, so the additional ones begin at 7. A lens without a Ref is sorted
// by its Label.
DatabaseStatement PrepareLensSelect(Source& source, const std::string& more_columns) {
  return source.Prepare("SELECT IdLens, Ref, Label, Model3DName, IdBrand, Weight, IdPbrMaterial" +
                        more_columns + " FROM Lenses ORDER BY COALESCE(Ref, Label)");
}

LensLosses ReadLenses(Source& source, std::vector<LensRow>& rows) {
  // The three typed columns are 7 to 9, so losses begin at 10. With all three loss columns the
  // wide end is 10, the tele end 11 and the single loss 12; where only the single loss exists, it
  // is 10.
  constexpr struct {
    const char* columns;
    bool typed;
    int wide_loss;  // the tele end's is the next column
    int loss;
  } kSets[] = {
      {", IdLensType, MinFValue, MaxFValue, LuminosityLossW, LuminosityLossT, LuminosityLoss", true, 10, 12},
      {", IdLensType, MinFValue, MaxFValue, LuminosityLossW, LuminosityLossT", true, 10, kAbsent},
      {", IdLensType, MinFValue, MaxFValue, LuminosityLoss", true, kAbsent, 10},
      {", IdLensType, MinFValue, MaxFValue", true, kAbsent, kAbsent},
      {"", false, kAbsent, kAbsent},
  };
  LensLosses losses;
  for (const auto& set : kSets) {
    const DatabaseStatement statement = PrepareLensSelect(source, set.columns);
    if (!statement) continue;
    source.ReadRows(statement, rows, [&](const Columns& columns, LensRow& row) {
      row.IdLens = columns.Int(0);
      row.Ref = columns.Text(1);
      row.Label = columns.Text(2);
      row.Model3DName = columns.Text(3);
      row.IdBrand = columns.Int(4);
      row.Weight = columns.Real(5, -1);
      row.IdPbrMaterial = columns.Int(6);
      if (set.typed) {
        row.IdLensType = columns.Int(7);
        row.MinFValue = columns.Real(8, 0);
        row.MaxFValue = columns.Real(9, 0);
      }
      if (set.loss != kAbsent) row.LuminosityLoss = columns.Real(set.loss, 0);
      LensLoss loss;
      if (set.wide_loss != kAbsent)
        loss = {columns.Real(set.wide_loss, -1), columns.Real(set.wide_loss + 1, -1)};
      // A single loss stands for both ends if neither has its own: 0.2 gives 0.2 and 0.2. If just
      // one end is known, the other stays at -1. A single loss of 0 may come from a null, so it
      // isn't carried over.
      if (loss.wide < 0 && loss.tele < 0 && row.LuminosityLoss > 0)
        loss = {row.LuminosityLoss, row.LuminosityLoss};
      // Lenses without any known loss get no entry, and their relations then keep -1.
      if (loss.wide >= 0 || loss.tele >= 0) losses[row.IdLens] = loss;
    });
    break;
  }
  return losses;
}

// The fixed columns are 0 to 11, so the priority is 12 and the losses are 13 and 14.
DatabaseStatement PrepareRelationSelect(Source& source, const std::string& more_columns) {
  return source.Prepare(
      "SELECT IdProjector, IdLens, CommercialRatioMin, CommercialRatioMax, FormulaRatioLWSW, "
      "FormulaRatioLTSW, FormulaRatioLWL, FormulaRatioLTL, ImageCirclePolygon, IsDefault, "
      "CenterLensX, CenterLensY" +
      more_columns + " FROM Relations ORDER BY IdProjector, IdLens");
}

void ReadRelations(Source& source, const LensLosses& lens_losses, std::vector<LensRelation>& rows) {
  constexpr struct {
    const char* columns;
    bool priority;
    bool losses;
  } kSets[] = {{", PriorityLensesRange, LuminosityLossW, LuminosityLossT", true, true},
               {", PriorityLensesRange", true, false},
               {"", false, false}};
  for (const auto& set : kSets) {
    const DatabaseStatement statement = PrepareRelationSelect(source, set.columns);
    if (!statement) continue;
    source.ReadRows(statement, rows, [&](const Columns& columns, LensRelation& row) {
      row.IdProjector = columns.Int(0);
      row.IdLens = columns.Int(1);
      row.CommercialRatioMin = columns.Real(2, 0);
      row.CommercialRatioMax = columns.Real(3, 0);
      row.FormulaRatioLWSW = columns.Text(4);
      row.FormulaRatioLTSW = columns.Text(5);
      row.FormulaRatioLWL = columns.Text(6);
      row.FormulaRatioLTL = columns.Text(7);
      row.ImageCirclePolygon = columns.Text(8);
      row.IsDefault = columns.Int(9) != 0;
      row.CenterLensX = columns.Real(10, 0);
      row.CenterLensY = columns.Real(11, 0);
      // A null and a negative value both become 0.
      if (set.priority) row.PriorityLensesRange = std::max(columns.Int(12), 0);
      LensLoss loss;
      // Where the relation has loss columns they alone decide, even when they are null. The lens
      // is asked only if the file doesn't have those columns.
      if (set.losses) {
        loss = {columns.Real(13, -1), columns.Real(14, -1)};
      } else if (const auto found = lens_losses.find(row.IdLens); found != lens_losses.end()) {
        loss = found->second;
      }
      row.LuminosityLossW = loss.wide;
      row.LuminosityLossT = loss.tele;
    });
    return;
  }
}

// Takes the points out of a polygon's text, such as [{"x":0.5,"y":0.25},...], while it is parsed: a catalogue
// has tens of thousands. A point without an x or a y is left out.
class PolygonReader : public nlohmann::json_sax<nlohmann::json> {
 public:
  explicit PolygonReader(std::vector<CirclePoint>& points) : points_(points) {}

  bool start_array(std::size_t) override { return Open(); }
  bool end_array() override { return Close(); }
  bool start_object(std::size_t) override {
    // The depth is tested before Open raises it. Without the reset, a point that lacks its y would
    // inherit the one of the point before.
    if (depth_ == kPointDepth - 1) x_ = y_ = std::nullopt;
    return Open();
  }
  bool end_object() override {
    if (depth_ == kPointDepth && x_ && y_) points_.push_back({*x_, *y_});
    return Close();
  }
  bool key(std::string& name) override {
    // Any other key sets null, so that its value is dropped by Take.
    if (depth_ == kPointDepth) coordinate_ = name == "x" ? &x_ : name == "y" ? &y_ : nullptr;
    return true;
  }
  bool number_integer(std::int64_t value) override { return Take(static_cast<double>(value)); }
  bool number_unsigned(std::uint64_t value) override { return Take(static_cast<double>(value)); }
  bool number_float(double value, const std::string&) override { return Take(value); }
  bool string(std::string& text) override {
    // A quoted "0.5" counts as 0.5, and a text that doesn't begin with a number as 0.
    const auto number = ReadLeadingNumber(text);
    return Take(number ? number->value : 0);
  }
  bool boolean(bool value) override { return Take(value); }
  // The coordinate stays unset, so the point is left out.
  bool null() override { return true; }
  bool binary(nlohmann::json::binary_t&) override { return true; }
  bool parse_error(std::size_t, const std::string&, const nlohmann::json::exception&) override {
    // Points taken before the fault go too, so a text that is cut off gives no polygon instead of
    // a part of one.
    points_.clear();
    return false;
  }

 private:
  static constexpr int kPointDepth = 2;

  bool Open() {
    ++depth_;
    return true;
  }
  bool Close() {
    --depth_;
    return true;
  }
  bool Take(double value) {
    if (depth_ == kPointDepth && coordinate_) *coordinate_ = value;
    return true;
  }

  std::vector<CirclePoint>& points_;
  int depth_ = 0;
  std::optional<double> x_, y_;
  std::optional<double>* coordinate_ = nullptr;
};

// A text that isn't JSON has no points.
void ParseImageCircles(std::vector<LensRelation>& relations) {
  for (LensRelation& relation : relations) {
    if (relation.ImageCirclePolygon.empty()) continue;
    // Each relation needs a new reader, because depth and coordinates carry over from one call to
    // the next. The result of the parse isn't needed, as a failure has already emptied the points.
    PolygonReader reader(relation.ImageCirclePoints);
    nlohmann::json::sax_parse(relation.ImageCirclePolygon, &reader);
  }
}

void ReadAccessoryFrames(Source& source, std::vector<AccessoryFrameRow>& rows) {
  // Older files have one limit for both ways of mounting. Selecting StackMax twice keeps the
  // column numbers equal: a limit of 4 is read as 4 for the table and 4 for the ceiling.
  constexpr struct {
    const char* columns;
    bool old_types;
  } kSets[] = {{"IdFrameType, StackMaxTableMount, StackMaxCeilingMount", false},
               {"IdFrameType, StackMax, StackMax", false},
               {"FrameType, StackMax, StackMax", true}};
  for (const auto& set : kSets) {
    const DatabaseStatement statement =
        source.Prepare(std::string("SELECT IdAccessory, ") + set.columns +
                       ", StackHeight FROM AccessoryFrame ORDER BY IdAccessory");
    if (!statement) continue;
    source.ReadRows(statement, rows, [&set](const Columns& columns, AccessoryFrameRow& row) {
      row.IdAccessory = columns.Int(0);
      row.IdFrameType = columns.Int(1);
      if (set.old_types)
        row.IdFrameType = row.IdFrameType == 2 ? 1 : 2;  // they were numbered the other way round
      row.StackMaxTableMount = columns.Int(2, -1);
      row.StackMaxCeilingMount = columns.Int(3, -1);
      row.StackHeight = columns.Real(4, -1);
    });
    return;
  }
}

// A null roughness or metalness becomes -1 and a null emissive intensity 1, while a null texture
// id becomes 0.
void ReadMaterial(const Columns& columns, PbrMaterialRow& row) {
  row.IdPbrMaterial = columns.Int(0);
  row.Label = columns.Text(1);
  row.AlbedoTextureId = columns.Int(2);
  row.AlbedoColor = columns.Text(3);
  row.NormalTextureId = columns.Int(4);
  row.RoughnessTextureId = columns.Int(5);
  row.RoughnessValue = columns.Real(6, -1);
  row.MetalnessTextureId = columns.Int(7);
  row.MetalnessValue = columns.Real(8, -1);
  row.OcclusionTextureId = columns.Int(9);
  row.EmissiveTextureId = columns.Int(10);
  row.EmissiveColor = columns.Text(11);
  row.EmissiveIntensity = columns.Real(12, 1);
}

void ReadLookupTables(Source& source, ProjectorDatabase& catalogue) {
  ReadLookups(source, "SELECT IdBrand, Label FROM Brands ORDER BY Label", catalogue.Brands);
  ReadLookups(source, "SELECT IdChassisColor, Label FROM ChassisColor ORDER BY Label",
              catalogue.ChassisColor);
  ReadLookups(source, "SELECT IdLensMounting, Label FROM LensMounting ORDER BY Label",
              catalogue.LensMounting);
  ReadTable(source, "SELECT IdSerie, IdBrand, Label FROM Series ORDER BY Label", catalogue.Series,
            [](const Columns& columns, LookupRow& row) {
              // The values go into the fields in the order in which the row type declares them,
              // here id, parent and label; reordering the fields would mix them up.
              row = {columns.Int(0), columns.Int(1), columns.Text(2)};
            });
  ReadLookups(source, "SELECT IdChipTechnology, Label FROM ChipTechnology ORDER BY Label",
              catalogue.ChipTechnology);
  ReadLookups(source, "SELECT IdLampType, Label FROM LampType ORDER BY Label", catalogue.LampType);
  ReadLookups(source, "SELECT IdLensType, Label FROM LensType ORDER BY Label", catalogue.LensType);
  ReadLookups(source, "SELECT IdAccessoryType, Label FROM AccessoryType ORDER BY Label",
              catalogue.AccessoryType);
  ReadLookups(source, "SELECT IdFrameType, Label FROM FrameType ORDER BY IdFrameType", catalogue.FrameType);
}

void ReadAccessories(Source& source, ProjectorDatabase& catalogue) {
  ReadTable(source,
            "SELECT IdAccessory, Label, Ref, IdAccessoryType, IdBrand, Model3DName, IdPbrMaterial, Weight "
            "FROM Accessories ORDER BY Label",
            catalogue.Accessories, [](const Columns& columns, AccessoryRow& row) {
              row = {columns.Int(0), columns.Text(1), columns.Text(2), columns.Int(3),
                     columns.Int(4), columns.Text(5), columns.Int(6),  columns.Real(7, -1)};
            });
  ReadTable(source,
            "SELECT IdProjector, IdLens, IdAccessory FROM RelationAccessories "
            "ORDER BY IdProjector, IdLens, IdAccessory",
            catalogue.RelationAccessories, [](const Columns& columns, RelationAccessoryRow& row) {
              row = {columns.Int(0), columns.Int(1), columns.Int(2)};
            });
  ReadTable(source,
            "SELECT IdProjector, IdAccessory FROM ProjectorAccessories ORDER BY IdProjector, IdAccessory",
            catalogue.ProjectorAccessories, [](const Columns& columns, ProjectorAccessoryRow& row) {
              row = {columns.Int(0), columns.Int(1)};
            });
  ReadAccessoryFrames(source, catalogue.AccessoryFrame);
  ReadTable(source,
            "SELECT IdProjector, IdLens, IdAccessory, ConflictType FROM RelationAccessoryConflict "
            "ORDER BY IdProjector, IdLens, IdAccessory",
            catalogue.RelationAccessoryConflict, [](const Columns& columns, AccessoryConflictRow& row) {
              row = {columns.Int(0), columns.Int(1), columns.Int(2), columns.Int(3)};
            });
}

void ReadMaterials(Source& source, ProjectorDatabase& catalogue) {
  ReadTable(source,
            "SELECT IdPbrMaterial, Label, AlbedoTextureId, AlbedoColor, NormalTextureId, RoughnessTextureId, "
            "RoughnessValue, MetalnessTextureId, MetalnessValue, OcclusionTextureId, EmissiveTextureId, "
            "EmissiveColor, EmissiveIntensity FROM PbrMaterial ORDER BY IdPbrMaterial",
            catalogue.PbrMaterial, ReadMaterial);
  // Sorted by slot within a model, an order that the index of model slots keeps.
  ReadTable(source,
            "SELECT Model3DName, SlotIndex, SlotName, IdPbrMaterial, IdPbrMaterialOn FROM Model3DMaterial "
            "ORDER BY Model3DName, SlotIndex",
            catalogue.Model3DMaterial, [](const Columns& columns, Model3DMaterialRow& row) {
              row = {columns.Text(0), columns.Int(1), columns.Text(2), columns.Int(3), columns.Int(4)};
            });
}

// Nothing when the tables cannot be read at all: a damaged file mustn't pass for an empty catalogue.
std::optional<SchemaVersion> ReadSchemaVersion(sqlite3* database) {
  const auto user_version = ReadUserVersion(database);
  // Preparing a statement makes SQLite read the schema, which fails on a file whose tables are
  // unreadable.
  if (!user_version || !PrepareStatement(database, "SELECT 1 FROM sqlite_master")) return std::nullopt;
  return SchemaVersionOf(*user_version);
}

std::int32_t StatusOfUnreadable(const std::filesystem::path& path) {
  std::error_code error;
  // Status 1 is for a file that is missing or is plain SQLite and still couldn't be read, and 3
  // for one that exists but isn't plain SQLite.
  return !std::filesystem::exists(path, error) || IsPlainSqliteFile(path) ? 1 : 3;
}

bool LoadCatalogueTables(ProjectorDatabase& catalogue) {
  const DatabaseConnection database = OpenDatabaseInMemory(catalogue.path);
  const auto schema = database ? ReadSchemaVersion(database.get()) : std::nullopt;
  if (!schema) {
    catalogue.status = StatusOfUnreadable(catalogue.path);
    return false;
  }
  // Stored before the check, so that the version is known even when the file is refused with
  // status 2.
  catalogue.schema = *schema;
  if (catalogue.schema.major != kSchemaMajor) {
    catalogue.status = 2;
    return false;
  }
  // One transaction for all tables, so that they fit each other while somebody writes. Closing
  // the connection ends it.
  sqlite3_exec(database.get(), "BEGIN", nullptr, nullptr, nullptr);
  Source source(database.get());
  ReadLookupTables(source, catalogue);
  ReadProjectors(source, catalogue.Projectors);
  const LensLosses losses = ReadLenses(source, catalogue.Lenses);
  ReadRelations(source, losses, catalogue.Relations);
  ParseImageCircles(catalogue.Relations);
  ReadAccessories(source, catalogue);
  ReadMaterials(source, catalogue);
  // Damage isn't a failure: the rows that could be read stay, and the load still succeeds.
  catalogue.damage = source.Damage();
  return true;
}

}  // namespace

bool LoadProjectorDatabase(ProjectorDatabase& catalogue) {
  ClearCatalogue(catalogue);
  // On failure the lists are empty, loaded stays false and the status tells why.
  if (!LoadCatalogueTables(catalogue)) return false;
  IndexCatalogueRows(catalogue);
  DatabaseManifest manifest;
  // The manifest is optional. It is read into a local one first, so a failed attempt leaves the
  // catalogue's at its defaults.
  if (ReadManifest(ManifestPathBeside(catalogue.path), manifest)) catalogue.manifest = std::move(manifest);
  catalogue.loaded = true;
  return true;
}

std::filesystem::path DefaultProjectorDatabasePath() {
  // The macro has to be a string literal, as the compiler joins it with the text after it.
  return QUERN_SOURCE_ROOT "/data/db/projectors.db";
}

}  // namespace quern
