/*
 * Computes normals shared by all vertices at one position and stores them in a spare set of
 * texture coordinates. The mesh's own normals stay as they are, since the averaging works on a
 * copy.
 */
#include "game/util/scene/MeshTools.h"

#include <algorithm>
#include <numeric>
#include <tuple>

#include "engine/base/Log.h"

using namespace engine;

bool MeshTools::CreateSmoothNormals(Mesh& mesh, int channel) {
    if (!mesh.IsReadable() || !mesh.Uv(channel).empty()) return false;
    const std::vector<Vector3> normals = SmoothNormals(mesh);
    if (!normals.empty()) mesh.SetUv(channel, std::span<const Vector3>(normals));
    return true;
}

std::vector<Vector3> MeshTools::SmoothNormals(const Mesh& mesh) {
    std::vector<Vector3> normals(mesh.Normals().begin(), mesh.Normals().end());
    if (normals.empty()) LogError("No normals on mesh {0}", mesh.Name());

    const auto position = [&](std::size_t vertex) {
        const Vector3& at = mesh.Vertices()[vertex];
        return std::tie(at.x, at.y, at.z);
    };
    std::vector<std::size_t> order(normals.size());
    std::iota(order.begin(), order.end(), 0);
    // Sorting indices brings equal positions together, so one pass finds each group, and results
    // still go back to the original vertex order. Positions must match exactly to be merged.
    std::stable_sort(order.begin(), order.end(), [&](auto a, auto b) { return position(a) < position(b); });
    for (std::size_t first = 0, end = 0; first < order.size(); first = end) {
        Vector3 sum;
        for (end = first; end < order.size() && position(order[end]) == position(order[first]); ++end)
            sum += normals[order[end]];
        // A vertex alone at its position keeps its normal untouched.
        for (std::size_t i = first; i < end && end - first > 1; ++i)
            normals[order[i]] = Normalized(sum);
    }
    return normals;
}
