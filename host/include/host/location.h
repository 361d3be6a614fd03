#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace host {

// Where a file is: on the disk, or on a RAM disk. Names are appended with "/"; empty means nowhere.
// Files on a RAM disk are reached through the functions below alone, not through the system.
using Location = std::filesystem::path;

enum class ItemKind { kNone = 0, kFile = 3, kDirectory = 4 };

ItemKind KindOf(const Location& location);
std::optional<std::vector<std::uint8_t>> ReadFile(const Location& location);
bool WriteFile(const Location& location, std::span<const std::uint8_t> bytes);
// On the disk alone. The file appears whole or not at all: an earlier one stays until the new one is
// complete.
bool ReplaceFile(const Location& location, std::string_view bytes);
bool DeleteFile(const Location& location);

// A file that a scene names: the file itself, or one of its name beside the scene, since the path may be that
// of another machine. Empty when there is none. On the disk alone.
Location FindFileOfScene(const Location& scene, const std::string& name);

struct Error {
  std::optional<std::string> text;  // the host doesn't always say why
};

// A file system in memory. Its files go with its last holder; folders in it appear with their files.
class RamDisk {
 public:
  // Without an id the RAM disk gets a name of its own; an id that is in use is shared.
  static std::variant<std::shared_ptr<RamDisk>, Error> Create(const std::optional<std::string>& id);
  ~RamDisk();
  RamDisk(const RamDisk&) = delete;
  RamDisk& operator=(const RamDisk&) = delete;

  const Location& Root() const { return root_; }

 private:
  explicit RamDisk(Location root) : root_(std::move(root)) {}
  Location root_;
};

}  // namespace host
