// Pathfinding for vehicles on the scene's navigation mesh.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"

namespace engine {

/// The index of the area with that name, or -1. Areas are selected by bit masks: 1 << index.
int NavigationAreaByName(std::string_view name);
inline constexpr std::uint32_t kAllNavigationAreas = ~0u;

ENGINE_ENUM(PathStatus,
            Invalid,  // the start is off the mesh
            Partial,  // leads as near to the goal as possible
            Complete)

struct NavigationPath {
    PathStatus status = PathStatus::Invalid;
    /// Includes start and end; empty when invalid.
    std::vector<Vector3> corners;
};

/// Finds a path around all obstacles. `path` is overwritten and its memory reused.
void PlanPath(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path);
/// The nearest point on the navigation mesh, if it is within that distance.
std::optional<Vector3> FindNavigablePoint(Vector3 near, float within,
                                          std::uint32_t areas = kAllNavigationAreas);

}  // namespace engine
