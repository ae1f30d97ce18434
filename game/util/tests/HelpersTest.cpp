/*
 * Checks small helpers that keep state between calls: a single instance per world, a pool of
 * reusable items, values that notice changes, and random pickers that remember what they gave.
 * Most tests therefore depend on the order of their calls, each building on what the ones before
 * left behind. Tests with randomness seed the shared generator first.
 */
#include <gmock/gmock.h>

#include "engine/base/Random.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Content.h"
#include "engine/services/Container.h"
#include "game/util/CachedValue.h"
#include "game/util/PositionFocusedSignal.h"
#include "game/util/math/RandomItems.h"
#include "game/util/math/Range.h"
#include "game/util/scene/MonoSingleton.h"
#include "game/util/scene/MultiTemplatePool.h"

using namespace engine;
using testing::HasSubstr;

namespace {

// Counts its Init calls, to show that becoming the instance runs Init once.
class Choir : public MonoSingleton<Choir> {
    ENGINE_CLASS(Choir)
public:
    int inits = 0;
    void Init() override { ++inits; }
};

// Remembers the path of the template it was last set up for, so a test can see which one the pool
// passed on.
class Row : public Component, public IReinitializable {
    ENGINE_CLASS(Row)
public:
    std::string shows;
    void Initialize(const std::shared_ptr<Template>& model) override { shows = model->Path(); }
};

// Builds the object outside the world and moves its tree into the template. The path set here is
// what Row::Initialize later reads.
TemplateOf<Row> MakeRow(std::string_view path) {
    NewTree tree(SceneObject::CreateDetached("row"));
    tree.Root().Add<Row>();
    auto model = std::make_shared<Template>(std::move(tree));
    model->SetPath(path);
    return TemplateOf<Row>(std::move(model));
}

}  // namespace

ENGINE_MEMBERS(Choir, engine::Component) {}
ENGINE_MEMBERS(Row, engine::Component) {}

TEST(MonoSingleton, IsTheFirstCreatedOrANewOne) {
    const LogRecorder log;
    {
        World world;
        Choir& first = SceneObject::Create("a").Add<Choir>();
        SceneObject::Create("b").Add<Choir>();
        EXPECT_EQ(Choir::Instance(), &first);
        EXPECT_EQ(first.inits, 1);
        EXPECT_EQ(log.Text(), "");
        // Removes the instance at once, without a step, so the next call has to turn to the
        // remaining object.
        first.DestroyNow();
        EXPECT_EQ(Choir::Instance()->GetObject().Name(), "b");
        EXPECT_EQ(Choir::Instance()->inits, 1);
    }
    World world;
    // With no Choir in the world, asking for one creates it, and the log tells of it.
    EXPECT_EQ(Choir::Instance()->GetObject().Name(), "Temp Instance of Choir");
    EXPECT_EQ(Choir::Instance()->inits, 1);
    EXPECT_THAT(log.Text(), HasSubstr("No instance of Choir"));
}

TEST(MultiTemplatePool, ReusesItemsPerTemplate) {
    Container container;
    World world;
    SceneObject& list = SceneObject::Create("list");
    MultiTemplatePool<Row> pool({}, container);
    const auto coins = MakeRow("coins"), fuel = MakeRow("fuel");
    Row& first = pool.Spawn(coins, list);
    EXPECT_EQ(first.shows, "coins");
    EXPECT_EQ(first.GetObject().Parent(), &list);
    // An item can only go back under the template it came from. The failed call leaves it in use,
    // so the right one below still works.
    EXPECT_THROW(pool.Despawn(fuel, first), Error);
    pool.Despawn(coins, first);
    // Items are kept apart by template: the free "coins" row is not used for "fuel", but is handed
    // out again for "coins".
    EXPECT_NE(&pool.Spawn(fuel, list), &first);
    EXPECT_EQ(&pool.Spawn(coins, list), &first);
}

TEST(CachedValue, DetectsChanges) {
    World world;
    CachedValueFrame<float> speed;
    EXPECT_FALSE(speed.IsUpdated());
    EXPECT_EQ(speed.GetUpdatedValue(3), 3);
    EXPECT_TRUE(speed.IsUpdated());
    // The value counts as updated only during the frame in which it changed.
    world.Step(0.1);
    EXPECT_FALSE(speed.IsUpdated());

    CachedValue<int> lives;
    // The first value is always an update, even a 0 that equals an int's default.
    EXPECT_TRUE(lives.SetAndCheckValueUpdated(0));
    EXPECT_FALSE(lives.SetAndCheckValueUpdated(0));
    EXPECT_TRUE(lives.SetAndCheckValueUpdated(1));
}

