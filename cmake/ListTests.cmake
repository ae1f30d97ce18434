# Run after each build of a test program: gives ctest one entry for each suite. (One for each test would start
# several times as many processes, and with sanitizers the start takes longer than most tests.)
execute_process(COMMAND ${PROGRAM} --gtest_list_tests OUTPUT_VARIABLE listed RESULT_VARIABLE result)
if(result)
    message(FATAL_ERROR "${PROGRAM} can't list its tests: ${result}")
endif()
string(REGEX MATCHALL "\n[^ \n]+\\." suites "\n${listed}")

get_filename_component(name ${PROGRAM} NAME)
set(entries "")
foreach(suite ${suites})
    string(REGEX REPLACE "^\n(.+)\\.$" "\\1" suite "${suite}")
    string(APPEND entries "add_test([=[${name}.${suite}]=] [=[${PROGRAM}]=] [=[--gtest_filter=${suite}.*]=])\n"
                          "set_tests_properties([=[${name}.${suite}]=] PROPERTIES TIMEOUT 900 LABELS \"${LABELS}\"\n"
                          "    ENVIRONMENT [=[VELLOA_PROFILE=${PROFILE};TZ=UTC]=])\n")
endforeach()
file(WRITE ${ENTRIES} "${entries}")
