/*
 * Checks a collection of independent helpers: time stamps, rounding, input curves, angles,
 * weighted draws, enumeration names, and queries on scene objects. Most are plain functions tried
 * with tables of inputs and results, many of them at borders such as halves, full turns, zero
 * weights or the largest int. The last two tests need a World, because they create objects in it.
 */
#include <gmock/gmock.h>

#include "engine/base/Random.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/model/Price.h"
#include "game/util/MiscTools.h"

using namespace engine;
using testing::ElementsAre;

TEST(MiscTools, TimeStampsCountFrom1971) {
    const auto utc = DateTime::Kind::Utc;
    EXPECT_EQ(MiscTools::ConvertToUnixTimestamp(DateTime(1971, 1, 1, 0, 0, 0, utc)), 0);
    // The year 1970 has 365 days of 86400 seconds, hence -31536000.
    EXPECT_EQ(MiscTools::ConvertToUnixTimestamp(DateTime(1970, 1, 1, 0, 0, 0, utc)), -31536000);
    EXPECT_EQ(MiscTools::ConvertToUnixTimestamp(DateTime(1971, 1, 1, 0, 0, 0, utc).AddSeconds(0.9)), 0);
    // Fractions are rounded down and not towards zero, so half a second before the start is
    // already -1.
    EXPECT_EQ(MiscTools::ConvertToUnixTimestamp(DateTime(1971, 1, 1, 0, 0, 0, utc).AddSeconds(-0.5)), -1);
}

TEST(MiscTools, RoundsToSteps) {
    struct Case {
        int value, step;
        bool alwaysDown;
        int rounded;
    };
    // Without alwaysDown a remainder must exceed half a step to round up: 15 stays at 10 and 16
    // goes to 20. A negative remainder never does, so -16 gives -10.
    for (const Case& each : {Case{15, 10, false, 10},
                             {16, 10, false, 20},
                             {-16, 10, false, -10},
                             {-4, 10, false, 0},
                             {40, 20, true, 20},
                             {41, 20, true, 40},
                             {29, 20, true, 20},
                             {10, 5, true, 10}})
        EXPECT_EQ(MiscTools::Round(each.value, each.step, each.alwaysDown), each.rounded) << each.value;
}

TEST(MiscTools, AppliesTheSensitivityCurve) {
    struct Case {
        float value, sensitivity, result;
    };
    // A sensitivity of 0.5 leaves the value as it is. Towards 0 it blends into the cube: 0.5 gives
    // 0.125 at 0, and halfway, at 0.25, (0.5 + 0.125) / 2 = 0.3125. At 1 it is the cube root times
    // 0.98067, so 0.125 gives 0.5 * 0.98067 = 0.49034. The sign is kept.
    for (const Case& each : {Case{0.3f, 0.5f, 0.3f},
                             {0.5f, 0, 0.125f},
                             {0.5f, 0.25f, 0.3125f},
                             {1, 1, 0.98067f},
                             {-1, 1, -0.98067f},
                             {0, 1, 0},
                             {0.125f, 1, 0.49034f}})
        EXPECT_NEAR(MiscTools::ApplySensitivity(each.value, each.sensitivity), each.result, 0.00001f);
}

TEST(MiscTools, KeepsAnglesInTheirRange) {
    EXPECT_EQ(MiscTools::WrapAngle(190), -170);
    // Only angles above 180 are wrapped; those below -180 stay as they are.
    EXPECT_EQ(MiscTools::WrapAngle(-200), -200);
    EXPECT_EQ(MiscTools::WrapAngle(540), 180);
    EXPECT_EQ(MiscTools::UnwrapAngle(-90), 270);
    // Negative angles are brought up to at most 360, so -360 gives 360 and not 0. Positive ones
    // are left alone, even above a full turn.
    EXPECT_EQ(MiscTools::UnwrapAngle(-360), 360);
    EXPECT_EQ(MiscTools::UnwrapAngle(400), 400);
    // Distance is measured around the circle: 350 is 10 degrees from 0 but 100 from 90.
    EXPECT_EQ(MiscTools::ClampAngle(350, 0, 90), 0) << "the nearer end";
    EXPECT_EQ(MiscTools::ClampAngle(100, 0, 90), 90);
    EXPECT_EQ(MiscTools::ClampAngle(45, 0, 90), 45);
    const auto turned = [](float yaw) { return Quaternion::Euler(0, yaw, 0); };
    EXPECT_TRUE(MiscTools::Approximately(turned(10), turned(10.5f), 1.0f));
    EXPECT_FALSE(MiscTools::Approximately(turned(359.9f), turned(0.1f), 1.0f));
}

