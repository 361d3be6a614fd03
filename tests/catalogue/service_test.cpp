/*
 * Checks how the service picks a database file from a list of candidates, loads it and decides
 * when to load again. Each test works on its own copy of the sample, made in SetUp, and changes
 * its time, content or key between calls to RefreshProjectorDatabase. Comparing the returned
 * handles shows whether a new catalogue was loaded or the old one kept. The key, the shared
 * service and the current work outlive a test, so those that set them also reset them.
 */
#include "projectordatabase/catalogue/service.h"

#include <gmock/gmock.h>

#include <chrono>

#include "catalogue/sample_database.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/file/database_key.h"
#include "projectordatabase/install/database_candidates.h"

namespace quern {
namespace {

using testing::ElementsAre;

class ServiceTest : public testing::Test {
 protected:
  void SetUp() override {
    plain_ = folder_ / "plain.db";
    std::filesystem::copy_file(kSampleDatabase, plain_);
  }
  void TearDown() override { ClearDatabaseKey(); }

  // Major 2 gives 2000, which is 0x07D0, so bytes 62 and 63 become 0x07 and 0xD0. Only the lower
  // two bytes are written, which suffices up to major 65.
  std::filesystem::path WithSchemaMajor(std::uint8_t major) {
    const std::filesystem::path path = folder_ / ("schema" + std::to_string(major));
    Bytes bytes = ReadBytes(kSampleDatabase);
    const int user_version = 1000 * major;  // big-endian, at byte 60 of the file
    bytes[62] = static_cast<std::uint8_t>(user_version >> 8);
    bytes[63] = static_cast<std::uint8_t>(user_version);
    WriteFile(path, bytes);
    return path;
  }

  // Two seconds are added to the file's own time, so the change shows even where times are stored
  // coarsely, and each further call moves it again.
  static void Touch(const std::filesystem::path& path) {
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + std::chrono::seconds(2));
  }

