// Ways for vehicles over the land of a scene.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"

namespace engine {

/// The number of the area with that name, or -1. Areas are chosen by masks: 1 << number for one.
int NavigationAreaByName(std::string_view name);
inline constexpr std::uint32_t kAllNavigationAreas = ~0u;

ENGINE_ENUM(PathStatus,
            Invalid,  // there is no land near the start
            Partial,  // leads as near to the goal as possible
            Complete)

struct NavigationPath {
    PathStatus status = PathStatus::Invalid;
    /// From the start to the end, both with them; empty when invalid.
    std::vector<Vector3> corners;
};

/// Plans a way round all obstacles. `path` is overwritten and its memory used again.
void PlanPath(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path);
/// The nearest place where a vehicle can be, if it is within that distance.
std::optional<Vector3> FindNavigablePoint(Vector3 near, float within,
                                          std::uint32_t areas = kAllNavigationAreas);

}  // namespace engine
