/*
 * Writes a case's accessories into a copy of the database, loads that copy as a catalogue and
 * translates between the case's ids and those the database gave out. The constructor does all the
 * writing and fills two maps, one for each direction; the const methods only read them. Callers
 * translate choices on the way in with ChoiceOfRow and put the case's ids back into an answer with
 * RestoreCaseAccessoryIds.
 */
#include "parity/catalogue/scratch_accessories.h"

#include <algorithm>
#include <limits>

#include "engine/lens/accessory_choice.h"
#include "parity/toolkit/scratch_files.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/writer/projector_database_writer.h"

namespace halvo::parity {
namespace {

// Ids that the case doesn't describe must not meet those of the database.
constexpr std::int32_t kForeignIds = 900000;

// Only a choice that decodes to a positive accessory id is translated and encoded again. Every
// other choice comes back unchanged, so special values survive the round trip.
template <class Translate>
std::int32_t TranslateChoice(std::int32_t choice, const Translate& translate) {
  const std::int32_t accessory = DecodeAccessoryChoice(choice);
  return accessory > 0 ? EncodeAccessoryChoice(translate(accessory)) : choice;
}

// Adds the rows of one accessory.
class LinkWriter {
 public:
  LinkWriter(quern::ProjectorDatabaseWriter& writer, quern::RowId brand, quern::RowId projector,
             quern::RowId lens)
      : writer_(writer), brand_(brand), projector_(projector), lens_(lens) {}

  // The accessory goes in first, because the frame, link and conflict rows all refer to its new
  // id. A conflict that is absent, zero or negative writes no row.
  quern::RowId Write(const json& link) {
    const std::string id = std::to_string(ToInteger(link.at("id_accessory")));
    const quern::RowId accessory = InsertAccessory(link, id);
    if (link.value("is_frame", false)) InsertFrame(link, id, accessory);
    Check(writer_.UpsertProjectorAccessory({projector_, accessory}, &error_), "link " + id);
    if (const std::int32_t conflict = IntegerOr(link, "conflict", 0); conflict > 0) {
      Check(writer_.UpsertRelationAccessoryConflict({projector_, lens_, accessory, conflict}, &error_),
            "conflict " + id);
    }
    return accessory;
  }

 private:
  quern::RowId InsertAccessory(const json& link, const std::string& id) {
    quern::AccessoryRow row;
    row.IdBrand = brand_;
    if (const std::string type = link.value("type_label", ""); !type.empty()) {
      row.IdAccessoryType = writer_.UpsertLookupRow("AccessoryType", type, &error_);
      Check(row.IdAccessoryType >= 0, "accessory type " + type);
    }
    row.Label = link.value("label", "");
    row.Ref = link.value("ref", "");
    const quern::RowId accessory = writer_.InsertAccessory(row, &error_);
    Check(accessory > 0, "accessory " + id);
    return accessory;
  }

  // Unlike an accessory type, an empty frame type label isn't skipped but looked up as it is, and
  // the id must be above 0.
  void InsertFrame(const json& link, const std::string& id, quern::RowId accessory) {
    const std::string label = link.value("frame_type_label", "");
    quern::AccessoryFrameRow frame;
    frame.IdAccessory = accessory;
    frame.IdFrameType = writer_.UpsertLookupRow("FrameType", label, &error_);
    Check(frame.IdFrameType > 0, "frame type " + label);
    Check(writer_.UpsertAccessoryFrame(frame, &error_), "frame " + id);
  }

  // Reads error_ in the body, after the writer call among the arguments has had its chance to fill
  // it.
  void Check(bool succeeded, const std::string& step) const { CheckScratchStep(succeeded, step, error_); }

