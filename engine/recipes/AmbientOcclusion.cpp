/*
 * Estimates how open a surface point is by casting 40 rays over the hemisphere around its normal
 * and returning the share that hit nothing within reach. Nothing is random, so equal inputs give
 * equal results.
 */
#include "engine/recipes/AmbientOcclusion.h"

#include <cmath>

namespace engine {
namespace {

constexpr float kGoldenAngle = 2.399963f;

}  // namespace

Vector3 HemisphereDirection(Vector3 normal, int i, int count) {
    constexpr float kMaxRadius = 0.98f;  // grazing rays would hit neighbouring faces
    const Vector3 tangent =
        Normalized(Cross(std::abs(normal.y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
    // The root spreads the points evenly over a disc, and lifting them onto the hemisphere then
    // gives the cosine weighting. Sample 0 of 40 has radius sqrt(0.0125) * 0.98, about 0.11.
    const float radius = std::sqrt((i + 0.5f) / count) * kMaxRadius, angle = i * kGoldenAngle;
    return tangent * (std::cos(angle) * radius) + Cross(normal, tangent) * (std::sin(angle) * radius) +
           normal * std::sqrt(1 - radius * radius);
}

Vector3 SphereDirection(int i, int count) {
    const float y = 1 - 2 * (i + 0.5f) / count, radius = std::sqrt(1 - y * y), angle = i * kGoldenAngle;
    return {std::cos(angle) * radius, y, std::sin(angle) * radius};
}

float AmbientOcclusion(const Bvh& occluders, Vector3 position, Vector3 normal, float reach) {
    constexpr int kRays = 40;
    constexpr float kBias = 0.01f;
    int unoccluded = 0;
    for (int i = 0; i < kRays; ++i)
        unoccluded +=
            !occluders.IsOccluded({position + normal * kBias, HemisphereDirection(normal, i, kRays)}, reach);
    return static_cast<float>(unoccluded) / kRays;
}

}  // namespace engine
