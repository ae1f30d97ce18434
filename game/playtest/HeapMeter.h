// The size of the heap, split between the game and the graphics driver. It needs the address sanitizer's allocator.
#pragma once

#include <optional>

namespace playtest {

struct HeapSize {
    double game = 0, driver = 0;  // megabytes
};

/// Call it on the main thread, before the renderer opens. Later calls do nothing.
void StartHeapMeter();
/// None without the sanitizer.
std::optional<HeapSize> MeasureHeap();

}  // namespace playtest
