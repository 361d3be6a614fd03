#include "host/location.h"

#include <atomic>
#include <fstream>
#include <map>
#include <mutex>
#include <system_error>

#include "headless/refusals.h"

namespace host {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kScheme = "ramdisk://";

using Files = std::map<std::string, std::vector<std::uint8_t>>;

struct Memory {
  std::mutex mutex;
  Files files;  // by the whole text of their location
  std::map<std::string, std::weak_ptr<RamDisk>> disks;
};

Memory& TheMemory() {
  // Never destroyed, so that a RAM disk released while the program ends still finds it.
  static auto& memory = *new Memory;
  return memory;
}

bool IsInMemory(const Location& location) {
  return location.native().starts_with(kScheme);
}

// The folder's files are those whose text starts with the folder's and a slash.
std::pair<Files::iterator, Files::iterator> FilesIn(Files& files, const std::string& folder) {
  return {files.lower_bound(folder + '/'), files.lower_bound(folder + static_cast<char>('/' + 1))};
}

bool IsRoot(const Memory& memory, const std::string& text) {
  const auto disk = memory.disks.find(text);
  return disk != memory.disks.end() && !disk->second.expired();
}

ItemKind KindInMemory(const std::string& text) {
  Memory& memory = TheMemory();
  std::lock_guard lock(memory.mutex);
  if (memory.files.contains(text)) return ItemKind::kFile;
  const auto [first, last] = FilesIn(memory.files, text);
  // Folders are not stored: one exists while a file lies below it, or if it is the root of a
  // living disk.
  return first != last || IsRoot(memory, text) ? ItemKind::kDirectory : ItemKind::kNone;
}

// A file needs a living RAM disk above it, so that nothing outlasts its disk.
bool WriteInMemory(const std::string& text, std::span<const std::uint8_t> bytes) {
  // Comes before the lock, as KindInMemory takes the same mutex.
  if (KindInMemory(text) == ItemKind::kDirectory) return false;
  Memory& memory = TheMemory();
  std::lock_guard lock(memory.mutex);
  const std::size_t root_end = text.find('/', kScheme.size());
  if (root_end == std::string::npos || !IsRoot(memory, text.substr(0, root_end))) return false;
  memory.files[text].assign(bytes.begin(), bytes.end());
  return true;
}

}  // namespace

ItemKind KindOf(const Location& location) {
  if (IsInMemory(location)) return KindInMemory(location.native());
  std::error_code error;
  const fs::file_status status = fs::status(location, error);
  if (fs::is_directory(status)) return ItemKind::kDirectory;
  return fs::is_regular_file(status) ? ItemKind::kFile : ItemKind::kNone;
}

Location FindFileOfScene(const Location& scene, const std::string& name) {
  const auto is_there = [](const Location& location) {
    std::error_code error;
    return fs::exists(location, error);
  };
  if (name.empty() || is_there(name)) return name;
  if (scene.empty()) return {};
  const Location folder = scene.parent_path();
  // Without a separator npos + 1 is 0 and the whole name stays. For the scene "/work/room" and the
  // name "maps/wood.png" the tries are "/work/maps/wood.png", "/work/tex/maps/wood.png",
  // "/work/wood.png" and "/work/tex/wood.png".
  const std::string last = name.substr(name.find_last_of("/\\") + 1);
  for (const Location& location :
       {folder / name, folder / "tex" / name, folder / last, folder / "tex" / last}) {
    if (is_there(location)) return location;
  }
  return {};
}

std::optional<std::vector<std::uint8_t>> ReadFile(const Location& location) {
  if (IsInMemory(location)) {
    Memory& memory = TheMemory();
    std::lock_guard lock(memory.mutex);
    const auto file = memory.files.find(location.native());
    if (file == memory.files.end()) return std::nullopt;
    return file->second;
  }
  std::error_code error;
  const std::uintmax_t size = fs::file_size(location, error);
  if (error) return std::nullopt;
  std::vector<std::uint8_t> bytes(size);
  std::ifstream file(location, std::ios::binary);
  // Also fails when fewer than `size` bytes arrive. An empty file gives an empty vector, not
  // nullopt.
  if (!file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(size)))
    return std::nullopt;
  return bytes;
}

bool WriteFile(const Location& location, std::span<const std::uint8_t> bytes) {
  if (IsInMemory(location)) return WriteInMemory(location.native(), bytes);
  std::ofstream file(location, std::ios::binary);
  file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  // Closing writes out what is still buffered, so good() after it covers the whole write.
  file.close();
  return file.good();
}

bool ReplaceFile(const Location& location, std::string_view bytes) {
  Location part = location;
  // The new bytes first go beside the old file, so a failed write leaves the old one untouched.
  part += ".part";
  std::error_code error;
  if (WriteFile(part, {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()})) {
    fs::rename(part, location, error);
  } else {
    error = std::make_error_code(std::errc::io_error);
  }
  if (error) DeleteFile(part);
  return !error;
}

bool DeleteFile(const Location& location) {
  if (IsInMemory(location)) {
    Memory& memory = TheMemory();
    std::lock_guard lock(memory.mutex);
    return memory.files.erase(location.native()) > 0;
  }
  std::error_code error;
  return fs::remove(location, error);
}

std::variant<std::shared_ptr<RamDisk>, Error> RamDisk::Create(const std::optional<std::string>& id) {
  if (IsRefused(Resource::kRamDisk) || (id && IsRefused(Resource::kRamDiskById))) {
    return Error{"no memory for a RAM disk"};
  }
  static std::atomic<int> unnamed = 0;
  const std::string root = std::string(kScheme) + (id ? *id : "unnamed-" + std::to_string(++unnamed));
  Memory& memory = TheMemory();
  std::lock_guard lock(memory.mutex);
  // An id whose disk still lives gives that same disk; a new or expired entry gets a fresh one.
  std::weak_ptr<RamDisk>& known = memory.disks[root];
  auto disk = known.lock();
  if (!disk) {
    disk.reset(new RamDisk(root));
    known = disk;
  }
  return disk;
}

RamDisk::~RamDisk() {
  Memory& memory = TheMemory();
  std::lock_guard lock(memory.mutex);
  const auto known = memory.disks.find(root_.native());
  // A disk's own weak pointer has expired by the time its destructor runs. If the entry is alive,
  // Create has put a new disk there, and the files below the root now belong to that one.
  if (known == memory.disks.end() || !known->second.expired()) return;  // made anew in the meantime
  const auto [first, last] = FilesIn(memory.files, root_.native());
  memory.files.erase(first, last);
  memory.disks.erase(known);
}

}  // namespace host
