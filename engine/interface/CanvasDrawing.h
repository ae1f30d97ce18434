// The retained geometry of one canvas. Internal to engine/interface.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/Shapes.h"
#include "engine/interface/UIRect.h"

namespace engine {

class Canvas;
class Graphic;

/// Flattens the canvas's tree into one vertex buffer and a few batches. A graphic that only moves, fades or changes its
/// vertices is patched in place; a change of the tree, a texture or the indices rebuilds the batches.
class CanvasDrawing {
public:
    /// A graphic in the order of drawing.
    struct Node {
        Graphic* graphic;
        UIRect* rect;
        SceneObject* object;
        int group, clip;     // indices; a clip of -1 means none
        int mask, maskStep;  // the stencil depth, and 1 or -1 for the nodes that push or pop a stencil mask
        std::uint32_t transformVersion = 0;
        float opacity = -1;
        std::uint32_t firstVertex = 0, vertexCapacity = 0;
        bool isDrawn = false;
        bool hasLetters = false;
        bool isCulled = false;  // far outside its clip rectangle: it has no vertices, and its mesh waits
    };

    explicit CanvasDrawing(Canvas& canvas) : canvas(canvas) {}

    void MarkTree() { treeChanged = true; }
    /// Releases all geometry and textures; Update rebuilds them.
    void Clear();
    /// Brings the triangles up to date; what did not change is not touched.
    void Update();
    void Draw();

    /// The objects under a screen position, topmost first.
    void FindHits(Vector2 screen, std::vector<SceneObject*>& hits);

    struct Costs {         // of the last Update
        int meshes = 0;    // graphics whose meshes were rebuilt
        bool all = false;  // whether all batches were rebuilt
    };
    const Costs& LastCosts() const { return costs; }
    std::span<const ShapePart> Parts() const { return parts; }
    std::span<const ShapeVertex> Vertices() const { return vertices; }

private:
    struct Group {
        int parent;
        UIGroup* group;
        float opacity;
    };
    struct Clip {
        int parent;
        UIRect* rect;
        Rect area;
    };

    void Collect();
    void CollectSubtree(SceneObject& object, int group, int clip, int mask, bool isDeferred = false);
    struct Deferred {  // drawn on top of the others
        SceneObject* object;
        int group;
    };
    void UpdateGroups();
    void UpdateClips();
    /// Finds the nodes that changed, and rebuilds their meshes.
    void UpdateNodes(bool clipsChanged);
    bool IsOutsideClip(const Node& node) const;
    void RebuildMesh(const Node& node);
    void WriteVertices(Node& node);
    void RebuildBatches();
    void UploadDirtyVertices();

    Canvas& canvas;
    bool treeChanged = true;
    bool batchesChanged = true;
    std::vector<Node> nodes;
    std::vector<Group> groups;
    std::vector<Clip> clips;
    std::vector<Deferred> deferred;
    std::uint32_t glyphVersion = 0;

    std::vector<ShapeVertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<ShapePart> parts;
    std::vector<std::size_t> dirtyNodes;         // nodes whose vertices changed in place
    std::vector<std::uint32_t> previousIndices;  // scratch buffer of RebuildMesh
    Shapes shapes;
    Costs costs;
};

}  // namespace engine
