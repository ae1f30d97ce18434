/*
 * Changes properties of objects over time. Each factory makes a state that is shared by the
 * returned Tween and the loop's list, so the chained setters still take effect after it is listed.
 * Once a frame the loop advances the listed states, which wait out their delay, capture the start
 * value, step and then report that they are done. A sequence takes its parts off the list and
 * advances them itself, handing the time left over from one to the next. Killing only sets a flag;
 * the loop removes the state later.
 */
#include "engine/interface/Tween.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphic.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

/// Unclamped, since some easings overshoot; colours stay between their ends.
template <class T>
T Blend(T from, T to, float progress) {
    return from + (to - from) * progress;
}
Color Blend(Color from, Color to, float progress) {
    return Lerp(from, to, progress);
}

/// An element's rectangle stands for the element.
Object& TargetOf(Object& target) {
    // Starting and killing both come through here, so a tween started on an element can be killed
    // through its rectangle. What is not a SceneObject stands for itself.
    const auto* const object = dynamic_cast<const SceneObject*>(&target);
    UIRect* const rect = object ? UIRect::Of(*object) : nullptr;
    return rect ? *rect : target;
}

}  // namespace

struct Tween::State {
    Handle<Object> target;
    float seconds = 0, delay = 0, time = 0;
    Easing easing = Easing::Linear;
    bool isUnscaled = false, isSnapped = false, isKilled = false, isDone = false;
    std::string tag;
    std::function<void(float progress)> step;  // empty in a sequence
    std::function<void()> begin;               // captures the start value
    std::function<void()> done;
    std::vector<Tween> sequence;
    std::size_t current = 0;  // index into the sequence

    /// Returns the time left over after its end; negative while it runs.
    float Advance(float dt);
};

/// Steps all tweens once a frame, after the frame's routines and before its layout.
class TweenLoop : public Object {
public:
    /// Made with the first tween of a world, and gone with the world.
    static TweenLoop& Get() {
        if (!current) {
            current = new TweenLoop;
            World::Current().Add(FrameStage::Changes, {current, &TweenLoop::Step});
            World::Current().Ended.Add(current, &TweenLoop::End);
        }
        return *current;
    }
    static TweenLoop* Existing() { return current; }

    void Step() {
        const World& world = World::Current();
        const std::size_t count = running.size();  // new ones start in the next frame
        // A callback may move tweens into a sequence, which shortens the list.
        for (std::size_t i = 0; i < std::min(count, running.size()); ++i) {
            // A copy, since callbacks may grow or shrink the list while this state is still at
            // work.
            const std::shared_ptr<Tween::State> state = running[i];
            if (state->isKilled || state->isDone) continue;
            try {
                state->Advance(state->isUnscaled ? world.UnscaledDeltaTime() : world.DeltaTime());
            } catch (...) {
                state->isKilled = true;
                LogCurrentException("a tween");
            }
        }
        std::erase_if(running, [](const auto& state) { return state->isKilled || state->isDone; });
    }

    std::vector<std::shared_ptr<Tween::State>> running;

private:
    void End() {
        // Cleared so that the next world's first tween makes a new loop.
        current = nullptr;
        delete this;
    }
    inline static TweenLoop* current = nullptr;
};

float Tween::State::Advance(float dt) {
    if (isKilled || isDone) return dt;
    // The step functions hold bare references to what they change, so this comes before begin and
    // step. Returning the whole time lets a sequence pass over the part.
    if (!target) {
        isKilled = true;
        return dt;
    }
    // With 0.01 s of delay left and a frame of 0.03 s, the tween itself gets 0.02 s. Of the -1
    // only the sign counts.
    if (delay > 0) {
        delay -= dt;
        if (delay > 0) return -1;
        dt = -delay;
        delay = 0;
    }
    // Runs once, after the delay and, for a part of a sequence, when its turn comes. It thus
    // starts from where the previous part left the property.
    if (begin) std::exchange(begin, nullptr)();
    float rest = -1;
    if (!sequence.empty()) {
        rest = dt;
        while (current < sequence.size()) {
            // A part with 0.01 s to go in a frame of 0.03 s leaves 0.02 s to the next, so no time
            // is lost between parts.
            rest = sequence[current].state->Advance(rest);
            // A callback of the part may have killed the whole sequence.
            if (isKilled) return dt;
            if (rest < 0) return -1;
            ++current;
        }
    } else {
        time += dt;
        // At 0.51 s of 0.5 the rest is 0.01 and the step gets exactly 1, whatever the easing. A
        // length of zero ends here at once, without reaching the division below. So does an empty
        // sequence.
        rest = time >= seconds ? time - seconds : -1;
        if (step) step(rest >= 0 ? 1 : engine::Ease(easing, time / seconds));
    }
    if (rest < 0 || isKilled) return rest;
    // Set before the callback, which therefore finds the tween no longer running.
    isDone = true;
    if (done) done();
    return rest;
}

