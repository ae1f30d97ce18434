// The toolbox: time stamps, rounding, weighted chance, angles, the curve of sticks, and what is done to many scene
// objects at once.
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
/// The stamp of 1971-01-01 00:00 on the device's clock: when the VIP time of players without one has ended.
double UnixOrigin();
/// To a multiple of `step`, an exact half down. `alwaysDown` never rounds up, and takes a multiple of an even step one
/// step lower: 40 becomes 20 with step 20.
int Round(int value, int step, bool alwaysDown);
/// The curve of sticks and touch for a value of -1..1: sensitivity 0.5 changes nothing, 0 is soft around the middle,
/// 1 is sharp there.
float ApplySensitivity(float value, float sensitivity);
/// Roughly `a` to the power `b`, for a above 0.
double PowerA(double a, double b);

// --- Whether they differ by less than the tolerance, number by number
bool Approximately(float a, float b, float tolerance);
bool Approximately(double a, double b, double tolerance);
bool Approximately(engine::Vector3 a, engine::Vector3 b, float tolerance);
/// By the angles as they are told, 0 to 360: 359.9 and 0.1 differ.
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
/// Whether both hold the same items, each as often, in whatever order.
template <class List>
bool CompareLists(const List& a, const List& b) {
    return std::ranges::is_permutation(a, b);
}

// --- Angles in degrees
/// The nearer end when the angle lies outside, going the shorter way round.
float ClampAngle(float value, float min, float max);
/// How far to turn around the normal, -180..180: a turret that has its target straight above or below its aim is told 0.
float AngleSigned(engine::Vector3 from, engine::Vector3 to, engine::Vector3 normal);
/// Takes a turn off what is above 180; below 0 only whole turns go, -270 stays.
float WrapAngle(float angle);
/// Brings what is below 0 into 0..360.
float UnwrapAngle(float angle);

// --- Texts
/// Just one name of the enumeration, no number. Otherwise `value` becomes `fallback`.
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
/// Otherwise `value` becomes the one with the lowest number, negative ones being the highest.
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
/// Where the first such character stands, or -1.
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
