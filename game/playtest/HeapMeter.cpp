#include "game/playtest/HeapMeter.h"

#include <atomic>
#include <cstdint>
#include <cstring>
#include <sys/prctl.h>

// Null without the address sanitizer.
extern "C" {
[[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();
[[gnu::weak]] std::size_t __sanitizer_get_allocated_size(const volatile void* block);
[[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, std::size_t),
                                                            void (*)(const volatile void*));
}

namespace playtest {
namespace {

constexpr int kThreadNameSize = 16;
constexpr double kMegabyte = 1 << 20;

char programName[kThreadNameSize];
std::atomic<std::int64_t> driverBytes = 0;
// The default TLS model may allocate on first use, which a malloc hook must not.
[[gnu::tls_model("initial-exec")]] thread_local bool isMainThread = false, hasOwnName = false;

/// The driver allocates and frees on the render thread and on its own threads. All of those have names, whereas the
/// game's other threads inherit the program's.
bool IsDriverThread() {
    if (isMainThread || hasOwnName) return hasOwnName;
    char name[kThreadNameSize];
    prctl(PR_GET_NAME, name);
    return hasOwnName = std::strcmp(name, programName) != 0;
}

void OnAllocate(const volatile void*, std::size_t size) {
    if (IsDriverThread()) driverBytes += static_cast<std::int64_t>(size);
}

void OnFree(const volatile void* block) {
    if (IsDriverThread()) driverBytes -= static_cast<std::int64_t>(__sanitizer_get_allocated_size(block));
}

}  // namespace

void StartHeapMeter() {
    if (isMainThread || !__sanitizer_install_malloc_and_free_hooks) return;
    isMainThread = true;
    prctl(PR_GET_NAME, programName);
    __sanitizer_install_malloc_and_free_hooks(OnAllocate, OnFree);
}

std::optional<HeapSize> MeasureHeap() {
    if (!__sanitizer_get_current_allocated_bytes) return std::nullopt;
    const double driver = static_cast<double>(driverBytes) / kMegabyte;
    return HeapSize{static_cast<double>(__sanitizer_get_current_allocated_bytes()) / kMegabyte - driver,
                    driver};
}

}  // namespace playtest
