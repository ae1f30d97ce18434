/*
 * Gives both range types their stored fields, "min" and "max", and works out random picks, sign
 * lookups and the ellipse radius.
 */
#include "game/util/math/Range.h"

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"

using namespace engine;

ENGINE_MEMBERS(DelayRange) {
    members.Field("min", &DelayRange::min);
    members.Field("max", &DelayRange::max);
}
ENGINE_MEMBERS(Vequor::Range::Range) {
    members.Field("min", &Range::min);
    members.Field("max", &Range::max);
}

float DelayRange::RandWithinRange() const {
    // The bounds are truncated before they are multiplied: 0.5 to 3 becomes 0 to 30 tenths, so
    // results run from 0 to 2.9.
    return static_cast<float>(
               engine::Random::Shared().Int(10 * TruncateToInt(min), 10 * TruncateToInt(max))) *
           0.1f;
}

namespace Vequor::Range {

float Range::GetBySignNumber(float value, float defaultValue) const {
    return value > 0 ? max : value < 0 ? min : defaultValue;
}
float Range::Random() const {
    return engine::Random::Shared().Float(min, max);
}
std::string Range::ToString() const {
    return Format(Culture::Device(), "[{0};{1}]", {min, max});
}

}  // namespace Vequor::Range

float MathF::RadiusEllipse(float bigAxis, float littleAxis, float angle) {
    // Polar form around the centre: at 0 degrees `up` vanishes and the result is bigAxis, at 90 it
    // is littleAxis.
    const float across = littleAxis * std::cos(angle * kRadians), up = bigAxis * std::sin(angle * kRadians);
    return bigAxis * littleAxis / std::sqrt(across * across + up * up);
}
