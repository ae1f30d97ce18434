// Tweens: values animated over time, for moves, fades and pulses.
//
//     Tween::Move(rect, {0, 0}, 0.5f).Ease(Easing::OutCubic).Unscaled().Then([this] { Done(); });
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/interface/Easing.h"

namespace engine {

class Graphic;
class SceneObject;
class UIGroup;
class UIRect;

/// Starts in the frame after its creation and belongs to its target: it ends when the target is destroyed or
/// the target's tweens are killed. An element and its rectangle are the same target. A killed tween never calls back.
class Tween {
public:
    /// Calls `step` each frame with the eased progress, last with exactly 1.
    static Tween Run(Object& target, float seconds, std::function<void(float progress)> step);
    static Tween Move(UIRect& rect, Vector2 anchoredPosition, float seconds);
    static Tween Scale(SceneObject& object, Vector3 scale, float seconds);
    static Tween Fade(UIGroup& group, float opacity, float seconds);
    static Tween Fade(Graphic& graphic, float opacity, float seconds);
    static Tween Colorize(Graphic& graphic, Color color, float seconds);
    /// One after the other; each starts from the values that the one before has left. It ends with `target`.
    static Tween Sequence(Object& target, std::vector<Tween> tweens);

    Tween& Ease(Easing easing);
    Tween& After(float seconds);
    /// Runs in real time, also while the game is paused.
    Tween& Unscaled();
    /// Values of moves are rounded to whole units on the way.
    Tween& Snapped();
    Tween& Then(std::function<void()> done);
    /// Kill can end the target's tweens with this tag alone.
    Tween& Tag(std::string_view tag);

    bool IsRunning() const;
    void Kill();
    /// Kills the target's tweens without a tag (or those with that one) where they stand.
    static void Kill(Object& target, std::string_view tag = {});

private:
    friend class TweenLoop;
    struct State;
    explicit Tween(std::shared_ptr<State> state) : state(std::move(state)) {}
    /// From what `get` returns when the tween begins, after its delay or its turn in a sequence.
    template <class T, class Get, class Set>
    static Tween Interpolate(Object& target, T to, float seconds, Get get, Set set);

    std::shared_ptr<State> state;
};

}  // namespace engine
