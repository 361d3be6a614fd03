/*
 * Checks the way from a database file to a connection that reads it from memory, through
 * decryption and unpacking, together with the key and the container format this rests on. The
 * fixture sets the test key before each of its tests and clears it afterwards, as the key is
 * shared state that some tests change. The files are made from one sample with ten projectors, or
 * from small byte patterns, in a temporary folder. Where a function gives a reason for refusing,
 * the exact text is compared.
 */
#include "projectordatabase/file/database_file.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "catalogue/sample_database.h"
#include "projectordatabase/file/packed_database.h"

namespace quern {
namespace {

int CountProjectors(sqlite3* database) {
  const DatabaseStatement query = PrepareStatement(database, "SELECT count(*) FROM Projectors");
  // A query that fails gives -1, which can't be mistaken for an empty table.
  return query && sqlite3_step(query.get()) == SQLITE_ROW ? sqlite3_column_int(query.get(), 0) : -1;
}

class DatabaseFile : public testing::Test {
 protected:
  void SetUp() override { SetDatabaseKey(kTestKey, kTestIv); }
  void TearDown() override { ClearDatabaseKey(); }

  // Has to come before file, whose initialiser uses it. Each test gets its own fixture object and
  // so its own folder.
  TemporaryFolder folder;
  std::filesystem::path file = folder / "projectors.db.enc";
  Bytes sample = ReadBytes(kSampleDatabase);
};

TEST_F(DatabaseFile, OpensInEachOfItsForms) {
  Bytes logging = sample;
  // These two header bytes are SQLite's write and read versions, where 2 means write-ahead
  // logging. An image in memory has no log beside it, but must still open.
  logging[18] = logging[19] = 2;  // as a writer leaves it
  const struct {
    const char* name;
    Bytes content;
  } cases[] = {{"plain", sample},
               {"encrypted", Encrypted(sample)},
               {"packed", Encrypted(Packed(sample))},
               {"with a write-ahead log", Encrypted(logging)}};
  for (const auto& c : cases) {
    const std::filesystem::path path = folder / c.name;
    WriteFile(path, c.content);
    const DatabaseConnection database = OpenDatabaseInMemory(path);
    ASSERT_TRUE(database) << c.name;
    EXPECT_EQ(CountProjectors(database.get()), 10) << c.name;
    // Every form has to end in a connection that refuses writes.
    EXPECT_NE(sqlite3_exec(database.get(), "DELETE FROM Projectors", nullptr, nullptr, nullptr), SQLITE_OK)
        << c.name;
  }
}

TEST_F(DatabaseFile, RefusesWhatIsNoDatabase) {
  Bytes damaged = sample;
  // Keeps the 16 bytes of SQLite's header string and spoils the rest of the 100-byte header, so
  // looking at the start alone wouldn't be enough to refuse it.
  std::fill(damaged.begin() + 16, damaged.begin() + 100, 0xFF);
  Bytes cut = Encrypted(sample);
  // Leaves a length that is no multiple of the 16-byte AES block.
  cut.resize(cut.size() - 5);
  const struct {
    const char* name;
    Bytes content;
  } cases[] = {{"empty", {}},
               {"damaged", damaged},
               {"cut", cut},
               {"no database inside", Encrypted(Bytes(4096, 'x'))},
               {"nothing inside", Encrypted({})},
               {"empty container", Encrypted(Packed({}))}};
  for (const auto& c : cases) {
    const std::filesystem::path path = folder / c.name;
    WriteFile(path, c.content);
    EXPECT_FALSE(OpenDatabaseInMemory(path)) << c.name;
  }
  EXPECT_FALSE(OpenDatabaseInMemory(folder / "missing"));
  // A folder exists but can't be read as a file, and has to fail like a missing one.
  EXPECT_FALSE(OpenDatabaseInMemory(folder.path));
}

TEST_F(DatabaseFile, IsReadAgainWithTheRightKeyAfterAWrongOneThatPassedThePadding) {
  // Wrong keys leave valid padding in about one of 256 files: look for one that does.
  WriteFile(file, Encrypted(sample));
  Bytes wrong(kDatabaseKeyBytes, 0);
  Bytes image;
  // Stops at the first key that yields an image. At about one in 256, running through 5000 without
  // a hit is next to impossible.
  for (int i = 1; i < 5000 && image.empty(); ++i) {
    // Spreads the counter over two bytes, so that no key is tried twice: 300 becomes 44 and 1.
    wrong[0] = static_cast<std::uint8_t>(i);
    wrong[1] = static_cast<std::uint8_t>(i >> 8);
    DecryptFileToMemory(file, wrong, kTestIv, &image);
  }
  ASSERT_FALSE(image.empty());

  SetDatabaseKey(wrong, kTestIv);
  // The decrypted bytes are no database. This result must not be kept for the file, or the right
  // key below would fail too.
  EXPECT_FALSE(OpenDatabaseInMemory(file));
  SetDatabaseKey(kTestKey, kTestIv);
  EXPECT_TRUE(OpenDatabaseInMemory(file));
}

TEST_F(DatabaseFile, StaysUsableWithoutTheKeyUntilItChanges) {
  WriteFile(file, Encrypted(sample));
  const DatabaseConnection first = OpenDatabaseInMemory(file);
  ClearDatabaseKey();
  // The file is encrypted and there is no key, so this can succeed only with the image kept from
  // the first opening.
  EXPECT_TRUE(OpenDatabaseInMemory(file));

  const auto time = std::filesystem::last_write_time(file);
  // The content stays the same; a different modification time is enough to have the file read
  // again, which needs the key.
  std::filesystem::last_write_time(file, time + std::chrono::seconds(1));
  EXPECT_FALSE(OpenDatabaseInMemory(file));

  // Another file takes the place of the first image, which an open connection still reads.
  SetDatabaseKey(kTestKey, kTestIv);
  WriteFile(folder / "other", Encrypted(Packed(sample)));
  EXPECT_TRUE(OpenDatabaseInMemory(folder / "other"));
  EXPECT_EQ(CountProjectors(first.get()), 10);
}

TEST_F(DatabaseFile, CanBeOpenedByManyThreadsAtOnce) {
  WriteFile(file, Encrypted(Packed(sample)));
  // A jthread joins when it is destroyed, so all of them are done before the fixture removes the
  // folder.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 8; ++i) {
    threads.emplace_back([&] { EXPECT_EQ(CountProjectors(OpenDatabaseInMemory(file).get()), 10); });
  }
}

TEST_F(DatabaseFile, WaitsForAWriterToFinish) {
  WriteFile(file, sample);
  sqlite3* handle = nullptr;
  ASSERT_EQ(sqlite3_open(file.c_str(), &handle), SQLITE_OK);
  const DatabaseConnection writer(handle);
  // Keeps other connections from reading the file until the commit, so the opening below has to
  // wait and not give up at once.
  ASSERT_EQ(sqlite3_exec(handle, "BEGIN EXCLUSIVE", nullptr, nullptr, nullptr), SQLITE_OK);
  // Declared after writer and therefore destroyed first: the thread is joined before the handle it
  // uses is closed.
  const std::jthread end([handle] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    sqlite3_exec(handle, "COMMIT", nullptr, nullptr, nullptr);
  });
  EXPECT_TRUE(OpenDatabaseInMemory(file));
}

