// Internal: paths, fields and patches with crisp edges, whatever the terrain's cell size.
#pragma once

#include <span>
#include <vector>

#include "engine/recipes/ModelParts.h"

namespace engine {

/// A convex polygon in x, z that is painted onto the terrain.
struct GroundMarking {
    std::vector<Vector2> outline;
    Color color;
    int layer = 0;  // higher ones lie on top
    /// A quad that fades from `color` at its edge 3-0 to the ground's colour at its edge 1-2. Verges lie below
    /// all other markings, so that paths join without a seam.
    bool isVerge = false;
};

/// The polyline with its corners rounded by Chaikin's algorithm.
std::vector<Vector2> Smoothed(std::vector<Vector2> polyline);
/// The quads of a strip along a polyline, between two offsets to its right. `fray` lets the width vary by noise.
/// Vertices 0 and 3 lie at `from`.
std::vector<std::vector<Vector2>> Strip(std::span<const Vector2> polyline, float from, float to, float fray);
bool Contains(std::span<const Vector2> convexPolygon, Vector2 point);

/// Clips each marking to the terrain's triangles and adds the pieces as overlay faces just above them.
/// `terrain` has two faces for each cell, row by row.
void AddMarkings(ModelParts& parts, std::span<const ModelFace> terrain,
                 std::span<const GroundMarking> markings, const ModelStyle& style);

}  // namespace engine
