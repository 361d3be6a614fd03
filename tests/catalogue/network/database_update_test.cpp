#include "networkconfig/database_update.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <future>

#include "catalogue/network/network_fixture.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/service.h"
#include "projectordatabase/file/folder_lock.h"
#include "projectordatabase/install/manifest.h"

namespace quern {
namespace {

using testing::HasSubstr;

class DatabaseUpdate : public NetworkFixture {
 protected:
  DatabaseUpdate() {
    SetDatabaseKey(kTestKey, kTestIv);
    Deploy({{"server", server.Address()}, {"ca_bundle", "authority.pem"}});
    SetUpDatabaseUpdates({.module_root = (folder / "module").string(),
                          .channel = 1,
                          .log = [this](const std::string& line) { log += line + "\n"; },
                          .notify = [this](const std::string& notice) { notices.push_back(notice); }});
    std::filesystem::create_directories(installed.parent_path());
    WriteFile(installed, "old");
    WriteFile(manifest, "version=1\nsha256=" + FileSha256Hex(installed) + "\nsize_bytes=3\nencrypted=1\n");
    Publish("2", Encrypted(Packed(ReadBytes(kSampleDatabase))));
  }
  ~DatabaseUpdate() override {
    ClearDatabaseKey();
    SetUpDatabaseUpdates({});
    SharedDatabaseService().SetDatabaseCandidates({});
  }

  void Publish(const std::string& version, const Bytes& payload, const std::string& schema = "1.10") {
    WriteFile(folder / "payload", payload);
    const std::string text = "version=" + version +
                             "\nsha256=00\nsize_bytes=1\nencrypted=1\nschema=" + schema +
                             "\npayload_hash=" + FileSha256Hex(folder / "payload") +
                             "\npayload_bytes=" + std::to_string(payload.size()) + "\n";
    server.Answer(kFeed + "/projectors.manifest", [text] { return TestAnswer{200, text, 0}; });
    Send(payload);
  }
  void Send(const Bytes& payload, std::size_t missing = 0) {
    const std::string body(payload.begin(), payload.end());
    server.Answer(kFeed + "/projectors.db.enc", [body, missing] { return TestAnswer{200, body, missing}; });
  }

  // The error of a forced update that must fail and leave the old database.
  std::string Refused() {
    std::string version = "untouched", error;
    EXPECT_FALSE(ForceUpdate(version, error, needs_newer_module));
    EXPECT_EQ(version, "untouched");
    EXPECT_EQ(ReadText(installed), "old");
    EXPECT_THAT(ReadText(manifest), HasSubstr("version=1"));
    EXPECT_FALSE(IsDatabaseDownloadRunning());
    return error;
  }