TEST_F(DatabaseFile, DecryptsIntoAFileOrSaysWhyNot) {
  const std::filesystem::path plain = folder / "plain";
  WriteFile(file, Encrypted(sample));
  ASSERT_TRUE(DecryptFileAes256Cbc(file, plain, kTestKey, kTestIv));
  EXPECT_EQ(ReadBytes(plain), sample);

  std::string message;
  // On Linux this device can be opened, but writes to it fail for lack of space, which reaches the
  // error path after the opening.
  EXPECT_FALSE(EncryptFileAes256Cbc(plain, "/dev/full", kTestKey, kTestIv, &message));
  EXPECT_EQ(message, "unable to write the output file: No space left on device");

  const Bytes short_key(31);
  // The input is missing as well, so the message shows that the lengths are checked before a file
  // is opened.
  EXPECT_FALSE(DecryptFileAes256Cbc(folder / "missing", plain, short_key, kTestIv, &message));
  EXPECT_EQ(message, "invalid AES-256-CBC key or IV length");
  EXPECT_FALSE(DecryptFileAes256Cbc(folder / "missing", plain, kTestKey, kTestIv, &message));
  EXPECT_EQ(message, "unable to open input file");
  EXPECT_FALSE(DecryptFileAes256Cbc(file, folder / "no" / "folder", kTestKey, kTestIv, &message));
  EXPECT_EQ(message, "unable to open output file");
  // Padded CBC data has at least one block, even for empty content, so a file of no bytes can't be
  // decrypted.
  WriteFile(file, Bytes{});
  EXPECT_FALSE(DecryptFileAes256Cbc(file, plain, kTestKey, kTestIv, &message));
  EXPECT_EQ(message, "AES decryption failed");
  // The key is too short here too; the missing output is reported first.
  EXPECT_FALSE(DecryptFileToMemory(file, short_key, kTestIv, nullptr, &message));
  EXPECT_EQ(message, "output must not be null");
}

