#include <gmock/gmock.h>

#include "Probe.h"

namespace engine {
namespace {

using testing::ElementsAre;

struct Lifecycle : testing::Test {
    World world;
    ~Lifecycle() override { Probe::Take(); }
};

TEST_F(Lifecycle, HooksRunInTheOrderOfTheFrame) {
    Probe::Make("a");
    EXPECT_THAT(Probe::Take(), ElementsAre("a.create", "a.enable"));
    world.Step(0.02);
    EXPECT_THAT(Probe::Take(), ElementsAre("a.start", "a.physics", "a.frame", "a.late"));
    world.Step(0.01);
    EXPECT_THAT(Probe::Take(), ElementsAre("a.frame", "a.late"));
}

}  // namespace
}  // namespace engine
