#include <dlfcn.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <set>

#include "catalogue/network/network_fixture.h"
#include "networkconfig/database_update.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/delta/package.h"
#include "projectordatabase/delta/publish.h"
#include "projectordatabase/file/database_file.h"
#include "projectordatabase/install/database_candidates.h"
#include "projectordatabase/install/install.h"

// How many files may still get another name or none before the process is killed; 0 is without end.
static int changes_before_kill = 0;

template <class... Arguments>
static int CountAndCall(const char* function, Arguments... arguments) {
  if (changes_before_kill > 0 && --changes_before_kill == 0) ::kill(::getpid(), SIGKILL);
  return reinterpret_cast<int (*)(Arguments...)>(::dlsym(RTLD_NEXT, function))(arguments...);
}

// As on a memory stick, where a file has one name.
static bool has_hard_links = true;

// These go before the system's own in this program.
extern "C" {
int rename(const char* from, const char* to) noexcept {
  return CountAndCall("rename", from, to);
}
int link(const char* from, const char* to) noexcept {
  if (!has_hard_links) {
    errno = EPERM;
    return -1;
  }
  return CountAndCall("link", from, to);
}
int remove(const char* path) noexcept {
  return CountAndCall("remove", path);
}
int unlink(const char* path) noexcept {
  return CountAndCall("unlink", path);
}
}

namespace quern {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

// A server that publishes version 2, and a module with version 1. Three rows differ.
class DeltaUpdate : public NetworkFixture {
 protected:
  DeltaUpdate() {
    SetDatabaseKey(kTestKey, kTestIv);
    Deploy({{"server", server.Address()}, {"ca_bundle", "authority.pem"}, {"public_key", "public.pem"}});
    SetUpDatabaseUpdates({.module_root = (folder / "module").string(),
                          .log = [this](const std::string& line) { log += line + "\n"; }});
    fs::create_directories(folder / "temporary");
    SetVariable("TMPDIR", folder / "temporary");
    WriteKeys("public.pem", "private.pem");
    Publish("1", "SELECT 1");
    Publish("2",
            "UPDATE Projectors SET Label = 'Lyra 5 II', Width = 0.1 WHERE IdProjector = 1;"
            "INSERT INTO Texture VALUES (9, 'new', NULL, X'00FF');"
            "DELETE FROM Relations WHERE IdProjector = 5 AND IdLens = 9;");
    Install("1");
    Serve("2");
  }
  ~DeltaUpdate() override {
    ::unsetenv("TMPDIR");
    ClearDatabaseKey();
    SetUpDatabaseUpdates({});
  }

  void WriteKeys(const char* public_name, const char* private_name) {
    EVP_PKEY* const key = EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519");
    std::FILE* file = std::fopen((folder / public_name).c_str(), "w");
    PEM_write_PUBKEY(file, key);
    std::fclose(file);
    file = std::fopen((folder / private_name).c_str(), "w");
    PEM_write_PrivateKey(file, key, nullptr, nullptr, 0, nullptr, nullptr);
    std::fclose(file);
    EVP_PKEY_free(key);
  }

  // Makes the folder of a version as a server has it.
  void Publish(const std::string& version, const std::string& sql) {
    const Bytes payload = Encrypted(Packed(SampleDatabaseAfter(sql)));
    fs::create_directories(folder / version);
    const DatabaseFilePaths files = MakeDatabaseFilePaths(folder / version);
    WriteFile(files.database, payload);
    WriteFile(files.manifest, "version=" + version + "\nsha256=00\nsize_bytes=1\nencrypted=1\nschema=1.10" +
                                  "\npayload_hash=" + FileSha256Hex(files.database) +
                                  "\npayload_bytes=" + std::to_string(payload.size()) + "\n");
  }

  void Install(const std::string& version) {
    fs::remove_all(installed.database.parent_path());
    fs::create_directories(installed.database.parent_path().parent_path());
    fs::copy(folder / version, installed.database.parent_path());
  }

