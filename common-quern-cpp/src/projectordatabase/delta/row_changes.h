// The rows in which one projector database differs from another, as a JSON document.
#pragma once

#include <filesystem>
#include <string>

namespace quern {

struct DeltaVersions {
  std::string from;
  std::string to;
};

// The document that turns the first database into the second. It fails where rows alone don't do that, as
// between different schemas. Both files must be plain; their tables are brought up to date.
bool FindRowChanges(const std::filesystem::path& before, const std::filesystem::path& after,
                    const DeltaVersions& versions, std::string* document, std::string* message = nullptr);

// Changes a plain database. It fails when the document is for other versions, when a row doesn't fit, and
// when what comes out is not the database that the document was made from; the file is then of no use any
// more.
bool ApplyRowChanges(const std::filesystem::path& database, const std::string& document,
                     const DeltaVersions& versions, std::string* message = nullptr);

}  // namespace quern
