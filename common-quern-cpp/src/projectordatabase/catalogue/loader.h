// Fills a catalogue from its database file.
#pragma once

#include <filesystem>

#include "projectordatabase/catalogue/catalogue.h"

namespace quern {

// Reads every generation of the file's layout. When it fails, the catalogue is empty and its status tells
// why: 1 there is no readable file, 2 the schema is another one, 3 the file cannot be decrypted. A table that
// the file lacks is no failure, its list is empty.
bool LoadProjectorDatabase(ProjectorDatabase& catalogue);

// The sample database of the source tree.
std::filesystem::path DefaultProjectorDatabasePath();

}  // namespace quern
