// Copies of the projector database in the temporary folder, to which cases add rows of their own. The copies
// stay there; a later run of the program replaces them.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo::parity {

// Throws unless the step succeeded.
void CheckScratchStep(bool succeeded, const std::string& step, const std::string& detail = {});

// A fresh copy, named after the lot and the number.
std::filesystem::path CopyDatabase(std::string_view lot, int number);

std::shared_ptr<const quern::ProjectorDatabase> LoadScratchCatalogue(const std::filesystem::path& path);

}  // namespace halvo::parity
