/*
 * Looks for a file among those that make up a scene: the document's own path and the names kept in
 * the data of the nodes it owns. Names are resolved as the scene resolves them and compared by
 * identity on disk, so two spellings of one path count as the same file.
 */
#include "scene_files.h"

#include <algorithm>
#include <string>
#include <system_error>
#include <variant>

namespace {

template <typename Match>
bool NamesFile(const host::Container& data, const Match& match) {
  return std::any_of(data.begin(), data.end(), [&](const auto& entry) {
    const host::Value& value = entry.second;
    // Containers can lie inside containers, so the search goes down into each until a name
    // matches.
    if (const auto* inner = std::get_if<host::Shared<host::Container>>(&value))
      return NamesFile(**inner, match);
    const std::string name = host::AsFileName(value);
    return !name.empty() && match(name);
  });
}

}  // namespace

bool IsReadByScene(host::Document& document, const host::Location& file) {
  const auto is_same = [&](const host::Location& other) {
    // With an error code the comparison doesn't throw. A file that doesn't exist yet gives false,
    // so a picture that was never written clashes with nothing.
    std::error_code missing;
    return std::filesystem::equivalent(file, other, missing);
  };
  bool is_read = is_same(document.path);
  document.ForEachOwned([&](host::Node& node) {
    is_read = is_read || NamesFile(node.Data(), [&](const std::string& name) {
                return is_same(host::FindFileOfScene(document.path, name));
              });
  });
  return is_read;
}
