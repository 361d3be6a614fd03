// A folder of the test's own, and whole files.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

namespace test {

// Empty at first. It goes away again with everything in it.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "halvo-test-XXXXXX").string();
    // mkdtemp overwrites the six X in place, so it needs a writable string that is still alive
    // here, not a temporary.
    path = ::mkdtemp(name.data());
  }
  ~TemporaryFolder() {
    // The error code is ignored: a folder that can't be removed must not make a destructor throw.
    std::error_code error;
    std::filesystem::remove_all(path, error);
  }
  // A copy would remove the folder while the other one still uses it.
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  std::filesystem::path operator/(const std::string& name) const { return path / name; }

  std::filesystem::path path;
};

inline std::vector<std::uint8_t> ReadBytes(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  // The empty braces are the end-of-stream iterator. A file that can't be opened reads as empty.
  return {std::istreambuf_iterator<char>(file), {}};
}

inline std::string ReadText(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

inline void WriteFile(const std::filesystem::path& path, std::string_view text) {
  // The temporary stream closes at the end of this statement, so the text can be read back at
  // once. Earlier contents are replaced.
  std::ofstream(path, std::ios::binary) << text;
}
inline void WriteFile(const std::filesystem::path& path, std::span<const std::uint8_t> bytes) {
  // The view carries its length, so zero bytes are written like others.
  WriteFile(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

}  // namespace test
