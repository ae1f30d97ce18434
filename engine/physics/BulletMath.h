// Conversions between our vectors and the library's. Internal to engine/physics.
#pragma once

#include <LinearMath/btVector3.h>
#include <bit>

#include "engine/physics/Geometry.h"

namespace engine {

inline btVector3 ToBullet(Vector3 v) {
    return {v.x, v.y, v.z};
}
inline Vector3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}

inline Float4 ToFloat4(const btVector3& v) {
    return std::bit_cast<Float4>(v.m_floats);
}

}  // namespace engine
