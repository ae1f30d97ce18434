/*
 * Converts rotations to angles and follows motion over time. LinearAcceleration and
 * AngularAcceleration each pass samples to Take, which keeps them with their world times in a
 * sliding window, derives a speed from each neighbouring pair and sums the changes in speed. For
 * rotations that speed comes from SubtractRotation, EulerAngles and RotDiffToSpeedVec in turn.
 * Positions and rotations have separate windows, so the two calls don't disturb each other.
 */
#include "game/util/math/Math3d.h"

#include <cmath>

#include "engine/scene/World.h"

using namespace engine;

namespace Math3d {

Quaternion SubtractRotation(Quaternion b, Quaternion a) {
    const float size = a.x * a.x + a.y * a.y + a.z * a.z + a.w * a.w;
    // The inverse of `a` times `b`, so that `a` times the result gives `b`. Dividing by the
    // squared length lets `a` have any length but 0.
    return Quaternion{-a.x / size, -a.y / size, -a.z / size, a.w / size} * b;
}

Vector3 EulerAngles(Quaternion rotation) {
    const auto [x, y, z, w] = rotation;
    const float unit = x * x + y * y + z * z + w * w, test = x * w - y * z;
    // Brings an angle into 0..360, so -90 becomes 270.
    const auto degrees = [](double radians) {
        float angle = static_cast<float>(radians) * kDegrees;
        while (angle > 360)
            angle -= 360;
        while (angle < 0)
            angle += 360;
        return angle;
    };
    constexpr double kRight = 1.5707963267948966;
    // Within about 2.6 degrees of straight up or down, yaw and roll turn around the same axis and
    // can't be told apart. Roll is then set to 0 and yaw takes the whole turn. Scaling by `unit`
    // keeps the limit independent of the quaternion's length.
    if (test > 0.4995f * unit) return {degrees(kRight), degrees(2 * std::atan2(double{y}, double{x})), 0};
    if (test < -0.4995f * unit) return {degrees(-kRight), degrees(-2 * std::atan2(double{y}, double{x})), 0};
    return {degrees(std::asin(2.0 * (w * x - y * z))),
            degrees(std::atan2(2.0 * w * y + 2.0 * z * x, 1 - 2.0 * (x * x + y * y))),
            degrees(std::atan2(2.0 * w * z + 2.0 * x * y, 1 - 2.0 * (z * z + x * x)))};
}

}  // namespace Math3d

void Math3dScene::TransformWithParent(Quaternion& childRotation, Vector3& childPosition,
                                      Quaternion parentRotation, Vector3 parentPosition,
                                      Quaternion startParentRotation, Vector3 startParentPosition,
                                      Quaternion startChildRotation, Vector3 startChildPosition) {
    // The parent's turn since the start, applied to the child's starting offset. As each call
    // begins from the starting pose, rounding errors don't add up.
    const Quaternion turn = parentRotation * Inverse(startParentRotation);
    childRotation = turn * startChildRotation;
    childPosition = parentPosition + turn * (startChildPosition - startParentPosition);
}

Vector3 Math3dScene::RotDiffToSpeedVec(Quaternion rotation, float deltaTime) {
    // EulerAngles gives 0..360, so a small turn backwards arrives as 350 and must become -10; over
    // 0.1 seconds that is -100 degrees per second.
    const auto shorter = [](float angle) { return angle > 180 ? angle - 360 : angle; };
    const Vector3 angles = Math3d::EulerAngles(rotation);
    return Vector3(shorter(angles.x), shorter(angles.y), shorter(angles.z)) / deltaTime;
}

template <class T, class Speed>
std::optional<Vector3> Math3dScene::Take(std::vector<Sample<T>>& samples, std::size_t& size, T value,
                                         int wanted, Speed speed) {
    // The first call fixes the window's size, and later values of `wanted` have no effect. At
    // least 3 samples are needed for two speeds to compare, and `size - 2` is a divisor below.
    if (size == 0) size = static_cast<std::size_t>(std::max(wanted, 3));
    if (samples.size() == size) samples.erase(samples.begin());
    samples.push_back({value, World::Current().Time()});
    if (samples.size() < size) return std::nullopt;

    Vector3 change, last;
    for (std::size_t i = 0; i + 1 < size; ++i) {
        const float seconds = static_cast<float>(samples[i + 1].time - samples[i].time);
        // Two samples from the same moment have no speed. They stay in the window, so there is no
        // result until one of them has dropped out.
        if (seconds == 0) return std::nullopt;
        const Vector3 next = speed(samples[i].value, samples[i + 1].value, seconds);
        // The first pair has no earlier speed to compare with.
        if (i > 0) change += next - last;
        last = next;
    }
    return change / static_cast<float>(size - 2) /
           static_cast<float>(samples.back().time - samples.front().time);
}
std::optional<Vector3> Math3dScene::LinearAcceleration(Vector3 position, int samples) {
    return Take(positions, positionCount, position, samples,
                [](Vector3 from, Vector3 to, float seconds) { return (to - from) / seconds; });
}
std::optional<Vector3> Math3dScene::AngularAcceleration(Quaternion rotation, int samples) {
    return Take(rotations, rotationCount, rotation, samples,
                [](Quaternion from, Quaternion to, float seconds) {
                    return RotDiffToSpeedVec(Math3d::SubtractRotation(to, from), seconds);
                });
}
