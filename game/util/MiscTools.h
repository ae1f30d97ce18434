// General helpers: time stamps, rounding, weighted random choice, angles, input response curves and bulk operations on
// scene objects.
#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/graphics/Image.h"
#include "engine/scene/Routine.h"

namespace engine {
class SceneObject;
}

namespace MiscTools {

using Objects = std::span<const engine::Handle<engine::SceneObject>>;

// --- Time and numbers
/// The client's own time stamp: whole seconds since 1971-01-01 00:00 UTC.
double ConvertToUnixTimestamp(engine::DateTime date);
/// The time stamp of local midnight on 1971-01-01; the VIP expiry of players who never had VIP.
double UnixOrigin();
/// To a multiple of `step`, an exact half down. `alwaysDown` never rounds up, and takes a multiple of an even step one
/// step lower: 40 becomes 20 with step 20.
int Round(int value, int step, bool alwaysDown);
/// The response curve for stick and touch values in -1..1: sensitivity 0.5 is linear, 0 is flat around the centre, 1 is
/// steep there.
float ApplySensitivity(float value, float sensitivity);
/// Roughly `a` to the power `b`, for a above 0.
double PowerA(double a, double b);

// --- Whether they differ by less than the tolerance, number by number
bool Approximately(float a, float b, float tolerance);
bool Approximately(double a, double b, double tolerance);
bool Approximately(engine::Vector3 a, engine::Vector3 b, float tolerance);
/// Compares Euler angles without wrapping: 359.9 and 0.1 differ.
bool Approximately(engine::Quaternion a, engine::Quaternion b, float tolerance);

// --- Chance
/// A weighted random index; 0 when all weights are 0.
int GetRandomIndex(std::span<const int> weights);
/// The index that GetRandomFromSeveral takes: the last one when all weights are 0.
int GetRandomWeightedIndex(std::span<const int> weights);
/// Weighted random sampling with replacement.
template <class T>
std::vector<T> GetRandomFromSeveral(std::span<const int> weights, std::span<const T> values, int count = 1) {
    std::vector<T> drawn(static_cast<std::size_t>(count));
    if (weights.empty()) return drawn;
    for (T& value : drawn)
        value = values[static_cast<std::size_t>(GetRandomWeightedIndex(weights))];
    return drawn;
}

// --- Lists
/// Whether one list is a permutation of the other.
template <class List>
bool CompareLists(const List& a, const List& b) {
    return std::ranges::is_permutation(a, b);
}

// --- Angles in degrees
/// Clamps to the nearer limit, measured around the circle.
float ClampAngle(float value, float min, float max);
/// The signed angle around the normal, -180..180; 0 when the target is straight above or below the aim.
float AngleSigned(engine::Vector3 from, engine::Vector3 to, engine::Vector3 normal);
/// Subtracts 360 from angles above 180. Negative angles only lose whole turns: -270 stays.
float WrapAngle(float angle);
/// Maps negative angles into 0..360.
float UnwrapAngle(float angle);

// --- Texts
/// Accepts a single name, not a number. On failure `value` becomes `fallback`.
template <engine::NamedEnum E>
bool TryParseToEnum(std::string_view name, E& value, E fallback, bool showWarning = false,
                    bool ignoreCase = false) {
    const auto known = engine::ParseEnum<E>(name, ignoreCase);
    const bool isName = known && !name.empty() && !(name[0] >= '0' && name[0] <= '9') && name[0] != '-';
    value = isName ? *known : fallback;
    if (!isName && showWarning)
        engine::LogError("Can't parse value {0} to enum of type {1}", name, NamesOf(E()).Type());
    return isName;
}
/// On failure `value` becomes the enumerator with the lowest unsigned value.
template <engine::NamedEnum E>
bool TryParseToEnum(std::string_view name, E& value, bool ignoreCase = false) {
    unsigned lowest = ~0u;
    for (const auto& entry : NamesOf(E()).Entries())
        lowest = std::min(lowest, static_cast<unsigned>(entry.value));
    return TryParseToEnum(name, value, static_cast<E>(lowest), false, ignoreCase);
}
template <engine::NamedEnum E>
E GetParsedEnumValue(std::string_view name, E fallback, bool showWarning = false, bool ignoreCase = false) {
    E value;
    TryParseToEnum(name, value, fallback, showWarning, ignoreCase);
    return value;
}
/// The index of the first matching character, or -1.
int FindFirstInString(std::string_view text, const std::function<bool(char)>& predicate);
std::string Base64Encode(std::string_view plainText);

// --- Scene objects; those that have gone are left out
void SetObjectsActivity(Objects objects, bool active);
void DestroyObjects(Objects objects);
/// Shows the first ones to VIP players and the second ones to the others.
void CheckBtnVipState(Objects activeForVip, Objects inactiveForVip, bool isPlayerVip);
template <class Labels>
void SetTextToAllLabelsInCollection(const Labels& labels, std::string_view text) {
    for (const auto& label : labels) {
        if (label) label->SetText(text);
    }
}
/// "/Root/Panel/Button"
std::string GetSceneObjectPath(const engine::SceneObject& object);
/// The bounding box of both.
engine::Bounds SumBounds(engine::Bounds first, const engine::Bounds& second);
/// "Root/Panel/Button"; "(null)" for none.
std::string GetFullTransformName(const engine::SceneObject* object);
/// The bounds of the first mesh in that subtree, unrotated and unscaled, positioned in the world or relative
/// to `parent`. Throws when there is no mesh.
engine::Bounds GetMeshBounds(const engine::SceneObject& object);
engine::Bounds GetMeshBounds(const engine::SceneObject& object, const engine::SceneObject& parent);
/// The last frame that was drawn; empty without graphics.
engine::Image GetScreenshot();

/// Runs the action after that many seconds of game time.
engine::Routine DelayedExecuteRoutine(std::function<void()> action, float seconds);

}  // namespace MiscTools
