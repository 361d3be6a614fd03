/*
 * Runs the forced database update without a root path and checks that the user is told why nothing
 * came of it.
 */
#include "windows/commands/commands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "headless/program.h"
#include "headless/script.h"
#include "host/registration.h"
#include "networkconfig/database_update.h"
#include "windows/background_messages.h"

namespace halvo {
namespace {

TEST(ForceDatabaseUpdateCommand, TellsTheUserWhatCameOfIt) {
  quern::SetUpDatabaseUpdates({});
  ASSERT_TRUE(RegisterForceDatabaseUpdateCommand());
  EXPECT_FALSE(RegisterForceDatabaseUpdateCommand());  // the id is taken

  const host::Script user;
  EXPECT_TRUE(host::RunCommand(1069365));
  EXPECT_THAT(AwaitMessages(user), testing::ElementsAre("Plugin root path is not set."));
  // Frees the id, which was refused above while it was taken.
  host::ForgetRegistrations();
}

}  // namespace
}  // namespace halvo
