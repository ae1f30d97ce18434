// Counts what the calling thread takes from the heap. Only one source of a program can include this.
#pragma once

#include <cstdlib>
#include <new>

static thread_local long allocations = 0;
/// Whether an allocation by the code at `caller` counts. Null counts all, which costs no look-up.
static bool (*isCounted)(void* caller) = nullptr;

static void* Allocate(std::size_t size, void* caller) {
    if (!isCounted || isCounted(caller)) ++allocations;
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