  quern::ProjectorDatabaseWriter& writer_;
  const quern::RowId brand_;
  const quern::RowId projector_;
  const quern::RowId lens_;
  std::string error_;
};

}  // namespace

// The order matters: the rows must be in the file before it is loaded, and the writer is gone by
// then, as it is local to AddRows. The last step needs both the loaded catalogue and the maps.
ScratchAccessories::ScratchAccessories(const json& links) {
  const std::filesystem::path path = CopyDatabase();
  AddRows(path, links);
  catalogue_ = LoadScratchCatalogue(path);
  CheckReadBack(links);
}

void ScratchAccessories::AddRows(const std::filesystem::path& path, const json& links) {
  quern::ProjectorDatabaseWriter writer(path);
  std::string error;
  const auto check = [&](bool succeeded, const char* step) { CheckScratchStep(succeeded, step, error); };
  check(writer.OpenForWriting(&error), "open");
  const quern::RowId brand = writer.InsertBrand("ParityL7Brand", &error);
  check(brand > 0, "brand");

  quern::ProjectorRow projector;
  projector.IdBrand = brand;
  projector.Label = "ParityL7Projector";
  projector.Ref = "PL7";
  projector_ = writer.InsertProjector(projector, &error);
  check(projector_ > 0, "projector");

  quern::LensRow lens;
  lens.IdBrand = brand;
  lens.Label = "ParityL7Lens";
  lens.Ref = "PL7L";
  lens_ = writer.InsertLens(lens, &error);
  check(lens_ > 0, "lens");

  quern::LensRelation relation;
  relation.IdProjector = projector_;
  relation.IdLens = lens_;
  relation.IsDefault = true;
  check(writer.UpsertRelation(relation, &error), "relation");

  LinkWriter link_writer(writer, brand, projector_, lens_);
  for (const json& link : links) {
    const quern::RowId row = link_writer.Write(link);
    const auto case_id = ToInteger(link.at("id_accessory"));
    // If two links share an id, rows_ keeps the later row, while case_ids_ leads from either row
    // back to that id.
    rows_[case_id] = row;
    case_ids_[row] = case_id;
  }
}

void ScratchAccessories::CheckReadBack(const json& links) const {
  for (const json& link : links) {
    const auto* row = quern::FindAccessory(*catalogue_, RowOf(ToInteger(link.at("id_accessory"))));
    CheckScratchStep(row != nullptr, "accessory read back");
    const std::string label = link.value("type_label", "");
    // A missing type is right only when the case gave no label; otherwise the labels must match
    // exactly.
    const quern::LookupRow* type = quern::FindAccessoryType(*catalogue_, row->IdAccessoryType);
    CheckScratchStep(
        type ? type->Label == label : label.empty(),
        "type label \"" + label + "\" read back as \"" + (type ? type->Label : std::string("<none>")) + "\"");
  }
}

// An id that the case doesn't describe is moved up by 900000, so 7 becomes 900007. The cap keeps
// the sum within the integer: everything from 2146583647 up becomes 2147483647. Zero and negative
// ids stay as they are.
quern::RowId ScratchAccessories::RowOf(std::int32_t case_id) const {
  if (const auto row = rows_.find(case_id); row != rows_.end()) return row->second;
  constexpr std::int32_t kLastId = std::numeric_limits<std::int32_t>::max() - kForeignIds;
  return case_id > 0 ? std::min(case_id, kLastId) + kForeignIds : case_id;
}

// Undoes RowOf: described rows go through the map, and 900007 becomes 7 again. Ids above the cap
// come back as 2146583647.
std::int32_t ScratchAccessories::CaseIdOf(quern::RowId row) const {
  if (const auto case_id = case_ids_.find(row); case_id != case_ids_.end()) return case_id->second;
  return row > kForeignIds ? row - kForeignIds : row;
}

std::int32_t ScratchAccessories::ChoiceOfRow(std::int32_t case_choice) const {
  return TranslateChoice(case_choice, [this](std::int32_t id) { return RowOf(id); });
}

// Walks the whole answer and changes it in place, but only integers under the three known keys;
// bare integers in an array stay. Call it once per answer, as a restored id may equal some row's
// id and would be translated again.
void ScratchAccessories::RestoreCaseAccessoryIds(json& answer) const {
  if (answer.is_array()) {
    for (json& element : answer) RestoreCaseAccessoryIds(element);
  } else if (answer.is_object()) {
    for (auto& [key, value] : answer.items()) {
      if (!value.is_number_integer()) {
        RestoreCaseAccessoryIds(value);
      } else if (key == "id_accessory") {
        value = CaseIdOf(ToInteger(value));
      } else if (key == "value" || key == "frame_choice") {
        value = TranslateChoice(ToInteger(value), [this](std::int32_t id) { return CaseIdOf(id); });
      }
    }
  }
}

}  // namespace halvo::parity
