// Scenes as text files of the host's own. Everything survives to the last bit, also what belongs to plug-ins
// that are missing when the file is read.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/location.h"

namespace host {

class Document;

// None when the file can't be read or is damaged; the error then says where. The new document is not open
// yet.
std::unique_ptr<Document> LoadScene(const Location& location, std::string* error = nullptr);
// On the disk alone. An existing file is only replaced by a complete one. Sets the document's path.
bool SaveScene(Document& document, const Location& location);

std::unique_ptr<Document> ReadScene(std::string_view text, std::string* error = nullptr);
std::string WriteScene(const Document& document);

}  // namespace host
