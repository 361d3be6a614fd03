# Every outside library, under one name each.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(OpenSSL 3 REQUIRED)
find_package(ZLIB REQUIRED)
find_package(CURL REQUIRED)
find_package(TBB REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(nlohmann_json 3.11 REQUIRED)

function(halvo_pkgconfig name)
  pkg_check_modules(${name} REQUIRED IMPORTED_TARGET ${ARGN})
  add_library(halvo::${name} ALIAS PkgConfig::${name})
endfunction()
halvo_pkgconfig(sqlite sqlite3)
halvo_pkgconfig(cairo cairo cairo-ft)
halvo_pkgconfig(pictures libpng libjpeg libtiff-4)

find_package(embree 3 REQUIRED)
add_library(halvo::embree ALIAS embree)

# A single header, whose body is compiled once here, without our warnings.
find_path(STB_INCLUDE stb_truetype.h PATH_SUFFIXES stb REQUIRED)
file(WRITE ${PROJECT_BINARY_DIR}/truetype.c "#define STB_TRUETYPE_IMPLEMENTATION\n#include <stb_truetype.h>\n")
add_library(truetype STATIC ${PROJECT_BINARY_DIR}/truetype.c)
target_include_directories(truetype SYSTEM PUBLIC ${STB_INCLUDE})
target_compile_options(truetype PRIVATE -w)
add_library(halvo::truetype ALIAS truetype)