  void Serve(const std::string& version) {
    server.Answer(kFeed + "projectors.manifest", Body(folder / version / "projectors.manifest"));
    server.Answer(kFeed + "projectors.db.enc", [this, body = Body(folder / version / "projectors.db.enc")] {
      ++whole_files;
      downloads = FilesBelow(folder / "temporary");
      return body();
    });
  }
  static std::function<TestAnswer()> Body(const fs::path& file) {
    return [text = ReadText(file)] { return TestAnswer{200, text, 0}; };
  }

  void ServeChanges(const fs::path& package) { server.Answer(kFeed + "deltas/1-to-2.zip", Body(package)); }

  // Serves changes that the server signed, whatever they say.
  void ServeDocument(const std::string& document) {
    ASSERT_TRUE(WriteDeltaPackage(folder / "own.zip", folder / "private.pem", kTestKey, document, &message))
        << message;
    ServeChanges(folder / "own.zip");
  }

  void Update(const std::string& expected) {
    std::string version, error;
    bool needs_newer_module = false;
    EXPECT_TRUE(ForceUpdate(version, error, needs_newer_module)) << error;
    EXPECT_EQ(version, expected);
    EXPECT_EQ(LocalDatabaseVersion(installed.database), expected);
  }

  std::string LabelOfFirstProjector() const {
    ProjectorDatabase catalogue(installed.database);
    EXPECT_TRUE(LoadProjectorDatabase(catalogue));
    EXPECT_EQ(catalogue.damage, "");
    EXPECT_EQ(ProjectorRows(catalogue).size(), 10u);
    const ProjectorRow* const projector = FindProjector(catalogue, 1);
    return projector ? projector->Label : "";
  }

  static std::set<std::string> FilesBelow(const fs::path& place) {
    std::set<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(place))
      if (entry.is_regular_file()) names.insert(entry.path().filename());
    return names;
  }
  std::set<std::string> InstalledFiles() const { return FilesBelow(installed.database.parent_path()); }

  const std::string kFeed = "/api/downloads/db/prod/";
  const DatabaseFilePaths installed = MakeDatabaseFilePaths(folder / "module/modules/common_quern/data/db");
  const std::set<std::string> both_files = {"projectors.db.enc", "projectors.manifest"};
  std::atomic<int> whole_files = 0;
  std::set<std::string> downloads;  // what lay in the temporary folder when the server sent a whole file
  std::string log;
  std::string message;
};

TEST_F(DeltaUpdate, TakesTheRowsThatChanged) {
  const fs::path package = PublishDelta(folder / "1", folder / "2", folder / "private.pem", &message);
  EXPECT_EQ(package, folder / "2/deltas/1-to-2.zip") << message;
  ServeChanges(package);
  Update("2");
  EXPECT_EQ(log, "");
  EXPECT_EQ(whole_files, 0);
  EXPECT_EQ(LabelOfFirstProjector(), "Lyra 5 II");
  EXPECT_FALSE(IsPlainSqliteFile(installed.database));  // as it was
  EXPECT_EQ(InstalledFiles(), both_files);

  // The next changes go on from there, also from a plain file.
  Publish("3", "UPDATE Projectors SET Label = 'Lyra 5 III' WHERE IdProjector = 1");
  server.Answer(kFeed + "deltas/2-to-3.zip",
                Body(PublishDelta(folder / "2", folder / "3", folder / "private.pem", &message)));
  Serve("3");
  ASSERT_TRUE(CopyAsPlainDatabase(installed.database, folder / "plain.db"));
  WriteFile(installed.database, ReadBytes(folder / "plain.db"));
  ASSERT_TRUE(WriteLocalManifest(installed.database, installed.manifest, "2", false));
  Update("3");
  EXPECT_EQ(log, "");
  EXPECT_EQ(whole_files, 0);
  EXPECT_EQ(LabelOfFirstProjector(), "Lyra 5 III");
  EXPECT_TRUE(IsPlainSqliteFile(installed.database));

  Update("3");  // by force: nothing has changed, so the user wants the file anew
  EXPECT_EQ(whole_files, 1);
}

