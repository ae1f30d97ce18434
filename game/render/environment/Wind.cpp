/*
 * Turns the wind settings that the volume stack currently yields into global shader properties.
 * OnFrame gathers the settings, the world time and the globals; Publish does the maths from these
 * arguments alone, so it can also be called with other settings or another time. Vectors are built
 * first, then packed as matrix rows in the order that the header lists and the shaders read.
 */
#include "game/render/environment/Wind.h"

#include "engine/graphics/Graphics.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Wind::Wind, engine::VolumeSettings) {
    members.Field("globalStrength", &Wind::globalStrength);
    members.Field("horizontalDirection", &Wind::horizontalDirection);
    members.Field("horizontalAmplitude", &Wind::horizontalAmplitude);
    members.Field("horizontalSpeed", &Wind::horizontalSpeed);
    members.Field("verticalDirection", &Wind::verticalDirection);
    members.Field("verticalAmplitude", &Wind::verticalAmplitude);
    members.Field("verticalSpeed", &Wind::verticalSpeed);
    members.Field("verticalOffset", &Wind::verticalOffset);
    members.Field("phaseMap", &Wind::phaseMap);
    members.Field("baseStrength", &Wind::baseStrength);
    members.Field("baseStrengthOffset", &Wind::baseStrengthOffset);
    members.Field("baseStrengthVariancePeriod", &Wind::baseStrengthVariancePeriod);
    members.Field("baseStrengthNoise", &Wind::baseStrengthNoise);
    members.Field("basePhaseScale", &Wind::basePhaseScale);
    members.Field("gustStrength", &Wind::gustStrength);
    members.Field("gustStrengthOffset", &Wind::gustStrengthOffset);
    members.Field("gustStrengthVariancePeriod", &Wind::gustStrengthVariancePeriod);
    members.Field("gustInnerCosScale", &Wind::gustInnerCosScale);
    members.Field("gustStrengthNoise", &Wind::gustStrengthNoise);
    members.Field("gustPhaseScale", &Wind::gustPhaseScale);
    members.Field("flutterBaseStrength", &Wind::flutterBaseStrength);
    members.Field("flutterGustStrength", &Wind::flutterGustStrength);
    members.Field("flutterBaseVariancePeriod", &Wind::flutterBaseVariancePeriod);
    members.Field("flutterGustVariancePeriod", &Wind::flutterGustVariancePeriod);
}
ENGINE_MEMBERS(Vequor::Wind::WindController, engine::Component) {}

namespace Vequor::Wind {
namespace {

// The matrix takes its elements column by column, so the rows are interleaved: a.x, b.x, c.x and
// d.x come first. Rows that are left out are zero.
Matrix4 FromRows(Vector4 a, Vector4 b, Vector4 c = {}, Vector4 d = {}) {
    return {{a.x, b.x, c.x, d.x, a.y, b.y, c.y, d.y, a.z, b.z, c.z, d.z, a.w, b.w, c.w, d.w}};
}

}  // namespace

void WindController::OnFrame() {
    if (!Graphics::Exists()) return;
    Publish(VolumeStack::Get().Settings<Wind>(), static_cast<float>(World::Current().Time()),
            Graphics::Current().Globals());
}

void WindController::Publish(const Wind& wind, float time, Properties& globals) {
    static const PropertyName kBaseParams("_BaseWindParams"), kGustParams("_GustWindParams"),
        kPhaseMap("_WindPhaseMap");
    constexpr float kPhaseUnit = 0.01f;
    const float global = wind.globalStrength;
    // Noise scales a strength over time, and without a noise asset the factor is 1. Strength 0.25
    // with a global strength of 2 and noise 0.5 gives 0.25.
    const auto varied = [&](float strength, const NoiseParameter& noise) {
        return strength * global * (noise.Get() ? noise.Get()->GetValueByTime(time) : 1);
    };

    const Vector3 steady =
        Quaternion::Euler(wind.verticalDirection, wind.horizontalDirection, 0) * Vector3::Forward();
    // The amplitudes are degrees, but the speeds are radians per second: at speed 1 a swing takes
    // about 6.28 seconds.
    const float yaw = wind.horizontalAmplitude * std::sin(wind.horizontalSpeed * time);
    // The offset is in degrees and must be converted for the sine. An offset of 90 starts the
    // pitch at its full amplitude, 15 by default.
    const float pitch =
        wind.verticalAmplitude * std::sin(wind.verticalOffset * kRadians + wind.verticalSpeed * time);
    // With both amplitudes at 0 this equals the steady direction.
    const Vector3 swinging = Quaternion::Euler(pitch, yaw, 0) * steady;

    globals.SetMatrix(kBaseParams, FromRows({steady.x, steady.y, steady.z, time},
                                            {swinging.x, swinging.y, swinging.z, global}));
    globals.SetTexture(kPhaseMap, wind.phaseMap);
    // The global strength is already multiplied into the base, gust and flutter strengths here.
    // Flutter takes no noise, and a phase scale of 1 is sent as 0.01.
    globals.SetMatrix(kGustParams,
                      FromRows({varied(wind.baseStrength, wind.baseStrengthNoise), wind.baseStrengthOffset,
                                wind.basePhaseScale * kPhaseUnit, wind.baseStrengthVariancePeriod},
                               {varied(wind.gustStrength, wind.gustStrengthNoise), wind.gustStrengthOffset,
                                wind.gustPhaseScale * kPhaseUnit, wind.gustStrengthVariancePeriod},
                               {wind.gustInnerCosScale, 0, 0, 0},
                               {wind.flutterBaseStrength * global, wind.flutterGustStrength * global,
                                wind.flutterBaseVariancePeriod, wind.flutterGustVariancePeriod}));
}

}  // namespace Vequor::Wind
