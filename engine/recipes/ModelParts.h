// Internal: the pieces of a model while it is built.
#pragma once

#include <array>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/MeshData.h"
#include "engine/recipes/Polyhedron.h"
#include "engine/recipes/RecipeText.h"

namespace engine {

/// How a face looks.
struct ModelStyle {
    Color color = {0.7f, 0.7f, 0.7f};  // its opacity marks places for shaders: 1 unless "mark" says less
    float metal = 0, roughness = 0.85f, glow = 0;
    float edge = 0.16f;  // how much lighter bevelled edges are
    float vary = 0;      // how much the brightness of faces differs
    float uv = 0;        // texture coordinates: repeats each metre; 0 for none
};

/// A planar or nearly planar polygon, wound like the triangles of Mesh.
struct ModelFace {
    std::vector<Vector3> vertices, normals;
    std::vector<Vector2> uv;       // empty: planar projection along its normal
    std::vector<float> occlusion;  // per vertex, once baked
    ModelStyle style;
    int material = 0;
    bool isOverlay = false;          // painted onto other faces: nothing collides with it
    std::vector<Color> colors = {};  // per vertex; empty: the style's
};

/// A terrain's heights, kept so that other parts can be placed on it.
struct Heightfield {
    int across = 0, deep = 0;  // cells
    float cell = 1;            // metres
    std::vector<float> heights;
    std::set<std::pair<int, int>> reserved;  // whole metres x, z

    std::size_t Vertex(int x, int z) const { return static_cast<std::size_t>(z) * (across + 1) + x; }
    Vector2 Place(std::size_t vertex) const {
        return {(static_cast<int>(vertex % (across + 1)) - across / 2.0f) * cell,
                (static_cast<int>(vertex / (across + 1)) - deep / 2.0f) * cell};
    }
    Vector3 Position(std::size_t vertex) const { return {Place(vertex).x, heights[vertex], Place(vertex).y}; }
    /// The two halves of a cell, split along the more level diagonal, which keeps ridges clean.
    using Triangle = std::array<std::size_t, 3>;
    std::array<Triangle, 2> Triangles(int x, int z) const;
    /// Keeps a convex area free of randomly scattered objects.
    void Reserve(std::span<const Vector2> outline);
    /// 0 outside, and where there is no land.
    float HeightAt(float x, float z) const;
};

class ModelParts {
public:
    std::vector<ModelFace> faces;
    Heightfield land;

    void Add(const Polyhedron& polyhedron, const ModelStyle& style);
    /// A flat face; normals are its own.
    void Add(std::vector<Vector3> vertices, const ModelStyle& style);
    void Add(std::vector<Vector3> vertices, std::vector<Vector3> normals, const ModelStyle& style);

    /// From the given face on.
    void Move(std::size_t first, const Matrix4& transform);
    void Mirror(std::size_t first, int axis);

    // --- Finishing
    void Subdivide(float longest);
    void Dust(Color color, float low, float high, float amount);
    void BakeOcclusion(float reach, float strength, bool onGround);
    MeshData Finish() const;
};

/// A single shape; false when the step's word is none.
bool AddShape(ModelParts& parts, const RecipeStep& step, const ModelStyle& style);
/// Land: `line` holds its steps. See RECIPES.md, "ground".
void AddGround(ModelParts& parts, const RecipeStep& step, RecipeNumbers& numbers, const ModelStyle& style);

}  // namespace engine