TEST_F(DeltaUpdate, LoadsTheWholeDatabaseWhenTheChangesCannotBeUsed) {
  const fs::path good = PublishDelta(folder / "1", folder / "2", folder / "private.pem", &message);
  const fs::path bad = folder / "bad.zip";
  const auto document = [](const std::string& changes, const std::string& from = "1") {
    return R"({"format": "halvo.delta", "from": ")" + from + R"(", "to": "2", "content": "00", "changes": )" +
           changes + "}";
  };
  const struct {
    std::string reason;
    std::function<void()> publish;
  } cases[] = {
      {"HTTP status 404", [] {}},
      {"not a ZIP archive",
       [&] {
         WriteFile(bad, "<html>");
         ServeChanges(bad);
       }},
      {"the signature is wrong",
       [&] {
         std::string text = ReadText(good);
         text[text.find("delta.enc") + 100] ^= 1;
         WriteFile(bad, text);
         ServeChanges(bad);
       }},
      {"the signature is wrong",
       [&] {
         WriteKeys("other public.pem", "other private.pem");
         ASSERT_TRUE(WriteDeltaPackage(bad, folder / "other private.pem", kTestKey, "[]"));
         ServeChanges(bad);
       }},
      {"AES decryption failed",
       [&] {
         ASSERT_TRUE(WriteDeltaPackage(bad, folder / "private.pem", Bytes(32, 1), document("[]")));
         ServeChanges(bad);
       }},
      {"no list of row changes", [&] { ServeDocument("[1, 2"); }},
      {"no list of row changes", [&] { ServeDocument(document("[7]")); }},
      {"for other versions", [&] { ServeDocument(document("[]", "0")); }},
      {"no key for a row of the table Projectors; DROP TABLE Lenses",
       [&] { ServeDocument(document(R"([{"table": "Projectors; DROP TABLE Lenses", "delete": {}}])")); }},
      {"no place for Label=1 OR 1 in the table Brands",
       [&] { ServeDocument(document(R"([{"table": "Brands", "delete": {"Label=1 OR 1": 1}}])")); }},
      {"more than the key",
       [&] { ServeDocument(document(R"([{"table": "Brands", "delete": {"IdBrand": 1, "Label": "x"}}])")); }},
      {"FOREIGN KEY constraint failed",
       [&] {
         ServeDocument(
             document(R"([{"table": "Series", "put": {"IdSerie": 9, "IdBrand": 77, "Label": "x"}}])"));
       }},
      {"another database than the server's",
       [&] { ServeDocument(document(R"([{"table": "Brands", "put": {"IdBrand": 1, "Label": "x"}}])")); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.reason);
    Install("1");
    log.clear();
    whole_files = 0;
    c.publish();
    Update("2");
    EXPECT_EQ(whole_files, 1);
    EXPECT_EQ(downloads, both_files);
    EXPECT_EQ(ReadBytes(installed.database), ReadBytes(folder / "2/projectors.db.enc"));
    EXPECT_THAT(log, HasSubstr("from version 1 to 2 cannot be used"));
    EXPECT_THAT(log, HasSubstr(c.reason));
  }
}

TEST_F(DeltaUpdate, AsksForNoChangesWithoutAPublicKeyOrAWholeDatabase) {
  ServeChanges(PublishDelta(folder / "1", folder / "2", folder / "private.pem", &message));
  WriteFile(installed.database, "damaged");
  Update("2");
  EXPECT_EQ(whole_files, 1);

  Install("1");
  Deploy({{"server", server.Address()}, {"ca_bundle", "authority.pem"}});
  Update("2");
  EXPECT_EQ(whole_files, 2);
  EXPECT_EQ(log, "");
}

TEST_F(DeltaUpdate, PublishesNothingThatRowsAloneCannotDo) {
  Publish("3", "PRAGMA user_version = 1011");
  EXPECT_EQ(PublishDelta(folder / "1", folder / "3", folder / "private.pem", &message), "");
  EXPECT_EQ(message, "the changes lead to another database than the server's");
  Publish("4", "ALTER TABLE Lenses ADD COLUMN Colour TEXT");
  EXPECT_EQ(PublishDelta(folder / "1", folder / "4", folder / "private.pem", &message), "");
  EXPECT_THAT(message, HasSubstr("Colour"));
  EXPECT_EQ(PublishDelta(folder / "1", folder / "2", folder / "public.pem", &message), "");
  EXPECT_THAT(message, HasSubstr("no Ed25519 private key"));

  fs::copy_file(folder / "1/projectors.manifest", folder / "2/projectors.manifest",
                fs::copy_options::overwrite_existing);
  for (const auto& [before, now] : {std::pair("1", "2"), std::pair("2", "1")}) {
    EXPECT_EQ(PublishDelta(folder / before, folder / now, folder / "private.pem", &message), "");
    EXPECT_THAT(message, HasSubstr("2/projectors.manifest describes another file"));
  }
}

TEST_F(DeltaUpdate, NeedsRoomForTheOldDatabaseTooWhereAFileHasOneName) {
  const std::string leftover = installed.database.string() + ".bak";
  WriteFile(leftover, "of an installation that was cut short");
  const std::uint64_t room = fs::space(folder.path).available;
  fs::resize_file(installed.database, room + room / 2);  // takes none
  EXPECT_TRUE(CanInstall(installed.database, 1000, &message)) << message;
  has_hard_links = false;
  EXPECT_FALSE(CanInstall(installed.database, 1000, &message));
  EXPECT_THAT(message, HasSubstr("there is no room for"));
  EXPECT_EQ(InstalledFiles(), both_files);

  // Files may not become as large as the copy of the old one would be.
  fs::resize_file(installed.database, 1 << 20);
  rlimit before;
  ::getrlimit(RLIMIT_FSIZE, &before);
  const rlimit small{1 << 19, before.rlim_max};
  const auto signal_before = ::signal(SIGXFSZ, SIG_IGN);
  ::setrlimit(RLIMIT_FSIZE, &small);
  EXPECT_FALSE(InstallDatabaseFile(folder / "1/projectors.manifest", installed.database, &message));
  ::setrlimit(RLIMIT_FSIZE, &before);
  ::signal(SIGXFSZ, signal_before);
  has_hard_links = true;
  EXPECT_EQ(message, "unable to backup current database");
  EXPECT_EQ(InstalledFiles(), both_files);
}

// Another program is killed in the middle of an update, in every place where files change their names and at
// some moments between.
TEST_F(DeltaUpdate, LeavesAWholeCatalogueWheneverItIsKilled) {
  ServeChanges(PublishDelta(folder / "1", folder / "2", folder / "private.pem", &message));
  const auto killed = [&](int changes, int microseconds) {
    Install("1");
    const pid_t program = ::fork();
    if (program == 0) {
      changes_before_kill = changes;
      std::string version, error;
      bool newer = false;
      ::_exit(ForceUpdate(version, error, newer) ? 0 : 1);
    }
    if (microseconds > 0) {
      ::usleep(static_cast<useconds_t>(microseconds));
      ::kill(program, SIGKILL);
    }
    int end = 0;
    ::waitpid(program, &end, 0);
    EXPECT_THAT(LabelOfFirstProjector(), testing::AnyOf("Lyra 5", "Lyra 5 II"));
    EXPECT_TRUE(WIFSIGNALED(end) || WEXITSTATUS(end) == 0);

    StartupUpdateCheckThread(true);
    EXPECT_EQ(LabelOfFirstProjector(), "Lyra 5 II");
    EXPECT_EQ(InstalledFiles(), both_files);
    return WIFSIGNALED(end);
  };
  int places = 0;
  while (killed(places + 1, 0) && !HasFailure()) ++places;
  EXPECT_GT(places, 10);
  for (int moment = 1; moment <= 10 && !HasFailure(); ++moment) killed(0, 10000 * moment);
  EXPECT_EQ(log, "");
}

}  // namespace
}  // namespace quern
