# Reading the headers of others takes most of a compiler's time: they are read once for all libraries, and once
# for all programs of tests. The sources still include what they use.
set(common_headers
  <algorithm> <cmath> <cstdint> <filesystem> <functional> <map> <memory> <optional> <span> <sstream> <string>
  <string_view> <unordered_map> <variant> <vector> <nlohmann/json.hpp>)

# What one checkout has compiled, ccache gives to the others. They each have their own copy of the precompiled
# headers, so it goes by this text instead, and no command may name the checkout's folder.
function(halvo_share_precompiled target)
  string(JOIN " " text ${ARGN} ${CMAKE_CXX_COMPILER_VERSION} ${nlohmann_json_VERSION})
  file(WRITE ${PROJECT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.pch.sum "${text}")
endfunction()
if(CCACHE AND CMAKE_CXX_COMPILER_ID MATCHES Clang)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_PCH_EXTSUM=1 ${CCACHE})
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)
  halvo_share_precompiled(common_headers ${common_headers})
  halvo_share_precompiled(common_test_headers ${common_headers} gmock gtest)
endif()

file(WRITE ${PROJECT_BINARY_DIR}/common_headers.cpp "")
add_library(common_headers STATIC ${PROJECT_BINARY_DIR}/common_headers.cpp)
target_precompile_headers(common_headers PRIVATE ${common_headers})

file(WRITE ${PROJECT_BINARY_DIR}/common_test_headers.cpp "int main() {}\n")
add_executable(common_test_headers ${PROJECT_BINARY_DIR}/common_test_headers.cpp)
target_precompile_headers(common_test_headers PRIVATE ${common_headers} <gmock/gmock.h> <gtest/gtest.h>)
target_link_libraries(common_test_headers PRIVATE GTest::gmock GTest::gtest)
