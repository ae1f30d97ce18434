/*
 * Checks the easing curves by themselves and then tweens that run on the widgets of a simulated
 * screen. A tween is started, Frames() lets time pass, and the target's value and a counter raised
 * in the callback show how far it came and whether it told its end. The frame counts reckon with
 * about 60 frames a second, so half a second takes some 30 of them.
 */
#include "engine/interface/Tween.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

using TweenTest = ScreenTest;

TEST(Easing, BeginsAtZeroAndEndsAtOne) {
    // Walks over the names of the enum, so a curve that is added there is tested too.
    for (const auto& [name, value] : NamesOf(Easing()).Entries()) {
        const Easing easing = static_cast<Easing>(value);
        EXPECT_NEAR(Ease(easing, 0), 0, 1e-3) << name;
        EXPECT_NEAR(Ease(easing, 1), 1, 1e-3) << name;
        // Symmetric curves pass through the middle; the entries from Flash on are exempt.
        if (easing < Easing::Flash && name.starts_with("InOut")) {
            EXPECT_NEAR(Ease(easing, 0.5f), 0.5f, 1e-3) << name;
        }
    }
    EXPECT_LT(Ease(Easing::InQuad, 0.5f), Ease(Easing::OutQuad, 0.5f));
    // InBack first swings below its start.
    EXPECT_LT(Ease(Easing::InBack, 0.2f), 0);
}

TEST_F(TweenTest, MovesOverItsTimeAndCallsBackOnce) {
    UIRect& rect = AddRect({0, 0, 10, 10});
    int done = 0;
    Tween::Move(rect, {100.4f, 0}, 0.5f).Snapped().Then([&] { ++done; });
    Frames(16);
    // 16 of 30 frames: 100.4 * 16 / 30 is about 53.5, which is then snapped to a whole number.
    const float at = rect.AnchoredPosition().x;
    EXPECT_NEAR(at, 53, 2);
    EXPECT_EQ(at, Round(at));
    Frames(30);
    // Snapping applies on the way; the end is the exact target, not 100.
    EXPECT_EQ(rect.AnchoredPosition().x, 100.4f);
    EXPECT_EQ(done, 1);
}

TEST_F(TweenTest, AFadeChangesOnlyTheOpacity) {
    UIImage& image = Add<UIImage>({0, 0, 10, 10});
    const Color red = {1, 0, 0, 1};
    Tween::Sequence(image, {Tween::Colorize(image, red, 0.1f), Tween::Fade(image, 0.5f, 0.1f)});
    Frames(20);
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 0.5f}));
}

TEST_F(TweenTest, AnEmptySequenceEndsAtOnce) {
    bool isDone = false;
    // The callback is added after the sequence was made, and must still be called although there
    // is nothing to wait for.
    Tween::Sequence(canvas, {}).Then([&] { isDone = true; });
    Frames();
    EXPECT_TRUE(isDone);
}

TEST_F(TweenTest, StopsByTargetWithoutCallingBack) {
    UIRect& rect = AddRect({0, 0, 10, 10});
    UIGroup& group = rect.GetObject().Add<UIGroup>();
    int done = 0;
    Tween::Move(rect, {100, 0}, 0.5f).Then([&] { ++done; });
    Tween::Scale(rect.GetObject(), {0, 0, 0}, 0.5f).Then([&] { ++done; });
    // Counts ten where the others count one, so the sum tells which of them finished.
    Tween::Fade(group, 0, 0.5f).Then([&] { done += 10; });
    Frames(5);
    // The move and the scaling belong to the object and stop; the fade has the group as its target
    // and goes on.
    Tween::Kill(rect.GetObject());
    const float at = rect.AnchoredPosition().x;
    Frames(60);
    EXPECT_EQ(rect.AnchoredPosition().x, at);
    EXPECT_EQ(done, 10) << "the fade of its group goes on";
    EXPECT_EQ(group.Opacity(), 0);

    Tween::Move(rect, {200, 0}, 0.5f).Then([&] { ++done; });
    // The tween outlives its target here; it must neither call back nor touch the destroyed
    // rectangle.
    rect.GetObject().DestroyNow();
    Frames(60);
    EXPECT_EQ(done, 10);
}

TEST_F(TweenTest, CanPutRunningOnesIntoASequenceWhenOneIsDone) {
    UIRect& rect = AddRect({0, 0, 10, 10});
    Tween first = Tween::Run(rect, 0.1f, [](float) {});
    const Tween second = Tween::Run(rect, 0.5f, [](float) {}), third = Tween::Run(rect, 0.5f, [](float) {});
    int done = 0;
    // Runs inside a callback, when the other two have already been going for 0.1 seconds. Even if
    // they started afresh, one after the other, 90 frames would be enough.
    first.Then([&] { Tween::Sequence(rect, {second, third}).Then([&] { ++done; }); });
    Frames(90);
    EXPECT_EQ(done, 1);
}

TEST_F(TweenTest, FollowsTheGameTimeOrNot) {
    UIRect &paused = AddRect({0, 0, 10, 10}), &going = AddRect({0, 0, 10, 10});
    Tween::Move(paused, {100, 0}, 0.5f);
    Tween::Move(going, {100, 0}, 0.5f).Unscaled();
    world.SetTimeScale(0);
    Frames(60);
    EXPECT_EQ(paused.AnchoredPosition().x, 0);
    EXPECT_EQ(going.AnchoredPosition().x, 100);
}

TEST_F(TweenTest, RunsASequencePartByPart) {
    SceneObject& object = AddRect({0, 0, 10, 10}).GetObject();
    object.SetLocalScale({0, 0.02f, 0});
    int done = 0;
    Tween::Sequence(*UIRect::Of(object),
                    {Tween::Scale(object, {1, 0.02f, 0}, 0.2f), Tween::Scale(object, {1, 1, 1}, 0.2f)})
        .Then([&] { ++done; });
    // The first part takes 0.2 seconds, or 12 frames: x has arrived while y has hardly begun to
    // grow.
    Frames(12);
    EXPECT_NEAR(object.LocalScale().x, 1, 0.1);
    EXPECT_LT(object.LocalScale().y, 0.15f);
    Frames(20);
    EXPECT_EQ(object.LocalScale(), Vector3::One());
    EXPECT_EQ(done, 1);
}

}  // namespace
}  // namespace engine