TEST(MiscTools, ComputesSignedAngles) {
    // Turns are measured about the up axis, positive towards +x; the length of the target does not
    // matter.
    const auto turn = [](Vector3 to) {
        return MiscTools::AngleSigned(Vector3::Forward(), to, Vector3::Up());
    };
    EXPECT_FLOAT_EQ(turn({3, 0, 0}), 90);
    EXPECT_FLOAT_EQ(turn({-3, 0, 3}), -45);
    EXPECT_FLOAT_EQ(turn({0, 0, -1}), 180);
    EXPECT_EQ(turn({0, 5, 5}), 0) << "it aims at what is above it already";
}

TEST(MiscTools, DrawsByWeight) {
    Random::Shared().Seed(3);
    std::vector<int> counts(3);
    for (int i = 0; i < 4000; ++i)
        ++counts[static_cast<std::size_t>(MiscTools::GetRandomIndex(std::vector{1, 0, 3}))];
    EXPECT_EQ(counts[1], 0);
    EXPECT_NEAR(counts[0], 1000, 150);
    // With no weight at all the first index is given, so the result can still be used as an index.
    EXPECT_EQ(MiscTools::GetRandomIndex(std::vector{0, 0, 0}), 0);
    EXPECT_EQ(MiscTools::GetRandomIndex(std::vector{0, 0, 2147483647, 0}), 2);
    int seconds = 0;
    for (int i = 0; i < 100; ++i)
        seconds += MiscTools::GetRandomIndex(std::vector{2147483647, 2147483647});
    EXPECT_NEAR(seconds, 50, 20);

    const std::vector<char> values = {'a', 'b', 'c'};
    const auto draw = [&](const std::vector<int>& weights) {
        return MiscTools::GetRandomFromSeveral<char>(weights, values, 2);
    };
    // Draws are independent, so one value may be given twice.
    EXPECT_THAT(draw({0, 5, 0}), ElementsAre('b', 'b'));
    // Without any weight the last value is given, unlike the first index from GetRandomIndex
    // above.
    EXPECT_THAT(draw({0, 0, 0}), ElementsAre('c', 'c'));
    // Even with no values the result has the requested length.
    EXPECT_EQ(MiscTools::GetRandomFromSeveral<char>({}, {}, 2).size(), 2u);
}

TEST(MiscTools, ReadsNamesOfEnumerationsButNoNumbers) {
    using VQ::PriceCurrency;
    auto value = PriceCurrency::Gold;
    EXPECT_FALSE(MiscTools::TryParseToEnum("gold", value));
    // A failed parse overwrites the old value, so callers must not count on keeping it.
    EXPECT_EQ(value, PriceCurrency::Silver);
    EXPECT_TRUE(MiscTools::TryParseToEnum("gold", value, true));
    EXPECT_EQ(value, PriceCurrency::Gold);
    // Digits are refused even where the enumeration has that number.
    EXPECT_FALSE(MiscTools::TryParseToEnum("1", value, true));
    EXPECT_EQ(MiscTools::GetParsedEnumValue("", PriceCurrency::Gold), PriceCurrency::Gold);
}

TEST(MiscTools, TogglesVipObjects) {
    World world;
    SceneObject& forVip = SceneObject::Create("a");
    SceneObject& forOthers = SceneObject::Create("b");
    // The empty handle shows that entries without an object are skipped.
    const std::vector<Handle<SceneObject>> vip = {forVip, nullptr}, others = {forOthers};
    MiscTools::CheckBtnVipState(vip, others, false);
    EXPECT_FALSE(forVip.IsActive());
    EXPECT_TRUE(forOthers.IsActive());
    // Either list may be empty; the other is still switched.
    MiscTools::CheckBtnVipState({}, others, true);
    EXPECT_FALSE(forOthers.IsActive());
    EXPECT_EQ(MiscTools::GetFullTransformName(&SceneObject::Create("c", &forVip)), "a/c");
    EXPECT_EQ(MiscTools::GetFullTransformName(nullptr), "(null)");
}

TEST(MiscTools, MeasuresTheFirstMesh) {
    World world;
    SceneObject& tank = SceneObject::Create("tank");
    SceneObject& hull = SceneObject::Create("hull", &tank);
    tank.SetPosition({10, 0, 0});
    hull.SetLocalPosition({0, 2, 0});
    // The mesh is found below although its object is inactive.
    hull.SetActive(false);
    EXPECT_THROW(MiscTools::GetMeshBounds(tank), Error);
    hull.Add<MeshRenderer>().SetSharedMesh(Mesh::Cube());
    EXPECT_EQ(MiscTools::GetMeshBounds(tank).center, Vector3(10, 2, 0));
    // The second argument gives the space of the result: relative to tank, its own offset of 10
    // drops out.
    EXPECT_EQ(MiscTools::GetMeshBounds(tank, tank).center, Vector3(0, 2, 0));
    EXPECT_EQ(MiscTools::GetMeshBounds(tank).Size(), Vector3::One());
}
