/*
 * Checks the transitions that bring a screen in or take it out. Each test adds one or two to a
 * rectangle 200 wide, starts them with Animate and steps the world to points along the way. The
 * ends counter adds up the completion callbacks, which tells a finished animation from one that
 * was cut short.
 */
#include <gtest/gtest.h>

#include "engine/interface/Canvas.h"
#include "engine/scene/World.h"
#include "game/ui/windows/TransitionComponent.h"
#include "game/util/tests/Prepared.h"

using namespace engine;

namespace {

struct TransitionTest : testing::Test {
    World world;
    SceneObject& root = SceneObject::Create("Root");
    UIRect& parent = root.Add<UIRect>();
    UIRect& rect = UIRect::Create("Screen", parent);
    SceneObject& screen = rect.GetObject();
    int ends = 0;

    TransitionTest() { rect.SetSize({200, 100}); }
    template <class T>
    T& Add(bool isOut) {
        auto& transition = screen.Add<T>();
        // Transitions not derived from TweenTransition skip this, and isOut is ignored for them.
        if constexpr (std::is_base_of_v<TweenTransition, T>) SetField(transition, "isOutAnimation", isOut);
        return transition;
    }
    void Animate(TransitionComponent& transition) {
        transition.Animate(screen, [this] { ++ends; });
    }
    void Run(float seconds) {
        for (float time = 0; time < seconds; time += 0.02f)
            world.Step(0.02);
    }
};

}  // namespace

TEST_F(TransitionTest, AFadeIsFinishedByTheNextAndEndsOpaque) {
    auto& fade = Add<SimpleFadeTransition>(false);
    Animate(fade);
    Run(0.25f);
    EXPECT_NEAR(screen.Get<UIGroup>()->Opacity(), 0.5f, 0.1f);
    // Starting again completes the running fade first: its callback counts, and the opacity goes
    // back to 0.
    Animate(fade);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(screen.Get<UIGroup>()->Opacity(), 0);
    Run(0.6f);
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(screen.Get<UIGroup>()->Opacity(), 1);
    Animate(fade);
    // Reset drops the fade without calling back, so ends stays at 2.
    fade.Reset();
    Run(0.6f);
    EXPECT_EQ(ends, 2);
}

TEST_F(TransitionTest, InterruptedSlideReversesFromItsPosition) {
    auto& in = Add<SlideScreenTransition>(false);
    auto& out = Add<SlideScreenTransition>(true);
    world.SetTimeScale(0);  // it goes on while the game stands still
    Animate(in);
    EXPECT_EQ(rect.AnchoredPosition().x, -200);
    Run(0.6f);
    EXPECT_EQ(ends, 1);
    Animate(out);
    Run(0.25f);
    const float turn = rect.AnchoredPosition().x;
    EXPECT_LT(turn, -50);
    // The way in starts from where the way out was stopped and not from -200, so the screen does
    // not jump.
    Animate(in);
    EXPECT_EQ(rect.AnchoredPosition().x, turn);
    Run(0.6f);
    EXPECT_EQ(rect.AnchoredPosition().x, 0);
    EXPECT_EQ(ends, 2) << "the way out was cut short";
}

TEST_F(TransitionTest, ScaleTransitionRestoresTheScale) {
    Animate(Add<ScaleScreenTransition>(false));
    EXPECT_EQ(screen.LocalScale().x, 0);
    Run(0.1f);
    EXPECT_GT(screen.LocalScale().x, 0.5f);
    EXPECT_LT(screen.LocalScale().y, 0.1f) << "the height follows the width";
    Run(0.4f);
    EXPECT_EQ(screen.LocalScale(), Vector3::One());
    Animate(Add<ScaleScreenTransition>(true));
    Run(0.4f);
    EXPECT_LT(screen.LocalScale().y, 0.4f);
    Run(0.2f);
    // Shrunk just before the end, the screen gets its full scale back once the way out is done.
    EXPECT_EQ(screen.LocalScale(), Vector3::One());
    EXPECT_EQ(ends, 2);
}
