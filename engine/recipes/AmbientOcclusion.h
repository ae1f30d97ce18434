// Ambient occlusion by ray casting, and the sample directions for it.
#pragma once

#include <vector>

#include "engine/recipes/Bvh.h"

namespace engine {

/// Sample `i` of `count` cosine-weighted directions around `normal`, on a golden-angle spiral.
Vector3 HemisphereDirection(Vector3 normal, int i, int count);
/// The same, uniform over the whole sphere.
Vector3 SphereDirection(int i, int count);

/// 0 (fully occluded) to 1 (unoccluded). Occluders farther than `reach` metres are ignored.
float AmbientOcclusion(const Bvh& occluders, Vector3 position, Vector3 normal, float reach);

}  // namespace engine
