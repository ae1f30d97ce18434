// Velocity and acceleration estimated from sampled transforms.
#pragma once

#include <optional>
#include <vector>

#include "engine/base/Math.h"

namespace Math3d {

/// The rotation from a to b; they need not be normalized.
engine::Quaternion SubtractRotation(engine::Quaternion b, engine::Quaternion a);
/// Degrees in 0..360; near gimbal lock the whole rotation goes into the yaw.
engine::Vector3 EulerAngles(engine::Quaternion rotation);

}  // namespace Math3d

/// Use one instance per observed body.
class Math3dScene {
public:
    /// Where a child fixed to a parent ends up when the parent moves from its start to another pose.
    static void TransformWithParent(engine::Quaternion& childRotation, engine::Vector3& childPosition,
                                    engine::Quaternion parentRotation, engine::Vector3 parentPosition,
                                    engine::Quaternion startParentRotation,
                                    engine::Vector3 startParentPosition,
                                    engine::Quaternion startChildRotation,
                                    engine::Vector3 startChildPosition);
    /// Degrees a second around each axis, the shorter way round.
    static engine::Vector3 RotDiffToSpeedVec(engine::Quaternion rotation, float deltaTime);

    /// Takes a sample at the current game time. Empty until that many samples (at least 3) exist, and while the game is
    /// paused. The first call fixes the sample count.
    std::optional<engine::Vector3> LinearAcceleration(engine::Vector3 position, int samples);
    std::optional<engine::Vector3> AngularAcceleration(engine::Quaternion rotation, int samples);

private:
    template <class T>
    struct Sample {
        T value;
        double time;
    };
    template <class T, class Speed>
    static std::optional<engine::Vector3> Take(std::vector<Sample<T>>& samples, std::size_t& size, T value,
                                               int wanted, Speed speed);

    std::vector<Sample<engine::Vector3>> positions;
    std::vector<Sample<engine::Quaternion>> rotations;
    std::size_t positionCount = 0, rotationCount = 0;  // of samples that are kept, once the first was taken
};