TEST(RandomItemGetter, DoesNotRepeatRecentPicks) {
    Random::Shared().Seed(1);
    const std::vector<int> items = {1, 2, 3, 4};
    for (const int limit : {1, 2, -1}) {
        RandomItemGetter<int> getter(items, limit);
        std::vector<int> picks;
        for (int i = 0; i < 100; ++i)
            picks.push_back(getter.GetRandomItem());
        // A limit of -1 keeps the most picks apart that four items allow: 3, since one has to
        // remain free.
        const std::size_t apart = limit == -1 ? 3 : static_cast<std::size_t>(limit);
        for (std::size_t i = 0; i < picks.size(); ++i) {
            // Stops at i, as the first picks have fewer than apart picks before them.
            for (std::size_t before = 1; before <= apart && before <= i; ++before)
                EXPECT_NE(picks[i], picks[i - before]) << "limit " << limit;
        }
        EXPECT_EQ(std::set<int>(picks.begin(), picks.end()).size(), 4u);
    }
}

TEST(RandomItemsGetterLimiter, AvoidsTheLastPicksWhileThereAreOthers) {
    Random::Shared().Seed(1);
    RandomItemsGetterLimiter<std::string> getter;
    const std::vector<std::string> one = {"a"}, two = {"a", "b"};
    EXPECT_EQ(getter.GetRandomItem(one, 1), "a");
    // With a single item there is nothing else to give, so it is repeated despite the limit.
    EXPECT_EQ(getter.GetRandomItem(one, 1), "a");
    // The getter still remembers the "a" picked from the other list, so the first pick from two
    // must be "b". After that the two alternate.
    std::string last = "a";
    for (int i = 0; i < 20; ++i) {
        const std::string next = getter.GetRandomItem(two, 1);
        EXPECT_NE(next, last);
        last = next;
    }
}

TEST(DelayRange, GivesTenthsBetweenWholeSeconds) {
    const auto ends = [](float min, float max) {
        DelayRange range;
        range.min = min;
        range.max = max;
        float lowest = 1e9f, highest = 0;
        for (int i = 0; i < 1000; ++i) {
            // Each round draws twice, once for each end. That is harmless here, as 2000 draws from
            // at most 30 values reach both ends.
            lowest = std::min(lowest, range.RandWithinRange());
            highest = std::max(highest, range.RandWithinRange());
        }
        return std::pair(lowest, highest);
    };
    Random::Shared().Seed(1);
    // The upper end is excluded: the last tenth before 5 is 4.9. It is written as 49 * 0.1f
    // because the comparison is exact, and 4.9f may differ in its last bit.
    EXPECT_EQ(ends(2, 5), std::pair(2.0f, 49 * 0.1f));
    // Both ends are first cut to whole seconds, 0 and 1, which leaves 0.0 to 0.9.
    EXPECT_EQ(ends(0.5f, 1.5f), std::pair(0.0f, 9 * 0.1f));
    EXPECT_EQ(ends(3, 3), std::pair(3.0f, 3.0f));
}

TEST(Range, WalksBothWays) {
    const Vequor::Range::Range range(0, 10);
    // Walks from the upper end: 10 - 0.25 * 10 = 7.5. Lerp below stops at the end of the range.
    EXPECT_EQ(range.InversLerp(0.25f), 7.5f);
    EXPECT_EQ(range.Lerp(1.5f), 10);
    EXPECT_EQ(range.GetBySignNumber(-3), 0);
    // The angle is in degrees: at 90 the second radius counts, at 180 the first.
    EXPECT_NEAR(MathF::RadiusEllipse(4, 2, 90), 2, 0.0001f);
    EXPECT_NEAR(MathF::RadiusEllipse(4, 2, 180), 4, 0.0001f);
}

TEST(PositionFocusedSignal, LooksForwardWithoutFocus) {
    // Its address also serves as the sender, which is compared by identity.
    const auto there = [] { return Vector3(1, 2, 3); };
    EXPECT_EQ(PositionFocusedSignal(true, &there, there).FocusPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(PositionFocusedSignal(false, &there, there).FocusPosition(), Vector3::Forward());
    EXPECT_TRUE(PositionFocusedSignal(false, &there).CheckForSender(&there));
}
