/*
 * Keeps one RAM disk for rendered textures and works on the files there by name. Writing, looking
 * up and deleting go through TextureRamDiskUrl, which makes the disk on demand and places the name
 * below its root. The mutex guards the disk pointer during that step, not the file work that
 * follows. DeleteFormerTextures stands apart, as it clears an ordinary folder.
 */
#include "shell/texture_ramdisk.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <system_error>
#include <utility>
#include <vector>

#include "host/console.h"

namespace halvo {
namespace {

constexpr char kRamDiskId[] = "net.tolvanek.lumivane.textures";

struct TextureRamDisk {
  std::mutex mutex;
  std::shared_ptr<host::RamDisk> disk;
  std::atomic<bool> failure_reported = false;
};

// Never destroyed: builds on other threads may still write textures while the program ends.
TextureRamDisk& TheDisk() {
  static auto& disk = *new TextureRamDisk;
  return disk;
}

void ReportFirstFailure(std::string_view format, std::string_view argument) {
  // The exchange tests and sets in one step, so of several threads that fail at once just one
  // writes. Both kinds of failure share the flag, and releasing the disk doesn't reset it.
  if (!TheDisk().failure_reported.exchange(true)) host::WriteConsole("texture_ramdisk", format, {argument});
}

}  // namespace

std::variant<host::Location, host::Error> TextureRamDiskUrl(const host::Location& name) {
  TextureRamDisk& textures = TheDisk();
  std::lock_guard lock(textures.mutex);
  if (!textures.disk) {
    auto made = host::RamDisk::Create(kRamDiskId);
    // If the disk can't be made under the fixed id, a second try goes without one, and the error
    // returned is that of the second try.
    if (std::holds_alternative<host::Error>(made)) made = host::RamDisk::Create(std::nullopt);
    if (const auto* error = std::get_if<host::Error>(&made)) return *error;
    textures.disk = std::get<std::shared_ptr<host::RamDisk>>(std::move(made));
  }
  // Appending an absolute path would replace the disk's root, so a leading root is stripped from
  // the name first.
  return textures.disk->Root() / name.relative_path();
}

bool WriteRamDiskTexture(const host::Bitmap* bitmap, const host::Location& name, host::ImageFormat format,
                         host::Location& written) {
  if (!bitmap) return false;
  auto url = TextureRamDiskUrl(name);
  if (const auto* error = std::get_if<host::Error>(&url)) {
    ReportFirstFailure("[Projector] texture RAM disk unavailable: @", error->text.value_or("nullptr"));
    return false;
  }
  auto& location = std::get<host::Location>(url);
  if (!bitmap->Save(location, format)) {
    ReportFirstFailure("[Projector] cannot write texture @", location.string());
    return false;
  }
  // Set on success alone; after a failure the caller's location is unchanged.
  written = std::move(location);
  return true;
}

// Even asking makes the disk if there is none yet, since the name is resolved through it.
bool RamDiskTextureExists(const host::Location& name) {
  if (name.empty()) return false;
  const auto url = TextureRamDiskUrl(name);
  const auto* location = std::get_if<host::Location>(&url);
  return location && host::KindOf(*location) == host::ItemKind::kFile;
}

void DeleteRamDiskTexture(const host::Location& name) {
  // An empty name would resolve to the root of the disk itself.
  if (name.empty()) return;
  const auto url = TextureRamDiskUrl(name);
  if (const auto* location = std::get_if<host::Location>(&url)) host::DeleteFile(*location);
}

void DeleteFormerTextures(const host::Location& folder) {
  std::error_code error;
  // Collected first and deleted afterwards, so that the folder doesn't change under the iterator.
  // A folder that can't be opened sets the error and leaves the list empty.
  std::vector<host::Location> textures;
  for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
       entry.increment(error)) {
    if (entry->path().filename().native().starts_with("gobo_") &&
        host::KindOf(entry->path()) != host::ItemKind::kDirectory) {
      textures.push_back(entry->path());
    }
  }
  for (const host::Location& texture : textures) host::DeleteFile(texture);
}

void ReleaseTextureRamDisk() {
  TextureRamDisk& textures = TheDisk();
  std::lock_guard lock(textures.mutex);
  // The next lookup makes a new disk, so locations handed out before this must be asked for again.
  textures.disk.reset();
}

}  // namespace halvo
