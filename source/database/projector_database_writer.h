// Changes the rows of a plain projector database file. A catalogue that is already loaded keeps its old rows.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "projectordatabase/file/sqlite.h"
#include "projectordatabase/records/rows.h"

namespace halvo {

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
  bool StepToDone(quern::DatabaseStatement statement, std::string* message = nullptr);
  bool BeginTransaction(std::string* message = nullptr);
  bool CommitTransaction(std::string* message = nullptr);
  bool RollbackTransaction(std::string* message = nullptr);

  std::int32_t InsertBrand(const std::string& label, std::string* message = nullptr);
  bool UpsertBrand(quern::RowId id, const std::string& label, std::string* message = nullptr);
  bool UpdateBrand(quern::RowId id, const std::string& label, std::string* message = nullptr);
  bool DeleteBrand(quern::RowId id, std::string* message = nullptr);

  std::int32_t InsertProjector(const quern::ProjectorRow& row, std::string* message = nullptr);
  bool UpdateProjector(quern::RowId id, const quern::ProjectorRow& row, std::string* message = nullptr);
  bool DeleteProjector(quern::RowId id, std::string* message = nullptr);

  std::int32_t InsertLens(const quern::LensRow& row, std::string* message = nullptr);
  bool UpdateLens(quern::RowId id, const quern::LensRow& row, std::string* message = nullptr);
  bool DeleteLens(quern::RowId id, std::string* message = nullptr);

  bool UpsertRelation(const quern::LensRelation& row, std::string* message = nullptr);
  bool UpdateRelation(quern::RowId projector, quern::RowId lens, const quern::LensRelation& row,
                      std::string* message = nullptr);
  bool DeleteRelation(quern::RowId projector, quern::RowId lens, std::string* message = nullptr);

  std::int32_t InsertAccessory(const quern::AccessoryRow& row, std::string* message = nullptr);
  bool UpsertAccessory(quern::RowId id, const quern::AccessoryRow& row, std::string* message = nullptr);
  bool UpdateAccessory(quern::RowId id, const quern::AccessoryRow& row, std::string* message = nullptr);
  bool DeleteAccessory(quern::RowId id, std::string* message = nullptr);

  bool UpsertRelationAccessory(const quern::RelationAccessoryRow& row, std::string* message = nullptr);
  bool DeleteRelationAccessory(quern::RowId projector, quern::RowId lens, quern::RowId accessory,
                               std::string* message = nullptr);
  bool UpsertProjectorAccessory(const quern::ProjectorAccessoryRow& row, std::string* message = nullptr);
  bool DeleteProjectorAccessory(quern::RowId projector, quern::RowId accessory,
                                std::string* message = nullptr);

  bool UpsertAccessoryFrame(const quern::AccessoryFrameRow& row, std::string* message = nullptr);
  bool DeleteAccessoryFrame(quern::RowId accessory, std::string* message = nullptr);
  bool UpsertRelationAccessoryConflict(const quern::AccessoryConflictRow& row,
                                       std::string* message = nullptr);
  bool DeleteRelationAccessoryConflict(quern::RowId projector, quern::RowId lens, quern::RowId accessory,
                                       std::string* message = nullptr);

  // The id of the row with that label in one of the small tables of labels; inserts it when there is none.
  // Brands and series have operations and owners of their own, and are refused.
  std::int32_t UpsertLookupRow(const std::string& table, const std::string& label,
                               std::string* message = nullptr);

 private:
  std::filesystem::path path_;
  quern::DatabaseConnection database_;
};

}  // namespace halvo
