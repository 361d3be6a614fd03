# One library for each level of the system. It links only what stands below it, so a file that
# includes from a higher level does not link.
#
#   halvo_level(NAME [SHARED] SOURCES folder... [EXCEPT regex] HEADERS folder LINKS library...)
#
# Every .cpp below the folders belongs to it, except paths that match the regex.
function(halvo_level name)
  cmake_parse_arguments(LEVEL "SHARED" "EXCEPT;HEADERS" "SOURCES;LINKS" ${ARGN})
  set(files)
  foreach(folder IN LISTS LEVEL_SOURCES)
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    list(APPEND files ${found})
  endforeach()
  if(LEVEL_EXCEPT)
    list(FILTER files EXCLUDE REGEX ${LEVEL_EXCEPT})
  endif()
  if(files)
    set(reach PUBLIC)
    if(LEVEL_SHARED)
      add_library(${name} SHARED ${files})
    else()
      add_library(${name} STATIC ${files})
    endif()
  else()
    set(reach INTERFACE)
    add_library(${name} INTERFACE)
  endif()
  target_include_directories(${name} ${reach} ${PROJECT_SOURCE_DIR}/${LEVEL_HEADERS})
  target_link_libraries(${name} ${reach} ${LEVEL_LINKS})
endfunction()

# Where tests and benchmarks find files of the repository: #include "paths.h". A header and no compiler
# flag, so that only the files that need it differ from one checkout to the next.
file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/generated/paths.h CONTENT
"#pragma once
#define HALVO_SOURCE_DIR \"${PROJECT_SOURCE_DIR}\"
#define HALVO_BINARY_DIR \"${PROJECT_BINARY_DIR}\"
")

# A program of tests or benchmarks for every folder that has some.
function(halvo_programs prefix)
  cmake_parse_arguments(PROGRAMS "" "" "LINKS" ${ARGN})
  file(GLOB folders LIST_DIRECTORIES true CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*)
  set(made)
  foreach(folder IN LISTS folders)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(NOT IS_DIRECTORY ${folder} OR NOT files)
      continue()
    endif()
    cmake_path(GET folder FILENAME subject)
    add_executable(${prefix}_${subject} ${files})
    target_include_directories(${prefix}_${subject} PRIVATE
      ${CMAKE_CURRENT_SOURCE_DIR} ${PROJECT_BINARY_DIR}/generated)
    target_link_libraries(${prefix}_${subject} PRIVATE ${PROGRAMS_LINKS})
    list(APPEND made ${prefix}_${subject})
  endforeach()
  set(${prefix}_programs ${made} PARENT_SCOPE)
endfunction()
