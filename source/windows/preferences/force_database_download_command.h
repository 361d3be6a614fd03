#pragma once

namespace halvo {

// The command "Force Database Update": fetches the server's projector database in the background, then tells
// the user what came of it.
bool RegisterForceDatabaseUpdateCommand();

}  // namespace halvo
