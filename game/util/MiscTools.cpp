/*
 * Calculates time stamps, curves, angles and weighted choices, and switches or measures scene
 * objects. The functions share little state: the random generator, and a time origin that is kept
 * after its first use. A weighted draw goes from GetRandomWeightedIndex, which settles a zero sum,
 * to GetRandomIndex, which turns a random fraction into a cumulative weight and looks up its
 * index. ApplySensitivity takes its cube root from PowerA, so its upper half is approximate.
 */
#include "game/util/MiscTools.h"

#include <bit>
#include <cmath>
#include <numeric>

#include "engine/base/Random.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"

using namespace engine;

namespace MiscTools {

double ConvertToUnixTimestamp(DateTime date) {
    // Rounding is towards the past, also before the origin: half a second before it gives -1, not
    // 0.
    return std::floor(date.ToUtc() - DateTime(1971, 1, 1, 0, 0, 0, DateTime::Kind::Utc));
}
double UnixOrigin() {
    // Computed on the first call and then kept, so a later change of the device's time zone
    // doesn't move it.
    static const double origin = ConvertToUnixTimestamp(DateTime(1971, 1, 1));
    return origin;
}

// The step must not be 0. With step 20, 50 leaves a rest of 10, which is not above half, and gives
// 40; 51 gives 60. With `alwaysDown`, 59 is first lowered to 49, whose rest of 9 gives 40.
int Round(int value, int step, bool alwaysDown) {
    const int half = step / 2;
    const int lowered = alwaysDown ? value - half : value;
    const int rest = lowered % step;
    return lowered - rest + (rest > half ? step : 0);
}

float ApplySensitivity(float value, float sensitivity) {
    if (std::abs(sensitivity - 0.5f) < 0.000001f) return value;
    // The share of the bent curve: 0 at sensitivity 0.5, 1 at either end. At 0.25 it is 0.5, so a
    // value of 0.5 becomes 0.5 * 0.125 + 0.5 * 0.5 = 0.3125.
    const float curve = std::abs(1 - 2 * sensitivity);
    if (sensitivity < 0.5f) return curve * value * value * value + (1 - curve) * value;
    // PowerA needs a positive base, so the root is taken of the size and the sign is put back
    // afterwards.
    const float size = std::abs(value);
    const float root = static_cast<float>(PowerA(size, 1.0f / 3));
    return (value < 0 ? -1.0f : 1.0f) * (curve * root + (1 - curve) * size);
}
double PowerA(double a, double b) {
    // The bits of a floating-point number approximate its logarithm.
    constexpr std::int64_t kOne = 0x3FEF127F00000000;
    // Scaling the distance from kOne multiplies the approximate logarithm by b, which raises the
    // number to that power. The same offset must be added back before the bits are read as a
    // number again.
    const double scaled = static_cast<double>(std::bit_cast<std::int64_t>(a) - kOne) * b;
    return std::bit_cast<double>(static_cast<std::int64_t>(scaled + static_cast<double>(kOne)));
}

bool Approximately(float a, float b, float tolerance) {
    // The comparison is strict: a tolerance of 0 rejects even equal numbers, and NaN never
    // matches.
    return std::abs(a - b) < tolerance;
}
bool Approximately(double a, double b, double tolerance) {
    return std::abs(a - b) < tolerance;
}
bool Approximately(Vector3 a, Vector3 b, float tolerance) {
    return Approximately(a.x, b.x, tolerance) && Approximately(a.y, b.y, tolerance) &&
           Approximately(a.z, b.z, tolerance);
}
bool Approximately(Quaternion a, Quaternion b, float tolerance) {
    return Approximately(EulerAngles(a), EulerAngles(b), tolerance);
}

namespace {

std::int64_t Sum(std::span<const int> weights) {
    // The 64-bit start value makes the whole addition 64-bit, so that large weights don't overflow
    // an int.
    return std::accumulate(weights.begin(), weights.end(), std::int64_t{0});
}

/// The first index at which the cumulative weight reaches that value; the last one when it never does.
int IndexOfCumulativeWeight(std::span<const int> weights, std::int64_t wanted) {
    std::int64_t sum = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        sum += weights[i];
        // `wanted` has to start at 1, or a leading weight of 0 could be chosen. With weights 2, 0,
        // 3 the values 1 and 2 give index 0, and 3 to 5 give index 2.
        if (sum >= wanted) return static_cast<int>(i);
    }
    return static_cast<int>(weights.size()) - 1;
}

}  // namespace