  TemporaryFolder folder_;
  std::filesystem::path plain_;
  ProjectorDatabaseService service_;
};

TEST_F(ServiceTest, TakesTheFirstFileThatMayServe) {
  const std::filesystem::path encrypted = folder_ / "projectors.db.enc";
  WriteFile(encrypted, Encrypted(ReadBytes(kSampleDatabase)));
  const auto newer = WithSchemaMajor(2), newest = WithSchemaMajor(3);

  // An empty path, a missing file and a folder are passed over. The encrypted file is chosen
  // before the plain one although no key is set, so the choice doesn't depend on being able to
  // open it.
  EXPECT_EQ(ScanDatabaseCandidates({"", folder_ / "missing", folder_.path, encrypted, plain_}).chosen,
            encrypted);

  const DatabaseCandidateScan second = ScanDatabaseCandidates({newer, plain_});
  EXPECT_EQ(second.chosen, plain_);
  EXPECT_THAT(second.unsupported, ElementsAre(newer));

  const DatabaseCandidateScan none = ScanDatabaseCandidates({newer, newest});
  EXPECT_EQ(none.outcome, CandidateOutcome::kUnsupportedOnly);
  // With several unsupported files, the version reported is that of the first, not the highest.
  EXPECT_EQ(none.unsupported_version, (SchemaVersion{2, 0}));
  EXPECT_EQ(ScanDatabaseCandidates({}).outcome, CandidateOutcome::kNone);

  EXPECT_FALSE(DatabaseSchemaAcceptable(newer));
  EXPECT_TRUE(DatabaseSchemaAcceptable(folder_ / "missing"));
  EXPECT_EQ(LocalDatabaseVersion(plain_), "");
}

// Without candidates there is nothing to load. The first handle is still held after the reload and
// must stay usable, as callers may be working with the old catalogue. Removing the file gives
// null, not the last catalogue.
TEST_F(ServiceTest, LoadsAgainOnlyWhenTheFileChanges) {
  EXPECT_EQ(service_.RefreshProjectorDatabase(), nullptr);
  service_.SetDatabaseCandidates({plain_});
  const CatalogueHandle first = service_.RefreshProjectorDatabase();
  ASSERT_NE(first, nullptr);
  EXPECT_EQ(service_.RefreshProjectorDatabase(), first);
  EXPECT_EQ(service_.LoadedDatabasePath(), plain_);

  Touch(plain_);
  const CatalogueHandle second = service_.RefreshProjectorDatabase();
  ASSERT_NE(second, nullptr);
  EXPECT_NE(second, first);
  EXPECT_NE(FindProjector(*first, 1), nullptr);

  service_.DropLoadedDatabase();
  EXPECT_EQ(service_.LoadedDatabasePath(), "");
  EXPECT_NE(service_.RefreshProjectorDatabase(), second);

  std::filesystem::remove(plain_);
  EXPECT_EQ(service_.RefreshProjectorDatabase(), nullptr);
}

// The file doesn't change here, so a failed attempt has to be repeated when the key does. Once
// loaded, the catalogue no longer needs the key and survives its removal.
TEST_F(ServiceTest, TriesAnEncryptedFileAgainWithANewKey) {
  WriteFile(plain_, Encrypted(ReadBytes(kSampleDatabase)));
  service_.SetDatabaseCandidates({plain_});
  EXPECT_EQ(service_.RefreshProjectorDatabase(), nullptr);
  SetDatabaseKey(Bytes(kDatabaseKeyBytes, 1), kTestIv);
  EXPECT_EQ(service_.RefreshProjectorDatabase(), nullptr);
  SetDatabaseKey(kTestKey, kTestIv);
  const CatalogueHandle catalogue = service_.RefreshProjectorDatabase();
  ASSERT_NE(catalogue, nullptr);
  ClearDatabaseKey();
  EXPECT_EQ(service_.RefreshProjectorDatabase(), catalogue);
}

// A later candidate stands in for the unreadable first one, and a second refresh keeps it rather
// than loading anew. When the first file is replaced by a good one it takes its place again; Touch
// makes sure that its time differs.
TEST_F(ServiceTest, TakesTheNextFileInPlaceOfOneThatCannotBeLoaded) {
  const std::filesystem::path damaged = folder_ / "damaged";
  WriteFile(damaged, "no database");
  std::string log;
  service_.SetLog([&log](const std::string& line) { log += line; });
  service_.SetDatabaseCandidates({damaged, plain_});
  const CatalogueHandle catalogue = service_.RefreshProjectorDatabase();
  ASSERT_NE(catalogue, nullptr);
  EXPECT_EQ(catalogue->path, plain_);
  EXPECT_THAT(log, testing::HasSubstr(damaged.string() + " cannot be read"));
  EXPECT_EQ(service_.RefreshProjectorDatabase(), catalogue);

  std::filesystem::copy_file(plain_, damaged, std::filesystem::copy_options::overwrite_existing);
  Touch(damaged);
  EXPECT_EQ(service_.RefreshProjectorDatabase()->path, damaged);
}

// A database with an unreadable table is still served, so the log is where the loss shows.
TEST_F(ServiceTest, SaysThatADatabaseLacksRows) {
  WriteFile(plain_, DamagedSampleDatabase());
  std::string log;
  service_.SetLog([&log](const std::string& line) { log += line; });
  service_.SetDatabaseCandidates({plain_});
  EXPECT_NE(service_.RefreshProjectorDatabase(), nullptr);
  EXPECT_THAT(log, testing::HasSubstr("is damaged and lacks rows"));
}

TEST_F(ServiceTest, LooksAtTheFileOnceForAPieceOfWork) {
  // Static, so that the lambda can read it without capturing anything.
  static std::uint64_t work;
  work = 1;
  SetCurrentWork([] { return work; });
  SharedDatabaseService().SetDatabaseCandidates({plain_});
  const CatalogueHandle first = CurrentProjectorDatabase();
  ASSERT_NE(first, nullptr);
  // The file has changed, but the work number hasn't, so the handle stays the same and one piece
  // of work sees one catalogue. Dropping the database ends that even within the same work, and a
  // new number makes the service look at the file again.
  Touch(plain_);
  EXPECT_EQ(CurrentProjectorDatabase(), first);
  SharedDatabaseService().DropLoadedDatabase();  // as an update does that belongs to the same work
  const CatalogueHandle second = CurrentProjectorDatabase();
  EXPECT_NE(second, first);
  Touch(plain_);
  work = 2;
  EXPECT_NE(CurrentProjectorDatabase(), second);
  SetCurrentWork(nullptr);
  SharedDatabaseService().SetDatabaseCandidates({});
}

// Projector 0 can't be marked. The marks belong to the loaded catalogue, so the first call for
// projector 3 after a reload succeeds again.
TEST_F(ServiceTest, MarksAProjectorOncePerCatalogue) {
  service_.SetDatabaseCandidates({plain_});
  service_.RefreshProjectorDatabase();
  EXPECT_FALSE(service_.MarkProjectorPreloaded(0));
  EXPECT_TRUE(service_.MarkProjectorPreloaded(3));
  EXPECT_FALSE(service_.MarkProjectorPreloaded(3));
  Touch(plain_);
  service_.RefreshProjectorDatabase();
  EXPECT_TRUE(service_.MarkProjectorPreloaded(3));
}

TEST_F(ServiceTest, PreloadsEachModelOfTheOtherLenses) {
  service_.SetDatabaseCandidates({plain_});
  const CatalogueHandle catalogue = service_.RefreshProjectorDatabase();
  ASSERT_NE(catalogue, nullptr);
  // The lenses 7 to 12 share three models; lens 7 is the only other one with the model of lens 8.
  EXPECT_THAT(LensModelNamesOfProjector(*catalogue, 5, 8),
              ElementsAre("Short lens", "Standard lens", "Long lens"));
  // Projector 0 has no lenses, so the list is empty.
  EXPECT_THAT(LensModelNamesOfProjector(*catalogue, 0, 0), ElementsAre());
  EXPECT_EQ(PreloadLensModels(*catalogue, 5, 8), 3u);
}

}  // namespace
}  // namespace quern
