# What every file of the project is compiled with.

# A newer compiler brings warnings of its own, which must not keep a player from building.
set(warnings -Wall -Wextra)
if(NOT (CMAKE_CXX_COMPILER_ID MATCHES Clang AND CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 17))
    list(APPEND warnings -Werror)
endif()
add_compile_options(
    ${warnings}
    "SHELL:-iquote \"${CMAKE_SOURCE_DIR}\"" # for #include "engine/..."; as -I, the script ./format would hide <format>
    -pthread                    # everywhere: what shares precompiled headers must agree
    -fno-semantic-interposition # calls inside one library stay direct
    -ffp-contract=off           # no fused operations: results are compared in single precision
    -fno-math-errno             # nobody reads it, and square roots become one instruction
    -ffile-prefix-map=${CMAKE_SOURCE_DIR}=.
    -Wno-delete-non-abstract-non-virtual-dtor) # interfaces own nothing; their objects are freed as what they are
add_link_options(-Wl,--no-as-needed) # a library that only registers classes must be loaded too
add_link_options(-Wl,--build-id) # by which the packer knows whether its code has changed

if(NOT CMAKE_BUILD_TYPE AND NOT SANITIZE)
    set(CMAKE_BUILD_TYPE Release)
endif()

# The quick build optimizes only the engine, in which the game spends most of its time, and the compiler little. With the
# sanitizers, where a whole battle takes minutes, the game's own libraries are worth it too.
if(SANITIZE OR CMAKE_BUILD_TYPE STREQUAL Quick)
    set(LIBRARY_OPTIMIZATION -O1)
endif()
if(CMAKE_BUILD_TYPE STREQUAL Quick)
    add_compile_options(-g1)
endif()

if(SANITIZE)
    add_compile_options(-g1) # reports name lines
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
    # Checks of every single access would double the time to build; the address sanitizer sees the same faults.
    # (pointer-overflow: RapidJSON counts from null.)
    add_compile_options(-fno-sanitize=null,alignment,object-size,vptr,pointer-overflow)
    add_link_options(-fsanitize=address,undefined)
endif()

if(SANITIZE_THREADS)
    add_compile_options(-g1 -fsanitize=thread -fno-omit-frame-pointer)
    add_link_options(-fsanitize=thread -Wl,--allow-multiple-definition) # tests count allocations
endif()

if(SANITIZE OR SANITIZE_THREADS)
    add_library(sanitizer_options OBJECT ${CMAKE_SOURCE_DIR}/cmake/SanitizerOptions.cpp)
    set(SANITIZER_OPTIONS $<TARGET_OBJECTS:sanitizer_options>)
endif()

# A folder that calls what it doesn't name under USES fails to link here, not when the game starts. (Clang leaves
# the sanitizers' symbols to the program.)
if(NOT ((SANITIZE OR SANITIZE_THREADS) AND CMAKE_CXX_COMPILER_ID MATCHES Clang))
    set(CMAKE_SHARED_LINKER_FLAGS "${CMAKE_SHARED_LINKER_FLAGS} -Wl,-z,defs")
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/compile.sh)
    if(CMAKE_CXX_COMPILER_ID MATCHES Clang)
        add_compile_options("SHELL:-Xclang -fno-pch-timestamp") # the same headers give the same file
    endif()
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()
