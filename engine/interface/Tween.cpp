#include "engine/interface/Tween.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphic.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

float Bounce(float t) {
    constexpr float kHeight = 7.5625f, kParts = 2.75f;
    if (t < 1 / kParts) return kHeight * t * t;
    // Each later hop is lower: where its middle is, and how far below the end it turns.
    const bool isSecond = t < 2 / kParts, isThird = !isSecond && t < 2.5f / kParts;
    const float middle = (isSecond ? 1.5f : isThird ? 2.25f : 2.625f) / kParts;
    const float turn = isSecond ? 0.75f : isThird ? 0.9375f : 0.984375f;
    return kHeight * (t - middle) * (t - middle) + turn;
}

/// The ease-in of each family; out and in-out are derived from it.
float EaseIn(int family, float t) {
    switch (family) {
        case 0:
            return 1 - std::cos(t * kPi / 2);
        case 1:
            return t * t;
        case 2:
            return t * t * t;
        case 3:
            return t * t * t * t;
        case 4:
            return t * t * t * t * t;
        case 5:
            return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case 6:
            return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
        case 7:
            return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f);
        case 8:
            return t * t * (2.70158f * t - 1.70158f);
        case 9:
            return 1 - Bounce(1 - t);
        default:
            return t;
    }
}

}  // namespace

float Ease(Easing easing, float t) {
    t = Clamp01(t);
    if (easing == Easing::Linear) return t;
    if (easing >= Easing::Flash) {
        // There and back: the value lights up and is at its end when the time is over.
        const float wave = 1 - std::abs(1 - 2 * t);
        if (easing == Easing::InFlash) return wave * t + (t >= 1 ? 1 : 0);
        if (easing == Easing::OutFlash) return wave * (1 - t) + (t >= 1 ? 1 : 0);
        return wave + (t >= 1 ? 1 : 0);
    }
    const int place = static_cast<int>(easing) - 1, family = place / 3;
    switch (place % 3) {
        case 0:
            return EaseIn(family, t);
        case 1:
            return 1 - EaseIn(family, 1 - t);
        default:
            return t < 0.5f ? EaseIn(family, 2 * t) / 2 : 1 - EaseIn(family, 2 - 2 * t) / 2;
    }
}

struct Tween::State {
    Handle<Object> target;
    float seconds = 0, delay = 0, time = 0;
    Easing easing = Easing::Linear;
    bool isUnscaled = false, isWhole = false, isKilled = false, isDone = false;
    std::string tag;
    std::function<void(float, const State&)> step;
    std::function<void()> begin;  // captures the start value
    std::function<void()> done;
    std::vector<Tween> sequence;
    std::size_t at = 0;

    /// The time that it did not need; negative while it goes on.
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
        for (std::size_t i = 0; i < std::min(count, running.size());
             ++i) {  // handlers put some into sequences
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
        current = nullptr;
        delete this;
    }
    inline static TweenLoop* current = nullptr;
};

float Tween::State::Advance(float dt) {
    if (isKilled || isDone) return dt;
    if (!target) {
        isKilled = true;
        return dt;
    }
    if (delay > 0) {
        delay -= dt;
        if (delay > 0) return -1;
        dt = -delay;
        delay = 0;
    }
    if (begin) std::exchange(begin, nullptr)();
    float rest = -1;
    if (!sequence.empty()) {
        rest = dt;
        while (at < sequence.size()) {
            rest = sequence[at].state->Advance(rest);
            if (isKilled) return dt;
            if (rest < 0) return -1;
            ++at;
        }
    } else {
        time += dt;
        rest = time >= seconds ? time - seconds : -1;
        step(rest >= 0 ? 1 : engine::Ease(easing, time / seconds), *this);
    }
    if (rest < 0 || isKilled) return rest;
    isDone = true;
    if (done) done();
    return rest;
}

