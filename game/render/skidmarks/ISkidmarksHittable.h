#pragma once

#include "engine/base/Math.h"

/// A wheel that can leave skid marks.
class ISkidmarksHittable {
public:
    virtual ~ISkidmarksHittable() = default;
    /// Whether a SkidmarksPoint already uses this wheel.
    virtual bool HasSkidmarksPoint() const = 0;
    virtual void SetHasSkidmarksPoint(bool value) = 0;
    /// The ground contact in world space; false while the wheel is in the air.
    virtual bool TryGetGroundTouchHit(engine::Vector3& hitPoint, engine::Vector3& hitNormal) = 0;
};
