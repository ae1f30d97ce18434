# Each folder of engine/ and game/ is one shared library, so a change builds little and links at once.
#
#   add_folder(engine_scene USES engine_base PRIVATELY ICU::uc)
#
# takes every .cpp of the folder it is called in. USES are the folders and libraries that its headers
# name, PRIVATELY what only its sources need. Files under tests/ make the test program NAME_tests,
# files under bench/ the benchmarks NAME_bench.
function(add_folder name)
    cmake_parse_arguments(ARG "" "" "USES;PRIVATELY;TESTS_USE" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_library(${name} SHARED ${sources})
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATELY})

    file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp)
    if(tests)
        find_package(GTest REQUIRED)
        add_executable(${name}_tests ${tests})
        target_link_libraries(${name}_tests PRIVATE ${name} ${ARG_TESTS_USE} GTest::gmock GTest::gtest_main)
        gtest_discover_tests(${name}_tests TEST_PREFIX ${name}. DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 120)
    endif()

    file(GLOB benches CONFIGURE_DEPENDS bench/*.cpp)
    if(benches)
        find_package(benchmark REQUIRED)
        add_executable(${name}_bench EXCLUDE_FROM_ALL ${benches})
        target_link_libraries(${name}_bench PRIVATE ${name} ${ARG_TESTS_USE} benchmark::benchmark_main)
        set_property(GLOBAL APPEND PROPERTY BENCHES ${name}_bench)
    endif()
endfunction()
