/*
 * Scatters copies over a made-up slope with a road and checks their distances, heights and order.
 * The ground is a plain function, so the expected numbers follow from its formula and the rules. A
 * Scatterer remembers what it has placed, so tests that need a fresh start make a new one.
 */
#include <gmock/gmock.h>

#include "engine/content/Scatter.h"

using namespace engine;

namespace {

/// Rises along x; a road runs along the z axis.
GroundSample Slope(Vector2 p) {
    // At x = 15 the height is 1.5, and the road covers x between -3 and 3.
    return {p.x / 10, Normalized(Vector3{-0.1f, 1, 0}), std::abs(p.x) < 3};
}

}  // namespace

TEST(Scatter, RandomCopiesAvoidRoadsAndEachOtherAndRepeatWithTheirSeed) {
    ScatterRule house, trees;
    house.at = {{{15, 0}, {}, {}}};
    house.radius = 8;
    trees.count = 30, trees.box = {-30, -30, 30, 30}, trees.radius = 1.5f;
    // The house goes first, so the trees must keep clear of it.
    const auto plant = [&] {
        Scatterer scatterer(&Slope);
        scatterer.Apply(house, {});
        return scatterer.Apply(trees, {});
    };
    const std::vector<ScatteredCopy> copies = plant();
    ASSERT_EQ(copies.size(), 30u);
    for (const ScatteredCopy& tree : copies) {
        EXPECT_NEAR(tree.position.y, tree.position.x / 10, 1e-4f);
        // Half the road and a tree's radius: 3 + 1.5. In the same way the house needs 8 + 1.5 and
        // two trees 1.5 + 1.5.
        EXPECT_GE(std::abs(tree.position.x), 4.5f);
        EXPECT_GE(Distance(tree.position, {15, 1.5f, 0}), 9.5f);
        for (const ScatteredCopy& other : copies)
            EXPECT_TRUE(&other == &tree || Distance(tree.position, other.position) >= 3);
    }
    EXPECT_EQ(plant().back().position, copies.back().position);
    trees.seed = 2;
    EXPECT_NE(plant().back().position, copies.back().position);

    trees.count = 5000;
    EXPECT_LT(plant().size(), 400u) << "a full area ends the search";
    // A count without a box leaves no area to search, which is an error.
    trees.box.clear();
    EXPECT_THROW(plant(), Error);
}

TEST(Scatter, CopiesMeetTheGroundInTheSpaceOfARotatedParent) {
    // The turn lays the parent's z axis along the world's x axis, so a local z of 6 is a world x
    // of 26.
    const Matrix4 space = Matrix4::Compose({20, 7, 0}, Quaternion::Euler(0, 90, 0), Vector3::One());
    Scatterer scatterer(&Slope);
    ScatterRule fence;
    fence.line = {{0, 4}, {0, 12}}, fence.both = true;
    std::vector<float> worldXs;
    for (const ScatteredCopy& copy : scatterer.Apply(fence, space)) {
        const Vector3 world = space.Point(copy.position);
        worldXs.push_back(Round(world.x));
        EXPECT_NEAR(world.y, world.x / 10, 1e-4f);
        EXPECT_NEAR(std::abs((copy.rotation * Vector3::Right()).z), 1, 1e-4f);
    }
    // Copies stand at local z 6 and 10, each followed by its mirrored one: 20 + 6, 20 - 6, 20 +
    // 10, 20 - 10.
    EXPECT_THAT(worldXs, testing::ElementsAre(26, 14, 30, 10));
    // The given y counts from the ground: world x is 30, the ground 3, and 0.5 is added.
    EXPECT_NEAR(space.Point(scatterer.Snap({0, 0.5f, 10}, space)).y, 3.5f, 1e-4f);
}

TEST(Scatter, RulesKeepAMarginFromRoadsOrStayOnThem) {
    ScatterRule rule;
    // The margin widens the road to 3 + 2 = 5 for copies beside it, and narrows it to 3 - 2 = 1
    // for those on it.
    rule.count = 50, rule.box = {-8, -30, 8, 30}, rule.margin = 2;
    for (const bool onMarkings : {false, true}) {
        rule.onMarkings = onMarkings;
        const std::vector<ScatteredCopy> copies = Scatterer(&Slope).Apply(rule, {});
        EXPECT_EQ(copies.size(), 50u);
        for (const ScatteredCopy& copy : copies)
            EXPECT_TRUE(onMarkings ? std::abs(copy.position.x) < 1 : std::abs(copy.position.x) >= 5)
                << copy.position.x;
    }
}
