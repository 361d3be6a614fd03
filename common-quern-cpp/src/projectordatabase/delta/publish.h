#pragma once

#include <filesystem>
#include <string>

namespace quern {

// Makes the package that leads from one published catalogue to the next, and puts it where clients of the
// next one look for it. Each folder holds a database and its manifest as a server has them; the key of
// encrypted databases must have been set. Returns the package's path, empty when it cannot be made.
std::filesystem::path PublishDelta(const std::filesystem::path& before, const std::filesystem::path& now,
                                   const std::filesystem::path& private_key, std::string* message = nullptr);

}  // namespace quern
