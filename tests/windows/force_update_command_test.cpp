#include "windows/preferences/force_database_download_command.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "host/main_loop.h"
#include "host/registration.h"
#include "host/script.h"
#include "networkconfig/database_update.h"

namespace halvo {
namespace {

TEST(ForceDatabaseUpdateCommand, TellsTheUserWhatCameOfIt) {
  quern::SetUpDatabaseUpdates({});
  ASSERT_TRUE(RegisterForceDatabaseUpdateCommand());
  EXPECT_FALSE(RegisterForceDatabaseUpdateCommand());  // the id is taken

  const host::Script user;
  EXPECT_TRUE(host::RunCommand(1069365));
  for (int i = 0; i < 500 && user.Messages().empty(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    host::RunPending();
  }
  EXPECT_THAT(user.Messages(), testing::ElementsAre("Plugin root path is not set."));
  host::ForgetRegistrations();
}

}  // namespace
}  // namespace halvo
