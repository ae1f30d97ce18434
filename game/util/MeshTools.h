#pragma once

#include <vector>

#include "engine/graphics/Mesh.h"

/// Outlines grow along smoothed normals, so that they don't tear at edges.
namespace MeshTools {

/// Stores them as that set of texture coordinates. False when the set is in use or the mesh can't be read.
bool CreateSmoothNormals(engine::Mesh& mesh, int channel);
/// The normals, but corners at the same place share the mean of theirs. None, and a logged error, without normals.
std::vector<engine::Vector3> SmoothNormals(const engine::Mesh& mesh);

}  // namespace MeshTools
