#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <numeric>

#include "engine/graphics/RenderThread.h"

namespace engine {
namespace {

std::vector<int> sums;  // written by the render thread

void AddUp(int count, const int* values) {
    sums.push_back(std::accumulate(values, values + count, 0));
}

struct RenderThreadTest : testing::Test {
    RenderThreadTest() {
        sums.clear();
        StartRenderThread([] {});
    }
};

TEST_F(RenderThreadTest, CallsRunInOrderWithTheDataTheyWereRecordedWith) {
    // The fourth overfills its list, and the last is too large to be copied.
    std::vector<int> values;
    for (const int count : {1, 2, 100'000, 100'001, 200'000}) {
        values.assign(count, count % 7);
        Enqueue(AddUp, count, CopyOf(values));
        if (count == 1) SubmitCommands();
    }
    std::size_t executed = 0;
    RunAndWait([&] { executed = sums.size(); });
    EXPECT_EQ(executed, 5u);

    Enqueue(AddUp, 1, CopyOf(7));
    StopRenderThread([] {});
    EXPECT_THAT(sums, testing::ElementsAre(1, 4, 500'000, 600'006, 600'000, 7));
}

}  // namespace
}  // namespace engine
