#include <cstdlib>
#include <new>

#include "Stage.h"

namespace {

thread_local long allocations = 0;

}  // namespace

void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    return std::malloc(size ? size : 1);
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

namespace engine {
namespace {

TEST_F(Stage, ASteadyFrameTakesNoMemory) {
    graphics.SetQualityLevel(3);
    FillScene();
    for (int i = 0; i < 80; ++i)
        world.Step(0.02);
    const long before = allocations;
    for (int i = 0; i < 10; ++i)
        world.Step(0.02);
    EXPECT_EQ(allocations - before, 0);
}

}  // namespace
}  // namespace engine