Tween Tween::Run(Object& target, float seconds, std::function<void(float progress)> step) {
    auto state = std::make_shared<State>();
    state->target = target;
    state->seconds = seconds;
    state->step = [step = std::move(step)](float progress, const State&) { step(progress); };
    TweenLoop::Get().running.push_back(state);
    return Tween(state);
}

Tween Tween::Move(UIRect& rect, Vector2 to, float seconds) {
    Tween tween = Run(rect, seconds, nullptr);
    auto from = std::make_shared<Vector2>();
    tween.state->begin = [&rect, from] { *from = rect.AnchoredPosition(); };
    tween.state->step = [&rect, from, to](float progress, const State& state) {
        if (progress == 1) return rect.SetAnchoredPosition(to);
        const Vector2 at = *from + (to - *from) * progress;
        rect.SetAnchoredPosition(state.isWhole ? Vector2{Round(at.x), Round(at.y)} : at);
    };
    return tween;
}

Tween Tween::Scale(SceneObject& object, Vector3 to, float seconds) {
    UIRect* const rect = UIRect::Of(object);
    Tween tween = Run(rect ? static_cast<Object&>(*rect) : object, seconds, nullptr);
    auto from = std::make_shared<Vector3>();
    tween.state->begin = [&object, from] { *from = object.LocalScale(); };
    tween.state->step = [&object, from, to](float progress, const State&) {
        object.SetLocalScale(progress == 1 ? to : LerpUnclamped(*from, to, progress));
    };
    return tween;
}

Tween Tween::Fade(UIGroup& group, float to, float seconds) {
    Tween tween = Run(group, seconds, nullptr);
    auto from = std::make_shared<float>();
    tween.state->begin = [&group, from] { *from = group.Opacity(); };
    tween.state->step = [&group, from, to](float progress, const State&) {
        group.SetOpacity(LerpUnclamped(*from, to, progress));
    };
    return tween;
}

Tween Tween::Fade(Graphic& graphic, float to, float seconds) {
    const Color color = graphic.GetColor();
    return Paint(graphic, {color.r, color.g, color.b, to}, seconds);
}

Tween Tween::Paint(Graphic& graphic, Color to, float seconds) {
    Tween tween = Run(graphic, seconds, nullptr);
    auto from = std::make_shared<Color>();
    tween.state->begin = [&graphic, from] { *from = graphic.GetColor(); };
    tween.state->step = [&graphic, from, to](float progress, const State&) {
        graphic.SetColor(Lerp(*from, to, progress));
    };
    return tween;
}

Tween Tween::Sequence(Object& target, std::vector<Tween> tweens) {
    auto& running = TweenLoop::Get().running;
    for (const Tween& tween : tweens)
        std::erase(running, tween.state);
    auto state = std::make_shared<State>();
    state->target = target;
    state->sequence = std::move(tweens);
    running.push_back(state);
    return Tween(state);
}

Tween& Tween::Ease(Easing easing) {
    return state->easing = easing, *this;
}
Tween& Tween::After(float seconds) {
    return state->delay = seconds, *this;
}
Tween& Tween::Unscaled() {
    return state->isUnscaled = true, *this;
}
Tween& Tween::Snapped() {
    return state->isWhole = true, *this;
}
Tween& Tween::Then(std::function<void()> done) {
    return state->done = std::move(done), *this;
}
Tween& Tween::Tag(std::string_view tag) {
    return state->tag = tag, *this;
}

bool Tween::IsRunning() const {
    return !state->isKilled && !state->isDone && state->target;
}
void Tween::Kill() {
    state->isKilled = true;
}

void Tween::Kill(const Object& target, std::string_view tag) {
    TweenLoop* const loop = TweenLoop::Existing();
    if (!loop) return;
    for (const auto& state : loop->running) {
        if (state->target.Id() == target.Id() && state->tag == tag) state->isKilled = true;
        for (const Tween& part : state->sequence) {
            if (part.state->target.Id() == target.Id() && part.state->tag == tag) state->isKilled = true;
        }
    }
}

}  // namespace engine
