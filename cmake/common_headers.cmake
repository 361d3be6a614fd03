# Reading the headers of others takes most of a compiler's time: they are read once for all libraries, and once
# for all programs of tests. The sources still include what they use.
set(common_headers
  <algorithm> <cmath> <cstdint> <filesystem> <functional> <map> <memory> <optional> <span> <sstream> <string>
  <string_view> <unordered_map> <variant> <vector> <nlohmann/json.hpp>)

file(WRITE ${PROJECT_BINARY_DIR}/common_headers.cpp "")
add_library(common_headers STATIC ${PROJECT_BINARY_DIR}/common_headers.cpp)
target_precompile_headers(common_headers PRIVATE ${common_headers})

file(WRITE ${PROJECT_BINARY_DIR}/common_test_headers.cpp "int main() {}\n")
add_executable(common_test_headers ${PROJECT_BINARY_DIR}/common_test_headers.cpp)
target_precompile_headers(common_test_headers PRIVATE ${common_headers} <gmock/gmock.h> <gtest/gtest.h>)
target_link_libraries(common_test_headers PRIVATE GTest::gmock GTest::gtest)
