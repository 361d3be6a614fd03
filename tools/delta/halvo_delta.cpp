// Makes the package of row changes between two published catalogues.
#include <iostream>
#include <string>

#include "projectordatabase/delta/publish.h"
#include "projectordatabase/file/database_key.h"

// Exits with 0 and the package's path on standard output, with 2 for a wrong argument count, and
// with 1 when loading the key file or publishing fails.
int main(int count, char** arguments) {
  if (count != 5) {
    std::cerr << "halvo-delta BEFORE NOW DATABASE_KEY PRIVATE_KEY\n\n"
                 "BEFORE and NOW are folders with a projectors.db.enc and its projectors.manifest.\n";
    return 2;
  }
  if (!quern::LoadDatabaseKeyFile(arguments[3])) {
    std::cerr << arguments[3] << " is no file of 64 and 32 hexadecimal digits\n";
    return 1;
  }
  std::string message;
  const std::filesystem::path package =
      quern::PublishDelta(arguments[1], arguments[2], arguments[4], &message);
  // An empty path is the sign of failure, and message then carries the reason.
  if (package.empty()) {
    std::cerr << "No package, so clients load the whole database: " << message << "\n";
    return 1;
  }
  std::cout << package.string() << "\n";
}
