// Brings the tables of an older projector database to the shape that the writer fills.
#pragma once

#include <sqlite3.h>

namespace quern {

// Harmless on a current file: what doesn't apply is skipped. The file's own schema version stays.
void UpgradeSchema(sqlite3* database);

}  // namespace quern
