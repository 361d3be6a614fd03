// A folder of the test's own, and whole files in it.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

namespace halvo::parity {

class FolderTest : public testing::Test {
 protected:
  FolderTest() {
    std::string name = (std::filesystem::temp_directory_path() / "halvo_parity_test_XXXXXX").string();
    // mkdtemp writes the unique name over the six X, so it needs a buffer it may change. Its
    // result points into that buffer and is copied before the buffer goes.
    folder = mkdtemp(name.data());
  }
  ~FolderTest() override { std::filesystem::remove_all(folder); }

  static std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  static void Write(const std::filesystem::path& path, const std::string& text) {
    // The unnamed stream closes at the end of the statement, so the text can be read back at once.
    std::ofstream(path, std::ios::binary) << text;
  }

  std::filesystem::path folder;
};

}  // namespace halvo::parity
