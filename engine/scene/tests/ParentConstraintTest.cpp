/*
 * Checks where an object with a ParentConstraint stands after a world step while its sources turn,
 * share it by weight and vanish.
 */
#include <gtest/gtest.h>

#include "engine/scene/ParentConstraint.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

TEST(ParentConstraints, FollowThePoseOfTheirRemainingSources) {
    World world;
    SceneObject &tank = SceneObject::Create("tank"), &other = SceneObject::Create("other");
    SceneObject& flame = SceneObject::Create("flame");
    auto& follower = flame.Add<ParentConstraint>();
    follower.sources = {{&tank, 1, {0, 2, 1}}};
    tank.SetPose({5, 0, 0}, Quaternion::Euler(0, 90, 0));
    world.Step(0.02);
    // The turn by 90 degrees takes the offset (0, 2, 1) to (1, 2, 0); added to (5, 0, 0) that
    // gives (6, 2, 0).
    EXPECT_NEAR(Distance(flame.Position(), {6, 2, 0}), 0, 1e-4f);
    EXPECT_NEAR(Angle(flame.Rotation(), tank.Rotation()), 0, 0.1f);

    other.SetPosition({-3, 0, 0});
    follower.sources = {{&tank, 1, {}}, {&other, 3, {}}};
    world.Step(0.02);
    // Weighted mean: (1 * 5 + 3 * -3) / 4 = -1.
    EXPECT_NEAR(flame.Position().x, -1, 1e-4f);

    tank.DestroyNow();
    other.DestroyNow();
    world.Step(0.02);
    // With no source left the object keeps its last place.
    EXPECT_NEAR(flame.Position().x, -1, 1e-4f);
}

}  // namespace
}  // namespace engine
