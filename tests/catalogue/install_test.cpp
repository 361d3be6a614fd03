/*
 * Checks that installing a database replaces the old file as a whole or leaves it as it was. The
 * fixture keeps what is installed in one temporary folder and what arrives in another, so a
 * listing of the first shows every staging file, backup or log left behind. The tests climb from
 * the bare file swap, through the check for room and permission, to the two entry points that
 * compare a download with its manifest before or after decrypting. Failures are told apart by
 * their message, so the wording is part of what is tested.
 */
#include "projectordatabase/install/install.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>
#include <vector>

#include "catalogue/sample_database.h"
#include "projectordatabase/install/manifest.h"

namespace quern {
namespace {

// Returns a set so that the unspecified order of a directory listing cannot matter. Folders count
// as names too, and a folder that does not exist makes the iterator throw.
std::set<std::string> FilesIn(const std::filesystem::path& folder) {
  std::set<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) names.insert(entry.path().filename());
  return names;
}

class Install : public testing::Test {
 protected:
  void SetUp() override { WriteFile(download, Encrypted(plain)); }

  // The sha256 and size_bytes lines describe the plain database, while the payload lines describe
  // the file as it is downloaded. The size is always the true one; the hashes and payload_bytes
  // are written as given, so a test can make one of them wrong.
  void WriteRemoteManifest(const std::string& sha256, const std::string& payload_hash,
                           std::size_t payload_bytes) {
    WriteFile(remote, "version=9\nsha256=" + sha256 + "\nsize_bytes=" + std::to_string(plain.size()) +
                          "\nencrypted=1\npayload_hash=" + payload_hash +
                          "\npayload_bytes=" + std::to_string(payload_bytes) + "\n");
  }