TEST(DatabaseKey, MovesTheGenerationWithEveryChange) {
  const std::uint64_t before = DatabaseKeyGeneration();
  // A key without an IV counts as no key, but still moves the generation, as do the two calls
  // after it.
  SetDatabaseKey(kTestKey, {});
  EXPECT_FALSE(HasDatabaseKey());
  SetDatabaseKey(kTestKey, kTestIv);
  EXPECT_TRUE(HasDatabaseKey());
  ClearDatabaseKey();
  EXPECT_FALSE(HasDatabaseKey());
  EXPECT_EQ(DatabaseKeyGeneration(), before + 3);
}

TEST(PackedDatabase, IsUnpackedOrRefusedWithTheReason) {
  const Bytes plain(1000, 'a');
  const Bytes packed = Packed(plain);
  // Changes one byte of a valid container, so that each case has a single cause.
  const auto with = [&](std::size_t offset, std::uint8_t value) {
    Bytes changed = packed;
    changed[offset] = value;
    return changed;
  };
  Bytes output;
  // Byte 5 lies between the version and the size and is not looked at.
  ASSERT_TRUE(UnpackDatabaseContainer(with(5, 77), &output));
  EXPECT_EQ(output, plain);

  // Byte 4 is the version, bytes 8 to 15 are the size with the lowest byte first, and the zlib
  // data starts at 16. The size of 1000 is 0x3E8, so 0xE7 in byte 8 announces 999, too little room
  // to inflate, and 0xE9 announces 1001. In byte 11, 0x40 adds 1073741824 and makes 1073742824.
  const struct {
    Bytes container;
    const char* message;
  } cases[] = {
      {Bytes(packed.begin(), packed.begin() + 15), "not a packed database"},
      {with(0, 'X'), "not a packed database"},
      {with(4, 255), "unsupported container version 255 (this build reads version 1)"},
      {with(11, 0x40), "container announces 1073742824 bytes, beyond the accepted maximum"},
      {with(8, 0xE7), "cannot inflate the database container: buf error"},
      {with(20, 0xFF), "cannot inflate the database container: data error"},
      {with(8, 0xE9), "container announces 1001 bytes but inflated to 1000"},
  };
  for (const auto& c : cases) {
    std::string message;
    EXPECT_FALSE(UnpackDatabaseContainer(c.container, &output, &message));
    EXPECT_EQ(message, c.message);
    // Still the content from the successful call above: a refusal leaves the output untouched.
    EXPECT_EQ(output, plain);
  }
  // A complete header with no data behind it, and a caller who doesn't ask for the message.
  EXPECT_FALSE(UnpackDatabaseContainer(Bytes(packed.begin(), packed.begin() + 16), &output));
}

}  // namespace
}  // namespace quern
