/*
 * Checks the small text file that describes a database: reading it, writing it from a database,
 * and comparing the two. Schema versions come either from the manifest's text or from SQLite's
 * user version, and both forms are tested first. Reading is lenient about the form of a value but
 * strict about the four required keys, while writing has one exact layout.
 */
#include "projectordatabase/install/manifest.h"

#include <gtest/gtest.h>

#include "catalogue/sample_database.h"

namespace quern {
namespace {

TEST(SchemaVersion, IsReadFromTextsAndUserVersions) {
  const struct {
    const char* text;
    // Leading spaces and trailing text are ignored. A missing minor number, a major below 1, a
    // negative minor or a number that overflows gives the default version.
    SchemaVersion version;
  } texts[] = {{"1.10", {1, 10}}, {" 1.2 draft", {1, 2}}, {"2.3", {2, 3}}, {"2", {}},
               {"0.5", {}},       {"1.-1", {}},           {"abc", {}},     {"99999999999.1", {}}};
  for (const auto& c : texts) EXPECT_EQ(ParseSchemaVersion(c.text), c.version) << c.text;
  EXPECT_EQ(FormatSchemaVersion({1, 10}), "1.10");

  // 1010 splits into 1 and the remainder 10, so minor versions have room up to 999.
  EXPECT_EQ(SchemaVersionOf(1010), (SchemaVersion{1, 10}));
  EXPECT_EQ(SchemaVersionOf(999), (SchemaVersion{0, 999}));
  EXPECT_EQ(SchemaVersionOf(0), (SchemaVersion{1, 0}));
  EXPECT_EQ(SchemaVersionOf(-5), (SchemaVersion{1, 0}));
}

class Manifest : public testing::Test {
 protected:
  DatabaseManifest Read(const std::string& text) {
    WriteFile(path, text);
    DatabaseManifest manifest;
    EXPECT_TRUE(ReadManifest(path, manifest)) << text;
    return manifest;
  }

  TemporaryFolder folder;
  std::filesystem::path path = folder / "projectors.manifest";
};

TEST_F(Manifest, IsReadLeniently) {
  // Hashes become lower case and spaces and carriage returns are cut off. "yes" does not count as
  // true, and the optional keys fall back to schema 1.0, no hash and 0 bytes.
  const DatabaseManifest least = Read("version=\nsha256=AB\r\nsize_bytes=  1024  \r\nencrypted=yes");
  EXPECT_EQ(least.version, "");
  EXPECT_EQ(least.sha256, "ab");
  EXPECT_EQ(least.size_bytes, 1024u);
  EXPECT_FALSE(least.encrypted);
  EXPECT_EQ(least.schema, (SchemaVersion{1, 0}));
  EXPECT_EQ(least.payload_hash, "");
  EXPECT_EQ(least.payload_bytes, 0u);

  // The first "version=" in the text counts, even inside old_version=, hence 1 and not 2. The size
  // is 2 to the power of 64, one more than 64 bits hold, and becomes 0, as does a number with
  // letters after it.
  const DatabaseManifest full = Read(
      "old_version=1\nversion=2\nsha256=ab\nsize_bytes=18446744073709551616\nencrypted=True\nschema=1.7\n"
      "payload_hash=CD\npayload_bytes=12x\n");
  EXPECT_EQ(full.version, "1");
  EXPECT_EQ(full.size_bytes, 0u);
  EXPECT_TRUE(full.encrypted);
  EXPECT_EQ(full.schema, (SchemaVersion{1, 7}));
  EXPECT_EQ(full.payload_hash, "cd");
  EXPECT_EQ(full.payload_bytes, 0u);
}

TEST_F(Manifest, MustExistAndHaveItsFourKeys) {
  DatabaseManifest manifest;
  std::string message;
  EXPECT_FALSE(ReadManifest(path, manifest, &message));
  EXPECT_EQ(message, "unable to open manifest file");
  // Only the encrypted key is lacking. The manifest passed in keeps its empty version, although
  // the text had one.
  WriteFile(path, "version=1\nsha256=ab\nsize_bytes=5\n");
  EXPECT_FALSE(ReadManifest(path, manifest, &message));
  EXPECT_EQ(message, "manifest is missing required keys");
  EXPECT_EQ(manifest.version, "");
}

TEST_F(Manifest, DescribesADatabaseAndNoticesEveryChange) {
  const std::filesystem::path database = folder / "projectors.db";
  std::string message;
  EXPECT_FALSE(WriteLocalManifest(database, path, "7", false, &message));
  EXPECT_EQ(message, "database file does not exist");

  const Bytes sample = ReadBytes(kSampleDatabase);
  WriteFile(database, sample);
  ASSERT_TRUE(WriteLocalManifest(database, path, "7", false));
  // The schema is not passed in; it is read from the database.
  EXPECT_EQ(ReadText(path), "version=7\nsha256=" + FileSha256Hex(database) + "\nsize_bytes=" +
                                std::to_string(sample.size()) + "\nencrypted=0\nschema=1.10\n");
  EXPECT_TRUE(VerifyDatabaseFile(path, database));

  Bytes changed = sample;
  // Flipping one bit keeps the size, so only the hash can notice it. Once the last byte is gone
  // both differ, and the message names the size, which is therefore compared first.
  changed.back() ^= 1;
  WriteFile(database, changed);
  EXPECT_FALSE(VerifyDatabaseFile(path, database, &message));
  EXPECT_EQ(message, "database hash mismatch");
  changed.pop_back();
  WriteFile(database, changed);
  EXPECT_FALSE(VerifyDatabaseFile(path, database, &message));
  EXPECT_EQ(message, "database size mismatch");
}

TEST_F(Manifest, ReportsAFullDisk) {
  // On Linux this device can be opened, but each write to it fails for lack of space. With
  // buffered output the error may show only on flushing, so a successful open proves nothing.
  if (!std::filesystem::exists("/dev/full")) GTEST_SKIP();
  std::string message;
  EXPECT_FALSE(WriteLocalManifest(kSampleDatabase, "/dev/full", "7", false, &message));
  EXPECT_EQ(message, "unable to write manifest file");
}

TEST_F(Manifest, DigestIsThatOfTheWholeFile) {
  WriteFile(path, "abc");
  // The published SHA-256 of "abc"; the next value is that of no input at all. An empty file thus
  // has a digest, while the empty string is kept for files that cannot be read.
  EXPECT_EQ(FileSha256Hex(path), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  WriteFile(path, "");
  EXPECT_EQ(FileSha256Hex(path), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
  EXPECT_EQ(FileSha256Hex(folder / "missing"), "");
  EXPECT_EQ(FileSha256Hex(folder.path), "");  // it opens, but cannot be read
}

}  // namespace
}  // namespace quern
