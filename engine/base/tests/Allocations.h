// Counts what the calling thread takes from the heap, except for OpenAL's own allocations. Only one source of a program
// can include this.
#pragma once

#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <new>

static thread_local long allocations = 0;

static void* Allocate(std::size_t size, void* caller) {
    Dl_info library = {};
    if (dladdr(caller, &library) == 0 || !std::strstr(library.dli_fname, "libopenal")) ++allocations;
    return std::malloc(size ? size : 1);
}

void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return Allocate(size, __builtin_return_address(0));
}
void* operator new(std::size_t size) {
    if (void* memory = Allocate(size, __builtin_return_address(0))) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
