#pragma once

#include <vector>

#include "engine/graphics/Mesh.h"

/// Outlines grow along smoothed normals, so that they don't tear at edges.
namespace MeshTools {

/// Stores them as that set of texture coordinates. False when the set is in use or the mesh can't be read.
bool CreateSmoothNormals(engine::Mesh& mesh, int channel);
/// The normals, averaged over vertices at the same position. Logs an error and returns none when the mesh has
/// no normals.
std::vector<engine::Vector3> SmoothNormals(const engine::Mesh& mesh);

}  // namespace MeshTools
