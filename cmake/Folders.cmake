# Adds those of the named folders that are there. One that appears later is found by the next build.
macro(add_folders)
    file(GLOB present CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
    foreach(folder ${ARGN})
        if("${folder}/CMakeLists.txt" IN_LIST present)
            add_subdirectory(${folder})
        endif()
    endforeach()
endmacro()

# The headers that nearly every file needs are precompiled once, by the first folder. The game adds
# those of the engine that all of it uses. (A change in one of these recompiles every file, so what is still
# being worked on doesn't belong here.)
set(COMMON_HEADERS <algorithm> <array> <atomic> <chrono> <cmath> <coroutine> <cstdint> <cstring> <deque> <functional>
    <map> <memory> <mutex> <optional> <set> <span> <stdexcept> <string> <string_view> <tuple> <typeindex>
    <unordered_map> <utility> <variant> <vector>)
set(GAME_HEADERS "engine/base/DateTime.h" "engine/base/Json.h" "engine/base/Log.h" "engine/base/OrderedMap.h"
    "engine/base/Text.h" "engine/content/Content.h" "engine/scene/World.h" "engine/services/Container.h")
list(TRANSFORM GAME_HEADERS REPLACE "(.+)" "\"\\1\"") # as #include takes them
function(share_headers target)
    set(headers ${COMMON_HEADERS} ${ARGN})
    set(group "engine ${ARGN}")
    if(target MATCHES "^game_")
        list(APPEND headers ${GAME_HEADERS})
        set(group "game ${ARGN}")
    endif()
    get_property(first GLOBAL PROPERTY "HEADERS OF ${group}")
    if(first)
        target_precompile_headers(${target} REUSE_FROM ${first})
    else()
        target_precompile_headers(${target} PRIVATE ${headers})
        set_property(GLOBAL PROPERTY "HEADERS OF ${group}" ${target})
    endif()
endfunction()

# Every .cpp below the given folders, without their tests, benchmarks and programs.
function(find_sources result)
    list(TRANSFORM ARGN APPEND /*.cpp OUTPUT_VARIABLE patterns)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} ${patterns})
    list(FILTER sources EXCLUDE REGEX "(^|/)(tests|bench|program)/")
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# A shared library of the sources below FROM. USES are the libraries that its headers name, PRIVATELY what only its
# sources need.
function(add_shared_library name)
    cmake_parse_arguments(ARG "" "" "FROM;USES;PRIVATELY" ${ARGN})
    find_sources(sources ${ARG_FROM})
    add_library(${name} SHARED ${sources})
    set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "")
    if(SANITIZE OR NOT name MATCHES "^game_")
        target_compile_options(${name} PRIVATE ${LIBRARY_OPTIMIZATION})
    endif()
    if(UNITY AND NOT name MATCHES "^server_") # its features have the same names for their parts
        set_target_properties(${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 8)
    endif()
    share_headers(${name})
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATELY})
endfunction()

# Each folder of engine/ is one shared library, so a change builds little and links at once.
#
#   add_folder(engine_scene USES engine_base PRIVATELY ICU::uc)
#
# takes every .cpp below the folder it is called in. Files under tests/ make the test program NAME_tests, those under
# tests/slow/ NAME_slow_tests, which quick runs leave out (ctest -LE slow), and files under bench/ the benchmarks
# NAME_bench.
function(add_folder name)
    cmake_parse_arguments(ARG "" "" "USES;PRIVATELY;TESTS_USE" ${ARGN})
    add_shared_library(${name} FROM . USES ${ARG_USES} PRIVATELY ${ARG_PRIVATELY})
    set_property(GLOBAL APPEND PROPERTY FOLDERS ${name})
    add_checks(${name} FROM . USES ${name} ${ARG_TESTS_USE})
endfunction()

# NAME_tests, NAME_slow_tests and NAME_bench from the tests/ and bench/ folders below FROM, where there are any. NEEDS
# are targets that they run or read.
function(add_checks name)
    cmake_parse_arguments(ARG "" "FROM" "USES;NEEDS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} ${ARG_FROM}/*.cpp)
    foreach(source ${sources})
        if(source MATCHES "(^|/)tests/slow/")
            list(APPEND slow_tests ${source})
        elseif(source MATCHES "(^|/)tests/" AND NOT source MATCHES "(^|/)tests/shared/")
            list(APPEND tests ${source})
        elseif(source MATCHES "(^|/)bench/")
            list(APPEND benches ${source})
        endif()
    endforeach()
    add_tests(${name}_tests SOURCES ${tests} USES ${ARG_USES})
    add_tests(${name}_slow_tests SOURCES ${slow_tests} USES ${ARG_USES} LABEL slow)
    if(benches)
        add_executable(${name}_bench EXCLUDE_FROM_ALL ${benches})
        target_link_libraries(${name}_bench PRIVATE ${ARG_USES} bench_main)
        set_property(GLOBAL APPEND PROPERTY BENCHMARKS ${name}_bench)
    endif()
    foreach(program ${name}_tests ${name}_slow_tests ${name}_bench)
        if(TARGET ${program} AND ARG_NEEDS)
            add_dependencies(${program} ${ARG_NEEDS})
        endif()
    endforeach()
endfunction()

# One layer of the game: its folders link as one library and call each other directly. The build fails on an include of
# a folder that belongs neither to it nor to a layer added before it.
function(add_layer name)
    cmake_parse_arguments(ARG "" "" "FOLDERS;USES" ${ARGN})
    add_shared_library(${name} FROM ${ARG_FOLDERS} USES ${ARG_USES})
    set_property(GLOBAL APPEND PROPERTY LAYERED_FOLDERS ${ARG_FOLDERS})
    get_property(allowed GLOBAL PROPERTY LAYERED_FOLDERS)
    list(JOIN allowed "," allowed)
    add_custom_target(${name}_includes
        COMMAND ${CMAKE_SOURCE_DIR}/cmake/check-includes.sh ${allowed} ${ARG_FOLDERS}
        WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR} VERBATIM)
    add_dependencies(${name} ${name}_includes)
endfunction()

# A program made of every .cpp of the folder it is called in: add_program(game USES engine_scene)
function(add_program name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_executable(${name} ${sources} ${SANITIZER_OPTIONS})
    target_link_libraries(${name} PRIVATE ${ARG_USES})
endfunction()

# A test program of the files in the folder FROM, or of SOURCES, when there are any.
function(add_tests name)
    cmake_parse_arguments(ARG "" "FROM;LABEL" "SOURCES;USES" ${ARGN})
    set(tests ${ARG_SOURCES})
    if(ARG_FROM)
        file(GLOB tests CONFIGURE_DEPENDS ${ARG_FROM}/*.cpp)
    endif()
    if(tests)
        find_package(GTest REQUIRED)
        add_executable(${name} ${tests} ${SANITIZER_OPTIONS})
        target_link_libraries(${name} PRIVATE ${ARG_USES} GTest::gmock GTest::gtest_main)
        share_headers(${name} <gmock/gmock.h> <gtest/gtest.h>)
        if(UNITY)
            set_target_properties(${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 8)
        endif()

        set(entries ${CMAKE_CURRENT_BINARY_DIR}/${name})
        add_custom_command(TARGET ${name} POST_BUILD COMMAND ${CMAKE_COMMAND}
            -D PROGRAM=$<TARGET_FILE:${name}> -D ENTRIES=${entries}.cmake -D "LABELS=${ARG_LABEL}"
            -D PROFILE=${CMAKE_BINARY_DIR}/profile # never the player's own
            -P ${CMAKE_SOURCE_DIR}/cmake/ListTests.cmake VERBATIM)
        file(WRITE ${entries}_if_built.cmake "include([=[${entries}.cmake]=] OPTIONAL)\n")
        set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${entries}_if_built.cmake)
    endif()
endfunction()

# The target that builds all benchmarks, and their names for ./bench.
function(list_benchmarks)
    get_property(benchmarks GLOBAL PROPERTY BENCHMARKS)
    add_custom_target(benchmarks DEPENDS ${benchmarks})
    list(JOIN benchmarks "\n" names)
    file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/benchmarks.txt CONTENT "${names}\n")
endfunction()
