// Changes the rows of a plain projector database file. A catalogue that is already loaded keeps its old rows.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <variant>
#include <vector>

#include "projectordatabase/file/sqlite.h"
#include "projectordatabase/records/rows.h"

namespace quern {

using DatabaseValue =
    std::variant<std::monostate, std::int64_t, double, std::string, Bytes>;  // the first is NULL

struct DatabaseField {
  std::string column;
  DatabaseValue value;
};
using DatabaseRow = std::vector<DatabaseField>;

// For one thread at a time. Every operation takes a place for the reason of a failure, which success leaves
// alone; those that return an id return -1 on failure. Changing or deleting a row that isn't there succeeds.
// An upsert replaces the whole row: what refers to the old one and is deleted with it, is deleted.
class ProjectorDatabaseWriter {
 public:
  explicit ProjectorDatabaseWriter(std::filesystem::path path);
  ~ProjectorDatabaseWriter();
  ProjectorDatabaseWriter(const ProjectorDatabaseWriter&) = delete;
  ProjectorDatabaseWriter& operator=(const ProjectorDatabaseWriter&) = delete;

  // Creates a missing file, and brings the tables of an older one up to date.
  bool OpenForWriting(std::string* message = nullptr);
  void CloseWriter();

  bool ExecSql(const std::string& sql, std::string* message = nullptr);
  // Runs a statement that returns no rows. It is finalized in any case.
  bool StepToDone(DatabaseStatement statement, std::string* message = nullptr);
  bool BeginTransaction(std::string* message = nullptr);
  bool CommitTransaction(std::string* message = nullptr);
  bool RollbackTransaction(std::string* message = nullptr);

  std::int32_t InsertBrand(const std::string& label, std::string* message = nullptr);
  bool UpsertBrand(RowId id, const std::string& label, std::string* message = nullptr);
  bool UpdateBrand(RowId id, const std::string& label, std::string* message = nullptr);
  bool DeleteBrand(RowId id, std::string* message = nullptr);

  std::int32_t InsertProjector(const ProjectorRow& row, std::string* message = nullptr);
  bool UpdateProjector(RowId id, const ProjectorRow& row, std::string* message = nullptr);
  bool DeleteProjector(RowId id, std::string* message = nullptr);

  std::int32_t InsertLens(const LensRow& row, std::string* message = nullptr);
  bool UpdateLens(RowId id, const LensRow& row, std::string* message = nullptr);
  bool DeleteLens(RowId id, std::string* message = nullptr);

  bool UpsertRelation(const LensRelation& row, std::string* message = nullptr);
  bool UpdateRelation(RowId projector, RowId lens, const LensRelation& row, std::string* message = nullptr);
  bool DeleteRelation(RowId projector, RowId lens, std::string* message = nullptr);

  std::int32_t InsertAccessory(const AccessoryRow& row, std::string* message = nullptr);
  bool UpsertAccessory(RowId id, const AccessoryRow& row, std::string* message = nullptr);
  bool UpdateAccessory(RowId id, const AccessoryRow& row, std::string* message = nullptr);
  bool DeleteAccessory(RowId id, std::string* message = nullptr);

  bool UpsertRelationAccessory(const RelationAccessoryRow& row, std::string* message = nullptr);
  bool DeleteRelationAccessory(RowId projector, RowId lens, RowId accessory, std::string* message = nullptr);
  bool UpsertProjectorAccessory(const ProjectorAccessoryRow& row, std::string* message = nullptr);
  bool DeleteProjectorAccessory(RowId projector, RowId accessory, std::string* message = nullptr);

  bool UpsertAccessoryFrame(const AccessoryFrameRow& row, std::string* message = nullptr);
  bool DeleteAccessoryFrame(RowId accessory, std::string* message = nullptr);
  bool UpsertRelationAccessoryConflict(const AccessoryConflictRow& row, std::string* message = nullptr);
  bool DeleteRelationAccessoryConflict(RowId projector, RowId lens, RowId accessory,
                                       std::string* message = nullptr);

  // The id of the row with that label in one of the small tables of labels; inserts it when there is none.
  // Brands and series have operations and owners of their own, and are refused.
  std::int32_t UpsertLookupRow(const std::string& table, const std::string& label,
                               std::string* message = nullptr);

  // Rows of any table that the file has, with the columns that it has. A row that is there already gets the
  // given values, and what refers to it stays. To delete a row takes its keys and nothing else.
  bool PutRow(const std::string& table, const DatabaseRow& row, std::string* message = nullptr);
  bool DeleteRow(const std::string& table, const DatabaseRow& keys, std::string* message = nullptr);

 private:
  std::filesystem::path path_;
  DatabaseConnection database_;
};

}  // namespace quern