Tween Tween::Run(Object& target, float seconds, std::function<void(float progress)> step) {
    auto state = std::make_shared<State>();
    state->target = TargetOf(target);
    state->seconds = seconds;
    state->step = std::move(step);
    TweenLoop::Get().running.push_back(state);
    return Tween(state);
}

template <class T, class Get, class Set>
Tween Tween::Interpolate(Object& target, T to, float seconds, Get get, Set set) {
    Tween tween = Run(target, seconds, nullptr);
    auto from = std::make_shared<T>();
    tween.state->begin = [from, get] { *from = get(); };
    // The end value is set as given, without rounding errors from blending.
    tween.state->step = [from, to, set](float progress) {
        set(progress == 1 ? to : Blend(*from, to, progress));
    };
    return tween;
}

Tween Tween::Move(UIRect& rect, Vector2 to, float seconds) {
    Tween tween = Run(rect, seconds, nullptr);
    auto from = std::make_shared<Vector2>();
    tween.state->begin = [&rect, from] { *from = rect.AnchoredPosition(); };
    // The flag is read at each step because Snapped is called only after this returns. The
    // reference stays valid, as the state owns both flag and function. The end position is not
    // rounded.
    tween.state->step = [&rect, from, to, &isSnapped = tween.state->isSnapped](float progress) {
        if (progress == 1) return rect.SetAnchoredPosition(to);
        const Vector2 at = Blend(*from, to, progress);
        rect.SetAnchoredPosition(isSnapped ? Vector2{Round(at.x), Round(at.y)} : at);
    };
    return tween;
}

Tween Tween::Scale(SceneObject& object, Vector3 to, float seconds) {
    return Interpolate(
        object, to, seconds, [&object] { return object.LocalScale(); },
        [&object](Vector3 scale) { object.SetLocalScale(scale); });
}

Tween Tween::Fade(UIGroup& group, float to, float seconds) {
    return Interpolate(
        group, to, seconds, [&group] { return group.Opacity(); },
        [&group](float opacity) { group.SetOpacity(opacity); });
}

Tween Tween::Fade(Graphic& graphic, float to, float seconds) {
    return Interpolate(
        graphic, to, seconds, [&graphic] { return graphic.Opacity(); },
        [&graphic](float opacity) { graphic.SetOpacity(Clamp01(opacity)); });
}

Tween Tween::Colorize(Graphic& graphic, Color to, float seconds) {
    return Interpolate(
        graphic, to, seconds, [&graphic] { return graphic.GetColor(); },
        [&graphic](Color color) { graphic.SetColor(color); });
}

Tween Tween::Sequence(Object& target, std::vector<Tween> tweens) {
    auto& running = TweenLoop::Get().running;
    // Left in the list, the parts would run at once and be advanced twice a frame.
    for (const Tween& tween : tweens)
        std::erase(running, tween.state);
    auto state = std::make_shared<State>();
    state->target = TargetOf(target);
    state->sequence = std::move(tweens);
    running.push_back(state);
    return Tween(state);
}

Tween& Tween::Ease(Easing easing) {
    state->easing = easing;
    return *this;
}
Tween& Tween::After(float seconds) {
    state->delay = seconds;
    return *this;
}
// Within a sequence only the sequence's own setting counts, since the loop picks the clock.
Tween& Tween::Unscaled() {
    state->isUnscaled = true;
    return *this;
}
// Only Move heeds this.
Tween& Tween::Snapped() {
    state->isSnapped = true;
    return *this;
}
Tween& Tween::Then(std::function<void()> done) {
    state->done = std::move(done);
    return *this;
}
Tween& Tween::Tag(std::string_view tag) {
    state->tag = tag;
    return *this;
}

bool Tween::IsRunning() const {
    return !state->isKilled && !state->isDone && state->target;
}
// The property stays as it is and the Then callback is not called. A killed part is skipped by its
// sequence.
void Tween::Kill() {
    state->isKilled = true;
}

void Tween::Kill(Object& target, std::string_view tag) {
    TweenLoop* const loop = TweenLoop::Existing();
    if (!loop) return;
    const auto id = TargetOf(target).Id();
    for (const auto& state : loop->running) {
        if (state->target.Id() == id && state->tag == tag) state->isKilled = true;
        // One matching part ends the whole sequence, even if that part is already over.
        for (const Tween& part : state->sequence) {
            if (part.state->target.Id() == id && part.state->tag == tag) state->isKilled = true;
        }
    }
}

}  // namespace engine
