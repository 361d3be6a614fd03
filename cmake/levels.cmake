# One library for each level of the system.
#
#   halvo_level(NAME [SHARED] SOURCES folder HEADERS folder LINKS library...)
#
# Every .cpp below the folder belongs to it.
function(halvo_level name)
  cmake_parse_arguments(LEVEL "SHARED" "SOURCES;HEADERS" "LINKS" ${ARGN})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${LEVEL_SOURCES}/*.cpp)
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

# A library for each folder whose row in the table of the folder's README has brackets. They name the libraries
# that it links: | `shell/` | [rules, host] | ...
function(halvo_rooms folder)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/README.md)
  file(STRINGS ${PROJECT_SOURCE_DIR}/${folder}/README.md text)
  foreach(line IN LISTS text)
    if(line MATCHES "^. `([a-z_]+)/` . .([a-z_, ]+)")
      set(name ${CMAKE_MATCH_1})
      string(REGEX MATCHALL "[a-z_]+" links "${CMAKE_MATCH_2}")
      list(TRANSFORM links PREPEND halvo_)
      halvo_level(halvo_${name} SOURCES ${folder}/${name} HEADERS ${folder} LINKS ${links})
    endif()
  endforeach()
endfunction()

# Where tests and benchmarks find files of the repository: #include "paths.h". A header and no compiler
# flag, so that only the files that need it differ from one checkout to the next.
file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/generated/paths.h CONTENT
"#pragma once
#define HALVO_SOURCE_DIR \"${PROJECT_SOURCE_DIR}\"
#define HALVO_BINARY_DIR \"${PROJECT_BINARY_DIR}\"
")

# A program of tests or benchmarks for every folder that has some. Tests run for an instant and are compiled often:
# their own code is optimised lightly (OPTIONS). Each links the level that it is named after, so that nothing from above
# it gets in, or what is named here (OTHERWISE), and whatever all need (LINKS).
function(halvo_programs prefix)
  cmake_parse_arguments(PROGRAMS "" "OTHERWISE" "LINKS;OPTIONS" ${ARGN})
  file(GLOB folders LIST_DIRECTORIES true CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*)
  set(made)
  foreach(folder IN LISTS folders)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(NOT IS_DIRECTORY ${folder} OR NOT files)
      continue()
    endif()
    cmake_path(GET folder FILENAME subject)
    set(level halvo_${subject})
    if(NOT TARGET ${level})
      set(level ${PROGRAMS_OTHERWISE})
    endif()
    add_executable(${prefix}_${subject} ${files})
    target_include_directories(${prefix}_${subject} PRIVATE
      ${CMAKE_CURRENT_SOURCE_DIR} ${PROJECT_BINARY_DIR}/generated)
    target_link_libraries(${prefix}_${subject} PRIVATE ${level} ${PROGRAMS_LINKS})
    target_compile_options(${prefix}_${subject} PRIVATE ${PROGRAMS_OPTIONS})
    list(APPEND made ${prefix}_${subject})
  endforeach()
  set(${prefix}_programs ${made} PARENT_SCOPE)
endfunction()