int GetRandomIndex(std::span<const int> weights) {
    const std::int64_t total = Sum(weights);
    if (total == 0) return 0;
    // A fraction below 1 gives 1 to `total`. Should rounding exceed that, the lookup ends at the
    // last index.
    return IndexOfCumulativeWeight(
        weights, 1 + static_cast<std::int64_t>(Random::Shared().Fraction() * static_cast<double>(total)));
}
int GetRandomWeightedIndex(std::span<const int> weights) {
    // An empty list gives -1 here, so callers must check for it before they use the index.
    return Sum(weights) == 0 ? static_cast<int>(weights.size()) - 1 : GetRandomIndex(weights);
}

float ClampAngle(float value, float min, float max) {
    if (DeltaAngle(value, min) > 0) return min;
    if (DeltaAngle(value, max) < 0) return max;
    // A value within the limits is returned as it came, without being wrapped.
    return value;
}
float AngleSigned(Vector3 from, Vector3 to, Vector3 normal) {
    // Both arguments grow with the lengths of `from` and `to`, so these need not be normalized,
    // but the normal should have length 1.
    return std::atan2(Dot(normal, Cross(from, to)), Dot(from, to)) * kDegrees;
}
float WrapAngle(float angle) {
    const float rest = std::fmod(angle, 360.0f);
    return rest > 180 ? rest - 360 : rest;
}
float UnwrapAngle(float angle) {
    // -90 and -450 both give 270, and -360 gives 360 rather than 0. Angles from 0 up are not
    // reduced.
    return angle >= 0 ? angle : 360 - std::fmod(-angle, 360.0f);
}

int FindFirstInString(std::string_view text, const std::function<bool(char)>& predicate) {
    const auto found = std::find_if(text.begin(), text.end(), predicate);
    return found == text.end() ? -1 : static_cast<int>(found - text.begin());
}

void SetObjectsActivity(Objects objects, bool active) {
    for (const auto& object : objects) {
        if (object) object->SetActive(active);
    }
}
void DestroyObjects(Objects objects) {
    for (const auto& object : objects) {
        if (object) object->Destroy();
    }
}
void CheckBtnVipState(Objects activeForVip, Objects inactiveForVip, bool isPlayerVip) {
    SetObjectsActivity(activeForVip, isPlayerVip);
    SetObjectsActivity(inactiveForVip, !isPlayerVip);
}

std::string Base64Encode(std::string_view plainText) {
    return EncodeBase64(std::as_bytes(std::span(plainText)));
}

std::string GetSceneObjectPath(const SceneObject& object) {
    return object.Path();
}

Bounds SumBounds(Bounds first, const Bounds& second) {
    first.Include(second);
    return first;
}

std::string GetFullTransformName(const SceneObject* object) {
    // Drops the slash that the path starts with.
    return object ? object->Path().substr(1) : "(null)";
}

Bounds GetMeshBounds(const SceneObject& object) {
    for (const MeshRenderer* holder : object.GetAllInChildren<MeshRenderer>(true)) {
        // Renderers without a mesh are passed over; the first one that has a mesh decides alone.
        if (!holder->SharedMesh()) continue;
        Bounds bounds = holder->SharedMesh()->GetBounds();
        bounds.center += holder->GetObject().Position();
        return bounds;
    }
    throw Error(object.Path() + " has no mesh");
}
Bounds GetMeshBounds(const SceneObject& object, const SceneObject& parent) {
    Bounds bounds = GetMeshBounds(object);
    bounds.center -= parent.Position();
    return bounds;
}

Image GetScreenshot() {
    return Graphics::Exists() ? Graphics::Current().Screenshot()
                              : Image(1, 1);  // nobody posts an empty picture
}

// The action is taken by value because it must outlive the caller's copy during the wait. Whatever
// it refers to must still exist then.
Routine DelayedExecuteRoutine(std::function<void()> action, float seconds) {
    co_await Seconds(seconds);
    action();
}

}  // namespace MiscTools
