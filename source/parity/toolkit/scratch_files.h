// Files that cases need for a moment. Each program has a folder for them, which is gone when it ends.
#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo::parity {

// A place where no file is yet. Its name ends as given.
std::filesystem::path NewScratchFile(const std::string& name);

// Throws unless the step succeeded.
void CheckScratchStep(bool succeeded, const std::string& step, const std::string& detail = {});

// A fresh copy of the projector database, to which a case may add rows.
std::filesystem::path CopyDatabase();

std::shared_ptr<const quern::ProjectorDatabase> LoadScratchCatalogue(const std::filesystem::path& path);

}  // namespace halvo::parity
