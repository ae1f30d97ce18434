# Adds those of the named folders that are there. One that appears later is found by the next build.
macro(add_folders)
    file(GLOB present CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
    foreach(folder ${ARGN})
        if("${folder}/CMakeLists.txt" IN_LIST present)
            add_subdirectory(${folder})
        endif()
    endforeach()
endmacro()

# The headers that nearly every file needs are read once, by the first folder, and not by each file anew. The game adds
# those of the engine that all of it stands on. (A change in one of these compiles every file anew, so what is still
# being worked on doesn't belong here.)
set(COMMON_HEADERS <algorithm> <array> <atomic> <chrono> <cmath> <coroutine> <cstdint> <cstring> <deque> <functional>
    <map> <memory> <mutex> <optional> <set> <span> <stdexcept> <string> <string_view> <tuple> <typeindex>
    <unordered_map> <utility> <variant> <vector>)
set(GAME_HEADERS <engine/base/DateTime.h> <engine/base/Json.h> <engine/base/Log.h> <engine/base/OrderedMap.h>
    <engine/base/Text.h> <engine/content/Content.h> <engine/scene/World.h> <engine/services/Container.h>)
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

# Each folder of engine/ and game/ is one shared library, so a change builds little and links at once.
#
#   add_folder(engine_scene USES engine_base PRIVATELY ICU::uc)
#
# takes every .cpp of the folder it is called in. USES are the folders and libraries that its headers
# name, PRIVATELY what only its sources need. Files under tests/ make the test program NAME_tests, those
# under tests/slow/ NAME_slow_tests, which quick runs leave out (ctest -LE slow), and files under bench/ the
# benchmarks NAME_bench. What these share with the tests of later folders stands under tests/shared/, the library
# NAME_tests_shared, which those name under TESTS_USE.
function(add_folder name)
    cmake_parse_arguments(ARG "" "" "USES;PRIVATELY;TESTS_USE" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_library(${name} SHARED ${sources})
    set_property(GLOBAL APPEND PROPERTY FOLDERS ${name})
    set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "")
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
    if(SANITIZE AND NOT name MATCHES "^game_")
        target_compile_options(${name} PRIVATE -O1) # tests spend their time here, the compiler in the game
    endif()
    share_headers(${name})
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATELY})

    file(GLOB shared CONFIGURE_DEPENDS tests/shared/*.cpp)
    if(shared)
        find_package(GTest REQUIRED)
        add_library(${name}_tests_shared STATIC ${shared})
        target_link_libraries(${name}_tests_shared PUBLIC ${name} ${ARG_TESTS_USE} GTest::gmock)
        share_headers(${name}_tests_shared <gmock/gmock.h> <gtest/gtest.h>)
        list(APPEND ARG_TESTS_USE ${name}_tests_shared)
    endif()
    add_tests(${name}_tests FROM tests USES ${name} ${ARG_TESTS_USE})
    add_tests(${name}_slow_tests FROM tests/slow USES ${name} ${ARG_TESTS_USE} LABEL slow)

    file(GLOB benches CONFIGURE_DEPENDS bench/*.cpp)
    if(benches)
        add_executable(${name}_bench EXCLUDE_FROM_ALL ${benches})
        target_link_libraries(${name}_bench PRIVATE ${name} ${ARG_TESTS_USE} bench_main)
        set_property(GLOBAL APPEND PROPERTY BENCHMARKS ${name}_bench)
    endif()
endfunction()

# A program made of every .cpp of the folder it is called in: add_program(game USES engine_scene)
function(add_program name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_executable(${name} ${sources} ${DRIVER_LEAKS})
    target_link_libraries(${name} PRIVATE ${ARG_USES})
endfunction()

# The tests of one folder, when there are any.
function(add_tests name)
    cmake_parse_arguments(ARG "" "FROM;LABEL" "USES" ${ARGN})
    file(GLOB tests CONFIGURE_DEPENDS ${ARG_FROM}/*.cpp)
    if(tests)
        find_package(GTest REQUIRED)
        add_executable(${name} ${tests} ${DRIVER_LEAKS})
        target_link_libraries(${name} PRIVATE ${ARG_USES} GTest::gmock GTest::gtest_main)
        share_headers(${name} <gmock/gmock.h> <gtest/gtest.h>)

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
