/*
 * Maps linear progress to an eased value. Ease clamps the progress, hands the flash easings to
 * Flash, and splits the others into a curve and a mode by their position in the enum. Only the
 * ease-in form of each curve is written out, so the order of Easing, Curve and Mode must stay in
 * step.
 */
#include "engine/interface/Easing.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Math.h"

namespace engine {
namespace {

/// In the order of Easing, which lists In, Out and InOut for each.
enum class Curve { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce };
enum class Mode { In, Out, InOut };
constexpr int kModes = 3;

/// Four parabolas, each lower than the one before.
float BounceOut(float t) {
    // The steepness is 2.75 squared, so each parabola reaches 1 where the next one begins: at t =
    // 2 / 2.75 the second gives 0.25 + 0.75 and the third 0.0625 + 0.9375.
    constexpr float kSteepness = 7.5625f, kDuration = 2.75f;
    const auto parabola = [t](float center, float vertex) {
        const float offset = t - center / kDuration;
        return kSteepness * offset * offset + vertex;
    };
    if (t < 1 / kDuration) return parabola(0, 0);
    if (t < 2 / kDuration) return parabola(1.5f, 0.75f);
    if (t < 2.5f / kDuration) return parabola(2.25f, 0.9375f);
    return parabola(2.625f, 0.984375f);
}

/// Out and in-out are derived from this by reflection.
float EaseIn(Curve curve, float t) {
    constexpr float kElasticPeriod = 0.3f, kBackOvershoot = 1.70158f;
    switch (curve) {
        case Curve::Sine:
            return 1 - std::cos(t * kPi / 2);
        case Curve::Quad:
            return t * t;
        case Curve::Cubic:
            return t * t * t;
        case Curve::Quart:
            return t * t * t * t;
        case Curve::Quint:
            return t * t * t * t * t;
        case Curve::Expo:
            // Without the special case the curve would start at 2^-10, about 0.001, instead of 0.
            return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case Curve::Circ:
            return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
        case Curve::Elastic:
            if (t <= 0 || t >= 1) return t;
            return -std::exp2(10 * (t - 1)) *
                   std::sin((t - 1 - kElasticPeriod / 4) * 2 * kPi / kElasticPeriod);
        case Curve::Back:
            // Below zero until t is about 0.63, then up to exactly 2.70158 - 1.70158 = 1.
            return t * t * ((kBackOvershoot + 1) * t - kBackOvershoot);
        case Curve::Bounce:
            return 1 - BounceOut(1 - t);
    }
    return t;
}

/// A triangle wave: up and down again, then a jump to the end value.
float Flash(Easing easing, float t) {
    if (t >= 1) return 1;
    const float wave = 1 - std::abs(1 - 2 * t);
    if (easing == Easing::InFlash) return wave * t;
    if (easing == Easing::OutFlash) return wave * (1 - t);
    return wave;
}

}  // namespace

float Ease(Easing easing, float progress) {
    const float t = Clamp01(progress);
    if (easing == Easing::Linear) return t;
    if (easing >= Easing::Flash) return Flash(easing, t);
    // OutCubic has index 7: 7 / 3 = 2 is Cubic and 7 % 3 = 1 is Out.
    const int index = static_cast<int>(easing) - static_cast<int>(Easing::InSine);
    const auto curve = static_cast<Curve>(index / kModes);
    const auto mode = static_cast<Mode>(index % kModes);
    if (mode == Mode::In) return EaseIn(curve, t);
    if (mode == Mode::Out) return 1 - EaseIn(curve, 1 - t);
    // Two half-size copies that meet at 0.5: InOutQuad gives 0.125 at t = 0.25 and 0.875 at t =
    // 0.75.
    return t < 0.5f ? EaseIn(curve, 2 * t) / 2 : 1 - EaseIn(curve, 2 - 2 * t) / 2;
}

}  // namespace engine