  const std::string kFeed = "/api/downloads/db/test";
  const std::filesystem::path installed = folder / "module/modules/common_quern/data/db/projectors.db.enc";
  const std::filesystem::path manifest = installed.parent_path() / "projectors.manifest";
  bool needs_newer_module = true;
  std::string log;
  std::vector<std::string> notices;
};

TEST_F(DatabaseUpdate, InstallsTheDatabaseOfTheServer) {
  SharedDatabaseService().SetDatabaseCandidates({installed});
  EXPECT_FALSE(CurrentProjectorDatabase());

  std::string version, error = "untouched";
  std::vector<std::string> progress;
  ASSERT_TRUE(ForceUpdate(version, error, needs_newer_module, [&](const std::string& line) {
    progress.push_back(line);
  })) << error;
  EXPECT_THAT(progress, testing::Contains("Projector database: 0.0 of 0.0 MB"));
  EXPECT_EQ(version, "2");
  EXPECT_EQ(error, "untouched");
  EXPECT_FALSE(needs_newer_module);
  EXPECT_EQ(ReadBytes(installed), ReadBytes(folder / "payload"));

  const CatalogueHandle catalogue = CurrentProjectorDatabase();
  ASSERT_TRUE(catalogue);
  EXPECT_EQ(ProjectorRows(*catalogue).size(), 10u);
}

TEST_F(DatabaseUpdate, LeavesTheOldDatabaseWhateverGoesWrong) {
  const Bytes good = ReadBytes(folder / "payload");

  Bytes changed = good;
  changed[100] ^= 1;
  Send(changed);
  EXPECT_THAT(Refused(), HasSubstr("downloaded file hash does not match payload_hash"));
  changed.resize(good.size() * 2);
  Send(changed);
  EXPECT_THAT(Refused(), HasSubstr("size does not match"));
  Send(good, good.size() / 2);
  EXPECT_THAT(Refused(), HasSubstr("connection was cut"));
  Publish("2", Encrypted(ReadBytes(kSampleDatabase), Bytes(32, 1)));
  EXPECT_THAT(Refused(), HasSubstr("cannot be opened with the key"));
  Bytes cut = Packed(ReadBytes(kSampleDatabase));
  cut.resize(cut.size() / 2);
  Publish("2", Encrypted(cut));
  EXPECT_THAT(Refused(), HasSubstr("is damaged"));
  Publish("2", Encrypted(SampleDatabaseAfter("DROP TABLE Projectors")));
  EXPECT_THAT(Refused(), HasSubstr("has no projectors"));
  Publish("2", Encrypted(SampleDatabaseAfter("PRAGMA user_version=2000")));
  EXPECT_THAT(Refused(), HasSubstr("has a schema that"));
  Publish("2", Encrypted(DamagedSampleDatabase()));
  EXPECT_THAT(Refused(), HasSubstr("is damaged"));
  ClearDatabaseKey();
  EXPECT_THAT(Refused(), HasSubstr("no key"));
  server.Answer(kFeed + "/projectors.manifest", [] { return TestAnswer{200, "<html>", 0}; });
  EXPECT_THAT(Refused(), HasSubstr("manifest is missing required keys"));
  server.Answer(kFeed + "/projectors.manifest", [] { return TestAnswer{503, "", 0}; });
  EXPECT_THAT(Refused(), HasSubstr("HTTP status 503"));
  Deploy({{"server", server.Address()}});
  EXPECT_THAT(Refused(), HasSubstr("No trusted connection"));

  const TestProxy proxy("somebody else");
  ApplyNetworkPreferences("http://user:secret@127.0.0.1:" + std::to_string(proxy.listener.port), "");
  const std::string error = Refused();
  EXPECT_THAT(error, HasSubstr("HTTP status 407"));
  EXPECT_THAT(error, testing::Not(HasSubstr("secret")));
}

TEST_F(DatabaseUpdate, NeedsAPlaceForTheDownload) {
  SetVariable("TMPDIR", "/proc");
  EXPECT_EQ(Refused(), "The download cannot be written to the disk.");
  ::unsetenv("TMPDIR");
}

TEST_F(DatabaseUpdate, DownloadsNothingThatCannotBeInstalled) {
  SetUpDatabaseUpdates({.module_root = "/proc/module", .channel = 1});
  std::string version, error;
  EXPECT_FALSE(ForceUpdate(version, error, needs_newer_module));
  EXPECT_THAT(error, HasSubstr("there is no permission to write into /proc/module/"));
  EXPECT_EQ(server.listener.connections, 1);  // for the manifest
}

TEST_F(DatabaseUpdate, StopsAtADatabaseForNewerModules) {
  Publish("3", Bytes(16), "2.0");
  StartupUpdateCheckThread(true);
  StartupUpdateCheckThread(true);
  EXPECT_THAT(notices, testing::ElementsAre(HasSubstr("needs a newer version of Halvo Engine")));
  EXPECT_THAT(Refused(), HasSubstr("needs a newer version of Halvo Engine"));
  EXPECT_TRUE(needs_newer_module);
  const DatabaseUpdateStatus status = CheckDatabaseUpdateStatus();
  EXPECT_TRUE(status.has_update);
  EXPECT_TRUE(status.needs_newer_module);
}

TEST_F(DatabaseUpdate, RefusesASecondDownloadWhileOneRuns) {
  std::promise<void> started, release;
  server.Answer(kFeed + "/projectors.manifest", [&] {
    started.set_value();
    release.get_future().wait();
    return TestAnswer{503, "", 0};
  });
  std::future<std::string> first = std::async(std::launch::async, [&] { return Refused(); });
  ASSERT_EQ(started.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);

  std::string version, error;
  bool newer = true;
  EXPECT_FALSE(ForceUpdate(version, error, newer));
  EXPECT_EQ(error, "A database download is already running.");
  EXPECT_FALSE(newer);
  EXPECT_TRUE(IsDatabaseDownloadRunning());
  release.set_value();
  EXPECT_THAT(first.get(), HasSubstr("503"));
}

TEST_F(DatabaseUpdate, ChecksWithoutDownloading) {
  DatabaseUpdateStatus status = CheckDatabaseUpdateStatus();
  EXPECT_TRUE(status.ok) << status.error;
  EXPECT_TRUE(status.has_update);
  EXPECT_EQ(status.local_version, "1");
  EXPECT_EQ(status.remote_version, "2");
  EXPECT_EQ(server.listener.connections, 1);

  Publish("1", Bytes(16));
  EXPECT_FALSE(CheckDatabaseUpdateStatus().has_update);
  Publish("0", Bytes(16));  // withdrawn: the one before it is to come back
  EXPECT_TRUE(CheckDatabaseUpdateStatus().has_update);
  Publish("1", Bytes(16));
  std::filesystem::remove(installed);
  EXPECT_TRUE(CheckDatabaseUpdateStatus().has_update);

  SetUpDatabaseUpdates({});
  status = CheckDatabaseUpdateStatus();
  EXPECT_FALSE(status.ok || status.has_update);
  EXPECT_EQ(status.local_version, "");
  EXPECT_EQ(status.error, "Plugin root path is not set.");
}

TEST_F(DatabaseUpdate, ChecksAtTheStartOnlyWhenSwitchedOn) {
  StartupUpdateCheckThread(false);
  EXPECT_EQ(server.listener.connections, 0);
  EXPECT_EQ(log, "[Projector] update check skipped: switched off in the preferences\n");

  log.clear();
  StartupUpdateCheckThread(true);
  EXPECT_EQ(server.listener.connections, 2);
  EXPECT_EQ(log, "");
  EXPECT_THAT(ReadText(manifest), HasSubstr("version=2"));

  StartupUpdateCheckThread(true);  // nothing new: the manifest alone
  EXPECT_EQ(server.listener.connections, 3);
  server.listener.Stop();
  StartupUpdateCheckThread(true);
  EXPECT_THAT(log, HasSubstr("[Projector] database update failed: "));
}

TEST_F(DatabaseUpdate, RepairsADamagedDatabaseAtTheStart) {
  StartupUpdateCheckThread(true);
  const Bytes whole = ReadBytes(installed);
  Bytes damaged = whole;
  damaged[whole.size() / 2] ^= 1;
  WriteFile(installed, damaged);
  StartupUpdateCheckThread(true);
  EXPECT_EQ(ReadBytes(installed), whole);
}

TEST_F(DatabaseUpdate, HasNothingToSayWithoutAServer) {
  Deploy(nlohmann::json::object());
  StartupUpdateCheckThread(true);
  EXPECT_EQ(log, "");
  EXPECT_THAT(Refused(), HasSubstr("No database server has been set"));

  // A file that cannot be read may have named one.
  WriteFile(folder / "halvo.json", "{");
  EXPECT_THAT(Refused(), HasSubstr("halvo.json is not valid JSON"));
  StartupUpdateCheckThread(true);
  EXPECT_THAT(log, HasSubstr("halvo.json is not valid JSON"));
}

TEST_F(DatabaseUpdate, RemovesWhatAnEndedProgramLeft) {
  std::filesystem::create_directories(folder / "temporary/halvo-update-ended/full");
  std::filesystem::create_directories(folder / "temporary/halvo-update-running");
  const FolderLock running(folder / "temporary/halvo-update-running", FolderLock::WhenTaken::kGiveUp);
  SetVariable("TMPDIR", (folder / "temporary").string());
  EXPECT_TRUE(CheckDatabaseUpdateStatus().ok);
  ::unsetenv("TMPDIR");
  EXPECT_FALSE(std::filesystem::exists(folder / "temporary/halvo-update-ended"));
  EXPECT_TRUE(std::filesystem::exists(folder / "temporary/halvo-update-running"));
}

TEST_F(DatabaseUpdate, FindsTheFeedOfAChannel) {
  Deploy({{"server", "https://data.example.org///"}});
  EXPECT_EQ(DatabaseFeedUrl(0), "https://data.example.org/api/downloads/db/prod");
  EXPECT_EQ(DatabaseFeedUrl(1), "https://data.example.org/api/downloads/db/test");
  EXPECT_EQ(DatabaseChannelPath(2), "prod");
}

}  // namespace
}  // namespace quern