  // The folders are declared first because the paths below are built from them while the fixture
  // is constructed.
  TemporaryFolder folder;
  TemporaryFolder arrivals;
  const Bytes plain = ReadBytes(kSampleDatabase);
  const std::filesystem::path target = folder / "projectors.db.enc";
  const std::filesystem::path local = folder / "projectors.manifest";
  const std::filesystem::path download = arrivals / "download";
  const std::filesystem::path remote = arrivals / "manifest";
  const std::string digest = FileSha256Hex(kSampleDatabase);
  std::string message;
};

TEST_F(Install, ReplacesTheOldFileAndWhatBelongedToIt) {
  // Neither parent folder exists yet, so the install has to create both.
  ASSERT_TRUE(InstallDatabaseFile(download, folder / "new" / "folder" / "db"));
  EXPECT_EQ(FilesIn(folder / "new" / "folder"), std::set<std::string>{"db"});

  // The empty suffix is the database itself. SQLite would apply a log that lies beside a database
  // of the same name, so an old log must not survive next to the new file.
  for (const char* suffix : {"", "-wal", "-shm", ".bak", ".bak-wal", ".new"}) {
    WriteFile(target.string() + suffix, "old");
  }
  // FilesIn would list this folder as well, and the comparison below expects a single name.
  std::filesystem::remove_all(folder / "new");
  ASSERT_TRUE(InstallDatabaseFile(download, target));
  EXPECT_EQ(FilesIn(folder.path), std::set<std::string>{"projectors.db.enc"});
  EXPECT_EQ(ReadBytes(target), ReadBytes(download));
  EXPECT_TRUE(std::filesystem::exists(download));
}

TEST_F(Install, LeavesTheOldFilesWhenAStepFails) {
  WriteFile(target, "old");
  WriteFile(target.string() + "-wal", "old log");
  EXPECT_FALSE(InstallDatabaseFile(arrivals / "missing", target, &message));
  EXPECT_EQ(message, "unable to copy update package to staging path");
  // The target is a regular file here, so no folder can be made in its place.
  EXPECT_FALSE(InstallDatabaseFile(download, target / "below a file", &message));
  EXPECT_EQ(message, "unable to create target directory");

  // A log that cannot be moved aside must not meet the new file.
  std::filesystem::create_directories(target.string() + ".bak-wal/full");
  // The folder in the place of the log's backup is not empty, so a rename cannot replace it. By
  // then the database itself may have been moved, hence the checks that both old texts are back
  // and the staged copy is gone.
  EXPECT_FALSE(InstallDatabaseFile(download, target, &message));
  EXPECT_EQ(message, "unable to promote staged database");
  EXPECT_EQ(ReadText(target), "old");
  EXPECT_EQ(ReadText(target.string() + "-wal"), "old log");
  EXPECT_FALSE(std::filesystem::exists(target.string() + ".new"));

  // Now the target itself is a folder with something in it, which stops the install one step
  // earlier, at the backup.
  std::filesystem::create_directories(folder / "folder" / "full");
  EXPECT_FALSE(InstallDatabaseFile(download, folder / "folder", &message));
  EXPECT_EQ(message, "unable to backup current database");
}

TEST_F(Install, SeesBeforehandWhetherThereIsAPlace) {
  EXPECT_TRUE(CanInstall(folder / "new/db", 1000));
  // The check has created the folder, as FilesIn would throw otherwise, but no trial file stays in
  // it.
  EXPECT_EQ(FilesIn(folder / "new"), std::set<std::string>{});
  // 2 to the power of 62 bytes are 4 EiB, more than a disk offers. A find result of 0 means that
  // the message begins with the text; the rest of it varies by machine.
  EXPECT_FALSE(CanInstall(target, std::uint64_t{1} << 62, &message));
  EXPECT_EQ(message.find("there is no room for "), 0u) << message;
  EXPECT_FALSE(CanInstall("/proc/halvo/db", 1000, &message));
  EXPECT_EQ(message.find("there is no permission to write into /proc/halvo ("), 0u) << message;
}

// Each thread stands for a program: the lock belongs to the open folder, not to the process.
TEST_F(Install, KeepsFileAndManifestTogetherWhenTwoProgramsInstall) {
  // Both downloads hold the same plain database, so their manifests share sha256 and size_bytes.
  // Only the payload hash and size tell which manifest belongs to which file.
  const struct {
    std::filesystem::path download, manifest;
  } versions[] = {{arrivals / "first", arrivals / "first manifest"},
                  {arrivals / "second", arrivals / "second manifest"}};
  for (const auto& version : versions) {
    // The loop variable refers to the array's own element, so its address tells the first version
    // from the second.
    const Bytes bytes = &version == versions ? Encrypted(plain) : Encrypted(Packed(plain));
    WriteFile(version.download, bytes);
    WriteRemoteManifest(digest, FileSha256Hex(version.download), bytes.size());
    std::filesystem::rename(remote, version.manifest);
  }
  for (int i = 0; i < 20; ++i) {
    std::vector<std::jthread> programs;
    for (const auto& version : versions) {
      programs.emplace_back(
          [&] { EXPECT_TRUE(VerifyDownloadedDatabase(version.download, version.manifest, target, local)); });
    }
    // Destroying a jthread joins it, so both installs are over before the files are read. Either
    // may have come last; what counts is that file and manifest come from the same one.
    programs.clear();
    DatabaseManifest manifest;
    ASSERT_TRUE(ReadManifest(local, manifest));
    ASSERT_TRUE(IsFileOfManifest(target, manifest));
  }
  EXPECT_EQ(FilesIn(folder.path), (std::set<std::string>{"projectors.db.enc", "projectors.manifest"}));
}

TEST_F(Install, TakesAnEncryptedDownloadOnlyWhenItMatchesTheManifest) {
  const std::size_t size = ReadBytes(download).size();
  const std::string payload = FileSha256Hex(download);
  WriteFile(target, "old");
  const std::string unpublished =
      "remote manifest carries no payload_hash/payload_bytes: the CDN is not published for encrypted-at-rest "
      "clients";
  // Each row spoils one thing. In the last, the hash of the plain database stands where that of
  // the encrypted file belongs, with the right size, so the size check passes and the hash check
  // refuses.
  const struct {
    std::string hash;
    std::size_t bytes;
    std::string message;
  } refused[] = {
      {"", size, unpublished},
      {payload, 0, unpublished},
      {payload, size + 1, "downloaded file size does not match payload_bytes (truncated download?)"},
      {digest, size, "downloaded file hash does not match payload_hash"}};
  for (const auto& c : refused) {
    WriteRemoteManifest(digest, c.hash, c.bytes);
    EXPECT_FALSE(VerifyDownloadedDatabase(download, remote, target, local, &message));
    EXPECT_EQ(message, c.message);
  }
  EXPECT_FALSE(VerifyDownloadedDatabase(download, arrivals / "missing", target, local, &message));
  EXPECT_EQ(message, "cannot parse remote manifest: unable to open manifest file");
  // No refusal may leave a local manifest or a staged copy behind.
  EXPECT_EQ(FilesIn(folder.path), std::set<std::string>{"projectors.db.enc"});
  EXPECT_EQ(ReadText(target), "old");

  WriteRemoteManifest(digest, payload, size);
  ASSERT_TRUE(VerifyDownloadedDatabase(download, remote, target, local, &message)) << message;
  EXPECT_EQ(ReadBytes(target), ReadBytes(download));
  EXPECT_EQ(ReadText(local), ReadText(remote));
}

TEST_F(Install, DecryptsWithTheKeyAndChecksThePlainFile) {
  WriteFile(target, "old");
  // The manifest gives the hash of the encrypted file as that of the database, so decrypting
  // succeeds and the check after it fails. The empty payload fields do not matter on this path, as
  // the success below shows.
  WriteRemoteManifest(FileSha256Hex(download), "", 0);
  EXPECT_FALSE(ApplyVerifiedUpdate(download, remote, target, kTestKey, kTestIv, &message));
  EXPECT_EQ(message, "manifest verification failed after decrypt: database hash mismatch");
  // 17 bytes are not a whole number of 16-byte AES blocks.
  WriteFile(arrivals / "cut", Bytes(17));
  EXPECT_FALSE(ApplyVerifiedUpdate(arrivals / "cut", remote, target, kTestKey, kTestIv, &message));
  EXPECT_EQ(message, "unable to decrypt update file: AES decryption failed");
  EXPECT_EQ(FilesIn(folder.path), std::set<std::string>{"projectors.db.enc"});
  EXPECT_EQ(ReadText(target), "old");

  WriteRemoteManifest(digest, "", 0);
  ASSERT_TRUE(ApplyVerifiedUpdate(download, remote, target, kTestKey, kTestIv, &message)) << message;
  EXPECT_EQ(ReadBytes(target), plain);
  // The local manifest is made from the installed file, so this has to follow the install.
  ASSERT_TRUE(RewriteLocalManifest(target, local, "9"));
  EXPECT_TRUE(VerifyDatabaseFile(local, target));
}

}  // namespace
}  // namespace quern
